/*
 * Runs one studio: sets up its layer, camera and seat, notes which window uses it, and keeps one
 * actor on the seat. ShowActor skips a record that is already on show; otherwise it stops and
 * strips the present actor, spawns one of the record's kind, gives the old one back and binds the
 * new one to the proxy object under the seat, which is reused from actor to actor. Callbacks can
 * call in again on that path, so isStopping_ and a comparison of actor references guard it. The
 * camera is placed from a preset, corrected for the actor's height.
 */
#include "cutscene/studio/tele_studio.h"

#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/dress/turntables.h"
#include "audio/lua_callback.h"
#include "core/log.h"
#include "cutscene/studio/camera_presets.h"
#include "entity/manager/entity_manager.h"

using engine::Vec3;

void TeleStudio::Describe(engine::TypeBuilder<TeleStudio>& type) {
    using S = TeleStudio;
    type.Fields<&S::AutoSetLayer, &S::notReceiveLevelLight, &S::studioName, &S::renderTexture, &S::cam,
                &S::lights, &S::seat>();
}

// Before its camera can draw for the first time, which would be over the screen.
void TeleStudio::Created() {
    const int layer = studioName;
    const uint32_t mask = GameConst::Layers::LayerMask(studioName);
    Owner()->SetLayer(layer);
    if (cam) {
        // With AutoSetLayer off the camera keeps the mask from its content, while the lights below
        // are limited to the studio's layer either way.
        if (AutoSetLayer) cam->cullingMask = mask;
        cam->targetTexture = renderTexture;
    }
    for (const engine::Ref<engine::Light>& light : lights) {
        if (light) light->cullingMask = mask;
    }
    // Layer, camera and lights are set by now, so a studio without a seat can still draw; the
    // methods that need the seat check for it themselves.
    if (!seat) return engine::LogError("{0} has no seat", DisplayText());
    seatCom = seat->GetComponent<Seat>();
    if (!seatCom) seatCom = seat->Owner()->AddComponent<Seat>();
    SetSeatScale(1);
}

void TeleStudio::Disabled() {
    onDissolveFinished.Clear();  // their dissolve has ended with the object's routines
}

// --- Whose studio it is

void TeleStudio::EnterStudio(std::string_view uiName) {
    curUIUser = uiName;
    if (cam) cam->SetEnabled(true);
}

void TeleStudio::LeaveStudio(std::string_view uiName) {
    if (cam) cam->SetEnabled(false);
    // A window that is no longer the user leaves the newer one's name in place.
    if (uiName == curUIUser) curUIUser.clear();
}

// --- Who stands in it

void TeleStudio::SetSeatScale(float scaleValue) {
    if (seat) seat->SetLocalScale(Vec3(scaleValue));
}

engine::SceneObject* TeleStudio::ActorObject() const {
    return seat ? seat->Owner()->Find(DressActorName) : nullptr;
}

DressActorProxy* TeleStudio::ActorProxy() const {
    const engine::SceneObject* object = ActorObject();
    return object ? object->GetComponent<DressActorProxy>() : nullptr;
}

SyncEntityData* TeleStudio::ShownRecord() const {
    return actor ? actor->DetailData() : nullptr;
}

void TeleStudio::ShowActor(const SyncEntityData* data, const OnAppearanceLoaded& customCallback,
                           const OnEntityCreated& onCreateCallback, bool showAttachments,
                           std::string_view fashionId, int mountId) {
    // Stopping an actor can run listeners that ask for the next one. Such a request is dropped
    // here, because the ShowActor or unload that caused the stop is still at work on the present
    // actor.
    if (isStopping_) return;
    const SyncEntityData* shown = ShownRecord();
    // The kind is compared too, since a pet and a mount may have the same template id. On a match
    // neither callback is called. Null data never matches, so it goes on to unload the looks and
    // ends with the error in CreateActor.
    if (shown && data && typeid(*shown) == typeid(*data) && shown->GetTemplateId() == data->GetTemplateId())
        return;
    UnloadDressActorAppearance();
    CreateActor(data, showAttachments, customCallback, onCreateCallback, fashionId, mountId);
}

void TeleStudio::ShowActor(const SyncEntityData* data, bool showAttachments, Table table, Function func) {
    const OnAppearanceLoaded loaded(this, [=](engine::SceneObject*, bool) { LuaCallback{table, func}(); });
    ShowActor(data, loaded, {}, showAttachments, "", -1);
}

// Null for a record of no kind that can be shown.
DressActor* TeleStudio::SpawnActor(const SyncEntityData& data, bool showAttachments,
                                   std::string_view fashionId) {
    // Only what is peculiar to a kind is set here; CreateActor fills in the record and the rest
    // for all kinds.
    EntityManager* entities = EntityManager::Instance();
    if (dynamic_cast<const SyncRoleData*>(&data)) {
        auto* role = entities->SpawnEntity<DressRole>();
        if (showAttachments) role->AnimCom()->OverrideAction("attack-begin", "standby", true);
        return role;
    }
    if (dynamic_cast<const SyncNpcData*>(&data)) {
        auto* npc = entities->SpawnEntity<DressNpc>();
        npc->currentFashionId = fashionId;
        return npc;
    }
    if (const auto* record = dynamic_cast<const SyncPetData*>(&data)) {
        auto* pet = entities->SpawnEntity<DressPet>();
        pet->lucencyState = record->lucencyState;
        return pet;
    }
    if (const auto* record = dynamic_cast<const SyncMountData*>(&data)) {
        auto* mount = entities->SpawnEntity<DressMount>();
        mount->MountSoulState = record->mount_soul_state;
        return mount;
    }
    if (dynamic_cast<const SyncTreasureData*>(&data)) return entities->SpawnEntity<DressTreasure>();
    if (dynamic_cast<const SyncArtifactData*>(&data)) return entities->SpawnEntity<DressArtifact>();
    if (dynamic_cast<const SyncWingsData*>(&data)) return entities->SpawnEntity<DressWings>();
    if (dynamic_cast<const SyncShenqiData*>(&data)) return entities->SpawnEntity<DressShenqi>();
    return nullptr;
}

void TeleStudio::CreateActor(const SyncEntityData* data, bool showAttachments,
                             const OnAppearanceLoaded& customCallback,
                             const OnEntityCreated& onCreateCallback, std::string_view fashionId,
                             int mountId) {
    DressActor* created = data ? SpawnActor(*data, showAttachments, fashionId) : nullptr;
    if (!created) return LogMgr::ErrorParam(LogMgr::Character, "CreateActor == 》角色数据错误！！！");
    GiveBackActor();
    // The old actor is given back only after the new one has been spawned, so a record that can't
    // be shown leaves him in his place, though ShowActor has already taken off his looks.
    const PoolRef<DressActor> shown = actor = created;
    // This second reference lets the check after the callback tell whether the same actor is still
    // the current one.
    created->SetDetailData(*data);
    created->showAttachments = showAttachments;
    created->customAdditionalLoadedCallback = customCallback;
    const engine::Ref<DressActorProxy> proxy = BindToSeat(*created);
    if (!proxy) return;
    if (dynamic_cast<const SyncArtifactData*>(data)) created->AnimCom()->IsNeedResetPos = true;
    if (onCreateCallback) {
        CallGuarded([&] { onCreateCallback(created, proxy.Get()); });
        if (!shown || actor != shown || !proxy) return;  // somebody else stands there by now
        auto* role = dynamic_cast<DressRole*>(created);
        if (role && mountId > 0) role->Ride(mountId);
    }
    // Showing comes after the callback, so whatever it changed on the actor, and the mount he
    // rides, is in place by then.
    proxy->Show();
    if (seatCom) seatCom->Reset();
}

// All who stand here have the same id, so nothing of the last one may go on under it. Somebody may have waited for the end
// of what he does, to show the next one; but he stops for another one already, or for nobody.
void TeleStudio::StopActor() {
    // The order matters: without an actor the flag isn't touched, and a nested call finds it set
    // and returns, leaving the outer call to clear it.
    if (!actor || std::exchange(isStopping_, true)) return;
    actor->ForceStopAllCommands();
    isStopping_ = false;
}

void TeleStudio::GiveBackActor() {
    // The member is emptied first, so code reached from the calls below finds no current actor,
    // while the local reference keeps hold of the old one. The proxy's object stays under the seat
    // for BindToSeat to use again.
    const PoolRef<DressActor> old = std::exchange(actor, {});
    if (!old) return;
    if (DressActorProxy* proxy = ActorProxy()) {
        proxy->Hide();
        proxy->BeforeDestroy();
    }
    old->OnDelete(0);
    old->RecycleMe();
}

DressActorProxy* TeleStudio::BindToSeat(DressActor& newActor) {
    if (!seat) return nullptr;
    constexpr auto use = DressActorManager::DressActorUseType::TeleStudio;
    // The id comes from the layer alone, so each actor shown here gets the same one, and two
    // studios need different layers to have different ids.
    const uint32_t uid = GameConst::Layers::LayerMask(studioName);
    if (DressActorProxy* proxy = ActorProxy()) {
        proxy->SetLayer(studioName);
        newActor.SetProxy(proxy);
        DressActorManager::Instance()->ChangeActorID(uid, proxy, use);
        return proxy;
    }
    // ActorObject finds the proxy by this name under the seat, so the next actor takes the branch
    // above instead of making a second object.
    auto* proxy = engine::SceneObject::Create(DressActorName, seat->Owner())->AddComponent<DressActorProxy>();
    proxy->SetLayer(studioName);
    newActor.SetProxy(proxy);
    DressActorManager::Instance()->RegisterProxy(uid, proxy, use);
    return proxy;
}

void TeleStudio::UnloadDressActorAppearance() {
    // Stopping comes first, while the actor still has his looks and record. He stays the current
    // actor afterwards, but without a record, so ShowActor no longer takes him for somebody
    // already on show.
    StopActor();
    if (actor) {
        actor->ClearAppearance(true);
        actor->ClearDetailData();
    }
    if (DressActorProxy* proxy = ActorProxy()) proxy->BeforeDestroy();
}

void TeleStudio::DelActor() {
    StopActor();
    if (const PoolRef<DressActor> old = std::exchange(actor, {}))
        DressActorManager::Instance()->UnloadEntity(old->UID);
    // Unlike GiveBackActor this removes the proxy's object too. It goes at once, so a ShowActor
    // right afterwards makes a new object rather than finding the dying one.
    if (engine::SceneObject* object = ActorObject()) object->DestroyNow();
}

// --- The camera

void TeleStudio::SetStudioCamera(int index) {
    auto* presets = cam ? cam->GetComponent<TeleStudioTalkCameraCtrl>() : nullptr;
    if (!presets) return LogMgr::ErrorParam(LogMgr::UI, "演播室没有TeleStudioTalkCameraCtrl脚本");
    presets->SetCamereSettingNumber(index);
}

namespace {

const engine::Transform* FindHead(const AppearanceXXCom& looks) {
    for (const std::string_view name : {"Bip001 Head", "Bip01 Head"}) {
        if (const engine::Transform* head = looks.FindSocket(name)) return head;
        // Each missed name is logged, even when the second one is then found.
        LogMgr::ErrorParam(LogMgr::Character, "has no target :{0}", name);
    }
    return nullptr;
}

// Where the chosen preset has the camera.
std::optional<Vec3> PresetPlace(const engine::Camera& camera) {
    // A talk controller decides alone: if its number is outside of the list, the showroom's shots
    // aren't tried.
    if (const auto* presets = camera.GetComponent<TeleStudioTalkCameraCtrl>()) {
        const auto* setting = presets->GetCurCameraSetting();
        return setting ? std::optional(setting->cameraPos) : std::nullopt;
    }
    const auto* shots = camera.GetComponent<TeleStudioSimuCameraConfig>();
    const auto* shot = shots ? shots->GetShotConfig() : nullptr;
    return shot ? std::optional(shot->pos) : std::nullopt;
}

}  // namespace

// The presets are for somebody 2 m tall. Whose head is far in front of his feet is seen from farther away.
void TeleStudio::AdaptHeightForCamera() {
    constexpr float presetHeight = 2, leastReach = 0.2f;
    const EntityProxy* proxy = actor ? actor->Proxy() : nullptr;
    if (!proxy) return LogMgr::ErrorParam(LogMgr::Character, "telestudio has no actor !!!");
    const engine::Transform* head = FindHead(*actor->AppXXCom());
    if (!head) return;
    if (!cam) return LogMgr::ErrorParam(LogMgr::General, "TeleStudioTalkCameraCtrl camera is null !!");
    Vec3 place{0};
    if (const auto preset = PresetPlace(*cam)) {
        place = *preset;
        // A head 0.5 in front of the feet along z adds 0.5 to the camera's z; one 0.1 in front is
        // below leastReach and changes nothing.
        const float reach = head->Position().z - proxy->GetTransform()->Position().z;
        if (reach >= leastReach) place.z += reach;
    }
    // Somebody 1.7 m tall lowers the camera by 0.3, somebody 3 m tall raises it by 1. The sum
    // starts from the preset and not from the camera's present place, so repeated calls don't add
    // up.
    place.y += proxy->height - presetHeight;
    cam->GetTransform()->SetLocalPosition(place);
    cam->Owner()->SetActive(true);
}
