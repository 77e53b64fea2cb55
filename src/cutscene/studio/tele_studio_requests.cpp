// Shows somebody by his id: each request makes the record and names what follows once the model is there.

#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_state_com.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "audio/lua_callback.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/studio/tele_studio.h"
#include "data/field_table_wrapper_center.h"
#include "data/schema/characters.h"
#include "data/schema/npcs.h"
#include "data/schema/skills.h"
#include "data/tables/fashion.h"
#include "engine/animation/animator_controller.h"
#include "entity/components/command_com.h"
#include "entity/model/main_role.h"
#include "world/game.h"

namespace {

template <class Record, class Id>
Record RecordOf(Id Record::*id, int value) {
    // Only the one id is set, converted to the type of that field; the rest of the record keeps
    // its defaults. Callers add what else they need before they request it.
    Record record;
    record.*id = value;
    return record;
}

// The spawn action of a row of one of the tables; none without the row.
template <class Table>
const STimelineTrack* SpawnActionOf(Table table, int id) {
    // The table is given as a member of the static data, so one function serves NPCs, mounts and
    // treasures. ShowSpawnAction takes the null of a missing row and does nothing.
    const auto* row = game::Row(table, id);
    return row ? row->spawnAction.Get() : nullptr;
}

// In its own looks, which are those of the fashion of the same number.
SyncPetData PetRecord(int petId) {
    SyncPetData pet = RecordOf(&SyncPetData::pet_template_id, petId);
    pet.fashion_id = petId;
    return pet;
}

const STimelineTrack* SpawnActionOfNpc(int npcId) {
    return SpawnActionOf(&VoskStaticDataCenter::npcTable, npcId);
}

// All pets appear in the same way.
const STimelineTrack* SpawnActionOfPets() {
    const auto* row = game::Row(&VoskStaticDataCenter::fashionTable, 1);
    return row ? row->SpawnAction.Get() : nullptr;
}

}  // namespace

// After each load `afterLoad` gets the proxy that the model hangs on. It gets none, and only once, when the model can't be
// had: scripts that wait for it go on.
void TeleStudio::Request(const SyncEntityData& data, bool showAttachments, std::string_view fashionId,
                         std::function<void(DressActorProxy*)> afterLoad) {
    // Stays empty without afterLoad. That is why callers can leave their std::function unset when
    // a flag is off.
    OnAppearanceLoaded loaded;
    if (afterLoad) {
        const auto tell = [afterLoad, hasFailed = false](engine::SceneObject* root, bool) mutable {
            // The flag is kept between calls, and successes don't reset it. For load, failure,
            // load, failure, afterLoad gets a proxy, null, a proxy, and then nothing. A root
            // without a DressActorProxy above it also gives null, so each handler must cope with
            // that.
            if (root || !std::exchange(hasFailed, true))
                afterLoad(root ? root->GetComponentInParent<DressActorProxy>(true) : nullptr);
        };
        loaded = OnAppearanceLoaded(this, tell);
    }
    ShowActor(&data, loaded, {}, showAttachments, fashionId, -1);
}

bool TeleStudio::IsShowingTemplate(int templateId) const {
    // With nothing shown there is no match, so this can be asked before the first actor.
    const SyncEntityData* shown = ShownRecord();
    return shown && shown->GetTemplateId() == templateId;
}

// --- Roles

SyncRoleData TeleStudio::CopyMainRoleData(bool mount, bool equips, bool wings) {
    SyncRoleData copy;
    const MainRole* player = game::PlayerRole();
    const SyncRoleData* role = player ? player->DetailData() : nullptr;
    // Without a player, or without his details, the caller gets a record of defaults and not an
    // error.
    if (!role) return copy;
    copy.role_id = role->role_id;
    copy.role_name = role->role_name;
    copy.role_shape = role->role_shape;
    copy.role_class = role->role_class;
    copy.role_face = role->role_face;
    copy.role_hair = role->role_hair;
    copy.role_level = role->role_level;
    copy.role_sex = role->role_sex;
    copy.horcruxes_id = role->horcruxes_id;
    // From here to the artifact the values come from the GetAppearance methods, not from the
    // fields of the same names. The copy thus holds what the role appears in, as plain ids.
    copy.clothes_id = role->GetAppearanceClothesId();
    copy.wings_id = role->GetAppearanceWingsId();
    copy.effect_id = role->GetAppearanceEffectId();
    copy.artifact_ex_id = role->GetAppearanceArtifacEXId();
    // What isn't asked for keeps its default. CreateDressMainRole and
    // CreateDressMainRoleOverrideIdle ask for none of the three.
    if (mount) copy.mount_monster_id = role->mount_monster_id;
    if (equips) copy.equips = role->equips;
    if (wings) copy.wing_level = role->wing_level;
    return copy;
}

void TeleStudio::CreateDressMainRole(bool cameraAdeptHeight, bool showAttachments) {
    std::function<void(DressActorProxy*)> adapt;
    if (cameraAdeptHeight) {
        adapt = [this](DressActorProxy* proxy) {
            if (proxy) AdaptHeightForCamera();
        };
    }
    // The record is a copy made now, so a later change of the player's looks doesn't reach it.
    Request(CopyMainRoleData(false, false, false), showAttachments, "", adapt);
}

void TeleStudio::CreateRoleOverrideIdle(const SyncRoleData& data, bool cameraAdeptHeight,
                                        bool showAttachments, std::string clipName, std::string stateName,
                                        Table table, Function callback) {
    // The load may end after this method has returned, so names, table and callback are captured
    // by value. The script is called last, and also without a proxy, so that it goes on after a
    // failed load. Each later reload puts the clip on again and calls the script again.
    Request(data, showAttachments, "", [=, this](DressActorProxy* proxy) {
        if (proxy) MakeActorPerformAnimClip(clipName, proxy, stateName);
        if (proxy && cameraAdeptHeight) AdaptHeightForCamera();
        LuaCallback{table, callback}();
    });
}

void TeleStudio::CreateDressMainRoleOverrideIdle(bool cameraAdeptHeight, bool showAttachments,
                                                 std::string clipName, std::string stateName, Table table,
                                                 Function callback) {
    CreateRoleOverrideIdle(CopyMainRoleData(false, false, false), cameraAdeptHeight, showAttachments,
                           std::move(clipName), std::move(stateName), std::move(table), std::move(callback));
}

void TeleStudio::CreateDressGuildBossOverrideIdle(const SyncRoleData* tempData, bool cameraAdeptHeight,
                                                  bool showAttachments, std::string clipName,
                                                  std::string stateName, Table table, Function callback) {
    // A null record goes straight to ShowActor without a handler, so neither clip nor callback
    // follows.
    if (!tempData) return ShowActor(nullptr, {}, {}, showAttachments, "", -1);
    CreateRoleOverrideIdle(*tempData, cameraAdeptHeight, showAttachments, std::move(clipName),
                           std::move(stateName), std::move(table), std::move(callback));
}

// --- NPCs

void TeleStudio::CreateDressNpc(int npcId, bool showSpawn, bool cameraAdeptHeight, bool showAttachments,
                                std::string_view fashionId, Table table, Function func) {
    Request(RecordOf(&SyncNpcData::npc_template_id, npcId), showAttachments, fashionId,
            [=, this](DressActorProxy* proxy) {
                // The spawn action starts before the height is adapted and the script is told. It
                // runs again after each reload, since a new model hasn't played it.
                if (proxy && showSpawn) ShowSpawnAction(SpawnActionOfNpc(npcId), proxy);
                if (proxy && cameraAdeptHeight) AdaptHeightForCamera();
                LuaCallback{table, func}();
            });
}

void TeleStudio::CreateDressNpcWithAnimClip(int npcId, std::string clipName, std::string stateName,
                                            bool cameraAdeptHeight, bool showAttachments,
                                            std::string_view fashionId) {
    Request(RecordOf(&SyncNpcData::npc_template_id, npcId), showAttachments, fashionId,
            [=, this](DressActorProxy* proxy) {
                // No script waits here, so a failed load needs no answer.
                if (!proxy) return;
                MakeActorPerformAnimClip(clipName, proxy, stateName);
                if (cameraAdeptHeight) AdaptHeightForCamera();
            });
}

void TeleStudio::CreateIdleUIDressNpc(int npcId, bool showAttachments) {
    // The first name is the clip, the second the state whose clip it overrides. The height is
    // adapted in any case; CreateNpcHalfLengthPhoto counts on that after it has chosen its camera.
    CreateDressNpcWithAnimClip(npcId, "idle-jiemian", "show-loop", true, showAttachments, "");
}

void TeleStudio::CreateDressNpcShowSpawnWithCallback(int npcId, bool showSpawn, Table lua, Function func) {
    std::function<void(DressActorProxy*)> spawn;
    if (showSpawn) {
        // The same callback after each reload, which the actor then keeps once.
        const engine::Callback<void(int)> ended = [call = LuaCallback{lua, func}](int) { call(); };
        // The script can be told in two ways: by the animator's show-end state, or directly when
        // no action plays. isTold limits the direct way to one call over all reloads.
        spawn = [=, this, isTold = false](DressActorProxy* proxy) mutable {
            const PoolRef<DressActor> performer = proxy ? proxy->Actor() : nullptr;
            if (performer) {
                // Registered before the action starts, so that even a very short one can't end
                // unheard.
                performer->AnimStateCom()->RegisterCallback(engine::AnimatorHash("show-end"), {}, ended);
                ShowSpawnAction(SpawnActionOfNpc(npcId), proxy);
            }
            // Asked after ShowSpawnAction, when a started action shows as a running command. If
            // the NPC has no row, the action is null and the actor stays idle, so the script is
            // told at once and doesn't wait for a show-end that no action leads to.
            const bool plays = performer && !performer->CommandCom()->IsIdle();
            if (!plays && !std::exchange(isTold, true)) ended(0);
        };
    }
    Request(RecordOf(&SyncNpcData::npc_template_id, npcId), true, "", spawn);
}

// --- Pets

void TeleStudio::CreateDressPet(const SyncPetData* data, bool showSpawn) {
    if (!data) return ShowActor(nullptr, {}, {}, true, "", -1);
    std::function<void(DressActorProxy*)> spawn;
    // The proxy needs no test here, as ShowSpawnAction returns on null. The action is the same for
    // each pet, so the id isn't captured.
    if (showSpawn) spawn = [this](DressActorProxy* proxy) { ShowSpawnAction(SpawnActionOfPets(), proxy); };
    Request(*data, true, "", spawn);
}

void TeleStudio::CreateDressPet(int petId, bool showSpawn) {
    const SyncPetData pet = PetRecord(petId);
    // Passing the address picks the overload for records; passing the id would call this method
    // again without end.
    CreateDressPet(&pet, showSpawn);
}

// A birth is shown each time, also of the pet that stands there already.
void TeleStudio::CreatePetWithSoulBornShowTime(int petId) {
    if (IsShowingTemplate(petId)) UnloadDressActorAppearance();
    const SyncPetData pet = PetRecord(petId);
    // All that matters is whether a model came, so this goes to ShowActor directly and not through
    // Request, which would look for a proxy.
    const auto born = [](engine::SceneObject* root, bool) {
        if (root) {
            Vosk::Manager::CutSceneManager::Instance()->PlayMovie("PetBorn");
        } else {
            LogMgr::ErrorParam(LogMgr::Character, "CreatePetWithSoulBornShowTime ==> rootObject == null !!");
        }
    };
    ShowActor(&pet, OnAppearanceLoaded(this, born), {}, true, "", -1);
}

void TeleStudio::CreatePetWithPetBornShowTime(int petId, Table table, Function func,
                                              Function loadFinishCallback) {
    if (IsShowingTemplate(petId)) UnloadDressActorAppearance();
    const SyncPetData pet = PetRecord(petId);
    // A later reload of the same pet is no birth.
    const auto born = [=, this, isBorn = false](engine::SceneObject* root, bool) mutable {
        // Set by the first report, be it a success or a failure; every later one ends here.
        if (std::exchange(isBorn, true)) return;
        // The table is copied here because the next step still needs it. The script thus hears
        // twice: first that loading is over, then through func that the dissolve has ended.
        LuaCallback{table, std::exchange(loadFinishCallback, {})}();
        // Table and function are moved out of the handler, which lives on for reloads, so that it
        // doesn't keep hold of script objects it won't use again.
        if (root) return DoDissolveAnim(std::exchange(table, {}), std::exchange(func, {}));
        LogMgr::ErrorParam(LogMgr::Character, "CreatePetWithSoulBornShowTime ==> rootObject == null !!");
        // Without a model there is nothing to dissolve, so func is called at once.
        LuaCallback{std::exchange(table, {}), std::exchange(func, {})}();
    };
    ShowActor(&pet, OnAppearanceLoaded(this, born), {}, true, "", -1);
}

void TeleStudio::CreatePetPerformSkill(int petId, int skillId) {
    // A pet that stands there already performs on the spot, without a new load. Any other is
    // loaded first, and the handler below starts the skill.
    if (IsShowingTemplate(petId)) {
        const engine::Transform* place = actor->Transform();
        return ShowSkillAction(place ? place->Owner()->GetComponentInParent<DressActorProxy>(true) : nullptr,
                               skillId);
    }
    const SyncPetData pet = PetRecord(petId);
    // Captures the skill by value, since the load can end later. ShowSkillAction logs a missing
    // proxy itself, so only the missing model is logged here.
    const auto perform = [this, skillId](engine::SceneObject* root, bool) {
        if (root) {
            ShowSkillAction(root->GetComponentInParent<DressActorProxy>(true), skillId);
        } else {
            LogMgr::ErrorParam(LogMgr::Character, "CreatePetPerformSkill ==> rootObject == null !!");
        }
    };
    ShowActor(&pet, OnAppearanceLoaded(this, perform), {}, true, "", -1);
}

// --- Mounts

void TeleStudio::CreateDressMount(const SyncMountData* data, bool showSpawn, Table table, Function func) {
    if (!data) return ShowActor(nullptr, {}, {}, true, "", -1);
    // The id is copied out of the record now, because the caller's pointer may no longer be valid
    // when the model arrives.
    Request(*data, true, "", [=, this, id = data->mount_template_id](DressActorProxy* proxy) {
        if (proxy && showSpawn) ShowSpawnAction(SpawnActionOf(&VoskStaticDataCenter::mountTable, id), proxy);
        LuaCallback{table, func}();
    });
}

void TeleStudio::CreateDressMount(int mountId, bool showSpawn, Table table, Function func) {
    const SyncMountData mount = RecordOf(&SyncMountData::mount_template_id, mountId);
    CreateDressMount(&mount, showSpawn, std::move(table), std::move(func));
}

void TeleStudio::CreateDressMount(int mountId, bool mountSoulState, bool showSpawn) {
    SyncMountData mount = RecordOf(&SyncMountData::mount_template_id, mountId);
    // The soul state has to be in the record before the request; the overload for ids has no
    // parameter for it.
    mount.mount_soul_state = mountSoulState;
    CreateDressMount(&mount, showSpawn, {}, {});
}

// --- Things

void TeleStudio::CreateDressTreasure(int treasureId, bool showSpawn) {
    std::function<void(DressActorProxy*)> spawn;
    if (showSpawn) {
        spawn = [=, this](DressActorProxy* proxy) {
            // An unknown treasure gives a null action and a failed load a null proxy;
            // ShowSpawnAction returns on both, so the model just stands there.
            ShowSpawnAction(SpawnActionOf(&VoskStaticDataCenter::treasureTable, treasureId), proxy);
        };
    }
    Request(RecordOf(&SyncTreasureData::treasure_template_id, treasureId), true, "", spawn);
}

void TeleStudio::WithPetBornShowTimeWithPetBornShowTime(int treasureId, Table table, Function func) {
    // Despite its name this starts neither a movie nor a dissolve. It shows the treasure and calls
    // the script after each load, or once if the load fails.
    Request(RecordOf(&SyncTreasureData::treasure_template_id, treasureId), true, "",
            [call = LuaCallback{table, func}](DressActorProxy*) { call(); });
}

void TeleStudio::CreateDressArtifact(int artifactId, int artifactLv) {
    SyncArtifactData artifact = RecordOf(&SyncArtifactData::artifact_template_id, artifactId);
    artifact.artifact_lv = artifactLv;
    // The empty handler is tested in Request, so nothing is registered for the load.
    Request(artifact, true, "", {});
}

void TeleStudio::CreateDressWings(int wingsId, int job, int shape, Table table, Function func) {
    SyncWingsData wings = RecordOf(&SyncWingsData::wings_template_id, wingsId);
    wings.job = job;
    wings.shape = shape;
    // The proxy is ignored, so the script can't tell from this call whether the wings were loaded
    // or not.
    Request(wings, true, "", [call = LuaCallback{table, func}](DressActorProxy*) { call(); });
}

void TeleStudio::CreateShenQi(int shenqiId, int appLevel, bool showSpawn) {
    SyncShenqiData shenqi = RecordOf(&SyncShenqiData::shenqi_template_id, shenqiId);
    shenqi.shenqi_state = appLevel;
    std::function<void(DressActorProxy*)> spawn;
    if (showSpawn) {
        spawn = [=, this](DressActorProxy* proxy) {
            // Looked up when the model arrives and not when it is requested. Without the table the
            // model is shown with no spawn action.
            const auto& table = FieldTableWrapperCenter::Instance()->shenqiTable;
            if (!table) return;
            // Kept in a local because the cast below gives a raw pointer into it, which must hold
            // while ShowSpawnAction runs. An asset of another type becomes null there and is
            // ignored.
            const auto action = table->FindRow(shenqiId).spawnAction();
            ShowSpawnAction(dynamic_cast<const STimelineTrack*>(action.get()), proxy);
        };
    }
    Request(shenqi, true, "", spawn);
}
