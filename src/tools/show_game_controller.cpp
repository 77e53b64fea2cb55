/*
 * Runs a stage with one actor and one target on it, fed with records made here from the static
 * data. DoInit brings up managers and data, builds the lists of roles, NPCs and pets, and lets the
 * camera's callback set up the first role and the target; then come the panel and StartPlay, which
 * goes through the lists. Each Create method replaces the actor in proxy, and PlayAction casts its
 * spells at the target one after another. Routines wait across frames while proxy may change, so
 * they check it again after waiting.
 */
#include "tools/show_game_controller.h"

#include <set>

#include "appearance/animation/animator_helper.h"
#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "camera/input/input_manager.h"
#include "combat/skills/skill_manager.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "data/game_data.h"
#include "data/schema/characters.h"
#include "data/schema/npcs.h"
#include "data/schema/spells.h"
#include "data/static_data_manager.h"
#include "effects/lighting/light_manager.h"
#include "engine/base/time.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/slider.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "resources/vosk_bundle_center.h"
#include "start/start_up.h"

using COMMON_DEF::ROLE_CLASS_TYPE;

namespace {

// The kind sits in the top four bits of the id and leaves 28 for the number within it: kind 3
// would start at 0x30000000. A kind above 15 wouldn't fit.
constexpr uint32_t FirstOf(ObjectType kind) {
    return static_cast<uint32_t>(kind) << 28;
}

// There is only one of each kind at a time.
constexpr uint32_t roleId = 1, npcId = FirstOf(ObjectType::npc), petId = FirstOf(ObjectType::pet);
// Differs from npcId because the target stands there at the same time as an NPC on show.
constexpr uint32_t targetId = npcId + 1;
constexpr int targetTemplate = 100;
constexpr float longestLoad = 10;  // real seconds

SyncRoleData CreateRoleData(uint32_t uid, int shape, ROLE_CLASS_TYPE job, int face, int hair) {
    SyncRoleData data;
    data.role_id = uid;
    data.role_shape = shape;
    data.role_class = static_cast<int>(job);
    data.role_face = face;
    data.role_hair = hair;
    return data;
}

SyncNpcData CreateNpcData(uint32_t uid, int npcTemplateId) {
    SyncNpcData data;
    data.npc_id = uid;
    data.npc_template_id = npcTemplateId;
    return data;
}

SyncPetData CreatePetData(uint32_t uid, int petTemplateId) {
    SyncPetData data;
    data.pet_id = uid;
    data.pet_template_id = petTemplateId;
    data.fashion_id = petTemplateId;  // its own coat
    return data;
}

// Searches from the front by one field of the record, which key points to, and returns the first
// match or null. The result points into the vector, so it holds until the vector changes.
template <class Entry, class Key>
const Entry* FindBy(const std::vector<Entry>& entries, Key key, int wanted) {
    const auto found =
        std::ranges::find(entries, wanted, [=](const Entry& entry) { return entry.syncData.*key; });
    return found == entries.end() ? nullptr : &*found;
}

// The animator helper stands for the loaded model: a proxy and an actor can be there before it is.
bool HasModel(const engine::Ref<ActorProxy>& proxy) {
    return proxy && proxy->Actor() && proxy->Actor()->AnimatorHelper();
}

// A model that can't be shown holds up nobody.
engine::Routine WaitForModel(const engine::Ref<ActorProxy>& proxy) {
    // Real time, so that a changed time scale doesn't stretch the limit. The proxy comes by
    // reference: if it is replaced during the wait, the new one counts. The routine also ends
    // normally when time runs out, so callers that need the model have to ask HasModel again.
    const float since = engine::Time::Real();
    co_await engine::WaitUntil([&] { return HasModel(proxy) || engine::Time::Real() - since > longestLoad; });
    if (!HasModel(proxy)) engine::LogError("The showcase goes on without a model: none has loaded");
}

}  // namespace

void ShowGameController::Describe(engine::TypeBuilder<ShowGameController>& type) {
    using C = ShowGameController;
    type.Fields<&C::soundBanks, &C::title, &C::playButton, &C::dropDownList, &C::playSpellButton,
                &C::playSpawnButton, &C::spellDropDownList, &C::npcIdInput, &C::spellIdInput,
                &C::roleRotationSlider, &C::timeScaleSlider, &C::runSpeedSlider>();
}

// --- Start

void ShowGameController::Started() {
    StartRoutine(DoInit());
}

engine::Routine ShowGameController::DoInit() {
    for (const start_up::ManagerStep& manager : start_up::ShowcaseManagers())
        start_up::AddManager(*Owner(), manager);
    upper_rooms::isGameMode = upper_rooms::isGamePlaying = true;
    co_await VoskBundleCenter::Instance()->Init();
    co_await StaticDataManager::Instance()->Init();
    // Without the tables the lists can't be built, so neither stage nor panel comes up.
    if (!game::Data()) co_return;  // which has been told
    co_await TarnGame::WwiseManager::Instance()->Init();
    for (const std::string& bank : soundBanks) TarnGame::WwiseManager::Instance()->LoadStaticBank(bank);
    // The lists have to be filled before the cameras are done, as InitProxy takes the first role
    // from them.
    SetRoleData();
    SetNpcData();
    SetPetData();
    CameraManager* cameras = CameraManager::Instance();
    // Registered before Init starts, so that its end can't be missed. The stage waits for the
    // cameras because TakeStage points one at the actor.
    cameras->WaitDone({this, [this] {
                           InitProxy();
                           CameraManager::Instance()->SelectCamera(CameraName::Default);
                           LightManager::Instance()->OnSceneLoaded();
                       }});
    co_await cameras->Init();
    // Both are set in the callback above, which needn't have run by the time Init returns.
    co_await engine::WaitUntil([this] { return proxy && targetProxy; });
    co_await WaitForModel(proxy);
    co_await WaitForModel(targetProxy);
    SetUI();
    // Not awaited: the round runs as a routine of its own, and DoInit is finished.
    StartRoutine(StartPlay());
}

void ShowGameController::InitProxy() {
    EntityManager* entities = EntityManager::Instance();
    StartRoutine(entities->Init());
    // The begin data names the same id that the role gets, and is set before the role appears.
    SyncBeginData begin;
    begin.role_id = roleDataList[0].syncData.role_id;
    entities->SetBeginGameData(begin);
    // The role comes first: the target is placed in front of it, and without a proxy SetTargetPos
    // does nothing.
    CreateRole(roleDataList[0].syncData);
    CreateTarget(CreateNpcData(targetId, targetTemplate));
}

void ShowGameController::SetRoleData() {
    for (const auto& [shape, job] : {std::pair(1, ROLE_CLASS_TYPE::rcltMale),
                                     {2, ROLE_CLASS_TYPE::rcltWerewolf},
                                     {1, ROLE_CLASS_TYPE::rcltVampire}}) {
        Spells spells;
        // A class without a row keeps an empty spell list but stays in roleDataList, so the first
        // entry, which InitProxy uses, is there in any case. StartPlay passes over such classes.
        if (const auto* row = game::Row(&VoskStaticDataCenter::classTable, static_cast<int>(job))) {
            spells.assign(row->defaultAttackIds.begin(), row->defaultAttackIds.end());
            spells.insert(spells.end(), row->defaultSpellIds.begin(), row->defaultSpellIds.end());
        }
        roleDataList.push_back({CreateRoleData(roleId, shape, job, 1, 1), std::move(spells)});
    }
}

// Each row with an id goes into allNpcDataList, but into npcDataList just the first with its look
// and AI. Of two rows with appearance 7 and AI 30, both giving the key "730", the second can be
// found by its id but isn't part of the round. All share npcId, as one at a time is on stage.
void ShowGameController::SetNpcData() {
    std::set<std::string> looks;
    for (const auto& row : game::Data()->npcTable->datalist) {
        if (row.Id == 0) continue;
        allNpcDataList.push_back({CreateNpcData(npcId, row.Id), FindSpells(row.AIID)});
        if (looks.insert(engine::Format("{0}{1}", row.appearanceId, row.AIID)).second)
            npcDataList.push_back(allNpcDataList.back());
    }
}

// Works as for the NPCs, with the pet's own AI id in the key.
void ShowGameController::SetPetData() {
    std::set<std::string> looks;
    for (const auto& row : game::Data()->petTable->datalist) {
        if (row.Id == 0) continue;
        allPetDataList.push_back({CreatePetData(petId, row.Id), FindSpells(row.petAiId)});
        if (looks.insert(engine::Format("{0}{1}", row.appearanceId, row.petAiId)).second)
            petDataList.push_back(allPetDataList.back());
    }
}

// Gives the spells in their order without the empty places: 11, 0, 12, 0 becomes 11, 12. An
// unknown AI id gives an empty list, for which PlayAction has a case of its own.
ShowGameController::Spells ShowGameController::FindSpells(int aiId) const {
    const auto found = aiDict.find(aiId);
    if (found == aiDict.end()) return {};
    const AIElement& ai = found->second;
    Spells spells = {ai.NormalSpell1, ai.NormalSpell2, ai.NormalSpell3, ai.NormalSpell4};
    std::erase(spells, 0);
    return spells;
}

const ShowGameController::SEData<SyncRoleData>* ShowGameController::GetRoleData(int roleClass) const {
    return FindBy(roleDataList, &SyncRoleData::role_class, roleClass);
}

// Searches the full list, because the wanted id may belong to a row that npcDataList left out for
// its look.
const ShowGameController::SEData<SyncNpcData>* ShowGameController::GetNpcData(int npcTemplateId) const {
    return FindBy(allNpcDataList, &SyncNpcData::npc_template_id, npcTemplateId);
}

const ShowGameController::SEData<SyncPetData>* ShowGameController::GetPetData(int petTemplateId) const {
    return FindBy(allPetDataList, &SyncPetData::pet_template_id, petTemplateId);
}

void ShowGameController::LateUpdate() {
    if (CameraManager::IsInstanceExist()) CameraManager::Instance()->CustomLateUpdate();
}

// The flags and the time scale are global and would outlast this scene, so they are put back here.
void ShowGameController::Destroyed() {
    instance = nullptr;
    upper_rooms::isGameMode = upper_rooms::isGamePlaying = false;
    engine::Time::SetScale(1);
}

// --- The actor on show and its target

void ShowGameController::CreateRole(const SyncRoleData& data) {
    // The order matters in all three Create methods: the former actor goes first, since the new
    // one may have the same id; then the proxy is made, then it gets its record, and TakeStage
    // looks it up by id.
    ClearStage();
    CreateActorProxy(data.role_id);
    EntityManager::Instance()->SyncRoleData(data);
    TakeStage(data.role_id, "role : " + NameOf(data.role_class));
}

void ShowGameController::CreateNpc(const SyncNpcData& data) {
    ClearStage();
    CreateActorProxy(data.npc_id);
    EntityManager::Instance()->SyncNpcData(data);
    TakeStage(data.npc_id, engine::Format("npc : {0}", data.npc_template_id));
}

void ShowGameController::CreatePet(const SyncPetData& data) {
    ClearStage();
    CreateActorProxy(data.pet_id);
    EntityManager::Instance()->SyncPetData(data);
    TakeStage(data.pet_id, engine::Format("pet : {0}", data.pet_template_id));
}

// Leaves the stage alone. The former target is deleted under the new record's id, so each target
// has to use the same one.
void ShowGameController::CreateTarget(const SyncNpcData& data) {
    EntityManager* entities = EntityManager::Instance();
    if (targetProxy) entities->DeleteProxy(data.npc_id);
    CreateActorProxy(data.npc_id);
    entities->SyncNpcData(data);
    targetProxy = entities->FindActorProxy(data.npc_id);
    SetTargetPos();
}

void ShowGameController::CreateActorProxy(uint32_t uid) {
    EntityManager::Instance()->HandleCharAppear({.char_id = uid, .cur_hp = 100, .max_hp = 100});
}

void ShowGameController::ClearStage() {
    if (const Actor* shown = Shown()) EntityManager::Instance()->DeleteProxy(shown->UID);
    // Emptied at once, so that waiting routines see that nobody is on stage.
    proxy = nullptr;
}

void ShowGameController::TakeStage(uint32_t uid, const std::string& info) {
    proxy = EntityManager::Instance()->FindActorProxy(uid);
    // Comes before SetTargetPos, which measures along the direction the actor faces.
    SetFacing();
    SetTargetPos();
    SetAnimation();
    InputManager::Instance()->SetControllingActor(Shown());
    if (proxy) CameraManager::Instance()->TargetCamera(CameraName::Default, proxy->GetTransform(), Shown());
    // Kept apart from the title, as PlayAction and PlayPetAction add the spell or action to it
    // anew each time.
    roleInfo = info;
    if (title) title->SetText(info);
}

void ShowGameController::SetTargetPos(float distance) {
    if (!targetProxy || !proxy) return;
    const engine::Transform* stage = proxy->GetTransform();
    // From a stage at x 10 with forward (1, 0, 0), a distance of 4 puts the target at x 14.
    targetProxy->ApplyPosition(stage->Position() + stage->Forward() * distance);
}

// Both ways of running look the same here.
void ShowGameController::SetAnimation() {
    if (!HasModel(proxy)) return;
    AnimatorHelper* animation = Shown()->AnimatorHelper();
    animation->OverrideAnimation("run-01", "run-01", false);
    animation->OverrideAnimation("run-02", "run-01", false);
}

void ShowGameController::SetFacing() {
    // Sets the turn about the y axis outright, so repeated calls don't add up.
    if (proxy && roleRotationSlider) proxy->GetTransform()->SetEuler({0, roleRotationSlider->Value(), 0});
}

std::string ShowGameController::NameOf(int roleClass) {
    return std::string(DescribeEnum(ROLE_CLASS_TYPE()).NameOf(roleClass));
}

Actor* ShowGameController::Shown() const {
    return proxy ? proxy->Actor() : nullptr;
}

// --- What it does

engine::Routine ShowGameController::StartPlay() {
    for (const auto& entry : roleDataList) {
        // A game needn't have all classes.
        if (game::Row(&VoskStaticDataCenter::classTable, entry.syncData.role_class)) co_await PlayRole(entry);
    }
    // Each entry is awaited to its end before the next one clears the stage.
    for (const auto& entry : npcDataList) co_await PlayNpc(entry);
    for (const auto& entry : petDataList) co_await PlayPet(entry);
}

engine::Routine ShowGameController::PlayRole(const SEData<SyncRoleData>& entry) {
    co_await engine::NextFrame{};
    CreateRole(entry.syncData);
    co_await PlayAction(entry.spellIdList);
}

engine::Routine ShowGameController::PlayNpc(const SEData<SyncNpcData>& entry) {
    co_await engine::NextFrame{};
    CreateNpc(entry.syncData);
    co_await PlayAction(entry.spellIdList);
}

engine::Routine ShowGameController::PlayPet(const SEData<SyncPetData>& entry) {
    co_await engine::NextFrame{};
    CreatePet(entry.syncData);
    co_await PlayAction(entry.spellIdList);
}

// Takes the list by value, so the routine has its own copy through all its waits.
engine::Routine ShowGameController::PlayAction(Spells spellIds) {
    co_await WaitForModel(proxy);
    if (!HasModel(proxy)) co_return;
    const std::string name = Shown()->AnimatorHelper()->Owner()->name;
    // An actor with nothing to cast is still on show for about a second, with the half second at
    // the end.
    if (spellIds.empty()) {
        LogMgr::LogWarning("No Spell from " + name);
        co_await engine::WaitSeconds{0.5f};
    }
    for (const int id : spellIds) {
        // Set again for each spell, as the slider or the last cast may have turned the actor.
        SetFacing();
        const auto* row = SkillManager::Instance()->GetPlayerSpellById(id);
        if (!row) {
            engine::LogWarning("The showcase leaves out the spell {0}, which has no row", id);
            continue;
        }
        // Stays within reach at four fifths of the spell's range: 5 gives 4, and 3 gives 2.4.
        // Without a range, or with one above 5, it is 4.
        SetTargetPos(row->maxDistance > 0 && row->maxDistance <= 5 ? row->maxDistance * 0.8f : 4);
        co_await engine::WaitSeconds{0.5f};
        // The actor may have gone during the half second, and the lines below need it.
        if (!Shown()) co_return;
        LogMgr::Log(engine::Format("CastSpell {0} from {1}", id, name));
        if (title) title->SetText(engine::Format("{0}  Spell: {1}", roleInfo, id));
        SkillManager::Instance()->OnSpellCastFromLocal(Shown()->UID, id, targetId, 0, 0, 0);
        // Asks for the actor first, so the wait also ends when it is gone; the check in the next
        // turn then ends the routine.
        co_await engine::WaitUntil([this] { return !Shown() || !Shown()->IsAttacking(); });
    }
    co_await engine::WaitSeconds{0.5f};
}

// Plays one given timeline without a row or a target. The pointer is used after the waits, so the
// timeline has to live that long.
engine::Routine ShowGameController::PlayPetAction(const STimelineTrack* timeline) {
    co_await engine::NextFrame{};
    co_await WaitForModel(proxy);
    if (!HasModel(proxy)) co_return;
    SetFacing();
    if (title) title->SetText(roleInfo + "  Action: " + timeline->name);
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(0, Shown()->UID, 0, 0);
    SkillManager::Instance()->OnSpell(timeline, cast.Get(), nullptr);
}

void ShowGameController::StopAction() {
    // Routines go first: PlayAction waits for the end of the attack and would otherwise go on to
    // the next spell once the command is stopped.
    StopAllRoutines();
    if (Actor* shown = Shown()) shown->ForceStopCurrentCommand();
}
