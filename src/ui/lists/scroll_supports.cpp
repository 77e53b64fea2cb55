/*
 * Keeps the parts around a scroll view in step with where it stands: arrows, buttons and bars are
 * shown, dimmed or made pressable by the normalized position and by whether the content is larger
 * than the view. Three of the components listen to onValueChanged from Started on. Moves alone
 * aren't enough, since sizes change without scrolling, so ScrollContentSupport also reacts to its
 * rect while the other two compare sizes in Update. ScrollRectRollSupport listens to nothing and
 * moves the content when a script asks.
 */
#include "ui/lists/scroll_supports.h"

#include "core/log.h"
#include "engine/base/console.h"
#include "engine/script/binder.h"

using engine::RectOf;
using engine::Ref;
using engine::SceneObject;
using engine::Vec2;

namespace {

void Show(const engine::Component* part, bool show) {
    if (part) part->Owner()->SetActive(show);
}

// A null image is passed over, so callers can hand in optional parts unchecked.
void SetAlpha(engine::Image* image, float alpha) {
    if (!image) return;
    engine::Color color = image->GetColor();
    color.a = alpha;
    image->SetColor(color);
}

}  // namespace

// --- ScrollContentSupport

void ScrollContentSupport::Describe(engine::TypeBuilder<ScrollContentSupport>& builder) {
    using T = ScrollContentSupport;
    builder.Fields<&T::myScroll, &T::DownArrow, &T::UpArrow, &T::LeftArrow, &T::RightArrow, &T::DownBtn,
                   &T::UpBtn, &T::LeftBtn, &T::RightBtn, &T::VerticalScrollBar, &T::HorizontalScrollBar,
                   &T::type>();
}

// CheckCanScroll does nothing until content is set, which makes an earlier Enabled harmless.
// Everything is closed first, and CheckCanScroll then opens what is needed at the end of the
// frame. An axis that type leaves out is only closed here: its flag in the view stays as it was,
// and PositionChanged still serves it if that flag is on.
void ScrollContentSupport::Started() {
    content = RectOf(Owner());
    if (!myScroll) return engine::LogError("{0} has no scroll view", DisplayText());
    myScroll->onValueChanged.Add(this, &ScrollContentSupport::PositionChanged);
    for (const auto& arrow : {DownArrow, UpArrow, LeftArrow, RightArrow}) Show(arrow.Get(), false);
    for (const auto& bar : {VerticalScrollBar, HorizontalScrollBar}) Show(bar.Get(), false);
    for (const auto& button : {DownBtn, UpBtn, LeftBtn, RightBtn}) {
        if (button) button->SetInteractable(false);
    }
    CheckCanScroll();
}

void ScrollContentSupport::RectChanged() {
    if (!content || !myScroll || !IsActiveAndEnabled()) return;
    // A change of size sends the view back to 1 on both axes, so the place the player had scrolled
    // to isn't kept.
    myScroll->SetNormalizedPosition({1, 1});
    CheckCanScroll();
}

void ScrollContentSupport::CheckCanScroll() {
    if (!content || !myScroll) return;  // it has not started yet
    if (type != ScrollType::Vertical) CheckAxis(0);
    if (type != ScrollType::Horizontal) CheckAxis(1);
}

// Towards 1 first.
std::array<ScrollContentSupport::Side, 2> ScrollContentSupport::SidesOf(int axis, float position) const {
    if (axis == 0) return {{{RightArrow, RightBtn, position < 1}, {LeftArrow, LeftBtn, position > 0}}};
    return {{{UpArrow, UpBtn, position < 1}, {DownArrow, DownBtn, position > 0}}};
}

// The flag of the view changes at once, while the parts follow at the end of the frame. Content
// exactly as large as the view doesn't scroll. With a content 800 high in a view of 600 at
// position 1, the up side is closed, the down side is open and the bar shows; at 0.5 both sides
// are open. With a content of 500 both sides and the bar are closed, whatever the position.
void ScrollContentSupport::CheckAxis(int axis) {
    const bool scrolls = content->Size()[axis] > RectOf(myScroll->Owner())->Size()[axis];
    (axis == 0 ? myScroll->horizontal : myScroll->vertical) = scrolls;
    for (const Side& side : SidesOf(axis, myScroll->NormalizedPosition(axis))) {
        const bool open = scrolls && side.isOpen;
        if (side.arrow) StartRoutine(EnableLater(side.arrow->Owner(), open));
        if (side.button) StartRoutine(EnableButtonLater(side.button, open));
    }
    const auto& bar = axis == 0 ? HorizontalScrollBar : VerticalScrollBar;
    if (bar) StartRoutine(EnableLater(bar->Owner(), scrolls));
}

// The layout is still being settled when a size changes.
engine::Routine ScrollContentSupport::EnableLater(Ref<SceneObject> object, bool open) {
    co_await engine::EndOfFrame();
    // The object may have gone during the wait, so the reference is tested after it and not
    // before.
    if (object) object->SetActive(open);
}

engine::Routine ScrollContentSupport::EnableButtonLater(Ref<engine::Button> button, bool open) {
    co_await engine::EndOfFrame();
    if (button) button->SetInteractable(open);
}

void ScrollContentSupport::PositionChanged(const Vec2& position) {
    if (!myScroll) return;
    for (int axis = 0; axis < 2; ++axis) {
        // An axis that can't scroll is left alone. Otherwise an event would reopen by position
        // alone the sides that CheckAxis closed because the content fits.
        if (!(axis == 0 ? myScroll->horizontal : myScroll->vertical)) continue;
        for (const Side& side : SidesOf(axis, position[axis])) {
            Show(side.arrow.Get(), side.isOpen);
            if (side.button) side.button->SetInteractable(side.isOpen);
        }
    }
}

// --- ScrollRectSupport

void ScrollRectSupport::Describe(engine::TypeBuilder<ScrollRectSupport>& type) {
    using T = ScrollRectSupport;
    type.Fields<&T::bar, &T::leftImg, &T::rightImg, &T::offset, &T::disableAlpha>();
}

void ScrollRectSupport::Started() {
    if (bar) bar->onValueChanged.Add(this, &ScrollRectSupport::ResetImg);
    rectTrans = RectOf(Owner());
    scrollRect = Owner()->GetComponent<engine::ScrollRect>();
    if (!scrollRect) {
        LogMgr::LogAlert("ScrollRectSupport error: scrollRect is null! " + Owner()->name);
        return;
    }
    // The direction comes from the content's layout and not from the view's flags: without a
    // HorizontalLayoutGroup on the content, CheckSize compares heights. It is decided once, so a
    // group added later isn't noticed.
    isHorizontal_ =
        scrollRect->content && scrollRect->content->Owner()->GetComponent<engine::HorizontalLayoutGroup>();
}

// The bar's size is watched because the content can grow or shrink while the value stays the same.
// lastSize begins at 0, so the first frame in which the bar has a size also sets the images for
// the first time.
void ScrollRectSupport::Update() {
    if (!bar || bar->Size() == lastSize) return;
    lastSize = bar->Size();
    ResetImg(bar->Value());
}

bool ScrollRectSupport::CheckSize() const {
    if (!scrollRect || !scrollRect->content) return false;
    const int axis = isHorizontal_ ? 0 : 1;
    return scrollRect->content->Size()[axis] > scrollRect->View()->Size()[axis];
}

// With an offset of 0.1, a value of 0.05 dims the left image, 0.5 leaves both at full alpha and
// 0.95 dims the right one. If the content fits the view, both are dimmed whatever the value.
void ScrollRectSupport::ResetImg(float value) {
    if (!scrollRect) {
        LogMgr::LogAlert("ScrollRectSupport error: scrollRect is null! " + Owner()->name);
        return;
    }
    const bool scrolls = CheckSize();
    SetAlpha(leftImg.Get(), scrolls && value > offset ? 1 : disableAlpha);
    SetAlpha(rightImg.Get(), scrolls && value < 1 - offset ? 1 : disableAlpha);
}

// --- ScrollRectChangeValueForBtn

void ScrollRectChangeValueForBtn::Describe(engine::TypeBuilder<ScrollRectChangeValueForBtn>& type) {
    using T = ScrollRectChangeValueForBtn;
    type.Fields<&T::direction, &T::scrollRect, &T::fixedOffset, &T::showNormal>();
}

void ScrollRectChangeValueForBtn::Started() {
    btn = Owner()->GetComponent<engine::Button>();
    // Set directly, since SetShowNormal returns early when the state is unchanged and would leave
    // the button as the scene had it.
    if (btn) btn->SetInteractable(showNormal);
    if (!scrollRect) return;
    viewportRectTransform = scrollRect->View();
    contentRectTransform = scrollRect->content;
    // Without horizontal scrolling the button is closed and no listener is added. Update can still
    // call PositionChanged, which tests the flag again and keeps it closed.
    if (!scrollRect->horizontal) return SetShowNormal(false);
    scrollRect->onValueChanged.Add(this, &ScrollRectChangeValueForBtn::PositionChanged);
}

// The player needn't have scrolled yet to see that he can.
void ScrollRectChangeValueForBtn::Update() {
    if (!scrollRect || !viewportRectTransform || !contentRectTransform) return;
    const float room = contentRectTransform->Size().x - viewportRectTransform->Size().x;
    // The exchange stores the new difference and compares the old one in a single step, so
    // PositionChanged runs only in frames where it changed. lastRoom_ begins at 0, so content that
    // is already longer than the view counts as a change in the first frame.
    if (std::exchange(lastRoom_, room) != room) PositionChanged(scrollRect->NormalizedPosition());
}

void ScrollRectChangeValueForBtn::PositionChanged(const Vec2& position) {
    if (!scrollRect) return;
    // With a fixedOffset of 0.05, the left button is open above 0.05 and the right one below 0.95;
    // between the two both are open.
    const bool isOpen =
        direction == Direction::left ? position.x > fixedOffset : position.x < 1 - fixedOffset;
    SetShowNormal(isOpen && scrollRect->horizontal && viewportRectTransform && contentRectTransform &&
                  viewportRectTransform->Size().x < contentRectTransform->Size().x);
}

void ScrollRectChangeValueForBtn::SetShowNormal(bool show) {
    if (showNormal == show) return;
    showNormal = show;
    if (btn) btn->SetInteractable(show);
}

// --- ScrollRectRollSupport

void ScrollRectRollSupport::Describe(engine::TypeBuilder<ScrollRectRollSupport>& type) {
    type.Fields<&ScrollRectRollSupport::scrollRect, &ScrollRectRollSupport::scrollType>();
}

void ScrollRectRollSupport::Started() {
    if (!scrollRect) scrollRect = Owner()->GetComponent<engine::ScrollRect>();
    if (!scrollRect) engine::LogError("scroll rect is null! {0}", Owner()->name);
}

// Shifts the content along one axis by the distance between the view's own position and the
// item's. With the view at 500 and the item at 740, the content moves by -240 and the item comes
// to stand at 500. The result isn't limited here to the ends of the content.
void ScrollRectRollSupport::CenterOnItem(engine::RectTransform* item) {
    if (!scrollRect) Started();  // a window's script asks while it opens
    if (!item || !scrollRect || !scrollRect->content) return;
    const int axis = scrollType == ScrollType::Vectial ? 0 : 1;
    engine::Vec3 place = scrollRect->content->Position();
    place[axis] += scrollRect->GetTransform()->Position()[axis] - item->Position()[axis];
    scrollRect->content->SetPosition(place);
}

void BindScrollSupports(engine::script::Binder& binder) {
    binder.Class<ScrollContentSupport>().Methods<&ScrollContentSupport::CheckCanScroll>();
    binder.Class<ScrollRectSupport>().Methods<&ScrollRectSupport::ResetImg, &ScrollRectSupport::CheckSize>();
    using Button = ScrollRectChangeValueForBtn;
    // A state set by a script lasts until the next scroll event or change of size, when
    // PositionChanged works it out again.
    binder.Class<Button>().Property<&Button::ShowNormal, &Button::SetShowNormal>();
    binder.Class<ScrollRectRollSupport>().Methods<&ScrollRectRollSupport::CenterOnItem>().TakesNil();
}
