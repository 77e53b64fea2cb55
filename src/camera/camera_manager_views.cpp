// The views that the player steps through, and what goes on to his camera.

#include "camera/camera_manager.h"
#include "camera/view_strategies.h"
#include "effects/performance_manager.h"
#include "engine/scene/scene_object.h"
#include "entity/model/actor.h"
#include "world/game.h"

void CameraManager::InitViewStrategy() {
    CurrentViewStrategy = 0;
    // A second call puts the index back to 0 but keeps the objects, so pointers that were given
    // out stay valid.
    if (!strategies_.empty()) return;  // scripts may hold them
    using Windows = BaseViewStrategy::Windows;
    // strategies_ owns the objects and the lists hold bare pointers to them. The vector may grow
    // while the lists are being filled, because that moves the unique_ptrs and not what they point
    // to.
    const auto make = [this](auto... arguments) {
        return strategies_.emplace_back(std::make_unique<BaseViewStrategy>(arguments...)).get();
    };
    // One object heads three lists, so index 0 means the same view on foot, mounted and
    // transformed.
    BaseViewStrategy* normal = make(0, Windows::Show, "OnNormalViewStrategy");
    List_ViewStrategy = {normal, make(7, Windows::Hide, "OnFullBodyViewStrategy"),
                         make(8, Windows::Hide, "OnHalfBodyViewStrategy")};
    List_ViewStrategyRide = {normal, make(6, Windows::Hide)};
    List_ViewStrategyBoss = {normal, make(9, Windows::Hide)};
    List_ViewStrategyAerial = {make(10, Windows::Keep)};
}

// Aerial view goes before transforming, and transforming before a mount. Without a controlled
// actor the list for walking is used. Besides choosing, the aerial case sets the index to 0, as
// its list has a single entry.
const CameraManager::Strategies& CameraManager::GetModePtr() {
    if (viewMode == ViewMode::AerialView) {
        CurrentViewStrategy = 0;
        return List_ViewStrategyAerial;
    }
    Actor* actor = game::Controlled();
    if (actor && actor->IsTransforming()) return List_ViewStrategyBoss;
    return actor && actor->HasMount() ? List_ViewStrategyRide : List_ViewStrategy;
}

void CameraManager::ChangeViewMode(ViewMode vm) {
    viewMode = vm;
    // An index belongs to the list it was counted in, so a new mode begins at its first view.
    CurrentViewStrategy = 0;
    OnViewStrategyChanged(GetModePtr());
}

// Goes one view on or back and stops at the ends instead of wrapping round. On foot there are
// three views, so last is 2: from 2 there is no way on, from 0 no way back. In aerial view last is
// 0 and both directions return here. Nothing changes while a passive mode holds the camera, while
// it scales or without a controlled actor.
void CameraManager::ChangeViewStrategy(bool handFlg) {
    if (IsPassiveMode()) return;
    const Strategies& list = GetModePtr();
    if (IsPlayerCameraScaling() || !game::Controlled()) return;
    const int last = static_cast<int>(list.size()) - 1;
    if (handFlg ? CurrentViewStrategy < 1 : CurrentViewStrategy >= last) return;
    CurrentViewStrategy += handFlg ? -1 : 1;
    OnViewStrategyChanged(list);
}

void CameraManager::OnViewStrategyChanged(const Strategies& list) {
    // The actor's commands are stopped before the view changes, even if the list turns out to be
    // empty.
    if (Actor* actor = game::Controlled()) actor->ForceStopAllCommands();
    if (list.empty()) return;
    // The index may come from a longer list or from outside, as the field is public: 2 becomes 1
    // in the list for riding. The check for an empty list has to come first, since std::clamp
    // needs an upper bound that isn't below the lower one.
    CurrentViewStrategy = std::clamp(CurrentViewStrategy, 0, static_cast<int>(list.size()) - 1);
    list[static_cast<size_t>(CurrentViewStrategy)]->InitViewAlgorithm();
}

BaseViewStrategy* CameraManager::GetCurrentViewStrategy() const {
    Actor* actor = game::Controlled();
    if (!actor) return nullptr;
    const Strategies& list = actor->HasMount() ? List_ViewStrategyRide : List_ViewStrategy;
    // Being const, this doesn't correct the index as OnViewStrategyChanged does. Index 2, chosen
    // on foot, is outside the two views for riding and gives null until the index is set again, so
    // callers must expect null.
    const bool isInside = CurrentViewStrategy >= 0 && CurrentViewStrategy < static_cast<int>(list.size());
    return isInside ? list[static_cast<size_t>(CurrentViewStrategy)] : nullptr;
}

void CameraManager::SetPlayerCameraIndex(int i, int index) {
    if (PlayerCamera()) PlayerCamera()->SetCurrentCaremaIndex(i, false, index);
}

bool CameraManager::IsPassiveMode() const {
    return PlayerCamera() && PlayerCamera()->IsPassiveMode();
}
// True for manual scaling as well as for the other kinds; ChangeViewStrategy waits for all of them
// to stop.
bool CameraManager::IsPlayerCameraScaling() const {
    return PlayerCamera() && PlayerCamera()->IsScaling != PlayerCameraControl::ScalingMode::Stop;
}
bool CameraManager::IsPlayerCameraManuallyScaling() const {
    return PlayerCamera() && PlayerCamera()->IsScaling == PlayerCameraControl::ScalingMode::Manual;
}
bool CameraManager::IsSwitching() const {
    return PlayerCamera() && PlayerCamera()->Switching();
}
// Top is also the answer without a rig, so it doesn't prove that a camera is there.
CameraFollowType CameraManager::ActiveMode() const {
    return PlayerCamera() ? PlayerCamera()->ActivatedMode() : CameraFollowType::Top;
}
std::shared_ptr<CameraDiyItem> CameraManager::GetPlayerCurrentCameraData() const {
    return PlayerCamera() ? PlayerCamera()->CurrentCameraDiyItem() : nullptr;
}
// -1 tells that there is no rig.
int CameraManager::GtePlayerCurrentDameraDataIndex() const {
    return PlayerCamera() ? PlayerCamera()->CurrentCameraDataIndex() : -1;
}
void CameraManager::ChangePlayerCameraDistance(float variation) {
    if (PlayerCamera()) PlayerCamera()->ChangeCameraDistance(variation);
}
// Without a rig callBack is dropped and not called, so nothing may depend on its being run.
void CameraManager::SwitchCameraMode(CameraFollowType type, const PlayerCameraControl::ModeCall& callBack) {
    if (PlayerCamera()) PlayerCamera()->SwitchCameraMode(type, callBack);
}
// The returned mode is what PopPassiveMode takes to end it, so the caller has to keep it. It is
// null without a rig.
PlayerCameraControl::Mode CameraManager::PushPassiveMode(const CameraDiyItem& modeDef) {
    return PlayerCamera() ? PlayerCamera()->PushPassiveMode(modeDef) : nullptr;
}
bool CameraManager::PopPassiveMode(const PlayerCameraControl::Mode& mode) {
    return PlayerCamera() && PlayerCamera()->PopPassiveMode(mode);
}
bool CameraManager::PushSenarioMode(int sIndex, engine::Transform* targetNpc) {
    return PlayerCamera() && PlayerCamera()->PushSenarioMode(sIndex, targetNpc);
}
bool CameraManager::PopSenarioMode() {
    return PlayerCamera() && PlayerCamera()->PopSenarioMode();
}

PlayerCameraControl::Mode CameraManager::PushTransformMode(engine::Transform* targetTransform,
                                                           float distance) {
    if (!PlayerCamera()) return nullptr;
    // The target goes to the rig before the mode is pushed, so that the mode finds it when it
    // starts.
    PlayerCamera()->TargetTransform2Imp(targetTransform);
    CameraDiyItem item;
    item.name = "AutoTransformItem";
    item.type = CameraFollowType::Transform;
    // The item gets one set of camera data, in which the distance alone differs from the defaults.
    item.cameraDataList.emplace_back().distance = distance;
    return PushPassiveMode(item);
}

void CameraManager::CameraTriggerInstantePosition() {
    if (PlayerCamera()) PlayerCamera()->TriggerInstantePosition();
}
void CameraManager::MoveCameraInstantly() {
    if (PlayerCamera()) PlayerCamera()->MovePositionInstantly();
}
// Without a rig the callback is lost; it isn't kept for a rig that loads later. Listeners have to
// be added once the player's camera is there.
void CameraManager::AddPlayerCamListener(engine::Callback<void(float)> callback) {
    if (PlayerCamera()) PlayerCamera()->onFOVChanged.Add(std::move(callback));
}
void CameraManager::TriggerPlayerAction(std::string_view actionEvent) {
    if (PlayerCamera()) PlayerCamera()->OnPlayerAction(actionEvent);
}
void CameraManager::SwitchPlayerCamera(bool on) {
    if (PlayerCamera()) PlayerCamera()->Owner()->SetActive(on);
}
void CameraManager::ToggleSceneUICamera(bool toggle) {
    if (PlayerCamera()) PlayerCamera()->ToggleSceneUICamera(toggle);
}
void CameraManager::ChangeDrawDepthCount(int count) {
    if (PlayerCamera()) PlayerCamera()->ChangeDrawDepthCount(count);
}
// False can mean that there is no rig as well as that the rig itself answered false. The same
// holds for enabling and resetting.
bool CameraManager::GamePlayerCameraDisable(bool playerCam, bool fxCam, bool soulCam,
                                            PlayerCameraOccupier occupier) {
    return PlayerCamera() && PlayerCamera()->DisableCameras(playerCam, fxCam, soulCam, occupier);
}
bool CameraManager::GamePlayerCameraEnable(bool playerCam, bool fxCam, bool soulCam,
                                           PlayerCameraOccupier occupier) {
    return PlayerCamera() && PlayerCamera()->EnableCameras(playerCam, fxCam, soulCam, occupier);
}
bool CameraManager::GamePlayerCameraReset(bool playerCam, bool fxCam, bool soulCam,
                                          PlayerCameraOccupier occupier) {
    return PlayerCamera() && PlayerCamera()->ResetCameras(playerCam, fxCam, soulCam, occupier);
}

// --- Movement of the default camera

bool CameraManager::Shake(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                          const engine::Curve& shakeMaxOffsetCurve) {
    // This and the methods below go to the default CameraMan and not to the rig. Their result
    // tells whether the call was passed on, not how the movement went.
    if (!defaultCameraMan) return false;
    defaultCameraMan->Shake(shakeTime, shakeDirection, shakeSpeedCurve, shakeMaxOffsetCurve);
    return true;
}

bool CameraManager::PushAndPull(float offset, float speed) {
    if (defaultCameraMan) defaultCameraMan->Pull(offset, speed);
    return static_cast<bool>(defaultCameraMan);
}

bool CameraManager::SwitchMotionBlur(bool on) {
    // Needs a quality above 1. At 1 or below the blur is left as it is and the caller gets false,
    // the same as without a camera.
    if (!defaultCameraMan || PerformanceManager::Instance()->CurrentQuality() <= 1) return false;
    defaultCameraMan->MotionBlur(on);
    return true;
}

bool CameraManager::FreezePlayerCameraPosition(bool on) {
    if (defaultCameraMan) defaultCameraMan->FreezePosition(on);
    return static_cast<bool>(defaultCameraMan);
}

bool CameraManager::SwitchPlayback(bool on) {
    if (defaultCameraMan) defaultCameraMan->SwitchPlayback(on);
    return static_cast<bool>(defaultCameraMan);
}
