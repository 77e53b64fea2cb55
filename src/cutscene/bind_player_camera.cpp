#include "cutscene/bind_player_camera.h"

#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "effects/performance_manager.h"
#include "entity/manager/entity_manager.h"

namespace TarnGame {

void BindPlayerCamera::Describe(engine::TypeBuilder<BindPlayerCamera>& type) {
    using B = BindPlayerCamera;
    type.Fields<&B::actorTrackGroup, &B::changeLayer, &B::reloadFHD>();
}

void BindPlayerCamera::Bind() {
    PlayerCameraControl* camera =
        upper_rooms::isGameMode ? CameraManager::Instance()->PlayerCamera() : nullptr;
    if (!camera) return;
    isBound_ = true;
    if (actorTrackGroup) actorTrackGroup->SetActor(camera->GetTransform());
    if (changeLayer) ShowActors(*camera, true);
}

void BindPlayerCamera::UnBind() {
    if (!std::exchange(isBound_, false)) return;
    if (actorTrackGroup) actorTrackGroup->SetActor(nullptr);
    if (!CameraManager::IsInstanceExist()) return;
    PlayerCameraControl* camera = CameraManager::Instance()->PlayerCamera();
    if (camera && changeLayer) ShowActors(*camera, false);
}

void BindPlayerCamera::ShowActors(PlayerCameraControl& camera, bool on) {
    using Layers = GameConst::Layers;
    camera.Mask(Layers::LayerMask(Layers::Actor), on);
    camera.Mask(Layers::LayerMask(Layers::Creature), !on);
    const PerformanceManager* performance = PerformanceManager::Instance();
    EntityManager* entities = EntityManager::Instance();
    if (!entities || !performance) return;
    entities->RefreshMainRoleEffect(on || performance->HideMyPlayerEffect());
    entities->RefreshRolesEffect(on || performance->HideOtherPlayerEffect());
}

}  // namespace TarnGame
