#pragma once
// On each skill button of the main window. Tells the window's script of presses, long presses, releases and drags; all its
// functions get the script's table first. Shows a cool-down: a mask that empties, a grey icon, seconds that count down, and
// an effect when the skill is ready again.

#include "engine/script/handles.h"
#include "ui/input/pointer_methods.h"

namespace engine {
class Image;
}
class TimeCountDownTool;

class MainUISkillBtnTrigger : public engine::Component, public PointerMethods<MainUISkillBtnTrigger> {
    TARN_TYPE(MainUISkillBtnTrigger, engine::Component, "MainUISkillBtnTrigger")
  public:
    using Event = engine::UiEvent;
    using Function = engine::script::Function;
    using Table = engine::script::Table;
    static void Describe(engine::TypeBuilder<MainUISkillBtnTrigger>& type);

    float useHandleDistance = 2;  // kept for the scripts
    // Seconds of game time since the press
    float needPressTime = 0.5f;  // a later release is told as a long one
    float deltaTime = 0.75f;     // a long press is told while the finger is still down

    void SetLuaPointerCallback(Table table, Function funcDown, Function funcUp, Function funcDownLong);
    // The table is that of the others.
    void SetLuadragCallback(const Table&, Function funcBeginDrag, Function funcDrag, Function funcEndDrag);

    // A press and a release without events are a tap that nobody made.
    void OnBeginDrag(Event* event = nullptr);
    void OnDrag(Event* event = nullptr);
    void OnEndDrag(Event* event = nullptr);
    void OnPointerDown(Event* event = nullptr);
    void OnPointerUp(Event* event = nullptr);
    void OnPointerExit(Event* event = nullptr);  // counts as the release

    // The mask needs an image; it may have a TimeCountDownTool.
    void RegisterCDComponents(engine::Transform* cdMask, engine::Transform* skillIcon,
                              engine::Transform* txtEffect, bool isHaveEffect);
    // `currentProgress` is the share of the mask that is left.
    void SkillBtnCDState(bool cdShow, float cdTime = 0, float currentProgress = 0);
    void removeCDComponents();

    void Update() override;
    void Disabled() override;

  private:
    void Tell(const Function& function) const;
    void TellLongPress();
    void ShowMask(bool isShown);
    void EndCoolDown();

    Table luaS;
    Function downCallback, upCallback, downLongCallback;
    Function begindragCallback, dragCallback, enddragCallback;

    double lastTime = 0;  // of the last press; 0 once it was told as a long one
    int finger = 0;       // that has pressed
    bool pointerDown = false;
    bool isStopDelta = true;  // nobody waits for a long press
    // The effect is to show when the skill is ready: since a press; since the cool-down is a long one.
    bool isCdActive = false, isLongCoolDown = false;
    engine::Ref<engine::Transform> cdMask, skillIcon, txtEffect;
    engine::Ref<engine::Image> cdImage;
    engine::Ref<TimeCountDownTool> timeCounter;
};
