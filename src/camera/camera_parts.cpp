/*
 * Moves and switches cameras in response to frames, bosses, cutscenes, input and trigger volumes.
 * The components are largely independent of each other: some place their own transform frame by
 * frame from state that they set up at the start, others pass an event on to CameraManager or to
 * the player's rig behind it. The rig can be missing, so code that uses it directly checks for
 * null first. The boss controller has the longest path: events change a list and a count of bosses
 * in view, and from these it decides what the default camera targets.
 */
#include "camera/camera_parts.h"

#include "core/game_util.h"
#include "core/log.h"
#include "cutscene/cut_scene_control.h"
#include "data/schema/maps.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/physics/collider.h"
#include "engine/platform/input.h"
#include "engine/tween/tween.h"
#include "engine/ui/rect_transform.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "world/events/trigger_volumes.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::TypeBuilder;
using engine::Vec3;

// Describe hands the listed fields to the type builder. A field that is to be part of the type's
// description has to be added to its list, here and in the functions below.
void FollwPlayerCamera::Describe(TypeBuilder<FollwPlayerCamera>& type) {
    type.Fields<&FollwPlayerCamera::player, &FollwPlayerCamera::cameraItem>();
}

void PlayerCameraTransformMode::Describe(TypeBuilder<PlayerCameraTransformMode>& type) {
    using P = PlayerCameraTransformMode;
    type.Fields<&P::targetTransform, &P::cutsceneCtrl, &P::instantPosition, &P::skeletonName,
                &P::autoTraceTargetName, &P::useDefaultDistance>();
}

void ForceSelectCamera::Describe(TypeBuilder<ForceSelectCamera>& type) {
    type.Fields<&ForceSelectCamera::which>();
}

void AttachCameraDefine::Describe(TypeBuilder<AttachCameraDefine>& type) {
    type.Fields<&AttachCameraDefine::isAttachCamera, &AttachCameraDefine::attachTarget>();
}

void CameraTargetDistanceTracer::Describe(TypeBuilder<CameraTargetDistanceTracer>& type) {
    type.Fields<&CameraTargetDistanceTracer::targetBoneName>();
}

void CharacterObserve::Describe(TypeBuilder<CharacterObserve>& type) {
    using C = CharacterObserve;
    type.Fields<&C::Target, &C::camera, &C::distance, &C::speedX, &C::speedY, &C::minLimitY, &C::maxLimitY,
                &C::maxDistance, &C::minDistance, &C::zoomSpeed, &C::isNeedDamping, &C::Damping>();
}

void Gyro::Describe(TypeBuilder<Gyro>& type) {
    type.Fields<&Gyro::limit, &Gyro::threshhold, &Gyro::scaler>();
}

void AKCamCollision::Describe(TypeBuilder<AKCamCollision>& type) {
    type.Fields<&AKCamCollision::camIndex, &AKCamCollision::defaultIndex>();
}

// --- A camera above a target

bool FollwPlayerCamera::TargetPlayer(engine::Transform* t) {
    // May be called before Started, when there is no mode yet. The target is then kept in player,
    // and Started passes it on. Null takes the target away, and LateUpdate leaves the camera where
    // it is.
    player = t;
    if (cameraMode) cameraMode->targetTransform = t;
    return true;
}

void FollwPlayerCamera::Started() {
    auto* camera = GetComponent<engine::Camera>();
    LinkCamara(camera);
    cameraMode = std::make_unique<CameraTopMode>();
    cameraMode->SetCamera(camera);
    cameraMode->targetTransform = player;
    // The mode gets a copy, so what it changes in the item doesn't come back into the component's
    // field.
    cameraMode->SetMyCameraDiyItem(std::make_shared<CameraDiyItem>(cameraItem));
    GetTransform()->SetPosition({-50.3f, 20, -39.1f});
    GetTransform()->SetEuler({46, -90, 0});
    // Moves from the position set above to the lower one, y going from 20 to 10.2. Without a
    // player LateUpdate returns early and this movement is what places the camera.
    engine::Tween::Values(GetTransform(), GetTransform()->Position(), Vec3(-59.4f, 10.2f, -39.1f), 3,
                          [place = GetTransform()](const Vec3& at) { place->SetPosition(at); });
    // Keeps the camera's own mask across Init, so that no change to it by the mode lasts.
    const uint32_t mask = camera ? camera->cullingMask : 0;
    cameraMode->Init();
    if (camera) camera->cullingMask = mask;
}

void FollwPlayerCamera::LateUpdate() {
    if (!player || !cameraMode) return;
    const UpdateOutput output = cameraMode->ProduceUpdatedData();
    if (std::exchange(needInistantPosition, false)) {
        LogMgr::WarningParam(LogMgr::Character, "Camera CS info needInistantPosition in update");
    }
    GetTransform()->SetPosition(output.targetTransform);
    if (engine::Camera* camera = CachedCam()) {
        // The field of view follows at no more than 90 degrees a second. With a delta of 0.02 the
        // step is 1.8, so going from 60 to 50 gives 58.2 in the first frame. Once the rest is no
        // bigger than the step, the exact value is set, so it can't swing around the target.
        const float step = 90 * engine::Time::Delta(), way = output.fov - camera->fieldOfView;
        camera->fieldOfView =
            std::abs(way) > step ? camera->fieldOfView + std::copysign(step, way) : output.fov;
    }
    // Comes after the position, because the direction to the aim depends on where the camera
    // stands.
    GetTransform()->LookAt(output.aimTransform);
}

// --- Cutscenes

void PlayerCameraTransformMode::Trigger(engine::SceneObject* actor) {
    // targetTransform has to be set even when skeletonName picks another anchor. With a name the
    // anchor is that bone of the actor, or the actor's own transform if the bone isn't found.
    if (!cutsceneCtrl || !targetTransform || !actor) return;
    engine::Transform* anchor = targetTransform.Get();
    if (!skeletonName.empty()) {
        const engine::SceneObject* bone = GameUtil::FindChildRecursive(actor, skeletonName);
        if (!bone) LogMgr::LogErrorFormat("没有找到目标名：{0}的骨骼节点", skeletonName);
        anchor = bone ? bone->GetTransform() : actor->GetTransform();
    }
    CameraManager* cameras = CameraManager::Instance();
    if (const PlayerCameraControl* camera = cameras->PlayerCamera()) {
        const Vec3 eye = camera->GetTransform()->Position();
        // The point looked at has the actor's own height, so he turns about the vertical without
        // tilting. With the eye at (3, 5, 4) and the actor at height 1, he faces (3, 1, 4).
        actor->GetTransform()->LookAt({eye.x, actor->GetTransform()->Position().y, eye.z});
    }
    cutsceneCtrl->PlayerCameraPushTransformMode(anchor, "", useDefaultDistance ? -1.0f : 1.0f);
    // Asked for after the push, so that the jump goes to the new view and not to the one before.
    if (instantPosition) cameras->CameraTriggerInstantePosition();
    cutsceneCtrl->PlayerCameraAutoTraceDOF(actor->GetTransform(), "");
}

// Keeps this camera's field of view equal to that of the player's camera, through the rig's
// onFOVChanged. The rig has to be loaded by now, since AddPlayerCamListener does nothing without
// one.
void SoulCameraProxy::Started() {
    const auto follow = [this](float fov) {
        if (auto* camera = GetComponent<engine::Camera>()) camera->fieldOfView = fov;
    };
    CameraManager::Instance()->AddPlayerCamListener({this, follow});
}

// --- Bosses

void CameraModeController::OnEnter() {
    GameController::OnEnter();
    EntityManager::Instance()->bossEvents.Add(this, &CameraModeController::BossEventHandler);
}

void CameraModeController::OnExit() {
    EntityManager::Instance()->bossEvents.Remove(this, &CameraModeController::BossEventHandler);
    inView_.clear();
    // The count is zeroed before the camera is released. If no boss was counted, the camera's
    // target isn't touched.
    if (std::exchange(bossViewCount, 0) > 0) ValidateBossView(nullptr);
    GameController::OnExit();
}

// Bosses of a plane appear before the client has changed to it, so the level is the one that the server names.
bool CameraModeController::IsCareTargetingBossAndLevel(const Actor* actor) const {
    // Both the level's row and the boss must ask for the view with a value above 0. A null actor
    // or one that isn't an Npc fails the cast and gives false.
    const auto* level = game::Row(&VoskStaticDataCenter::mapTable, LevelManager::Instance()->CurSceneTempId);
    const auto* npc = dynamic_cast<const Npc*>(actor);
    return level && level->bossView > 0 && npc && npc->BossView > 0;
}

// A boss that dies disappears later, too, and counts once. By then its proxy may be somebody else's, so the camera
// turns to a boss that is left.
void CameraModeController::BossEventHandler(uint32_t uid, int eventType) {
    const EntityManager* entities = EntityManager::Instance();
    Actor* actor = entities->FindActor(uid);
    const auto type = static_cast<BossEventType>(eventType);
    // Takes the boss off the list first and remembers whether it was there, so that the branches
    // below can tell a repeated event from a new one.
    const bool wasInView = std::erase(inView_, uid) > 0;
    if (type == BossEventType::Appear) {
        // A second Appear for the same boss takes back its first count, so one boss goes from 1 to
        // 0 and to 1 again instead of reaching 2.
        if (wasInView) bossViewCount = std::max(bossViewCount - 1, 0);
        if (!IsCareTargetingBossAndLevel(actor)) return;
        inView_.push_back(uid);
        EnterBossTargetingMode(actor);
    } else if (type == BossEventType::Die && wasInView) {
        // With two bosses in view, a death lowers the count to 1 and the camera turns to the dying
        // one. Its Disappear is recognised by dying_, leaves the count at 1 and turns the camera
        // to the other. If the dying boss was the last, the count is 0 and the camera is released
        // at once.
        dying_ = uid;
        LeaveBossTargetingMode(actor);
    } else if (type == BossEventType::Disappear && (wasInView || dying_ == uid)) {
        dying_ = 0;
        if (wasInView) bossViewCount = std::max(bossViewCount - 1, 0);
        // New bosses are added at the end, so the one that appeared last is chosen.
        ValidateBossView(inView_.empty() ? nullptr : entities->FindActor(inView_.back()));
    }
}

void CameraModeController::EnterBossTargetingMode(Actor* actor) {
    ++bossViewCount;
    ValidateBossView(actor);
}

void CameraModeController::LeaveBossTargetingMode(Actor* actor) {
    bossViewCount = std::max(bossViewCount - 1, 0);
    ValidateBossView(actor);
}

// Target and actor are passed on together or are both null. A count of 0 releases the camera even
// if an actor is given, which is how the death of the last boss ends the view.
void CameraModeController::ValidateBossView(Actor* actor) {
    engine::Transform* boss =
        bossViewCount > 0 && actor && actor->Proxy() ? actor->Proxy()->GetTransform() : nullptr;
    CameraManager::Instance()->TargetCameraTransform2(CameraName::Default, boss, boss ? actor : nullptr);
}

bool CameraModeController::IsCareDieTargetingNPC(const Actor* actor) const {
    const auto* npc = dynamic_cast<const Npc*>(actor);
    return npc && npc->DetailData() &&
           LevelManager::Instance()->IsDungeonBoss(npc->DetailData()->npc_template_id);
}

void CameraModeController::TargetFocusingNPC(Actor* actor, bool on) {
    game::CallFight("ShowDeathMovie", static_cast<BaseActor*>(actor), on);
}

// --- Things that move

void CameraVibration::ShakeCamera(float shakeTime, Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                                  const engine::Curve& shakeMaxOffsetCurve) {
    // The resting place is stored when no shake is running. A shake that starts during another
    // would otherwise take the displaced position for the resting one, and the camera would stay
    // off its place.
    if (shakeTime > 0 && !originalCameraPos) originalCameraPos = GetTransform()->LocalPosition();
    swing_.Start(shakeTime, shakeDirection, shakeSpeedCurve, shakeMaxOffsetCurve);
}

void CameraVibration::Update() {
    if (!originalCameraPos) return;
    const bool goesOn = swing_.Advance(engine::Time::Delta());
    // The offset is added to the stored place and not to the current one, so it doesn't add up
    // over frames. The last frame writes the resting place itself, and then the position is free
    // for others again.
    GetTransform()->SetLocalPosition(*originalCameraPos + (goesOn ? swing_.Offset() : engine::zero3));
    if (!goesOn) originalCameraPos.reset();
}

void CameraTargetDistanceTracer::Target(const engine::Transform* t) {
    const engine::SceneObject* bone = t ? GameUtil::FindChildRecursive(t->Owner(), targetBoneName) : nullptr;
    // Without a target or without the bone the old bone is forgotten, so it isn't traced any
    // further.
    targetBone = bone ? bone->GetTransform() : nullptr;
}

void CharacterObserve::Started() {
    if (!camera) return;
    mX = camera->Euler().y;
    // A pitch read as 350 becomes -10. Without this it would be clamped to the upper limit at the
    // first drag.
    mY = engine::DeltaAngle(0, camera->Euler().x);  // the limits lie around 0
    mRotation = engine::FromEuler({mY, mX, 0});
}

// Takes off or adds a single turn before clamping: -370 becomes -10, and 400 becomes 40. That is
// enough for an angle that was within the limits and moves by less than a turn.
float CharacterObserve::ClampAngle(float angle, float min, float max) {
    if (angle < -360) angle += 360;
    if (angle > 360) angle -= 360;
    return std::clamp(angle, min, max);
}

void CharacterObserve::LateUpdate() {
    if (!Target || !camera) return;
    const engine::Input& input = engine::Input::Get();
    // The share of the remaining way that is covered in a frame. With a delta of 0.02 and a
    // Damping of 5 it is 0.1, a tenth.
    const float damping = engine::Time::Delta() * Damping;
    if (input.IsMouseDown(0)) {
        mX += input.MouseDelta().x * speedX * anglePerPixel;
        mY = ClampAngle(mY - input.MouseDelta().y * speedY * anglePerPixel, minLimitY, maxLimitY);
        mRotation = engine::FromEuler({mY, mX, 0});
        camera->SetRotation(isNeedDamping ? engine::NormalizedLerp(camera->Rotation(), mRotation, damping)
                                          : mRotation);
    }
    // Turning the wheel up comes nearer: from 10, a wheel step of 1 at a zoomSpeed of 2 gives 8.
    // minDistance must not exceed maxDistance.
    distance = std::clamp(distance - input.MouseWheel().y * zoomSpeed, minDistance, maxDistance);
    // Steps back from the target along the view direction. Without rotation, a distance of 5 puts
    // the camera 5 before the target on the z axis, looking towards it.
    const Vec3 place = Target->Position() + mRotation * Vec3(0, 0, -distance);
    camera->SetPosition(isNeedDamping ? engine::Lerp(camera->Position(), place, damping) : place);
}

void SceneVideoEvent::HandleEvent(engine::UiEventKind kind, engine::UiEvent&) {
    PlayerCameraControl* player = CameraManager::Instance()->PlayerCamera();
    // Reacts to the release of the pointer and not to the press, and leaves a video that is
    // already being looked at alone.
    if (kind != engine::UiEventKind::PointerUp || !player || player->isLookVideo) return;
    engine::Log("进入视频{0}", player->isLookVideo);
    player->TargetVideo(engine::RectOf(Owner()));
}

void SceneVideoEvent::Update() {
    const auto touches = engine::Input::Get().Touches();
    // Leaving the video takes a single finger being lifted; while two touch the screen nothing
    // happens.
    if (touches.size() != 1 || touches[0].phase != engine::TouchPhase::Ended) return;
    PlayerCameraControl* player = CameraManager::Instance()->PlayerCamera();
    if (player && player->isLookVideo) player->TargetVideo(nullptr);
}

void Gyro::Enabled() {
    engine::Input::Get().SetGyroscope(true);
}

void Gyro::Disabled() {
    engine::Input::Get().SetGyroscope(false);
}

void Gyro::Update() {
    const Vec3 rate = engine::Input::Get().GyroscopeRate();
    // Both rates must pass the threshold, so a turn about one axis alone doesn't move the view.
    if (std::abs(rate.x) > threshhold && std::abs(rate.y) > threshhold) {
        GetTransform()->Rotate({-rate.x * scaler, -rate.y * scaler, 0});
    }
    // Angles run from 0 to 360, so a limit of 10 allows 0 to 10 and 350 to 360. 15 is held at 10,
    // 345 at 350, and 355 stays. The two halves are told apart at 180, so the limit has to be
    // below that.
    const auto held = [](float angle, float most) {
        if (angle > most && angle <= 180) return most;
        return angle > 180 && angle < 360 - most ? 360 - most : angle;
    };
    const Vec3 angles = GetTransform()->LocalEuler();
    // Roll is set to 0 in each frame, because turning about two axes in a row would let it build
    // up.
    GetTransform()->SetLocalEuler({held(angles.x, limit.x), held(angles.y, limit.y), 0});
}

// --- Places of a level

void AKCamCollision::TriggerEntered(engine::Collider& other) {
    engine::Log("AKCamCollision::{0}", camIndex);
    if (IsMainRole(other)) CameraManager::Instance()->ChangeViewIndex(0, camIndex);
}

void AKCamCollision::TriggerLeft(engine::Collider&) {
    engine::Log("AKCamCollision::{0}", defaultIndex);
    // Goes back to a fixed index, not to the one that was in use before the volume was entered.
    CameraManager::Instance()->ChangeViewIndex(0, defaultIndex);
}

void LevelCameraDepth::Enabled() {
    if (auto* camera = GetComponent<engine::Camera>()) camera->needsDepthTexture = true;
}

void LevelCameraDepth::Disabled() {
    // Sets false whatever the value was before Enabled, so the camera's depth texture shouldn't be
    // needed by others at the same time.
    if (auto* camera = GetComponent<engine::Camera>()) camera->needsDepthTexture = false;
}

void CameraDrawDepth::Started() {
    auto* camera = GetComponent<engine::Camera>();
    // Acts in scenes that run without a CameraManager. Where there is one, the setting of the
    // camera is left as it is.
    if (camera && !CameraManager::IsInstanceExist()) camera->needsDepthTexture = true;
}
