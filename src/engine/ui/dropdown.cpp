/*
 * Opens a list of options as a copy of a template object and closes it once a row is chosen, a
 * click lands elsewhere or a cancel comes. Show builds the copy, fills it through AddRow and puts
 * it on a canvas of its own in front; a row's callback leads to SetValue and then Hide. Whether a
 * list is open is told by list_ alone.
 */
#include "engine/ui/dropdown.h"

#include <algorithm>

#include "engine/base/console.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/ui_system.h"

namespace engine {

namespace {

constexpr int frontOrder = 30000;  // over all windows

// Covers the screen behind an open list, so that a press anywhere else closes it.
class DropdownBlocker : public Component, public UiEventHandler {
    TARN_TYPE(DropdownBlocker, Component, "DropdownBlocker")
  public:
    // The press as well, or the drop-down above would take it and the click with it.
    DropdownBlocker() : UiEventHandler({UiEventKind::PointerDown, UiEventKind::PointerClick}) {}
    void HandleEvent(UiEventKind kind, UiEvent&) override {
        if (dropdown && kind == UiEventKind::PointerClick) dropdown->Hide();
    }
    Ref<Dropdown> dropdown;
};

// How far the object's top edge lies below its parent's: with the parent's top at 50, the object
// at y 30 and its own top at 10, that is 50 - 30 - 10 = 10.
float InsetFromTop(const SceneObject& object) {
    const RectTransform *rect = RectOf(&object), *parent = RectOf(object.Parent());
    return rect && parent ? parent->LocalRect().Top() - rect->LocalPosition().y - rect->LocalRect().Top() : 0;
}

}  // namespace

void Dropdown::Option::Describe(TypeBuilder<Option>& type) {
    type.Name("OptionData").Fields<&Option::text, &Option::image>();
}

void Dropdown::Describe(TypeBuilder<Dropdown>& type) {
    type.Fields<&Dropdown::template_, &Dropdown::captionText_>()
        .Fields<&Dropdown::options_, &Dropdown::value_>(fieldReadOnly);
}

Dropdown::Dropdown() {
    AlsoHandle({UiEventKind::PointerClick, UiEventKind::Submit, UiEventKind::Cancel});
}

void Dropdown::Enabled() {
    Super::Enabled();
    if (template_) template_->SetActive(false);
    ShowCaption();
}

void Dropdown::Disabled() {
    Hide();
    Super::Disabled();
}

void Dropdown::AddOptions(const std::vector<std::string>& texts) {
    for (const std::string& text : texts) options_.push_back({text, nullptr});
    ShowCaption();
}

void Dropdown::AddOptions(const std::vector<Option>& options) {
    options_.insert(options_.end(), options.begin(), options.end());
    ShowCaption();
}

void Dropdown::SetOptions(const std::vector<std::string>& texts) {
    options_.clear();
    // Clamped before AddOptions, which shows the caption for value_. Going from five options with
    // the last one chosen to three turns 4 into 2; an empty list gives 0. Listeners aren't told.
    value_ = std::clamp(value_, 0, std::max(0, static_cast<int>(texts.size()) - 1));
    AddOptions(texts);
}

void Dropdown::ClearOptions() {
    options_.clear();
    value_ = 0;
    ShowCaption();
}

void Dropdown::SetValue(int value) {
    value = std::clamp(value, 0, std::max(0, static_cast<int>(options_.size()) - 1));
    if (value == value_) return;
    value_ = value;
    ShowCaption();
    onValueChanged(value_);
}

void Dropdown::ShowCaption() {
    if (!captionText_) return;
    const auto index = static_cast<size_t>(value_);
    captionText_->SetText(index < options_.size() ? options_[index].text : "");
}

void Dropdown::HandleEvent(UiEventKind kind, UiEvent& event) {
    if (kind == UiEventKind::Cancel) {
        Hide();
    } else if (kind == UiEventKind::PointerClick || kind == UiEventKind::Submit) {
        if (IsInteractable()) Show();
    } else {
        Super::HandleEvent(kind, event);
    }
}

void Dropdown::Show() {
    if (list_ || options_.empty()) return;
    Toggle* pattern = template_ ? template_->GetComponentInChildren<Toggle>(true) : nullptr;
    if (!pattern) {
        LogError("The drop-down {0} has no template with a toggle for its rows", Owner()->Path());
        return;
    }
    SceneObject* list = Instantiate(*template_, Owner());
    list_ = list;
    list->name = "Dropdown List";
    Toggle* row = list->GetComponentInChildren<Toggle>(true);
    SceneObject* rows = row->Owner()->Parent();
    // Measured while the pattern row still exists; StackRows uses it as the margin above and below
    // the rows.
    const float inset = InsetFromTop(*row->Owner());
    for (int i = 0; i < static_cast<int>(options_.size()); ++i) AddRow(*row, i);
    // The pattern had to last until its copies were made, and must be gone before StackRows, which
    // would give it a place too.
    row->Owner()->DestroyNow();
    if (!rows->GetComponent<LayoutGroup>()) StackRows(*rows, inset);
    list->SetActive(true);
    auto* canvas = list->GetComponent<Canvas>() ? list->GetComponent<Canvas>() : list->AddComponent<Canvas>();
    canvas->SetOverrideSorting(true);
    if (const Canvas* window = CanvasOf(Owner())) {
        canvas->SetSortingLayer(window->Drawn()->SortingLayer());
        list->SetLayer(window->Drawn()->Owner()->Layer(), true);  // for the same cameras
    }
    canvas->SetSortingOrder(frontOrder);
    // Pointers find graphics only on canvases with an enabled raycaster; without one, neither rows
    // nor blocker could be pressed.
    if (!list->GetComponent<GraphicRaycaster>()) list->AddComponent<GraphicRaycaster>();

    // First among the list's children, and large enough to lie under every place of the screen.
    SceneObject* blocker = SceneObject::Create("Blocker", list);
    auto* area = blocker->AddComponent<RectTransform>();
    area->SetSizeDelta(UiSystem::Get().ScreenSize() * 4.0f);
    blocker->SetSiblingIndex(0);
    blocker->AddComponent<LayoutElement>()->SetIgnoreLayout(true);
    blocker->AddComponent<Image>()->SetColor({0, 0, 0, 0});
    blocker->AddComponent<DropdownBlocker>()->dropdown = this;
}

void Dropdown::AddRow(Toggle& pattern, int index) {
    SceneObject* object = Instantiate(*pattern.Owner(), pattern.Owner()->Parent());
    auto* toggle = object->GetComponent<Toggle>();
    const Option& option = options_[static_cast<size_t>(index)];
    object->name = Format("Item {0}: {1}", index, option.text);
    object->SetActive(true);
    if (auto* text = object->GetComponentInChildren<Text>(true)) text->SetText(option.text);
    // Marked before the callback is added, so that building the list can't choose a value or close
    // it.
    toggle->SetIsOnSilently(index == value_);
    // Runs whichever way the toggle turns: if a click switches the chosen row off, SetValue finds
    // nothing new, but the list still closes.
    toggle->onValueChanged.Add(Callback<void(bool)>(this, [this, index](bool) {
        SetValue(index);
        Hide();
    }));
}

// One below the other, in a list that grows with them, so that all can be scrolled to.
void Dropdown::StackRows(SceneObject& rows, float inset) {
    RectTransform* whole = RectOf(&rows);
    float height = inset;
    for (SceneObject* child : rows.Children()) {
        if (!whole || !RectOf(child) || !child->GetComponent<Toggle>()) continue;
        const float own = RectOf(child)->Size().y;
        RectOf(child)->SetInsetAndSize(1, height, own);
        height += own;
    }
    // With inset 4 and three rows of 20, the rows start at 4, 24 and 44, and height ends at 64. So
    // 68 are needed, and a list 28 high grows by 40. One that is large enough keeps its size.
    const float more = whole ? height + inset - whole->Size().y : 0;
    if (more <= 0) return;
    // Keeps the top edge in place by moving the list down by the share of the growth above its
    // pivot: 20 of 40 for a pivot at 0.5, nothing for one at 1.
    const Vec2 place = whole->AnchoredPosition() - Vec2(0, more * (1 - whole->Pivot().y));
    whole->SetSize(1, whole->Size().y + more);
    whole->SetAnchoredPosition(place);
}

void Dropdown::Hide() {
    if (list_) list_->Destroy();
    // Cleared at once, so that IsShown is false and Show can open a new list right away.
    list_ = nullptr;
}

}  // namespace engine
