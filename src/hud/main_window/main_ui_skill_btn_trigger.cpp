/*
 * Turns touches on a skill button into calls of script functions, and runs the button's cool-down
 * display. After a press, Update watches the time and tells a long press once; a drag or the
 * release ends that watch. For the display, RegisterCDComponents has to come before
 * SkillBtnCDState, whose tween ends in EndCoolDown. The two halves meet in isCdActive: a press
 * sets it, and the end of a cool-down uses it up to show the effect.
 */
#include "hud/main_window/main_ui_skill_btn_trigger.h"

#include "camera/input/input_manager.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/base/time.h"
#include "engine/ui/animate.h"
#include "ui/ui_manager.h"
#include "ui/widgets/button_helper.h"
#include "ui/widgets/time_count_down_tool.h"

namespace {

bool TakesTouches() {
    return UIManager::Instance()->IsUIRootCanvasActiveTouch();
}

}  // namespace

void MainUISkillBtnTrigger::Describe(engine::TypeBuilder<MainUISkillBtnTrigger>& type) {
    using T = MainUISkillBtnTrigger;
    type.Fields<&T::useHandleDistance, &T::needPressTime, &T::deltaTime>();
}

// --- Touches

void MainUISkillBtnTrigger::SetLuaPointerCallback(Table table, Function funcDown, Function funcUp,
                                                  Function funcDownLong) {
    luaS = std::move(table);
    downCallback = std::move(funcDown);
    upCallback = std::move(funcUp);
    downLongCallback = std::move(funcDownLong);
}

// The table is ignored: drags are told with the one from SetLuaPointerCallback.
void MainUISkillBtnTrigger::SetLuadragCallback(const Table&, Function funcBeginDrag, Function funcDrag,
                                               Function funcEndDrag) {
    begindragCallback = std::move(funcBeginDrag);
    dragCallback = std::move(funcDrag);
    enddragCallback = std::move(funcEndDrag);
}

void MainUISkillBtnTrigger::Tell(const Function& function) const {
    function.Call(luaS, Owner());
}

void MainUISkillBtnTrigger::OnPointerDown(Event* event) {
    // Noted even while touches are blocked, so that the release finds its press.
    pointerDown = true;
    finger = event ? event->pointer : 0;
    if (!TakesTouches()) return;
    lastTime = engine::Time::NowExact();
    isStopDelta = false;
    if (downCallback) isCdActive = true;
    Tell(downCallback);
}

void MainUISkillBtnTrigger::OnPointerUp(Event*) {
    // An exit already counts as the release, so the pointer-up that follows it ends here.
    if (!std::exchange(pointerDown, false)) return;
    // Must come before isStopDelta is set, or a long press that ended within one slow frame would
    // never be told.
    CallGuarded([&] { Update(); });  // in a slow frame nobody has looked at the time yet
    isStopDelta = true;
    if (!TakesTouches()) return;
    // With the default times, a release after 0.3 s gives false and after 0.6 s true; after 0.8 s
    // it is true as well, and the long press has been told before it.
    upCallback.Call(luaS, Owner(), engine::Time::NowExact() - lastTime > static_cast<double>(needPressTime));
}

void MainUISkillBtnTrigger::OnPointerExit(Event* event) {
    if (!event || event->pointer == finger) OnPointerUp(event);  // others only glide over it
}

void MainUISkillBtnTrigger::Update() {
    if (!isStopDelta && engine::Time::NowExact() - lastTime > static_cast<double>(deltaTime)) TellLongPress();
}

void MainUISkillBtnTrigger::TellLongPress() {
    // Measured from 0, the time since the press becomes the whole game time, so the release that
    // follows counts as long.
    lastTime = 0;
    // Set before the call, so that a script that fails isn't called again in the next frame.
    isStopDelta = true;
    downLongCallback.Call(luaS);
}

void MainUISkillBtnTrigger::OnBeginDrag(Event*) {
    if (!TakesTouches()) return;
    // A finger that drags is no longer holding the button, so no long press follows.
    isStopDelta = true;
    Tell(begindragCallback);
}

void MainUISkillBtnTrigger::OnDrag(Event*) {
    if (TakesTouches()) Tell(dragCallback);
}

void MainUISkillBtnTrigger::OnEndDrag(Event*) {
    if (TakesTouches()) Tell(enddragCallback);
}

// It won't hear of the release.
void MainUISkillBtnTrigger::Disabled() {
    // A release that still comes in later is dropped by OnPointerUp.
    pointerDown = false;
    isStopDelta = true;
    if (!upper_rooms::isQuitting) InputManager::Instance()->ResetSkillBtnClickState();
}

// --- Cool-downs

void MainUISkillBtnTrigger::RegisterCDComponents(engine::Transform* mask, engine::Transform* icon,
                                                 engine::Transform* effect, bool) {
    cdMask = mask;
    skillIcon = icon;
    txtEffect = effect;
    // Without a mask the button shows no cool-down: SkillBtnCDState returns at once.
    if (!mask) return;
    mask->Owner()->SetActive(true);  // its parts wake up now, not in the first fight
    timeCounter = mask->GetComponent<TimeCountDownTool>();
    cdImage = mask->GetComponent<engine::Image>();
    if (!cdImage) LogMgr::LogErrorFormat("{0} has no image to show a cool-down", mask->Owner()->Path());
    if (timeCounter && timeCounter->text) {
        timeCounter->text->SetWraps(false);
        // Passes every digit a countdown can show through the text while it is active.
        timeCounter->text->SetText("1234567890");
    }
    mask->Owner()->SetActive(false);
}

// Scripts also reach this as OnDestroy. With cdMask empty, SkillBtnCDState does nothing and
// ShowMask touches neither part.
void MainUISkillBtnTrigger::removeCDComponents() {
    cdMask = skillIcon = nullptr;
    timeCounter = nullptr;
}

void MainUISkillBtnTrigger::ShowMask(bool isShown) {
    if (cdMask) cdMask->Owner()->SetActive(isShown);
    if (skillIcon) ButtonHelper::ImageGrayWithBlendColor(skillIcon.Get(), isShown);
}

void MainUISkillBtnTrigger::SkillBtnCDState(bool cdShow, float cdTime, float currentProgress) {
    if (!cdMask || !cdImage) return;
    // The tween of an earlier cool-down would otherwise go on and, at its end, hide the new mask
    // too soon.
    engine::Tween::Kill(cdImage.Get());
    ShowMask(cdShow);
    if (!cdShow) {
        // A cool-down called off like this shows no effect, but a press stays noted in isCdActive.
        isLongCoolDown = false;
        return;
    }
    constexpr float worthAnEffect = 3;  // seconds
    if (cdTime >= worthAnEffect) isLongCoolDown = true;
    cdImage->SetFillAmount(currentProgress);
    // cdTime is the time still left, not the full length: with 4 s and a progress of 0.5, the mask
    // empties from half to nothing in 4 s.
    engine::Fill(*cdImage, 0, cdTime)
        .SetEase(engine::Ease::Linear)
        .OnComplete([self = engine::Ref<MainUISkillBtnTrigger>(this)] {
            // The tween may outlast the button.
            if (self) self->EndCoolDown();
        });
    if (timeCounter) timeCounter->BeginCountDown(cdTime);
}

void MainUISkillBtnTrigger::EndCoolDown() {
    ShowMask(false);
    // A cool-down of 2 s without a press ends quietly, one of 5 s shows the effect. On a hidden
    // button the flags stay set for the next end.
    if (!(isCdActive || isLongCoolDown) || !Owner()->IsActiveInHierarchy()) return;
    isCdActive = isLongCoolDown = false;
    if (!txtEffect) return;
    txtEffect->Owner()->SetActive(false);  // so that it begins anew
    txtEffect->Owner()->SetActive(true);
}

void BindMainUISkillBtnTrigger(engine::script::Binder& binder) {
    using T = MainUISkillBtnTrigger;
    auto shown = binder.Class<T>();
    T::Bind(shown);
    shown
        .Methods<&T::SetLuaPointerCallback, &T::SetLuadragCallback, &T::RegisterCDComponents,
                 &T::removeCDComponents>()
        .Method<&T::SkillBtnCDState>(0.0f, 0.0f)
        .Method("OnDestroy", &T::removeCDComponents)
        .TakesNil();
}
