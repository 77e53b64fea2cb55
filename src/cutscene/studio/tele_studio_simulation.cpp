/*
 * Runs a showroom on top of RoomStudio: one studio camera, a seat for the exhibit, and rooms that
 * are made when first entered. A window enters the studio, picks a room, then a shot, which
 * switches the camera on. The methods that show an exhibit set the lights for its kind, let the
 * base class create the model and mostly adjust the seat afterwards. Changes of fashion work on
 * the actor or record already shown instead of creating a new one. The camera and the seat may be
 * missing, so they are tested before they are used.
 */
#include "cutscene/studio/tele_studio_simulation.h"

#include "appearance/dress/dress_actor_proxy.h"
#include "camera/camera_manager.h"
#include "core/log.h"
#include "cutscene/studio/camera_presets.h"
#include "engine/gfx/image_effect.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "ui/ui_manager.h"

using engine::Vec3;
using LightType = TeleStudioSimuCameraConfig::LightType;

void TeleStudioSimulation::Describe(engine::TypeBuilder<TeleStudioSimulation>& type) {
    using S = TeleStudioSimulation;
    type.Fields<&S::roomPos, &S::roomBlooms, &S::camSeat, &S::titleName, &S::renderTextureList>();
}

// --- Whose it is

void TeleStudioSimulation::EnterStudio(std::string_view uiName) {
    // Asked before the base class enters, so it tells whether an earlier window already took the
    // player's camera.
    if (!IsUsing())
        CameraManager::Instance()->GamePlayerCameraDisable(false, true, true, PlayerCameraOccupier::Studio);
    RoomStudio::EnterStudio(uiName);
    if (cam) {
        // This happens on each entry, also when another window is already inside, so a shot has to
        // be selected afterwards.
        cam->SetEnabled(false);
        cam->needsDepthTexture = true;
    }
    GetTransform()->SetPosition(roomPos);
    // What follows clears what earlier exhibits left on the seat: SelectPet turns and enlarges it,
    // SelectTreasure lifts it.
    if (!seat) return;
    PlaceSeat(engine::zero3);
    SetSeatScale(1);
    seat->SetLocalRotation(engine::noRotation);
}

void TeleStudioSimulation::LeaveStudio(std::string_view uiName) {
    // Both questions come before the base class handles the leaving, since that may change their
    // answers.
    if (IsUsing() && CanLeaveStudio(uiName))
        CameraManager::Instance()->GamePlayerCameraReset(true, true, true, PlayerCameraOccupier::Studio);
    RoomStudio::LeaveStudio(uiName);
    if (cam) cam->needsDepthTexture = false;
}

void TeleStudioSimulation::Disabled() {
    RoomStudio::Disabled();
    SetTitleName("");
}

void TeleStudioSimulation::SetTitleName(std::string_view name) {
    if (titleName) titleName->SetText(name);
}

// --- Room, shot and lights

void TeleStudioSimulation::EnterIntoRoom(int roomIndex) {
    // Comes before the test of the index, so even an unknown room ends the drawing into a texture.
    // SelectRenderTexture must therefore be called after this method, not before.
    if (cam) cam->targetTexture = nullptr;
    if (!HasRoom(roomIndex)) return;
    const auto index = static_cast<size_t>(roomIndex);
    // A room past the end of the list leaves the effects as they were: with two entries, room 2
    // changes nothing.
    if (cam && index < roomBlooms.size()) {
        for (engine::Component* each : cam->Owner()->Components()) {
            if (auto* effect = dynamic_cast<engine::ImageEffect*>(each))
                effect->SetEnabled(roomBlooms[index] != 0);
        }
    }
    engine::SceneObject* room = Room(roomIndex);
    // MakeRoom may give nothing as well, hence the second test below.
    if (!room) room = MakeRoom(roomIndex, Owner());
    if (room) {
        const engine::SceneObject* board = room->Find("MountCanvas");
        auto* canvas = board ? board->GetComponent<engine::Canvas>() : nullptr;
        if (canvas) canvas->SetWorldCamera(cam.Get());
        // Takes back what SetStudioTransform or SetStudioTransformForward did, which move the
        // whole studio to an actor.
        GetTransform()->SetPosition(roomPos);
        GetTransform()->SetLocalRotation(engine::noRotation);
    }
    ShowRoom(roomIndex);
}

void TeleStudioSimulation::StduioEnableCamera(bool enable) {
    if (cam) cam->SetEnabled(enable);
}

void TeleStudioSimulation::SelectStudioConfig(int configIdx) {
    if (!cam) return LogMgr::LogError("场景演播室相机指针丢失");
    if (configIdx < 0) {
        cam->SetEnabled(false);
        return LogMgr::LogWarningFormat("场景演播室镜头错误:{0}", configIdx);
    }
    auto* shots = cam->GetComponent<TeleStudioSimuCameraConfig>();
    if (!shots) return LogMgr::LogError("场景演播室相机配置组件丢失");
    // SetConfig takes no argument and works from curConfigIdx, so the index is set first. The
    // camera goes on last, when the shot is in place.
    shots->curConfigIdx = configIdx;
    shots->SetConfig();
    cam->SetEnabled(true);
}

void TeleStudioSimulation::SelectLightConfig(int configIdx) {
    auto* shots = cam ? cam->GetComponent<TeleStudioSimuCameraConfig>() : nullptr;
    if (shots) shots->SetLightTypeConfig(static_cast<LightType>(configIdx));
}

void TeleStudioSimulation::SelectRenderTexture(int configIdx) {
    // The cast turns a negative index into a huge one, so this single comparison refuses -1 as
    // well as an index past the end.
    if (static_cast<size_t>(configIdx) >= renderTextureList.size()) {
        engine::LogWarning("{0}: there is no texture {1} to draw into", DisplayText(), configIdx);
    } else if (cam) {
        cam->targetTexture = renderTextureList[static_cast<size_t>(configIdx)];
    }
}

// --- Exhibits

void TeleStudioSimulation::PlaceSeat(Vec3 position) {
    if (seat) seat->SetLocalPosition(position);
}

void TeleStudioSimulation::ShowMainRoleActor() {
    SelectLightConfig(static_cast<int>(LightType::Actor));
    CreateDressMainRole(false, true);
    PlaceSeat(engine::zero3);
}

void TeleStudioSimulation::SelectPet(int id, int fashionId, bool lucencyState, bool showSpwan) {
    SelectLightConfig(static_cast<int>(LightType::Pet));
    SyncPetData pet;
    pet.pet_template_id = id;
    pet.fashion_id = fashionId;
    pet.lucencyState = lucencyState;
    CreateDressPet(&pet, showSpwan);
    if (!seat) return;
    // Both stay on the seat for later exhibits until something sets them again, as EnterStudio
    // does.
    seat->SetLocalEuler({0, -60, 0});
    SetSeatScale(1.5f);
}

void TeleStudioSimulation::SelectDriveMount(int mountId, bool mountSoulState, bool showSpawn) {
    SelectLightConfig(static_cast<int>(LightType::Mount));
    CreateDressMount(mountId, mountSoulState, showSpawn);
}

void TeleStudioSimulation::SelectNpc(int npcId, std::string_view fashionId) {
    // NPCs stand in the same lights as pets.
    SelectLightConfig(static_cast<int>(LightType::Pet));
    CreateDressNpc(npcId, false, false, true, fashionId);
    PlaceSeat(engine::zero3);
}

void TeleStudioSimulation::SelectNpc(int npcId, std::string_view fashionId, Table table, Function func) {
    SelectLightConfig(static_cast<int>(LightType::Pet));
    CreateDressNpc(npcId, false, false, false, fashionId, std::move(table), std::move(func));
    PlaceSeat(engine::zero3);
}

void TeleStudioSimulation::SelectTreasure(int treasureId, bool ShowSpawnAction) {
    // Id 0 stands for no treasure: the exhibit goes, while the lights and the seat stay as they
    // are.
    if (treasureId == 0) return UnloadDressActorAppearance();
    SelectLightConfig(static_cast<int>(LightType::Treasure));
    CreateDressTreasure(treasureId, ShowSpawnAction);
    PlaceSeat({0, 1.5f, 0});
}

void TeleStudioSimulation::ShowAgain() {
    EntityProxy* proxy = GetActor() ? GetActor()->Proxy() : nullptr;
    if (proxy) proxy->Show();
}

void TeleStudioSimulation::SelectPetFashion(int petId, int fashionId) {
    auto* pet = dynamic_cast<SyncPetData*>(ShownRecord());
    // The cast gives null when something other than a pet is shown. A late call for another pet,
    // or for the fashion already worn, ends here too.
    if (!pet || pet->pet_template_id != petId || pet->fashion_id == fashionId) return;
    pet->fashion_id = fashionId;
    // Relies on an actor being there whenever ShownRecord gives a record.
    GetActor()->ForceStopAllCommands();
    ShowAgain();
}

void TeleStudioSimulation::SelectNpcFashion(int npcId, std::string_view fashionId) {
    auto* npc = dynamic_cast<DressNpc*>(GetActor());
    const auto* record = dynamic_cast<const SyncNpcData*>(ShownRecord());
    // Unlike a pet's, the fashion is kept on the actor; the record only serves to compare the
    // NPC's id.
    if (!npc || !record || record->npc_template_id != npcId || npc->currentFashionId == fashionId) return;
    npc->currentFashionId = fashionId;
    ShowAgain();
}

void TeleStudioSimulation::SelectFashion(int clothesId, int wings, int effectId, int horcruxes_id,
                                         int halo_id, int inscriptions_id) {
    if (auto* role = dynamic_cast<DressRole*>(GetActor()))
        role->UpdateFashion(clothesId, wings, effectId, horcruxes_id, halo_id, inscriptions_id);
}

// --- Places

Vec3 TeleStudioSimulation::GetActorPos() const {
    const EntityProxy* proxy = GetActor() ? GetActor()->Proxy() : nullptr;
    const engine::Camera* windows = UIManager::Instance()->UICamera();
    // The caller can't tell this answer from an exhibit that is really seen at the origin.
    if (!proxy || !cam || !windows) return engine::zero3;
    return windows->ScreenToWorldPoint(cam->WorldToScreenPoint(proxy->GetTransform()->Position()));
}

void TeleStudioSimulation::SetStudioTransform(uint32_t uid) {
    const Actor* model = EntityManager::Instance()->FindActor(uid);
    const EntityProxy* proxy = model ? model->Proxy() : nullptr;
    if (!proxy) return;
    GetTransform()->SetPosition(proxy->GetTransform()->Position());
    GetTransform()->SetLocalRotation(proxy->GetTransform()->LocalRotation());
}

void TeleStudioSimulation::SetStudioTransformForward(uint32_t uid) {
    const Actor* model = EntityManager::Instance()->FindActor(uid);
    const EntityProxy* proxy = model ? model->Proxy() : nullptr;
    if (!proxy) return;
    GetTransform()->SetPosition(proxy->GetTransform()->Position());
    // Starts from the rotation in the world, where SetStudioTransform takes the local one. An
    // actor turned by 90 degrees about y gives a studio turned by 270.
    GetTransform()->SetLocalRotation(proxy->GetTransform()->Rotation() * engine::FromEuler({0, 180, 0}));
}

void TeleStudioSimulation::SetSeatTransform(float x, float y, float z) {
    PlaceSeat({x, y, z});
    engine::Log("The showroom's seat is at {0}", Vec3(x, y, z));
}
