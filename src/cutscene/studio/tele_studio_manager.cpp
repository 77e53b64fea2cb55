/*
 * Turns the configured templates into one live studio per layer and lends these to windows.
 * Loading waits for the static data, then fills two tables keyed by layer, one of templates and
 * one of instances, and collects the layer masks; without the tables a query ends with null. A
 * query wakes or makes the instance and enters it under the caller's name; an unload that the
 * studio accepts under that name removes the actor and puts the instance to sleep for the next
 * user. Team members and half-length photos go through the same query.
 */
#include "cutscene/studio/tele_studio_manager.h"

#include "core/log.h"
#include "cutscene/studio/room_studios.h"
#include "cutscene/studio/tele_studio_simulation.h"
#include "data/static_data_manager.h"
#include "engine/scene/template.h"
#include "entity/records/sync_data.h"
#include "world/game.h"

namespace {

// Every studio is made at this one point, so their layers, not their places, tell them apart.
constexpr engine::Vec3 stagePlace{0, 500, 0};
// Counted from 0. GetTeleStudioSimulation uses it when the showroom's layer has no instance; an
// entry without a TeleStudioSimulation gives null there.
constexpr size_t simulationIndex = 2;

std::string NameOf(TeleStudioManager::Layer layer) {
    const std::string name(DescribeEnum(layer).NameOf(layer));
    return name.empty() ? std::to_string(layer) : name;
}

template <class Map, class Key>
auto Find(const std::optional<Map>& map, const Key& key) -> const typename Map::mapped_type* {
    // A missing table and a missing key both give null. The pointer leads into the map and holds
    // until the entry or the table goes.
    if (!map) return nullptr;
    const auto found = map->find(key);
    return found == map->end() ? nullptr : &found->second;
}

}  // namespace

void TeleStudioCfg::Describe(engine::TypeBuilder<TeleStudioCfg>& type) {
    type.Fields<&TeleStudioCfg::allStudios>();
}

// --- All studios

engine::Routine TeleStudioManager::Init() {
    // Init ends at once and leaves the waiting to a routine of its own; InitProgress tells when
    // that is done.
    StartRoutine(LoadWithStaticData());
    co_return;
}

engine::Routine TeleStudioManager::LoadWithStaticData() {
    progress = 0;
    while (StaticDataManager::Instance()->InitProgress() < 1) co_await engine::NextFrame{};
    LoadAllStudios();
    progress = 1;
}

const TeleStudioCfg* TeleStudioManager::Config() {
    const VoskStaticDataCenter* data = game::Data();
    return data ? engine::As<TeleStudioCfg>(data->teleStudioCfg.Get()) : nullptr;
}

void TeleStudioManager::LoadAllStudios() {
    UnloadAllStudio();
    allStudioLayerMask = allNotReceiveGameSceneLightMask = 0;
    // Both tables are made before the config is looked at. Without a config they are empty rather
    // than absent, and a query then reports a missing template.
    prefabLookupTable.emplace();
    instLookupTable.emplace();
    const TeleStudioCfg* config = Config();
    if (!config) return;
    for (const auto& source : config->allStudios) {
        const auto* studio = source ? source->root->GetComponent<TeleStudio>() : nullptr;
        if (!studio) {
            engine::LogError("{0} is no studio", source ? source->name : "A template that is missing");
            continue;
        }
        const uint32_t layer = GameConst::Layers::LayerMask(studio->studioName);
        allStudioLayerMask |= layer;
        if (studio->notReceiveLevelLight) allNotReceiveGameSceneLightMask |= layer;
        // On a layer that has its template already, the first one stays and no second instance is
        // made.
        if (AddTemplate(source)) MakeIdle(studio->studioName);
    }
}

// Their actors go back first, since the next studios' get the same ids, and so does what a user has taken for them.
void TeleStudioManager::UnloadAllStudio() {
    prefabLookupTable.reset();
    // The member is emptied before the studios are taken down, so a query made meanwhile gets null
    // and not a studio about to be destroyed.
    const std::optional<Instances> old = std::exchange(instLookupTable, std::nullopt);
    if (!old) return;
    for (const auto& [layer, studio] : *old) {
        if (!studio) continue;
        // Leaving under the present user's own name, since no window asks for this.
        studio->LeaveStudio(studio->User());
        studio->DelActor();
        studio->Owner()->Destroy();
    }
}

bool TeleStudioManager::AddTemplate(const std::shared_ptr<engine::Template>& source) {
    // The source's root must carry a TeleStudio, which both callers have checked. The table must
    // exist too; the same methods make and drop it together with instLookupTable.
    const Layer layer = source->root->GetComponent<TeleStudio>()->studioName;
    const bool isNew = prefabLookupTable->emplace(layer, source).second;
    if (!isNew) LogMgr::ErrorParam(LogMgr::General, "Duplicated Studio Config:{0}", NameOf(layer));
    return isNew;
}

TeleStudio* TeleStudioManager::StudioOn(Layer which) const {
    const auto* studio = Find(instLookupTable, which);
    return studio ? studio->Get() : nullptr;
}

TeleStudio* TeleStudioManager::Make(Layer which) {
    // Needs a template on this layer, as Find's result is used untested. An older entry for the
    // layer is overwritten.
    const auto& source = *Find(prefabLookupTable, which);
    engine::SceneObject* object = source->Instantiate(stagePlace, engine::noRotation, Owner());
    auto* studio = object->GetComponent<TeleStudio>();
    (*instLookupTable)[which] = studio;
    return studio;
}

TeleStudio* TeleStudioManager::MakeIdle(Layer which) {
    TeleStudio* studio = Make(which);
    // QueryStudio sets the object active again but doesn't touch the camera itself.
    studio->Owner()->SetActive(false);
    if (studio->cam) studio->cam->SetEnabled(false);
    return studio;
}

uint32_t TeleStudioManager::GetAllStudioLayerMask() {
    return IsInstanceExist() ? Instance()->allStudioLayerMask : 0;
}

uint32_t TeleStudioManager::AllNotReceiveGameSceneLightMask() {
    return IsInstanceExist() ? Instance()->allNotReceiveGameSceneLightMask : 0;
}

// --- A window's studio

TeleStudio* TeleStudioManager::QueryStudio(Layer which, std::string_view uiName) {
    if (!instLookupTable) {
        LogMgr::ErrorParam(LogMgr::General, "instLookupTable not initialized");
        return nullptr;
    }
    TeleStudio* studio = StudioOn(which);
    if (studio) {
        studio->Owner()->SetActive(true);
    } else if (Find(prefabLookupTable, which)) {
        // Reached when the layer has a template but its instance is gone. The new one is left
        // active, as it is entered right away.
        studio = Make(which);
    } else {
        LogMgr::ErrorParam(LogMgr::General, "prefabLookupTable item not found for {0}", NameOf(which));
        return nullptr;
    }
    studio->EnterStudio(uiName);
    return studio;
}

// What still shows the picture then shows nothing.
void TeleStudioManager::UnloadStudio(Layer which, std::string_view uiName) {
    TeleStudio* studio = StudioOn(which);
    // Has to end here for a window that no longer holds the studio, or the present user would lose
    // the actor.
    if (!studio || !studio->CanLeaveStudio(uiName)) return;
    studio->LeaveStudio(uiName);
    studio->DelActor();
    studio->Owner()->SetActive(false);
    // The showroom's camera may draw into another one.
    for (const auto& picture : {studio->renderTexture, studio->cam ? studio->cam->targetTexture : nullptr}) {
        // Either may be null. If both are the same texture, clearing it twice does no harm.
        if (picture) picture->Clear({0, 0, 0, 0});
    }
}

TeleStudioItem* TeleStudioManager::GetTeleStudioItem(Layer which, std::string_view uiName) {
    // Null also stands for a studio of another type, which has been entered by then.
    return dynamic_cast<TeleStudioItem*>(QueryStudio(which, uiName));
}

TeleStudioAvatar* TeleStudioManager::GetTeleStudioAvatar(Layer which, std::string_view uiName) {
    return dynamic_cast<TeleStudioAvatar*>(QueryStudio(which, uiName));
}

TeleStudio* TeleStudioManager::QueryAvatarStudio(std::string_view uiName) {
    return QueryStudio(Layer::TeleStudioAvatar, uiName);
}

void TeleStudioManager::UnloadAvatarStudio(std::string_view uiName) {
    UnloadStudio(Layer::TeleStudioAvatar, uiName);
}

// --- The showroom

void TeleStudioManager::EnterSimulateScene(std::string_view uiName) {
    QueryStudio(Layer::TeleStudioSimulateScene, uiName);
}

void TeleStudioManager::LeaveSimulateScene(std::string_view uiName) {
    UnloadStudio(Layer::TeleStudioSimulateScene, uiName);
}

TeleStudioSimulation* TeleStudioManager::GetTeleStudioSimulation() {
    if (!instLookupTable) return nullptr;
    if (TeleStudio* studio = StudioOn(Layer::TeleStudioSimulateScene))
        return dynamic_cast<TeleStudioSimulation*>(studio);
    const TeleStudioCfg* config = Config();
    if (!config) {
        engine::LogError("Error Info : Cfg is NUll");
        return nullptr;
    }
    const auto& studios = config->allStudios;
    const auto& source = simulationIndex < studios.size() ? studios[simulationIndex] : nullptr;
    const auto* studio = source ? source->root->GetComponent<TeleStudioSimulation>() : nullptr;
    // The showroom's layer had no instance above, so an instance found here means that this
    // template belongs to another layer.
    if (!studio || StudioOn(studio->studioName)) return nullptr;  // on a layer where it can't be found
    AddTemplate(source);
    return dynamic_cast<TeleStudioSimulation*>(MakeIdle(studio->studioName));
}

void TeleStudioManager::ChangeSimulateShootPos(int configIndex) {
    auto* studio = dynamic_cast<TeleStudioSimulation*>(StudioOn(Layer::TeleStudioSimulateScene));
    if (!studio) return LogMgr::LogErrorFormat("场景演播室不存在！！！");
    studio->SelectStudioConfig(configIndex);
}

// --- Members of a team

TeleStudioManager::Layer TeleStudioManager::GetStudioNameForTeamMember(int memberIndex) {
    if (memberIndex < 0 || memberIndex >= GameConst::TeamMemberMaxNumber) return Layer::Default;
    // Relies on the team layers having consecutive values: member 2 gets the value of
    // TeleStudioTeam0 plus 2.
    return static_cast<Layer>(Layer::TeleStudioTeam0 + memberIndex);
}

TeleStudio* TeleStudioManager::SelectStudioForTeamMember(int memberIndex, std::string_view uiName) {
    return QueryStudio(GetStudioNameForTeamMember(memberIndex), uiName);
}

void TeleStudioManager::CreateDefaultPlayerForTeam(int memberIndex, int job, int shape, uint32_t roleId) {
    TeleStudio* studio = SelectStudioForTeamMember(memberIndex, "");
    if (!studio) return;
    // The shape goes before the job here, the reverse of this method's own parameters.
    SyncRoleData role = DressRole::Record(shape, job, 0, 1, 1, 0);
    role.role_id = roleId;
    studio->ShowActor(&role, {}, {}, true, "", -1);
    studio->SetStudioCamera(0);
}

void TeleStudioManager::ClearTeamMember(int memberIndex) {
    // This goes through the query as well, so clearing a member wakes the studio and enters it
    // under the empty name.
    if (TeleStudio* studio = SelectStudioForTeamMember(memberIndex, "")) studio->UnloadDressActorAppearance();
}

// --- Half-length photos

void TeleStudioManager::CreateNpcHalfLengthPhoto(int id, Layer which, int cameraIndex, bool, bool,
                                                 std::string_view useUIName) {
    TeleStudio* studio = QueryStudio(which, useUIName);
    if (!studio) return;
    // The camera is chosen first, because CreateIdleUIDressNpc adapts the height for the camera
    // once the model is there.
    studio->SetStudioCamera(cameraIndex);
    studio->CreateIdleUIDressNpc(id, false);
}

void TeleStudioManager::CreateRoleHalfLengthPhoto(Layer which, int cameraIndex, bool, bool,
                                                  std::string_view useUIName) {
    TeleStudio* studio = QueryStudio(which, useUIName);
    if (!studio) return;
    studio->SetStudioCamera(cameraIndex);
    studio->CreateDressMainRole(false, false);
}
