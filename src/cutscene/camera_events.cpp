/*
 * Events by which a sequence works on cameras: which layers they show, how they travel, how they
 * shake, and who steers the player's camera. Trigger starts an effect, and the moving ones either
 * advance in LateUpdate or leave the travel to a tween. Those that change something lasting note
 * what they changed, so that Stop or Reverse undoes just that. Events of one sequence look each
 * other up through the sequence's object, because one may have to complete or respect what another
 * began.
 */
#include "cutscene/camera_events.h"

#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "engine/director/sequence.h"
#include "engine/gfx/camera.h"
#include "engine/ui/animate.h"

using engine::SceneObject;
using engine::Transform;
using engine::Tween;
using engine::Vec3;

namespace TarnGame {

void CameraChangeCullingMask::Describe(engine::TypeBuilder<CameraChangeCullingMask>& type) {
    using C = CameraChangeCullingMask;
    type.Fields<&C::layerName, &C::enableLayer>();
}

static void ShowLayer(engine::Camera& camera, GameConst::Layers::Name name, bool on) {
    const auto layer = static_cast<uint32_t>(GameConst::Layers::LayerMask(name));
    camera.cullingMask = on ? camera.cullingMask | layer : camera.cullingMask & ~layer;
}

void CameraChangeCullingMask::Trigger(SceneObject* actor) {
    auto* camera = actor->GetComponent<engine::Camera>();
    if (!camera) return;
    // Has to come before the change, or the new state would be remembered as the old one.
    Remember(*camera);
    ShowLayer(*camera, layerName, enableLayer);
}

void CameraChangeCullingMask::Remember(const engine::Camera& camera) {
    const PlayerCameraControl* player =
        CameraManager::IsInstanceExist() ? CameraManager::Instance()->PlayerCamera() : nullptr;
    const auto* sequence = Owner()->GetComponentInParent<engine::Sequence>(true);
    // Only the player's camera outlives the scene, so for other cameras nothing is remembered and
    // Stop leaves them alone.
    if (!player || player->Owner() != camera.Owner() || !sequence) return;
    bool isKnown = false;
    sequence->Owner()->ForEachComponent<CameraChangeCullingMask>(
        [&](const CameraChangeCullingMask* event) {
            // Asks whether a value is there, not what it is: a layer remembered as hidden counts
            // as known, too. The search includes this event, so triggering it again, as SetTimeTo
            // does, keeps the first value.
            isKnown = isKnown || (event->layerName == layerName && event->wasShown_);
        },
        true);
    if (isKnown) return;
    wasShown_ = (camera.cullingMask & static_cast<uint32_t>(GameConst::Layers::LayerMask(layerName))) != 0;
}

void CameraChangeCullingMask::Stop(SceneObject* actor) {
    // Emptied as it is read, so a second Stop changes nothing and the next run of the sequence
    // remembers afresh.
    const auto wasShown = std::exchange(wasShown_, {});
    auto* camera = wasShown ? actor->GetComponent<engine::Camera>() : nullptr;
    if (camera) ShowLayer(*camera, layerName, *wasShown);
}

// --- Ways of a camera

void CameraLookAtTargetInGameWay::Describe(engine::TypeBuilder<CameraLookAtTargetInGameWay>& type) {
    type.Fields<&CameraLookAtTargetInGameWay::targetTransfrom>();
}

void CameraLookAtTargetInGameWay::Trigger(SceneObject* actor) {
    actorTransfrom = actor->GetTransform();
    updateMove = true;
}

void CameraLookAtTargetInGameWay::LateUpdate() {
    if (!updateMove || !actorTransfrom || !targetTransfrom) return;
    constexpr float speed = 10;
    const float step = engine::Time::Delta() * speed;
    const Vec3 target = targetTransfrom->Position(), offset = actorTransfrom->Position() - target;
    const float distance = engine::Length(offset);
    // The last step lands exactly on the target instead of passing it. It also keeps a distance of
    // zero out of the division below.
    if (distance <= step) {
        actorTransfrom->SetPosition(target);
        updateMove = false;
        return;
    }
    // Round to the side from which the target looks, so that the view doesn't jump when it arrives.
    const Vec3 behind = targetTransfrom->Forward() * -1e-3f;
    const float turn = glm::radians(engine::Angle(offset, behind));
    // Moving by a share s goes distance * s inwards and about distance * s * turn sideways,
    // together distance * s * sqrt(1 + turn * turn). Solved for s, this keeps the speed even on
    // the curve. With a step of 0.2, a distance of 4 and a turn of 90 degrees (1.57), the share is
    // about 0.027: 0.11 inwards and 0.17 round.
    const float share = step / (distance * std::sqrt(1 + turn * turn));
    actorTransfrom->SetPosition(target + engine::Slerp(offset, behind, share));
    actorTransfrom->LookAt(target);
}

void CameraMoveToTransform::Describe(engine::TypeBuilder<CameraMoveToTransform>& type) {
    using C = CameraMoveToTransform;
    type.Fields<&C::targetTransform, &C::moveTime, &C::lookAtTransform>();
}

void CameraMoveToTransform::Trigger(SceneObject* actor) {
    if (!targetTransform) return;
    duringTime = 0;
    actorTransfrom = actor->GetTransform();
    // An earlier move of the same camera would go on pulling it towards its own target.
    Tween::Kill(actor->GetTransform());
    // The tween may outlast the camera or what it looks at, so it holds references and tests them
    // at the end. The last look is taken from the final place.
    engine::MoveWorld(*actor->GetTransform(), targetTransform->Position(), moveTime)
        .OnComplete([camera = actorTransfrom, seen = lookAtTransform] {
            if (camera && seen) camera->LookAt(seen->Position());
        });
}

void CameraMoveToTransform::LateUpdate() {
    // The time is tested before it is added to, so the frame that passes moveTime still turns the
    // camera. With a moveTime of 1 and frames of 0.4 it looks at 0.4, 0.8 and 1.2, then rests.
    if (!actorTransfrom || duringTime > moveTime) return;
    duringTime += engine::Time::Delta();
    if (lookAtTransform) actorTransfrom->LookAt(lookAtTransform->Position());
}

// --- Shaking

void CameraOnVibratePlus::Describe(engine::TypeBuilder<CameraOnVibratePlus>& type) {
    using C = CameraOnVibratePlus;
    type.Fields<&C::positionShake, &C::durationPos, &C::strengthPos, &C::vibratoPos, &C::randomnessPos,
                &C::retationShake, &C::durationRetattion, &C::strengthRetattion, &C::vibratoRetattion,
                &C::randomnessRetattion>();
}

namespace {

engine::Camera* CameraOf(SceneObject* actor) {
    auto* camera = actor->GetComponent<engine::Camera>();
    if (!camera) LogMgr::LogError("CameraOnVibratePlus actor must be camera!");
    return camera;
}

}  // namespace

void CameraOnVibratePlus::Trigger(SceneObject* actor) {
    engine::Camera* camera = CameraOf(actor);
    if (!camera) return;
    // A shake that is still running would otherwise mix with the new one.
    Tween::Kill(camera, true);
    if (positionShake)
        engine::ShakePosition(*camera, durationPos, {Vec3(strengthPos), vibratoPos, randomnessPos});
    if (retationShake) {
        engine::ShakeRotation(*camera, durationRetattion,
                              {Vec3(strengthRetattion), vibratoRetattion, randomnessRetattion});
    }
}

void CameraOnVibratePlus::Stop(SceneObject* actor) {
    if (engine::Camera* camera = CameraOf(actor)) Tween::Kill(camera);
}

// --- Who moves the player's camera

void CutsceneQueryExternalControll::Describe(engine::TypeBuilder<CutsceneQueryExternalControll>& type) {
    type.Fields<&CutsceneQueryExternalControll::controllPlayCamera>();
}

// An event that gives back looks for the one in its sequence that holds the camera and has that
// one release it. The holder then knows that its hold is gone, and its own Stop doesn't release a
// second time. The holder is kept in ended_, so that Reverse can make it take the camera again.
void CutsceneQueryExternalControll::Trigger(SceneObject*) {
    if (controllPlayCamera) return Take();
    ended_ = nullptr;
    if (const auto* sequence = Owner()->GetComponentInParent<engine::Sequence>(true)) {
        sequence->Owner()->ForEachComponent<CutsceneQueryExternalControll>(
            [this](CutsceneQueryExternalControll* event) {
                if (event->taken_ && !ended_) ended_ = event;
            },
            true);
    }
    if (ended_) return ended_->GiveBack();
    if (PlayerCameraControl* camera = CameraManager::Instance()->PlayerCamera())
        camera->ReleaseExternalControll();  // somebody else's hold, such as that of the movie as a whole
}

void CutsceneQueryExternalControll::Reverse(SceneObject*) {
    if (controllPlayCamera) return GiveBack();
    if (ended_) ended_->Take();
    ended_ = nullptr;
}

void CutsceneQueryExternalControll::Take() {
    // One event has at most one hold, however often it is triggered.
    if (taken_) return;
    taken_ = CameraManager::Instance()->PlayerCamera();
    if (taken_) taken_->QueryExternalControll();
}

void CutsceneQueryExternalControll::GiveBack() {
    if (taken_) taken_->ReleaseExternalControll();
    taken_ = nullptr;
}

}  // namespace TarnGame
