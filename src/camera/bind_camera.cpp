// What the scripts do with the cameras and with the player's touches and keys.

#include "appearance/dress/dress_actor.h"
#include "camera/camera_manager.h"
#include "camera/camera_parts.h"
#include "camera/input/input_manager.h"
#include "camera/input/main_window_touch.h"
#include "camera/input/simple_joystick.h"
#include "camera/view_strategies.h"
#include "core/bind_singleton.h"
#include "effects/image/image_effects.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/texture.h"
#include "engine/physics/collider.h"
#include "engine/script/curve.h"
#include "engine/ui/rect_transform.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"

using engine::script::Binder;
using engine::script::Overload;

// Binds the manager together with the camera modes, view settings and view strategies it works
// with. Where a member is passed as a template argument with no string, its script name can only
// come from the C++ name. Odd spellings such as GtePlayerCurrentDameraDataIndex or
// GetPalyerCameraControl are therefore part of the interface, and renaming one means changing the
// scripts that call it. A name given as text, such as ForceBack for forceBack, doesn't depend on
// the member's spelling.
void BindCameraManager(Binder& binder) {
    using M = CameraManager;
    // Distance and LookGroundAngle are bound with their setters, so an assignment in a script runs
    // SetDistance or SetLookGroundAngle. MyCameraDiyItem and ParaPosition are bound by getter
    // alone.
    binder.Class<CameraMode>("CameraMode")
        .Property<&CameraMode::Distance, &CameraMode::SetDistance>()
        .Property<&CameraMode::LookGroundAngle, &CameraMode::SetLookGroundAngle>()
        .Properties<&CameraMode::MyCameraDiyItem, &CameraMode::ParaPosition>()
        .Methods<&CameraMode::SetParamPosition, &CameraMode::SetTargetOffset, &CameraMode::GetTargetOffset,
                 &CameraMode::CaculateCameraPosition>();
    // Content stores these fields with a small letter.
    binder.Class<CameraDiyItem>()
        .Field("ForceBack", &CameraDiyItem::forceBack)
        .Field("TriggerBackTime", &CameraDiyItem::triggerBackTime)
        .Field("NoFollow", &CameraDiyItem::noFollow)
        .Properties<&CameraDiyItem::MaxDistance, &CameraDiyItem::MinDistance>()
        .Methods<&CameraDiyItem::GetCurrentDistanceCameraData>();
    // CameraIndex is a bare member here and isn't paired with SetCameraIndex as a Property would
    // be, so the setter runs only when a script calls it by name.
    binder.Class<BaseViewStrategy>("BaseViewStrategy")
        .Fields<&BaseViewStrategy::CameraIndex>()
        .Methods<&BaseViewStrategy::InitViewAlgorithm, &BaseViewStrategy::SetCameraIndex>();
    // The builder is kept in a variable so that the long list can be added in several statements,
    // all to the same class.
    auto manager = BindSingleton<M>(binder);
    // InitProgress reaches 1 once the cameras have been requested, not once they have arrived. A
    // script that needs the cameras themselves has to go through WaitDone.
    manager.Fields<&M::CurrentViewStrategy>()
        .Properties<&M::InitProgress, &M::DefaultCam, &M::PlayerCamera, &M::SpellVFXCamera, &M::IsPassiveMode,
                    &M::ActiveMode>()
        .Methods<&M::Init, &M::LoadAllCameras, &M::UnloadAllCameras, &M::SelectCamera, &M::DoesCameraExist,
                 &M::GetCamera, &M::GetPalyerCameraControl, &M::TargetCamera, &M::TargetCameraTransform2,
                 &M::CustomLateUpdate, &M::ActivateDefaultCameraManually, &M::OnEnterGame, &M::OnLeaveGame,
                 &M::OnSceneFinished, &M::OnSceneUnloaded, &M::OnSceneLoaded>();
    // FollowPlayer calls MoveCameraInstantly after it has set a new target, but TargetCamera
    // doesn't. A script that retargets by hand has to ask for the jump itself.
    manager
        .Methods<&M::ChangeViewMode, &M::ChangeViewStrategy, &M::GetCurrentViewStrategy, &M::ChangeViewIndex,
                 &M::SetPlayerCameraIndex, &M::IsPlayerCameraScaling, &M::IsPlayerCameraManuallyScaling,
                 &M::IsSwitching, &M::GetPlayerCurrentCameraData, &M::GtePlayerCurrentDameraDataIndex,
                 &M::ChangePlayerCameraDistance, &M::SwitchCameraMode, &M::PushPassiveMode,
                 &M::PopPassiveMode, &M::PushSenarioMode, &M::PopSenarioMode, &M::PushTransformMode,
                 &M::CameraTriggerInstantePosition, &M::MoveCameraInstantly, &M::ToggleSceneUICamera,
                 &M::GamePlayerCameraDisable, &M::GamePlayerCameraEnable, &M::GamePlayerCameraReset>();
    // The manager has two Shake functions, so &M::Shake alone would be ambiguous and the argument
    // types have to pick one. Both take a float and a vector first; the last two arguments, curves
    // or plain numbers, tell the calls apart. WaitDone and AddPlayerCamListener are bound after
    // TakesNil, apart from the rest, so keep that order when adding methods.
    manager
        .Methods<Overload<float, engine::Vec3, const engine::Curve&, const engine::Curve&>(&M::Shake),
                 Overload<float, engine::Vec3, float, float>(&M::Shake)>()
        .Methods<&M::PushAndPull, &M::SwitchMotionBlur, &M::FreezePlayerCameraPosition, &M::SwitchPlayback,
                 &M::SwitchEffect, &M::ToggleSoulCamera, &M::ToggleColorPP, &M::SwitchDeadColor,
                 &M::ToggleBloodScreenPP, &M::ShowWaterDrop, &M::ShowWaterDropScene, &M::ToggleShadowCtrl,
                 &M::ToggleSoulBrokenPP, &M::EnableUberPP, &M::ToggleClearOnlyCamera,
                 &M::ChangeDrawDepthCount>()
        .TakesNil()
        .Methods<&M::WaitDone, &M::AddPlayerCamListener>();
}

void BindCameraMen(Binder& binder) {
    using M = CameraMan;
    // Many of these are virtual, and a call through a pointer to a virtual member reaches the
    // override of the object's own class. Binding them once on the base therefore serves derived
    // cameras too. Shake has a single form here and needs no Overload.
    binder.Class<M>()
        .Properties<&M::CachedCam>()
        .Methods<&M::LinkCamara, &M::Mask, &M::Toggle, &M::ResetTransform, &M::TargetPlayer,
                 &M::TargetTransform2, &M::SwitchPlayback, &M::CustomLateUpdate, &M::Shake, &M::Pull,
                 &M::MotionBlur, &M::Fog, &M::FreezePosition, &M::EnableColorPP, &M::SetColorPPLutTexture,
                 &M::SetColorPPAdjust, &M::SetPPParam, &M::GetCurrentDistance, &M::EnableDOF,
                 &M::EnableDistanceFade, &M::ChangeDrawDepthCount, &M::ResetCameraPP>()
        .TakesNil();
    using P = PlayerCameraControl;
    // Kept in a variable for the same reason as the manager's builder: fields and properties
    // first, then two lists of methods.
    auto rig = binder.Class<P>();
    rig.Fields<&P::onFOVChanged, &P::callBackWheneScaleEnd, &P::IsScaling, &P::isSoul, &P::isLookVideo>()
        .Property<&P::CurrentCameraDiyItem, &P::SetCurrentCameraDiyItem>()
        .Property<&P::LastNoAddPosition, &P::SetLastNoAddPosition>()
        .Properties<&P::IsPassiveMode, &P::ActivatedCameraMode, &P::ActivatedMode, &P::CurrentCameraDataIndex,
                    &P::Switching, &P::ExternalControlling, &P::Cams, &P::Camera, &P::CF,
                    &P::IsEnableCamera>();
    // TakesNil is called after this list and before the next one. Which list a method stands in
    // may therefore matter when a script passes nil, so don't merge or reorder them for looks.
    rig.Methods<&P::TargetTransform2Imp, &P::TargetVideo, &P::SetTargetOffset, &P::SetCurrentCaremaIndex,
                &P::SwitchCameraMode, &P::PushPassiveMode, &P::PopPassiveMode, &P::CurrentPassiveMode,
                &P::PushSenarioMode, &P::PopSenarioMode, &P::OnPlayerAction, &P::ChangeCameraDistance,
                &P::ChangeGroundAngle, &P::TriggerInstantePosition, &P::MovePositionInstantly,
                &P::ClearLastStates, &P::QueryExternalControll, &P::ReleaseExternalControll,
                &P::ClearExternalControll>()
        .TakesNil();
    rig.Methods<&P::DisableCameras, &P::EnableCameras, &P::ResetCameras, &P::SetCameraControllerMode,
                &P::UpdatePlayerCamerasState, &P::ToggleSceneUICamera, &P::SetViewFrustumScale,
                &P::GetViewFrustumScale, &P::ActivateViewFrustum, &P::SetSoulState, &P::ResetEnableCamera,
                &P::CreateModeByType, &P::SetDofBlur, &P::EnableUberPP>();
}

void BindCameraParts(Binder& binder) {
    binder.Class<CameraVibration>().Methods<&CameraVibration::ShakeCamera>();
    // targetBone is bound as a bare member, so access to it runs none of the tracer's own code.
    binder.Class<CameraTargetDistanceTracer>()
        .Fields<&CameraTargetDistanceTracer::targetBone>()
        .Methods<&CameraTargetDistanceTracer::Target>()
        .TakesNil();
    binder.Class<PlayerCameraTransformMode>().Methods<&PlayerCameraTransformMode::Trigger>().TakesNil();
}

void BindInput(Binder& binder) {
    using I = InputManager;
    // Only InputManager is bound as a singleton here; the touch classes below are bound as
    // ordinary classes. ControllingActor has a setter, so assigning it runs SetControllingActor,
    // while the bare fields above it run no code.
    BindSingleton<I>(binder)
        .Fields<&I::touchLocationInMap, &I::fixedTouchPosition, &I::isAreaMapClick, &I::IsDragging,
                &I::preparingSkill>()
        .Property<&I::ControllingActor, &I::SetControllingActor>()
        .Properties<&I::RestrictingDir, &I::Restricting>()
        .Methods<&I::IsControllingProxy, &I::RestrictDir, &I::UpdateDragging, &I::MoveTo, &I::SelectTarget,
                 &I::OnSkillBtnDown, &I::OnSkillBtnUp, &I::ResetSkillBtnClickState,
                 &I::CanUseBoardToControl>()
        .TakesNil();
    using T = MainUITouchController;
    binder.Class<T>()
        .Methods<&T::SetJoystickOpen, &T::EnableHitRaycasts, &T::ResetJoystick, &T::IsTouchable,
                 &T::IsPointerOverUIObject, &T::IsTouchInJoystickRange, &T::HandleSingleTouch,
                 &T::TryEnableJoystick>();
    binder.Class<MainWindowTouchSupport>()
        .Methods<&MainWindowTouchSupport::SetJoystickActive, &MainWindowTouchSupport::UpdatePlayPattern>();
    using J = SimpleJoystick;
    // The getter of joystickStep is the data member itself and its setter is a function, so an
    // assignment in a script still runs SetJoystickStep. The same function is bound by name as
    // well, and both ways have the same effect.
    binder.Class<J>()
        .Property<&J::joystickStep, &J::SetJoystickStep>()
        .Methods<&J::SetPressRockerCallBack, &J::OnPointerDown, &J::OnPointerUp, &J::ResetJoystick,
                 &J::KeyBoardCaculateInputVector, &J::OnDrag, &J::GetInputDirection, &J::SetJoystickStep,
                 &J::SetJoystickActive>()
        .TakesNil();
}
