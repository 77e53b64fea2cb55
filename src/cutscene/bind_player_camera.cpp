#include "cutscene/bind_player_camera.h"

#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "effects/performance_manager.h"
#include "entity/manager/entity_manager.h"

namespace TarnGame {

namespace {

// The scenes for which the player's camera shows actors. Those of a show overlap.
std::vector<engine::Ref<BindPlayerCamera>> showingActors;

}  // namespace

void BindPlayerCamera::Describe(engine::TypeBuilder<BindPlayerCamera>& type) {
    using B = BindPlayerCamera;
    type.Fields<&B::actorTrackGroup, &B::changeLayer, &B::reloadFHD>();
}

void BindPlayerCamera::Bind() {
    PlayerCameraControl* camera =
        upper_rooms::isGameMode ? CameraManager::Instance()->PlayerCamera() : nullptr;
    if (!camera) return;
    if (actorTrackGroup) actorTrackGroup->SetActor(camera->GetTransform());
    if (!changeLayer || std::ranges::find(showingActors, this) != showingActors.end()) return;
    showingActors.emplace_back(this);
    ShowActors(*camera, true);
}

void BindPlayerCamera::UnBind() {
    if (actorTrackGroup) actorTrackGroup->SetActor(nullptr);
    const bool wasLast = std::erase(showingActors, this) > 0 && showingActors.empty();
    PlayerCameraControl* camera =
        wasLast && CameraManager::IsInstanceExist() ? CameraManager::Instance()->PlayerCamera() : nullptr;
    if (camera) ShowActors(*camera, false);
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
