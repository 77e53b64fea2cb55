/*
 * Shows cards on a tilted turntable that is dragged or turned by script. The markers are placed on
 * a circle under transLocation, while the cards lie apart from them under avatorRoot; UpdateCards
 * projects each marker onto the canvas and puts its card there, scaled and sorted by nearness.
 * InitTurnView has to run first, since it finds the canvas and measures the centre and the front
 * direction. Dragging turns the table directly, and both the end of a drag and
 * MoveToTargetPosByIndex finish through TurnTo. beginEulerZ keeps the resting angle between turns.
 */
#include "ui/widgets/custom_turn_round.h"

#include <algorithm>
#include <cmath>

#include "engine/base/console.h"
#include "engine/scene/template.h"
#include "engine/script/binder.h"
#include "engine/ui/animate.h"
#include "engine/ui/screen_points.h"
#include "ui/input/vui_drag_handler.h"
#include "ui/ui_manager.h"

using engine::SceneObject;
using engine::Transform;
using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float tilt = 60;
constexpr float pixelsPerDegree = 3.1415f;
// The id under which turns are started, so that KillById can end them by name.
constexpr const char* turning = "OnTurntableEndDrag DORotate";

}  // namespace

void CustomTurnRound::Describe(engine::TypeBuilder<CustomTurnRound>& type) {
    using T = CustomTurnRound;
    type.Fields<&T::transTurnTable, &T::transLocation, &T::transLocationItem, &T::avatorRoot,
                &T::avatorPrefab, &T::centerItemPict, &T::radius, &T::minScale, &T::avaterCount,
                &T::halfSize>();
}

// The function is called at the end of InitTurnView, so it has to be registered before that.
void CustomTurnRound::RegisterLuaEvent(engine::script::Table table, engine::script::Function func) {
    eventTable = std::move(table);
    eventFunc = std::move(func);
}

// --- Cards

bool CustomTurnRound::HasParts() const {
    // The card template needs a RectTransform, because cards are kept and moved as such.
    return transTurnTable && transLocation && transLocationItem && avatorRoot && avatorPrefab &&
           engine::RectOf(avatorPrefab.Get());
}

void CustomTurnRound::InitTurnView(int count) {
    canvasRectTrans = UIManager::Instance()->CanvasRoot();
    if (!canvasRectTrans || !HasParts()) {
        engine::LogError("{0} lacks the canvas or a part of its template", DisplayText());
        return;
    }
    if (count < 1 || count > mostCards)
        engine::LogError("{0} shows 1 to {1} cards, not {2}", DisplayText(), mostCards, count);
    avaterCount = std::clamp(count, 0, mostCards);
    // A turn still running would go on changing the angle that is set and measured next.
    engine::Tween::KillById(transTurnTable.Get(), turning);
    transTurnTable->SetEuler({tilt, 0, 0});
    m_vTuntableOriginAngel = transTurnTable->LocalEuler();
    // Measured after the table is set upright again; the scaling in UpdateCards compares against
    // these two.
    originPos = PlaceOf(*transTurnTable);
    refDir = engine::Normalized(PlaceOf(*transLocationItem) - originPos);
    beginEulerZ = 0;  // as the table stands again
    // Cards are made only if none is left; otherwise the present ones are used again.
    if (std::ranges::none_of(avatars_, [](const Avatar& avatar) { return bool(avatar.card); })) {
        CreateCards();
    } else {
        for (const Avatar& avatar : avatars_) {
            if (avatar.card) avatar.card->SetLocalScale(engine::one3);
        }
    }
    UpdateCards();
    // Copies, so that the script may register another function or destroy this component during
    // the call.
    const engine::script::Table table = eventTable;
    const engine::script::Function func = eventFunc;
    if (func && table) CallGuarded([&] { func.Call(table); });
}

void CustomTurnRound::CreateCards() {
    for (const Avatar& avatar : std::exchange(avatars_, {})) {  // a script has cleared the cards away
        if (avatar.marker) avatar.marker->Destroy();
    }
    const int32_t step = avaterCount > 0 ? 360 / avaterCount : 0;
    for (int32_t k = 1; k <= avaterCount; ++k) {
        SceneObject* marker = engine::Instantiate(*transLocationItem->Owner(), transLocation->Owner());
        marker->name = "pos" + std::to_string(k);
        marker->SetActive(true);
        const float angle = static_cast<float>(k - 1) * 2 * engine::pi / static_cast<float>(avaterCount);
        marker->GetTransform()->SetLocalScale(engine::one3);
        marker->GetTransform()->SetEuler(engine::zero3);
        // Card 1 stands at (0, radius), and the rest follow counter-clockwise: of four, card 2 is
        // at (-radius, 0). Turning the table by minus a marker's angle brings it to where card 1
        // began.
        marker->GetTransform()->SetLocalPosition({-radius * std::sin(angle), radius * std::cos(angle), -10});

        SceneObject* card = engine::Instantiate(*avatorPrefab, avatorRoot->Owner());
        card->name = "item" + std::to_string(k);
        card->SetActive(true);
        card->GetTransform()->SetLocalPosition(engine::one3);
        card->GetTransform()->SetLocalScale(engine::one3);
        // The table angle that brings card k to the first place, taken the short way round. With
        // eight cards and a halfSize of 4 the step is 45: card 3 gets -90, card 5 gets 180 and
        // card 6 gets 135, the same as -225.
        const int32_t front = k <= halfSize ? -(k - 1) * step : 180 - step * (k - halfSize - 1);
        avatars_.push_back({marker, engine::RectOf(card), static_cast<float>(front)});
    }
    if (avatars_.empty()) return;
    ListenTo(transTurnTable->Owner());
    // A drag may begin on a card as well as on the table behind it.
    for (const Avatar& avatar : avatars_) ListenTo(avatar.card->Owner());
}

void CustomTurnRound::ListenTo(SceneObject* object) {
    using T = CustomTurnRound;
    VuiDragHandler* handler = VuiDragHandler::Get(object);
    for (const auto& [event, method] : {std::pair(&handler->onBeginDrag, &T::OnTurntableBeginDrag),
                                        std::pair(&handler->onDrag, &T::OnTurntableDrag),
                                        std::pair(&handler->onEndDrag, &T::OnTurntableEndDrag)}) {
        // Removing first keeps a repeated registration from calling the method twice for one
        // event.
        event->Remove(this, method);
        event->Add(this, method);
    }
}

// The canvas faces the screen, so what stands on the tilted turntable is seen from the front.
Vec2 CustomTurnRound::PlaceOf(const Transform& transform) const {
    const Vec2 point(transform.Position());
    return engine::ScreenToLocalPoint(*canvasRectTrans, point, nullptr).value_or(Vec2(0));
}

void CustomTurnRound::UpdateCards() {
    if (!canvasRectTrans) return;
    for (const Avatar& avatar : avatars_) {
        if (!avatar.marker || !avatar.card) continue;
        const Vec2 place = PlaceOf(*avatar.marker->GetTransform());
        avatar.card->SetAnchoredPosition(place);
        // The cosine between the card's direction and the front: 1 in front, -1 at the back. With
        // a minScale of 0.5 the scale is 1.25 in front, cut to 1, then 0.75 at the side, and 0.25
        // at the back, raised to 0.5.
        const float towardsFront = glm::dot(engine::Normalized(place - originPos), refDir);
        const float scale = std::min(std::max((minScale + towardsFront + 1) * 0.5f, minScale), 1.0f);
        avatar.card->SetLocalScale(Vec3(scale));
    }
    SortCards();
}

// What stands lower on the screen is nearer, and drawn later.
void CustomTurnRound::SortCards() {
    std::vector<engine::RectTransform*> cards;
    for (const Avatar& avatar : avatars_) {
        if (avatar.card) cards.push_back(avatar.card.Get());
    }
    // Stable, so that cards at the same height don't change places from one update to the next.
    std::stable_sort(cards.begin(), cards.end(), [](const auto* a, const auto* b) {
        return a->LocalPosition().y > b->LocalPosition().y;
    });
    int place = 0;
    for (const engine::RectTransform* card : cards) card->Owner()->SetSiblingIndex(place++);
    // With six cards the picture gets index 5, which the nearest card was given just before.
    if (centerItemPict && place > 0) centerItemPict->Owner()->SetSiblingIndex(place - 1);
}

// --- Turning

void CustomTurnRound::OnTurntableBeginDrag(SceneObject*, engine::UiEvent& event) {
    // A second finger is ignored while the first one drags.
    if (isBeginDrag && event.pointer != finger_) return;
    isBeginDrag = true;
    finger_ = event.pointer;
    beginPointerX = event.position.x;
}

void CustomTurnRound::OnTurntableDrag(SceneObject*, engine::UiEvent& event) {
    if (!isBeginDrag || event.pointer != finger_ || !transTurnTable) return;
    // Follows the finger by each event's own movement: 100 pixels turn the table by about 31.8
    // degrees.
    transTurnTable->Rotate({0, 0, event.delta.x / pixelsPerDegree});
    UpdateCards();
}

void CustomTurnRound::OnTurntableEndDrag(SceneObject*, engine::UiEvent& event) {
    if (!isBeginDrag || event.pointer != finger_) return;
    isBeginDrag = false;
    // avaterCount is also a field of the template. At 0 the division below would fail.
    if (avaterCount < 1 || avaterCount > mostCards) return;  // there are no steps
    const float angle = (event.position.x - beginPointerX) / pixelsPerDegree;
    const int32_t step = 360 / avaterCount, threshold = 180 / avaterCount;
    // Beyond half a step the table goes on to the nearest whole one, else back to where it rested.
    // With eight cards, 200 pixels are about 63.7 degrees, or 1.4 steps of 45, so it moves on by
    // 45.
    if (std::fabs(angle) > static_cast<float>(threshold)) {
        beginEulerZ += engine::RoundHalfEven(angle / static_cast<float>(step)) * static_cast<float>(step);
        // Takes off one full turn: 315 plus 90 gives 405 and becomes 45.
        if (std::fabs(beginEulerZ) >= 360) beginEulerZ -= std::copysign(360.0f, beginEulerZ);
    }
    TurnTo(beginEulerZ, 0.2f);
}

void CustomTurnRound::MoveToTargetPosByIndex(int index, float delayTime) {
    // The index counts from 1, and a drag in progress takes precedence.
    if (isBeginDrag || index < 1 || static_cast<size_t>(index) > avatars_.size()) return;
    // Stored as the resting angle, so that the next drag counts its steps from here.
    beginEulerZ = avatars_[static_cast<size_t>(index) - 1].frontAngle;
    TurnTo(beginEulerZ, delayTime);
}

// An earlier turn that takes longer would have the last word.
void CustomTurnRound::TurnTo(float angle, float seconds) {
    if (!transTurnTable) return;
    engine::Tween::KillById(transTurnTable.Get(), turning);
    // Keeps the x and y angles that InitTurnView measured, and with them the tilt. The cards
    // aren't children of the markers, so they have to be placed again on each update of the turn.
    engine::TurnEuler(*transTurnTable, {m_vTuntableOriginAngel.x, m_vTuntableOriginAngel.y, angle}, seconds)
        .SetId(turning)
        .OnUpdate([self = engine::Ref<CustomTurnRound>(this)] {
            if (self) self->UpdateCards();
        });
}

void BindCustomTurnRound(engine::script::Binder& binder) {
    using T = CustomTurnRound;
    binder.Class<T>()
        .Methods<&T::InitTurnView, &T::RegisterLuaEvent, &T::MoveToTargetPosByIndex>()
        .TakesNil();
}
