/*
 * Lends the player's camera to cutscenes and switches it between the layer of the actors and that
 * of the creatures. Bind enters the scene in a shared list, LateUpdate renews the mask each frame,
 * and UnBind takes the scene off again. The mask from before is saved when the list is empty and
 * put back when the last scene leaves, so overlapping scenes can end in whatever order.
 */
#include "cutscene/bind_player_camera.h"

#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "effects/performance_manager.h"
#include "engine/gfx/camera.h"
#include "entity/manager/entity_manager.h"

namespace TarnGame {

namespace {

// The scenes for which the player's camera shows actors. Those of a show overlap.
std::vector<engine::Ref<BindPlayerCamera>> showingActors;

constexpr uint32_t actors = GameConst::Layers::LayerMask(GameConst::Layers::Actor),
                   creatures = GameConst::Layers::LayerMask(GameConst::Layers::Creature);
uint32_t maskBefore = creatures;  // what it showed before the first of them

void ChangeMask(PlayerCameraControl& camera, uint32_t shown) {
    for (const uint32_t layer : {actors, creatures}) camera.Mask(layer, (shown & layer) != 0);
}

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
    if (!changeLayer || ShowsActors()) return;
    // Sampled for the first scene only: a second one would find the actors' mask already set and
    // save that as the normal state.
    if (showingActors.empty() && camera->CachedCam()) maskBefore = camera->CachedCam()->cullingMask;
    showingActors.emplace_back(this);
    ShowActors(*camera, true);
}

void BindPlayerCamera::UnBind() {
    if (actorTrackGroup) actorTrackGroup->SetActor(nullptr);
    // UnBind can run twice, from the control and from Destroyed. The second time nothing is
    // erased, so this is false and the mask isn't put back again.
    const bool wasLast = std::erase(showingActors, this) > 0 && showingActors.empty();
    PlayerCameraControl* camera =
        wasLast && CameraManager::IsInstanceExist() ? CameraManager::Instance()->PlayerCamera() : nullptr;
    if (camera) ShowActors(*camera, false);
}

bool BindPlayerCamera::ShowsActors() {
    return std::ranges::find(showingActors, this) != showingActors.end();
}

// Each view that the camera is given shows the creatures again.
void BindPlayerCamera::LateUpdate() {
    PlayerCameraControl* camera = ShowsActors() ? CameraManager::Instance()->PlayerCamera() : nullptr;
    if (camera) ChangeMask(*camera, actors);
}

// Only the two swapped layers come from maskBefore; the other bits of `mask` stay. If `mask` holds
// actors and a third layer, and maskBefore held creatures, the result is creatures and that third
// layer.
uint32_t BindPlayerCamera::MaskWithoutScenes(uint32_t mask) {
    const uint32_t changed = showingActors.empty() ? 0 : actors | creatures;
    return (mask & ~changed) | (maskBefore & changed);
}

void BindPlayerCamera::ShowActors(PlayerCameraControl& camera, bool on) {
    ChangeMask(camera, on ? actors : maskBefore);
    const PerformanceManager* performance = PerformanceManager::Instance();
    EntityManager* entities = EntityManager::Instance();
    if (!entities || !performance) return;
    // While scenes show their actors the argument is true whatever the settings say; afterwards
    // the settings alone decide.
    entities->RefreshMainRoleEffect(on || performance->HideMyPlayerEffect());
    entities->RefreshRolesEffect(on || performance->HideOtherPlayerEffect());
}

}  // namespace TarnGame
