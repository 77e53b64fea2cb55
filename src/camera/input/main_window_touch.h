#pragma once
// On the main window: what touches outside of all windows mean. MainUITouchController sees to the joystick, taps and
// pinches; MainWindowTouchSupport to what a tap has begun on, and to whether there is a joystick at all.

#include <span>

#include "engine/physics/collider.h"
#include "engine/platform/input.h"
#include "engine/reflect/type_info.h"
#include "engine/scene/component.h"

class SimpleJoystick;

class MainUITouchController : public engine::Component {
    TARN_TYPE(MainUITouchController, engine::Component, "MainUITouchController")
  public:
    static constexpr float MinResponseDistance = 5;  // pixels by which a pinch must change
    static void Describe(engine::TypeBuilder<MainUITouchController>& type);
    engine::Ref<SimpleJoystick> joystickScript;
    int activeJoystickFingerID = 0;  // the finger that taps
    float joyHeight = 1;
    float joyWidth = 0.5f;

    void SetJoystickOpen(bool value) { joystickEnable = value; }
    void EnableHitRaycasts(bool enable) { hitNavAndNpcFlg = enable; }
    void ResetJoystick();
    bool IsTouchable() const;  // for the joystick and taps
    // With a radius the four points around it count, too.
    bool IsPointerOverUIObject(engine::Vec2 screenPosition, float radius) const;
    bool IsTouchInJoystickRange(engine::Vec2 touchPosition) const;
    void TryEnableJoystick(engine::Vec2 touchPosition, int fingerId, float radius);  // a touch begins there
    void HandleSingleTouch(engine::Vec2 touchPosition);

    void Update() override;
    void FixedUpdate() override;

  private:
    static bool IsInNearView();
    void ChangeView(std::span<const engine::Touch> touches);
    void Pinch(const engine::Touch& first, const engine::Touch& second);

    float lastDist = 0;
    engine::Vec2 pointDownPos{0};
    bool hitNavAndNpcFlg = true;
    bool joystickEnable = true;
};

class MainWindowTouchSupport : public engine::Component {
    TARN_TYPE(MainWindowTouchSupport, engine::Component, "MainWindowTouchSupport")
  public:
    enum class Pattern : uint8_t { None, FreeControlRole, CloseRangeObserve, Cutscene, FullScreenUI };
    static void Describe(engine::TypeBuilder<MainWindowTouchSupport>& type);
    engine::Ref<SimpleJoystick> joystickScript;

    void SetJoystickActive(bool value);
    void UpdatePlayPattern();

    void Update() override;
    void FixedUpdate() override;

  private:
    bool IsTouchable() const;
    bool IsPointerOverUIElement(engine::Vec2 touchPosition) const;
    void OnSelectionBegan(engine::Vec2 touchPosition);
    void OnSelectionEnd(engine::Vec2 touchPosition, int fingerId, bool isValid);

    Pattern currentPlayPattern = Pattern::None;
    engine::Ref<engine::Collider> activeCollider;  // on which the first finger came down
};
