/*
 * Lets a player drag pieces onto their slots and tells a script once each slot has its piece. A
 * press reaches PuzzleSegment::HandleEvent, which has the controller Pick the piece; Update then
 * moves it with the pointer until the release leads to JudgeSegmetPos. That fixes the piece in its
 * slot or leaves it where it was dropped. The controller holds one dragged piece at a time,
 * together with the pointer that drags it.
 */
#include "ui/puzzle/puzzle_game_ctrl.h"

#include "audio/wwise_manager.h"
#include "engine/base/console.h"
#include "engine/platform/input.h"
#include "engine/script/binder.h"
#include "engine/tween/tween.h"
#include "engine/ui/screen_points.h"
#include "ui/ui_manager.h"

namespace {

// Null once it is up. The mouse, which events number -1, is a touch, too.
const engine::Touch* TouchOf(int pointer) {
    for (const engine::Touch& touch : engine::Input::Get().Touches()) {
        const bool isUp =
            touch.phase == engine::TouchPhase::Ended || touch.phase == engine::TouchPhase::Cancelled;
        if (!isUp && (touch.isMouse ? -1 : touch.finger) == pointer) return &touch;
    }
    return nullptr;
}

}  // namespace

void PuzzleGameCtrl::Describe(engine::TypeBuilder<PuzzleGameCtrl>& type) {
    type.Fields<&PuzzleGameCtrl::slots>();
}

void PuzzleGameCtrl::InitLua(engine::script::Table table, engine::script::Function function) {
    luactrl = std::move(table);
    luafunc = std::move(function);
}

// Empty when this object has no rectangle or the point can't be converted; callers then leave the
// piece where it is.
std::optional<engine::Vec2> PuzzleGameCtrl::LocalPoint(engine::Vec2 screenPosition) const {
    const auto* area = dynamic_cast<const engine::RectTransform*>(GetTransform());
    return area ? engine::ScreenToLocalPoint(*area, screenPosition, UIManager::Instance()->UICamera())
                : std::nullopt;
}

void PuzzleGameCtrl::Update() {
    // Both are tested because scripts can set the flag and the piece separately.
    if (!isPickedSegment || !pickedSegment) return;
    const engine::Touch* touch = TouchOf(pointer_);
    // Without a live touch of that number the piece follows the mouse position.
    if (const auto place = LocalPoint(touch ? touch->position : engine::Input::Get().MousePosition())) {
        pickedSegment->SetLocalPosition(place->x, place->y);
    }
}

void PuzzleGameCtrl::Pick(PuzzleSegment& segment, int pointer) {
    pickedSegment = &segment;
    isPickedSegment = true;
    pointer_ = pointer;
}

bool PuzzleGameCtrl::IsHeldByAnother(int pointer) const {
    // The last test matters when a finger has gone without its release arriving here: the piece
    // then no longer counts as held, and another finger can pick one.
    return isPickedSegment && pickedSegment && pointer_ != pointer && TouchOf(pointer_);
}

void PuzzleGameCtrl::JudgeSegmetPos(engine::Vec2 screenPosition) {
    PuzzleSegment* piece = isPickedSegment ? pickedSegment.Get() : nullptr;
    if (!piece) return;
    // The drag ends before anything else happens, so Update can't move the piece out of its slot
    // again and a second release finds nothing to judge.
    isPickedSegment = false;
    pickedSegment = nullptr;
    // A negative index becomes a huge number here and fails the bounds check below, like one that
    // is too large. With five slots, index 3 is still refused, as only three places are recorded.
    const auto index = static_cast<size_t>(piece->Index);
    const engine::RectTransform* slot =
        index < std::min(slots.size(), semgetstack.size()) ? slots[index].Get() : nullptr;
    if (!slot) engine::LogError("{0} has no place for piece {1}", DisplayText(), piece->Index);
    if (slot && engine::ContainsScreenPoint(*slot, screenPosition, UIManager::Instance()->UICamera())) {
        semgetstack[index] = piece->Index;
        // The slot's local position is used as the piece's anchored one, so slots and pieces need
        // to be laid out in the same space.
        piece->SetLocalPosition(slot->LocalPosition().x, slot->LocalPosition().y);
        piece->DisEndable();
        TarnGame::WwiseManager::Instance()->PostEvent("Play_ui_page", nullptr);
        PuzzleComplete();
    } else if (const auto place = LocalPoint(screenPosition)) {
        piece->SetLocalPosition(place->x, place->y);
    }
}

bool PuzzleGameCtrl::PuzzleComplete() const {
    for (size_t i = 0; i < semgetstack.size(); ++i) {
        // Places start at -1 and are only filled by the piece of the same index, so this finds
        // those still empty: 0, -1, 2 ends at the second. The script is called on every call that
        // finds the picture whole, and true comes back even without a script.
        if (semgetstack[i] != static_cast<int>(i)) return false;
    }
    // The script may close the window, and this with it.
    const auto call = [function = luafunc, window = luactrl] { function.Call(window); };
    if (luactrl && luafunc) engine::CallGuarded("PuzzleComplete", call);
    return true;
}

void PuzzleSegment::Describe(engine::TypeBuilder<PuzzleSegment>& type) {
    type.Fields<&PuzzleSegment::puzzleGameCtrl, &PuzzleSegment::Index>();
}

void PuzzleSegment::SetLocalPosition(float x, float y) {
    if (auto* rect = dynamic_cast<engine::RectTransform*>(GetTransform())) rect->SetAnchoredPosition({x, y});
}

void PuzzleSegment::DisEndable() {
    enablePick = false;
    // Below those that still move.
    if (const engine::SceneObject* parent = Owner()->Parent(); parent && puzzleGameCtrl) {
        // With seven children and three slots this gives 4, the lowest of the last three
        // positions. It takes the pieces to be the parent's last children, as many as there are
        // slots.
        Owner()->SetSiblingIndex(static_cast<int>(parent->Children().size() - puzzleGameCtrl->slots.size()));
    }
}

void PuzzleSegment::HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) {
    if (!enablePick) return;
    if (!puzzleGameCtrl) {
        // Switched off so that the error is logged once and not at each press.
        enablePick = false;
        return engine::LogError("{0} belongs to no puzzle", DisplayText());
    }
    // This also drops the release of a second finger, which would otherwise put down the piece
    // that the first one is dragging.
    if (puzzleGameCtrl->IsHeldByAnother(event.pointer)) return;
    if (kind == engine::UiEventKind::PointerUp) return puzzleGameCtrl->JudgeSegmetPos(event.position);
    puzzleGameCtrl->Pick(*this, event.pointer);
    playAni();
    Owner()->SetAsLastSibling();
}

void PuzzleSegment::playAni() {
    engine::Transform* place = GetTransform();
    const auto scale = [place = engine::Ref(place)](const engine::Vec3& value) {
        place->SetLocalScale(value);
    };
    // Starts from the present scale, so a piece picked up again during its pulse doesn't jump, and
    // ends at 1 whatever the scale was before.
    engine::Tween::Values(place, place->LocalScale(), engine::Vec3(1.2f), 0.1f, scale)
        .OnComplete([place, scale] {
            engine::Tween::Values(place, engine::Vec3(1.2f), engine::Vec3(1), 0.1f, scale);
        });
}

void BindPuzzle(engine::script::Binder& binder) {
    using P = PuzzleGameCtrl;
    binder.Class<P>()
        .Property<&P::IsPickedSegment, &P::SetIsPickedSegment>()
        .Property<&P::PickedSegment, &P::SetPickedSegment>()
        .Methods<&PuzzleGameCtrl::InitLua, &PuzzleGameCtrl::JudgeSegmetPos, &PuzzleGameCtrl::PuzzleComplete>()
        .TakesNil();
    binder.Class<PuzzleSegment>()
        .Methods<&PuzzleSegment::SetSegnebt, &PuzzleSegment::SetLocalPosition, &PuzzleSegment::DisEndable,
                 &PuzzleSegment::playAni>();
}
