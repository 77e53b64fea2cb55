#pragma once
// The joystick of the main window. Its background comes to the finger; how far the finger is from the middle of it
// is the direction.

#include "engine/scene/component.h"
#include "engine/script/handles.h"
#include "engine/ui/event_system.h"

namespace engine {
class Image;
class RectTransform;
}  // namespace engine

class SimpleJoystick : public engine::Component, public engine::UiEventHandler {
    TARN_TYPE(SimpleJoystick, engine::Component, "SimpleJoystick")
  public:
    TARN_CLASS_ENUM(JoystickStep, int32_t, None, PreBegin, BeginDrag, Drag, End)

    SimpleJoystick()
        : UiEventHandler({engine::UiEventKind::PointerDown, engine::UiEventKind::PointerUp,
                          engine::UiEventKind::Drag}) {}
    static void Describe(engine::TypeBuilder<SimpleJoystick>& type);

    int joystickHandleDistance = 4;  // the knob goes as far as this part of the background
    engine::Ref<engine::SceneObject> realJoystick;
    engine::Ref<engine::SceneObject> fakeJoystick;  // shown while nobody steers

    JoystickStep joystickStep() const { return step_; }
    bool IsHeld() const { return step_ == JoystickStep::BeginDrag || step_ == JoystickStep::Drag; }
    void SetJoystickStep(JoystickStep curStop);
    void ResetJoystick();
    void SetJoystickActive(bool value, bool force);
    void SetPressRockerCallBack(engine::script::Table luaTable, engine::script::Function luaFunc);
    engine::Vec3 GetInputDirection() const { return inputVector; }
    void OnPointerDown(engine::UiEvent& event);
    void OnDrag(engine::UiEvent& event);
    void OnPointerUp(engine::UiEvent& event);
    void KeyBoardCaculateInputVector(engine::Vec2 dir);

    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;
    void Started() override;

  private:
    bool IsWhole() const { return background_ && knob_ && arrow_; }
    void CalculateInputVector(const engine::UiEvent& event);
    void TurnArrow(engine::Vec2 direction);

    engine::Ref<engine::RectTransform> background_;
    engine::Ref<engine::RectTransform> knob_;
    engine::Ref<engine::RectTransform> arrow_;
    engine::Vec3 inputVector{0};           // at most 1 long
    engine::Vec3 bgImageStartPosition{0};  // in its parent, since the window may be put away meanwhile
    JoystickStep step_ = JoystickStep::None;
    bool active = true;
    engine::script::Table luaCtrl1;
    engine::script::Function OnPressRocker;
};
