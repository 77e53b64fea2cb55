/*
 * Draws the on-screen joystick and turns the finger's place on it into a vector no longer than 1.
 * Started must have found the parts before the pointer events can move them. A press places the
 * background and computes a first vector, drags update it and send it to InputManager, and letting
 * go returns the parts and sends zero. Between drags MainUITouchController reads the vector while
 * the stick is held. Keys can feed in a direction without a press.
 */
#include "camera/input/simple_joystick.h"

#include "camera/input/input_manager.h"
#include "engine/base/guard.h"
#include "engine/gfx/camera.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"
#include "entity/model/actor.h"
#include "world/game.h"

using engine::Vec2;
using engine::Vec3;

void SimpleJoystick::Describe(engine::TypeBuilder<SimpleJoystick>& type) {
    type.Fields<&SimpleJoystick::joystickHandleDistance, &SimpleJoystick::realJoystick,
                &SimpleJoystick::fakeJoystick>();
}

void SimpleJoystick::Started() {
    if (!realJoystick || !fakeJoystick) return;
    // The order of the children matters: the first is the knob, the second the arrow.
    const auto children = realJoystick->Children();
    background_ = engine::RectOf(realJoystick.Get());
    knob_ = children.size() > 0 ? engine::RectOf(children[0]) : nullptr;
    arrow_ = children.size() > 1 ? engine::RectOf(children[1]) : nullptr;
    if (!IsWhole()) return;
    const auto corners = background_->WorldCorners();
    // Corners 1 and 3 lie opposite each other, so their mean is the middle. It is taken before
    // pivot and anchors change, and set again afterwards, so the background stays where the scene
    // put it.
    const Vec3 middle = (corners[1] + corners[3]) * 0.5f;
    background_->SetPivot(Vec2(0.5f));
    background_->SetAnchors(Vec2(0), Vec2(0));
    background_->SetPosition(middle);
    // Stored after the new pivot and anchors, because OnPointerUp sets it back under these.
    bgImageStartPosition = background_->LocalPosition();
    ResetJoystick();
}

void SimpleJoystick::SetJoystickStep(JoystickStep curStop) {
    step_ = curStop;
    if (!IsHeld()) inputVector = engine::zero3;
    if (realJoystick) realJoystick->SetActive(IsHeld());
    if (fakeJoystick) fakeJoystick->SetActive(!IsHeld());
}

void SimpleJoystick::ResetJoystick() {
    SetJoystickStep(JoystickStep::End);
    // Zero also tells the character to stop; hiding the stick alone would leave the last direction
    // in force.
    InputManager::Instance()->UpdateDragging(engine::zero3);
}

void SimpleJoystick::SetJoystickActive(bool value, bool force) {
    // Callers may repeat the same value freely; without this return each call would break off a
    // running hold.
    if (!force && value == active) return;
    active = value;
    ResetJoystick();
}

void SimpleJoystick::SetPressRockerCallBack(engine::script::Table luaTable,
                                            engine::script::Function luaFunc) {
    luaCtrl1 = std::move(luaTable);
    OnPressRocker = std::move(luaFunc);
}

void SimpleJoystick::HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) {
    switch (kind) {
        case engine::UiEventKind::PointerDown:
            return OnPointerDown(event);
        case engine::UiEventKind::PointerUp:
            return OnPointerUp(event);
        default:
            return OnDrag(event);
    }
}

void SimpleJoystick::OnPointerDown(engine::UiEvent& event) {
    const auto controller = luaCtrl1;  // the call may set others
    const auto tell = OnPressRocker;
    if (controller && tell) engine::CallGuarded("A press of the joystick", [&] { tell.Call(controller); });
    if (!active || !IsWhole()) return;
    const engine::RectTransform* area = engine::RectOf(Owner());
    // Unless it is fixed, the stick comes to the finger. This must precede CalculateInputVector,
    // which measures from the background's middle.
    if (!InputManager::Instance()->fixedTouchPosition && area) {
        const auto point = engine::ScreenToLocalPoint(*area, event.position, event.PressCamera());
        if (point) background_->SetLocalPosition({point->x, point->y, background_->LocalPosition().z});
    }
    CalculateInputVector(event);
    SetJoystickStep(JoystickStep::BeginDrag);
    game::CallFight("RefreshMainRoleShowState");
}

void SimpleJoystick::OnDrag(engine::UiEvent& event) {
    // One that was reset under the finger waits for the next press.
    if (!active || !IsWhole() || step_ == JoystickStep::End) return;
    // Set directly, since moving from BeginDrag to Drag changes nothing that is shown.
    if (step_ == JoystickStep::BeginDrag) step_ = JoystickStep::Drag;
    CalculateInputVector(event);
    InputManager::Instance()->UpdateDragging(inputVector);
}

void SimpleJoystick::OnPointerUp(engine::UiEvent&) {
    if (IsWhole()) {
        knob_->SetAnchoredPosition(Vec2(0));
        background_->SetLocalPosition(bgImageStartPosition);
    }
    ResetJoystick();
}

void SimpleJoystick::CalculateInputVector(const engine::UiEvent& event) {
    const auto point = engine::ScreenToLocalPoint(*background_, event.position, event.PressCamera());
    const Vec2 size = background_->SizeDelta();
    // A failed conversion keeps the former vector, and a size of zero would mean a division by
    // zero.
    if (!point || size.x == 0 || size.y == 0) return;
    // Half the size is a full push. On a background of 200 by 200, a finger at (60, -20) gives
    // (0.6, -0.2), and one at (150, 0) gives 1.5, cut to 1.
    Vec2 direction = *point * 2.0f / size;
    if (engine::Length(direction) > 1) direction = engine::Normalized(direction);
    inputVector = {direction, 0};
    if (joystickHandleDistance != 0) {
        // With a joystickHandleDistance of 2 the knob sits under the finger up to the rim: 0.6 *
        // 200 / 2 = 60. Larger values keep it nearer the middle.
        knob_->SetAnchoredPosition(direction * size / static_cast<float>(joystickHandleDistance));
    }
    TurnArrow(direction);
    arrow_->Owner()->SetActive(direction != Vec2(0));
}

// It runs along the rim.
void SimpleJoystick::TurnArrow(Vec2 direction) {
    const Vec2 way = engine::Normalized(direction);
    // Without a direction there is no angle to turn to, so the arrow keeps its last place.
    if (way == Vec2(0)) return;
    arrow_->SetRotation(engine::FromToRotation(engine::up3, {way, 0}));
    // For a size of 200 and a push to the right, this is (200 - 35) * 0.5 = 82.5 from the middle.
    arrow_->SetAnchoredPosition(way * (background_->SizeDelta() - 35.0f) * 0.5f);
}

void SimpleJoystick::KeyBoardCaculateInputVector(Vec2 dir) {
    // Two keys together are no faster than one: (1, 1) becomes about (0.71, 0.71). The step stays
    // as it is, so keys begin no hold.
    inputVector = {engine::Normalized(dir), 0};
    if (IsWhole()) TurnArrow(dir);
    InputManager::Instance()->UpdateDragging(inputVector);
}
