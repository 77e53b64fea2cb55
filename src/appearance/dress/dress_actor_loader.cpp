/*
 * Builds one display entity from the settings on the component and takes it down again.
 * LoadDressActor first unloads what is there, then MakeEntity fills a pooled entity with a record,
 * and CreateProxy gives it a scene object below the loader and shows it. The loader remembers just
 * that scene object and reaches the entity through the proxy on it. CopyRoleData overwrites the
 * settings with those of a real role, so it has to run before loading to have an effect.
 */
#include "appearance/dress/dress_actor_loader.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/looks/appearance_cfg.h"
#include "appearance/weapons/weapon_com.h"
#include "appearance/weapons/weapon_control.h"
#include "core/log.h"
#include "entity/model/main_role.h"
#include "entity/proxies/doodad_proxy.h"
#include "world/game.h"

namespace {

template <class T>
T* Spawn() {
    return SelfRecycleObjectPool<T>::Instance()->SpawnObject();
}

// Writes the same templateId into each listed field of a fresh record. A pet with 12 gets
// pet_template_id 12 and fashion_id 12. SetDetailData copies the record, so a local one will do.
template <class T, class Record>
T* SpawnFrom(std::initializer_list<int Record::*> ids, int templateId) {
    T* actor = Spawn<T>();
    Record record;
    for (int Record::*id : ids) record.*id = templateId;
    actor->SetDetailData(record);
    return actor;
}

}  // namespace

// Lists the settings only; loadedProxy is left out, being state of the running loader.
void DressActorLoader::Describe(engine::TypeBuilder<DressActorLoader>& type) {
    using L = DressActorLoader;
    type.Fields<&L::highRes, &L::loadEntityType, &L::templateId, &L::shape, &L::job, &L::face, &L::hair,
                &L::sex, &L::equipments, &L::horcruxId, &L::needRealClothes, &L::needRealWings,
                &L::needRealArtifactEx, &L::needRealHorcrux, &L::clothesId, &L::wingsId, &L::artifactExId,
                &L::mountsId, &L::useNudeBody, &L::fashionId, &L::showAttachments>();
}

SyncRoleData DressActorLoader::RoleRecord() const {
    SyncRoleData role = DressRole::Record(shape, job, sex, face, hair,
                                          useNudeBody ? AppearanceCfg::Get().jobNudeItemId : clothesId);
    role.equips = equipments;
    // A nude body still gets its equipment, but wings, artifact, horcrux and mount stay at the
    // record's defaults.
    if (useNudeBody) return role;
    role.wings_id = wingsId;
    role.artifact_ex_id = artifactExId;
    role.horcruxes_id = horcruxId;
    // DressRole::HasMount takes any id but 0 for a mount, so a setting of -1 must not get into the
    // record.
    if (mountsId > 0) role.mount_monster_id = mountsId;
    return role;
}

Entity* DressActorLoader::MakeEntity() {
    switch (loadEntityType) {
        case LoadEntityType::mainRole:
            // Copies into the loader's own settings, which stay changed afterwards. Outside of
            // play, or if there is no main role to copy, the role is built from the settings as
            // they are.
            if (game::IsPlaying()) CopyMainRoleData();
            [[fallthrough]];
        case LoadEntityType::role:
        case LoadEntityType::roleHD: {
            DressRole* role = Spawn<DressRole>();
            role->UseFHD = loadEntityType == LoadEntityType::roleHD;
            role->showAttachments = showAttachments;
            role->SetDetailData(RoleRecord());
            return role;
        }
        case LoadEntityType::npc: {
            DressNpc* npc = SpawnFrom<DressNpc>({&SyncNpcData::npc_template_id}, templateId);
            npc->SetFHD(highRes);
            npc->currentFashionId = fashionId;
            npc->showAttachments = showAttachments;
            return npc;
        }
        case LoadEntityType::pet:  // in its own coat
            return SpawnFrom<DressPet>({&SyncPetData::pet_template_id, &SyncPetData::fashion_id}, templateId);
        case LoadEntityType::treasure:
            return SpawnFrom<DressTreasure>({&SyncTreasureData::treasure_template_id}, templateId);
        case LoadEntityType::mount:
            return SpawnFrom<DressMount>({&SyncMountData::mount_template_id}, templateId);
        case LoadEntityType::doodad: {
            Doodad* doodad = Spawn<Doodad>();
            DoodadAppearData data;
            data.doodad_template_id = templateId;
            doodad->SetAppearData(data);
            return doodad;
        }
    }
    // Reached only with a number outside the enum; CreateProxy logs the null and makes nothing.
    return nullptr;
}

void DressActorLoader::CreateProxy(Entity* entity, const std::function<void()>& beforeShow) {
    if (!entity) {
        LogMgr::LogAlert("create proxy failed: entity is null");
        return;
    }
    EntityProxy* proxy;
    if (auto* doodad = dynamic_cast<Doodad*>(entity)) {
        auto* body = engine::SceneObject::Create("DoodadProxy")->AddComponent<DoodadProxy>();
        doodad->SetProxy(body);
        proxy = body;
    } else {
        auto* body = engine::SceneObject::Create("ActorProxy")->AddComponent<DressActorProxy>();
        // The cast relies on MakeEntity returning nothing but a Doodad or a kind of DressActor. A
        // new kind has to keep to that or get a branch of its own.
        static_cast<DressActor*>(entity)->SetProxy(body);
        body->SetLayer(Owner()->Layer());
        proxy = body;
    }
    // Set before beforeShow runs, because the callbacks get their actor from LoadedEntity or
    // LoadedDoodad, and both look it up through loadedProxy.
    loadedProxy = proxy->Owner();
    loadedProxy->SetParent(Owner(), true);
    loadedProxy->GetTransform()->SetLocalPosition(engine::Vec3(0));
    proxy->Reset();
    if (beforeShow) beforeShow();
    if (loadedProxy.Get() == proxy->Owner()) proxy->Show();
}

void DressActorLoader::LoadDressActor() {
    // Comes before MakeEntity, so a loader has one entity at most and the old one is back in its
    // pool before the next is taken.
    UnloadDressActor();
    CreateProxy(MakeEntity(), {});
}

void DressActorLoader::LoadDressActor(const OnLoadedEntityCallBack& onloadedEntity,
                                      const OnLoadedDoodadCallBack& onloadedDoodad) {
    UnloadDressActor();
    // Capturing by reference is enough, since CreateProxy calls this before it returns and doesn't
    // keep it.
    CreateProxy(MakeEntity(), [&] {
        if (!onloadedEntity || !onloadedDoodad) return;
        if (loadEntityType == LoadEntityType::doodad) {
            onloadedDoodad(LoadedDoodad());
        } else {
            onloadedEntity(LoadedEntity());
        }
    });
}

void DressActorLoader::UnloadDressActor() {
    engine::SceneObject* object = loadedProxy.Get();
    // Cleared before the teardown, so that a nested call during Hide or OnDelete finds nothing and
    // returns.
    loadedProxy = nullptr;
    if (!object) return;
    if (auto* proxy = object->GetComponent<EntityProxy>()) {
        // Fetched before Hide and BeforeDestroy, as the entity is still needed after the proxy has
        // been taken down. OnDelete has to come before RecycleMe, which gives the entity back.
        const PoolRef<Entity> entity = proxy->GetEntity();
        proxy->Hide();
        proxy->BeforeDestroy();
        if (entity) {
            entity->OnDelete(0);
            entity->RecycleMe();
        }
    }
    object->DestroyNow();
}

DressActor* DressActorLoader::LoadedEntity() const {
    const auto* proxy = loadedProxy ? loadedProxy->GetComponent<DressActorProxy>() : nullptr;
    return proxy ? proxy->Actor() : nullptr;
}

Doodad* DressActorLoader::LoadedDoodad() const {
    const auto* proxy = loadedProxy ? loadedProxy->GetComponent<DoodadProxy>() : nullptr;
    return proxy ? proxy->Doodad() : nullptr;
}

bool DressActorLoader::CopyMainRoleData() {
    const MainRole* player = game::PlayerRole();
    const SyncRoleData* data = player ? player->DetailData() : nullptr;
    // On failure the settings are untouched, so the caller can go on with them.
    if (!data) {
        LogMgr::ErrorParam(LogMgr::Character, "过场创建角色沒有获得主角信息");
        return false;
    }
    CopyRoleData(data);
    return true;
}

void DressActorLoader::CopyRoleData(const SyncRoleData* data) {
    if (!data) return;
    shape = data->role_shape;
    job = data->role_class;
    face = data->role_face;
    hair = data->role_hair;
    sex = data->role_sex;
    // A list that is already there wins over the role's, and that includes one copied earlier:
    // after a first copy of {101, 102}, a second one keeps these two.
    if (equipments.empty()) equipments = data->equips;
    if (needRealClothes) clothesId = data->GetAppearanceClothesId();
    if (needRealWings) wingsId = data->GetAppearanceWingsId();
    if (needRealArtifactEx) artifactExId = data->GetAppearanceArtifacEXId();
    if (needRealHorcrux) horcruxId = data->GetAppearanceHorcruxesId();
}

// An actor may already stand below it in the scene.
void DressActorLoader::Started() {
    if (auto* helper = Owner()->GetComponentInChildren<AnimatorHelper>(true))
        helper->OverrideRuntimeController();
    auto* proxy = Owner()->GetComponentInChildren<DressActorProxy>(true);
    // No proxy is a normal case: the actor is still to be loaded.
    if (!proxy) {
        LogMgr::Log("合法的日志：没有角色，需要加载角色");
        return;
    }
    auto controls = proxy->Owner()->GetComponentsInChildren<WeaponControl>(true);
    // Has to be worked out before the list is moved into OnInit below, after which its content
    // can't be relied on.
    const bool hasLoose =
        std::any_of(controls.begin(), controls.end(), [](auto* each) { return !each->TheNode(); });
    if (!controls.empty() && proxy->Actor())
        proxy->Actor()->WeaponCom()->OnInit(std::move(controls), proxy->Actor());
    if (hasLoose) LogMgr::LogWarning("武器节点为空，可能需要重新加载角色");
}
