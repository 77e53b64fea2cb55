/*
 * Drives the player's camera. Each frame CustomLateUpdate picks the mode in charge, a scenario's
 * first, then a passive one, then the chosen view; it steps towards the place and aim that mode
 * gives, lays pull and shake on top and last calls the listeners. lastNoAddPosition and lastAim
 * carry the way from frame to frame, the former without overlays so that these don't pile up.
 * Prepare has to run before the modes are used, and the calls that need them make sure of it. The
 * rest handles claims on the cameras, the range of sight and image settings.
 */
#include "camera/player_camera_control.h"

#include "camera/modes/follow_modes.h"
#include "core/game_const.h"
#include "core/log.h"
#include "core/wrap_add.h"
#include "effects/image/image_effects.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/rect_transform.h"
#include "world/game.h"

using engine::Vec3;

void PlayerCameraControl::Describe(engine::TypeBuilder<PlayerCameraControl>& type) {
    using P = PlayerCameraControl;
    // Only these fields are made known to the type system; modes, flags and timers are built up at
    // run time.
    type.Fields<&P::cameraDataList, &P::senarioCameraDataList, &P::targetOffset, &P::lastRenderCamera,
                &P::cams, &P::isEnableCamera, &P::envVar>();
}

void PlayerCameraControl::Started() {
    Prepare();
}

// The shake mode doubles as the sign that Initialize has run, so calls that come ahead of Started
// work and nothing is set up twice.
void PlayerCameraControl::Prepare() {
    if (!shakeCameraMode) Initialize();
}

void PlayerCameraControl::Initialize() {
    playbackCameraMode = std::make_unique<PlaybackCameraMode>();
    shakeCameraMode = std::make_unique<CameraVibrationMode>();
    pullPushCameraMode = std::make_unique<PullPushCameraMode>();
    hasLastNoAddPosition = switching = freezedPosition = false;
    // The first followed frame jumps to its place instead of travelling there.
    needInistantPosition = true;
    views_.clear();
    // Each view becomes a copy of its own, shared with the modes. Later changes, such as a forced
    // step or the offsets for a video, thus leave cameraDataList as it was.
    for (const CameraDiyItem& item : cameraDataList) views_.push_back(std::make_shared<CameraDiyItem>(item));
    cam = GetComponent<engine::Camera>();
    if (cam) {
        // The original values are the base for each later scale of the range of sight.
        originalFarClip = cam->farClip;
        cam->occlusionCulling = false;
    }
    if (const auto* box = GetComponent<engine::BoxCollider>()) {
        originalColliderScale = box->Size();
        orignialColliderCenter = box->Center();
    }
    currentFrustumScale = 1;
    UpdatePlayerCamerasState();
}

const EnvVar* PlayerCameraControl::Tuning() const {
    // The game's data goes before the own field, even if its entry is empty. The result can be
    // null, which CustomLateUpdate checks.
    const VoskStaticDataCenter* data = game::Data();
    return data ? data->envVar.Get() : envVar.Get();
}

// --- Modes

PlayerCameraControl::Mode PlayerCameraControl::CreateModeByType(CameraFollowType type) {
    switch (type) {
        case CameraFollowType::Top:
            return std::make_shared<CameraTopMode>();
        case CameraFollowType::Back:
            return std::make_shared<CameraBackMode>();
        case CameraFollowType::Horiz:
            return std::make_shared<CameraHorizMode>();
        case CameraFollowType::Orbit:
            return std::make_shared<CameraOrbitMode>();
        case CameraFollowType::Trace:
            return std::make_shared<CameraTraceMode>();
        case CameraFollowType::FreePositionlerp:
            return std::make_shared<CameraFreeLerpPositionMode>();
        case CameraFollowType::FreeAnglelerp:
            return std::make_shared<CameraFreeLerpAngleMode>();
        case CameraFollowType::Transform:
            return std::make_shared<CameraTransformMode>();
    }
    // A value outside the enum still yields a mode, one that stands right on its target.
    return std::make_shared<CameraMode>();
}

// A mode takes what the camera shows at its birth for the usual, which a scenario's actors aren't.
PlayerCameraControl::Mode PlayerCameraControl::MakeMode(CameraFollowType type) const {
    const Mode mode = CreateModeByType(type);
    if (senarioCameraMode) mode->TakeMaskBefore(*senarioCameraMode);
    return mode;
}

PlayerCameraControl::Mode PlayerCameraControl::CurrentPassiveMode() const {
    // PushPassiveMode inserts at the front, so the newest one leads.
    return passiveCameraMode.empty() ? nullptr : passiveCameraMode.front();
}

PlayerCameraControl::Mode PlayerCameraControl::ActivatedCameraMode() const {
    if (senarioCameraMode) return senarioCameraMode;
    return IsPassiveMode() ? CurrentPassiveMode() : currentCameraMode;
}

CameraFollowType PlayerCameraControl::ActivatedMode() const {
    const Mode mode = ActivatedCameraMode();
    // Without a mode or a view the answer is Top.
    return mode && mode->MyCameraDiyItem() ? mode->MyCameraDiyItem()->type : CameraFollowType::Top;
}

// Makes one of the views the current one. A bad number i keeps the view chosen before. The index
// forces a step of the zoom in Init; with -1 the mode goes back to the step it last had, or to the
// first one.
void PlayerCameraControl::SetCurrentCaremaIndex(int i, bool init, int index) {
    Prepare();
    LogMgr::AssertParam(LogMgr::Character, !views_.empty(), "无配置摄像机!");
    if (views_.empty()) return;
    if (i >= static_cast<int>(views_.size())) LogMgr::ErrorParam(LogMgr::Character, "超出索引!");
    if (i < 0 || i >= static_cast<int>(views_.size())) i = currentCameraDataIndex;
    currentCameraDataIndex = i;
    currentCameraDiyItem = views_[static_cast<size_t>(i)];
    // Written into the shared view before SwitchCameraMode, since Init reads it there.
    currentCameraDiyItem->cameraIndex = index;
    IsScaling = init ? ScalingMode::Init : ScalingMode::Manual;
    // Passive modes follow the new player too, and Init puts each on it afresh.
    for (const auto& mode : passiveCameraMode) {
        mode->targetTransform = player;
        mode->Init();
    }
    SwitchCameraMode(currentCameraDiyItem->type, [this](const Mode& mode) {
        mode->targetTransform = player;
        mode->targetTransform2 = transform2;
        mode->SetMyCameraDiyItem(currentCameraDiyItem);
    });
}

void PlayerCameraControl::SwitchCameraMode(CameraFollowType type, const ModeCall& callBack) {
    // One mode is kept for each type, so its zoom and ground angle are still there when the player
    // comes back to it.
    Mode& known = cameraModeDic[static_cast<int>(type)];
    if (!known) known = MakeMode(type);
    // The local copy makes sure that Init reaches this mode even if callBack switches to another.
    const Mode mode = currentCameraMode = known;
    if (callBack) engine::CallGuarded("SwitchCameraMode", [&] { callBack(mode); });
    // Has to follow callBack, which sets the target and the view that Init works with.
    mode->Init();
}

// Unlike the chosen views, a passive mode is made anew each time and gets its own copy of the
// item, so later changes to the item don't reach it.
PlayerCameraControl::Mode PlayerCameraControl::PushPassiveMode(const CameraDiyItem& item) {
    const Mode mode = MakeMode(item.type);
    mode->targetTransform = player;
    mode->targetTransform2 = transform2;
    mode->SetMyCameraDiyItem(std::make_shared<CameraDiyItem>(item));
    mode->Init();
    passiveCameraMode.insert(passiveCameraMode.begin(), mode);
    return mode;
}

bool PlayerCameraControl::PopPassiveMode(const Mode& mode) {
    std::erase(passiveCameraMode, mode);
    // Puts the camera back on the target and restores the mask of the chosen view. This happens
    // even if the mode wasn't in the list.
    if (currentCameraMode) currentCameraMode->Init();
    return true;
}

bool PlayerCameraControl::PushSenarioMode(int sIndex, engine::Transform* targetNpc) {
    if (sIndex < 0 || sIndex >= static_cast<int>(senarioCameraDataList.size())) return false;
    const CameraDiyItem& item = senarioCameraDataList[static_cast<size_t>(sIndex)];
    // The old scenario mode is still set while MakeMode runs, so its mask passes on to the new one
    // when one scenario follows another.
    senarioCameraMode = MakeMode(item.type);
    senarioCameraMode->targetTransform = targetNpc;
    senarioCameraMode->SetMyCameraDiyItem(std::make_shared<CameraDiyItem>(item));
    senarioCameraMode->Init();
    // These have to come after Init, which writes the usual mask over the camera's.
    senarioCameraMode->ChangeCameraMask(true, GameConst::Layers::Actor);
    senarioCameraMode->ChangeCameraMask(false, GameConst::Layers::Creature);
    return true;
}

bool PlayerCameraControl::PopSenarioMode() {
    senarioCameraMode.reset();
    // Init brings back the usual mask, and with it the layers that the scenario had changed.
    if (currentCameraMode) currentCameraMode->Init();
    return true;
}

void PlayerCameraControl::OnPlayerAction(std::string_view actionEvent) {
    // Only the chosen view hears of actions, even while a passive or scenario mode is in charge.
    if (currentCameraMode) currentCameraMode->OnPlayerAction(actionEvent);
}

void PlayerCameraControl::ChangeCameraDistance(float variation) {
    if (const Mode mode = ActivatedCameraMode()) {
        // The current step sets the pace and SetDistance the limits. At a distance of 8 and a
        // speed of 2, a variation of -1.5 asks for 5.
        mode->SetDistance(mode->Distance() + mode->CurrentCameraData().distanceDampingSpeed * variation);
    }
}

void PlayerCameraControl::ChangeGroundAngle(float variation) {
    const Mode mode = ActivatedCameraMode();
    if (!mode || !mode->MyCameraDiyItem()) return;
    // The angle isn't wrapped at 360, as the mode puts it through sine and cosine only.
    mode->SetLookGroundAngle(mode->LookGroundAngle() +
                             mode->MyCameraDiyItem()->lookGorundAngleChangeSpeed * variation);
}

float PlayerCameraControl::GetCurrentDistance() {
    const Mode mode = ActivatedCameraMode();
    return mode ? mode->Distance() : 0;
}

// --- Targets

bool PlayerCameraControl::TargetPlayer(engine::Transform* t) {
    isLookVideo = false;
    Prepare();
    // mainRole remembers whom to return to while player points at a video.
    player = mainRole = t;
    // The -1 forces no step, so a zoom the player has set is kept.
    SetCurrentCaremaIndex(currentCameraDataIndex, true, -1);
    playbackCameraMode->targetTransform = t;
    return true;
}

// The chosen view and the playback learn of it at once; a passive mode takes transform2 when it is
// pushed.
void PlayerCameraControl::TargetTransform2Imp(engine::Transform* t) {
    transform2 = t;
    if (playbackCameraMode) playbackCameraMode->targetTransform2 = t;
    if (currentCameraMode) currentCameraMode->targetTransform2 = t;
}

bool PlayerCameraControl::TargetTransform2(engine::Transform* t) {
    Prepare();
    TargetTransform2Imp(t);
    // The old view goes before a new one comes, so at most one is in the list. A null target only
    // removes it.
    if (bossMode) PopPassiveMode(std::exchange(bossMode, nullptr));
    if (t && views_.size() > bossView) bossMode = PushPassiveMode(*views_[bossView]);
    return true;
}

bool PlayerCameraControl::TargetVideo(engine::RectTransform* rect) {
    // A second call within half a second is turned away without effect.
    if (std::exchange(onMoveLook, true)) return false;
    Prepare();
    CallLater(0.5f, [this] { onMoveLook = false; });
    // Without a rect or a view for it the camera goes back to the main role. This also returns
    // false, so the result doesn't tell the two cases apart.
    if (!rect || views_.size() <= videoView) {
        if (videoMode) PopPassiveMode(std::exchange(videoMode, nullptr));
        TargetPlayer(mainRole.Get());
        return false;
    }
    player = rect;
    if (playbackCameraMode) playbackCameraMode->targetTransform = rect;
    isLookVideo = true;
    // A reference into views_, changed before PushPassiveMode below copies it.
    CameraDiyItem& view = *views_[videoView];
    if (!view.cameraDataList.empty()) {
        CameraData& step = view.cameraDataList[0];
        // The taller the rect, the smaller the z offset: a height of 4 at 45 degrees gives 8.5 - 4
        // = 4.5.
        step.lookatOffset = {0, -1.1f,
                             8.5f - rect->Size().y / std::tan(glm::radians(step.cameraFieldOfView))};
        // Half a turn from the rect's own angle; 30 degrees becomes 210.
        step.lookGroundAngle = rect->LocalEuler().y + 180;
    }
    if (videoMode) PopPassiveMode(videoMode);
    videoMode = PushPassiveMode(view);
    return true;
}

// --- Each frame

void PlayerCameraControl::TriggerInstantePosition() {
    LogMgr::WarningParam(LogMgr::Character, "Camera CS info TriggerInstantePosition");
    // The next FollowMode that gets a usable place uses this up.
    needInistantPosition = true;
}

void PlayerCameraControl::MovePositionInstantly() {
    const Mode mode = ActivatedCameraMode();
    if (!mode) return;
    // Takes the mode's plain output, without playback, pull or shake.
    const UpdateOutput output = mode->ProduceUpdatedData();
    GetTransform()->SetPosition(output.targetTransform);
    GetTransform()->LookAt(output.aimTransform);
    // The next update goes on from here, not from the old place.
    SetLastNoAddPosition(output.targetTransform);
    lastAim = output.aimTransform;
}

// One release too many, after a level has ended the control, must not swallow the next query.
void PlayerCameraControl::ReleaseExternalControll() {
    externalControll = std::max(externalControll - 1, 0);
}

void PlayerCameraControl::ClearExternalControll() {
    // Cleared as well, or the next update would see a change of control and start the switching
    // delay.
    lastExternalControlling = false;
    externalControll = 0;
}

void PlayerCameraControl::ClearLastStates() {
    // Zero stands for no aim, so the next FollowMode takes the mode's aim at once instead of
    // drifting there.
    lastAim = engine::zero3;
    ClearExternalControll();
}

void PlayerCameraControl::SetLastNoAddPosition(Vec3 position) {
    lastNoAddPosition = position;
    hasLastNoAddPosition = true;
}

Vec3 PlayerCameraControl::LastNoAddPosition() const {
    // Before the first recorded step the real position has to serve.
    return hasLastNoAddPosition ? lastNoAddPosition : GetTransform()->Position();
}

void PlayerCameraControl::CustomLateUpdate() {
    const EnvVar* tuning = Tuning();
    if (!player || !tuning || !shakeCameraMode) return;
    const float remaining = switchingRemaing - engine::Time::Delta();
    // A rest of 0.05 seconds or less counts as over: 0.06 left and a frame of 0.02 gives 0.
    switchingRemaing = remaining > 0.05f ? remaining : 0;
    const Mode mode = ActivatedCameraMode();
    // Compared with what the last update stored; a new mode or a change of control restarts the
    // delay.
    switching = mode != lastMode || ExternalControlling() != lastExternalControlling;
    if (switching) switchingRemaing = tuning->switchingCameraDelay;
    if (ExternalControlling()) {
        if (mode) {
            // Something else moves the camera now, so only the aim is kept up: the point it looks
            // at, or the mode's aim if the ray hits nothing. When control comes back, the view
            // turns on from there.
            const auto hit =
                engine::Physics::Raycast({GetTransform()->Position(), GetTransform()->Forward()});
            lastAim = hit ? hit->point : mode->ProduceUpdatedData().aimTransform;
        }
    } else if (!mode) {
        lastAim = engine::zero3;
    } else {
        // Set before FollowMode, because the mode adds it to place and aim.
        mode->SetTargetOffset(targetOffset);
        Vec3 aim = lastAim;
        if (!freezedPosition) {
            FollowMode(*mode, *tuning, aim);
        } else if (hasLastNoAddPosition) {
            GetTransform()->SetPosition(lastNoAddPosition);  // else shakes and pulls would add up
        }
        // Comes after FollowMode has noted the place, so the overlays stay out of
        // lastNoAddPosition.
        if (mode->NeedApplyOffset()) ApplyOverlays(aim);
        // While frozen nothing leads the aim back to the mode's, so a shaken aim must not be
        // stored.
        if (!freezedPosition) lastAim = aim;
        // Frozen and without an aim, the camera keeps its rotation instead of turning to the
        // origin.
        if (lastAim != engine::zero3 || !freezedPosition) GetTransform()->LookAt(aim);
    }
    // Stored before TellChanges, so a view chosen by a listener differs from it in the next update
    // and counts as a switch.
    lastMode = ActivatedCameraMode();
    lastExternalControlling = ExternalControlling();
    TellChanges();
}

// Another view that is chosen here starts with the next update; until then the camera stays.
void PlayerCameraControl::TellChanges() {
    const bool arrives = std::exchange(hasArrived_, false), zooms = std::exchange(hasNewFieldOfView_, false);
    if (arrives) IsScaling = ScalingMode::Stop;
    // Taken out before it is called, so it runs once and may set a successor.
    const auto atRest = arrives ? std::exchange(callBackWheneScaleEnd, nullptr) : nullptr;
    if (!zooms && !atRest) return;
    // A listener may choose another view, whose Init moves the camera onto its target. The pose
    // saved here is put back afterwards.
    const Vec3 place = GetTransform()->Position();
    const engine::Quat rotation = GetTransform()->Rotation();
    if (zooms) onFOVChanged(cam->fieldOfView);
    if (atRest) engine::CallGuarded("callBackWheneScaleEnd", atRest);
    GetTransform()->SetPosition(place);
    GetTransform()->SetRotation(rotation);
}

void PlayerCameraControl::FollowMode(CameraMode& mode, const EnvVar& tuning, Vec3& aim) {
    UpdateOutput output = mode.ProduceUpdatedData();
    // Asked before IsActive, since this call advances the fade.
    const UpdateOutput playback = playbackCameraMode->ProduceUpdatedData();
    if (playbackCameraMode->IsActive()) output.Blend(playback);
    // From a place that is none the camera would never come back.
    if (!engine::IsFinite(output.targetTransform) || !engine::IsFinite(output.aimTransform)) return;
    // Measured from the place without overlays, so a shake doesn't change the way to go.
    const float way = engine::Distance(output.targetTransform, LastNoAddPosition());
    // The exchange stands first, so the request is used up even when the game isn't playing. It
    // also comes after the check above, so a request waits for a place that is finite.
    const bool jumps = std::exchange(needInistantPosition, false) || !game::IsPlaying();
    const float speed = Switching() ? tuning.switchingCameraVelocity : output.approachSpeed;
    const float step = jumps ? way : speed * engine::Time::Delta();
    // The aim covers the same share as the position: with 10 to go and a step of 2, a fifth. With
    // no way left it is set directly, which avoids dividing by zero.
    aim = way != 0 && lastAim != engine::zero3 ? engine::Lerp(lastAim, output.aimTransform, step / way)
                                               : output.aimTransform;
    // The last step lands exactly on the place, so the camera can't circle around it.
    MoveTo(way > step ? SwingAround(output, aim, step, way) : output.targetTransform);
    if (way <= step) IsScaling = ScalingMode::Stop;  // also when the player runs on, so that it never rests
    SetLastNoAddPosition(GetTransform()->Position());
    ApplyFieldOfView(output.fov, tuning.cameraFOVChangeSpeed);
}

// A step on the way around what it looks at, never through it.
Vec3 PlayerCameraControl::SwingAround(const UpdateOutput& output, Vec3 aim, float step, float way) const {
    // Both are arms from the aim to the camera, the present one and the wanted one.
    const Vec3 from = LastNoAddPosition() - lastAim, to = output.targetTransform - output.aimTransform;
    // Compares the arms on the ground only; height plays no part in choosing the way round.
    const float cosine =
        glm::dot(engine::Normalized(Vec3(from.x, 0, from.z)), engine::Normalized(Vec3(to.x, 0, to.z)));
    // Up to a quarter turn the straight swing is good enough.
    if (cosine >= 0) return aim + engine::Slerp(from, to, step / way);
    const float radius = (engine::Length(from) + engine::Length(to)) * 0.5f;
    // For a wider turn the camera first heads for a point at the side. If the arms are within
    // about 18 degrees of opposite, their middle gives no direction and the cross product stands
    // in: from (4, 0, 0) to (-4, 0, 0) it goes by way of (0, 0, 4).
    Vec3 side = glm::cross(from, engine::up3);
    if (cosine + 1 > 0.05f) {
        side = (from + to) * 0.5f;
        // The middle takes the height of the goal, so the camera already rises or sinks on the
        // way.
        side.y = to.y;
    }
    side = engine::Normalized(side) * radius;
    const float length = engine::Distance(side, from);
    return aim + (length > 0 ? engine::Slerp(from, side, step / length) : side);
}

void PlayerCameraControl::MoveTo(Vec3 position) {
    // True only if the camera already stood there, so arrival is told the frame after the last
    // step. A pull or shake left from the last frame counts as not being there.
    hasArrived_ = engine::SameVector(GetTransform()->Position(), position);
    if (!hasArrived_) GetTransform()->SetPosition(position);
}

void PlayerCameraControl::ApplyFieldOfView(float fov, float speed) {
    if (!cam || cam->fieldOfView == fov) return;
    const float step = speed * engine::Time::Delta(), way = fov - cam->fieldOfView;
    // From 60 to 50 with a step of 2 gives 58. The last step sets fov itself, so the comparison
    // above can become equal and the change ends.
    cam->fieldOfView = std::abs(way) > step ? cam->fieldOfView + std::copysign(step, way) : fov;
    hasNewFieldOfView_ = true;
}

void PlayerCameraControl::ApplyOverlays(Vec3& aim) {
    engine::Transform* transform = GetTransform();
    const UpdateOutput pull = pullPushCameraMode->ProduceUpdatedData();
    // The pull lies along the camera's own z axis, so it has to be turned into world space.
    // IsActive is asked only after the output, which is what advances the pull.
    if (pullPushCameraMode->IsActive()) transform->SetPosition(transform->PointToWorld(pull.targetTransform));
    const UpdateOutput shake = shakeCameraMode->ProduceUpdatedData();
    if (!shakeCameraMode->IsActive()) return;
    // Place and aim are checked apart, so a bad value in one doesn't cost the other.
    if (engine::IsFinite(shake.targetTransform))
        transform->SetPosition(transform->Position() + shake.targetTransform);
    if (engine::IsFinite(shake.aimTransform)) aim += shake.aimTransform;
}

void PlayerCameraControl::SwitchPlayback(bool on) {
    // Before Initialize there is no mode and the call does nothing.
    if (playbackCameraMode) playbackCameraMode->Activate(on);
}

void PlayerCameraControl::Shake(float shakeTime, Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                                const engine::Curve& shakeMaxOffsetCurve) {
    Prepare();
    shakeCameraMode->ShakeCamera(shakeTime, shakeDirection, shakeSpeedCurve, shakeMaxOffsetCurve);
}

void PlayerCameraControl::Pull(float offset, float speed) {
    // Makes the mode if this comes ahead of Started.
    Prepare();
    pullPushCameraMode->Init(offset, speed);
}

// --- Its cameras

const std::vector<engine::Ref<engine::Camera>>& PlayerCameraControl::Cams() {
    // Makes the indexes 0 to 3 valid for the callers, who don't check the size. Slots may still be
    // empty, apart from the first, which falls back to the camera on this object.
    cams.resize(4);
    if (!cams[0]) cams[0] = GetComponent<engine::Camera>();
    return cams;
}

ColorFilter* PlayerCameraControl::CF() const {
    return GetComponent<ColorFilter>();
}

// Each occupier has its own entry for each camera, so one claim never overwrites another's.
// Nothing is switched here; UpdatePlayerCamerasState does that.
void PlayerCameraControl::SetCameraControllerMode(PlayerCameraGroupCell cell, PlayerCameraControlState state,
                                                  PlayerCameraOccupier occupier) {
    const auto index = static_cast<size_t>(cell);
    if (index >= std::size(camsMode)) return;  // a script may give any number
    PlayerCameraControlMode& mode = camsMode[index];
    switch (occupier) {
        case PlayerCameraOccupier::CutScene:
            mode.cutScene = state;
            break;
        case PlayerCameraOccupier::Studio:
            mode.studio = state;
            break;
        case PlayerCameraOccupier::UI:
            mode.ui = state;
            break;
    }
}

bool PlayerCameraControl::Claim(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier,
                                PlayerCameraControlState state) {
    if (playerCam) SetCameraControllerMode(PlayerCameraGroupCell::PLAYERCAM, state, occupier);
    if (fxCam) SetCameraControllerMode(PlayerCameraGroupCell::FXCAM, state, occupier);
    if (soulCam) SetCameraControllerMode(PlayerCameraGroupCell::SOULCAM, state, occupier);
    // Applied once after all the claims are written.
    UpdatePlayerCamerasState();
    return true;
}

bool PlayerCameraControl::DisableCameras(bool playerCam, bool fxCam, bool soulCam,
                                         PlayerCameraOccupier occupier) {
    return Claim(playerCam, fxCam, soulCam, occupier, PlayerCameraControlState::UseDisactive);
}

bool PlayerCameraControl::EnableCameras(bool playerCam, bool fxCam, bool soulCam,
                                        PlayerCameraOccupier occupier) {
    return Claim(playerCam, fxCam, soulCam, occupier, PlayerCameraControlState::UseActive);
}

bool PlayerCameraControl::ResetCameras(bool playerCam, bool fxCam, bool soulCam,
                                       PlayerCameraOccupier occupier) {
    // Withdraws this occupier's claim only; the others' then decide, and with none left the camera
    // is on.
    return Claim(playerCam, fxCam, soulCam, occupier, PlayerCameraControlState::NotUse);
}

bool PlayerCameraControl::CheckPlayerCameraState(const PlayerCameraControlMode& mode) {
    // The first claim in this order decides. With none from a cutscene, UseDisactive from the
    // studio and UseActive from the UI, the camera is off.
    for (const PlayerCameraControlState claim : {mode.cutScene, mode.studio, mode.ui}) {
        if (claim != PlayerCameraControlState::NotUse) return claim == PlayerCameraControlState::UseActive;
    }
    return true;
}

void PlayerCameraControl::UpdatePlayerCamerasState() {
    const auto& all = Cams();
    for (size_t i = 0; i < std::size(camsMode); ++i) {
        if (all[i]) all[i]->SetEnabled(CheckPlayerCameraState(camsMode[i]));
    }
}

void PlayerCameraControl::ToggleSceneUICamera(bool on) {
    // Switches the whole object, not just the camera on it as the claims do.
    if (const auto& sceneUi = Cams()[3]) sceneUi->Owner()->SetActive(on);
}

// --- How far it sees

void PlayerCameraControl::SetViewFrustumScale(float s) {
    // The original values must have been read before they are scaled below.
    Prepare();
    currentFrustumScale = s;
    // Scales from the originals, so 0.5 followed by 2 gives double and not the original again. The
    // cameras reached here all get a range based on this object's own camera.
    Owner()->ForEachComponent<engine::Camera>(
        [&](engine::Camera* camera) { camera->farClip = originalFarClip * s; }, true);
    if (auto* box = GetComponent<engine::BoxCollider>()) {
        box->SetShape(orignialColliderCenter * s, originalColliderScale * s);
    }
}

void PlayerCameraControl::ActivateViewFrustum(bool on) {
    // Only the collider is switched; the far clip stays.
    if (auto* box = GetComponent<engine::BoxCollider>()) box->SetEnabled(on);
}

// --- Image effects

void PlayerCameraControl::EnableDOF(bool on) {
    // Counts real changes only, so switching on twice still needs just one switching off.
    if (on != std::exchange(isDOFOn, on)) ChangeDrawDepthCount(on ? 1 : -1);
}

void PlayerCameraControl::ChangeDrawDepthCount(int count) {
    // Counts the users of the depth texture; a count of 0 just applies the present state again.
    drawDepthCount = WrapAdd(drawDepthCount, count);
    if (!lastRenderCamera) return;
    // Only one of the two cameras draws depth: lastRenderCamera in the soul state, otherwise the
    // own one.
    lastRenderCamera->needsDepthTexture = drawDepthCount > 0 && isSoul;
    if (cam) cam->needsDepthTexture = drawDepthCount > 0 && !isSoul;
}

void PlayerCameraControl::SetSoulState(bool open) {
    isSoul = open;
    // Moves the depth texture to the other camera without changing the number of users.
    ChangeDrawDepthCount(0);
}

void PlayerCameraControl::ResetCameraPP() {
    Owner()->ForEachComponent<ColorFilter>([](ColorFilter* filter) { filter->SetEnabled(false); }, true);
}

void PlayerCameraControl::SetPPParam(const UberPPParam& param) {
    // The brightness travels as the fourth value behind red, green and blue.
    SetColorPPAdjust(
        {param.ColorAdjustR, param.ColorAdjustG, param.ColorAdjustB, param.ColorAdjustBrightness});
}
