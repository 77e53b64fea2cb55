/*
 * Indexes the current level's spawn rows by type and id, answers position lookups from them, and
 * looks after quest point spheres and the listeners for placed instances. PrepareSpawnData reads
 * currentLevelId, so that must be set first; the spawn lookups then work on the containers it
 * filled. Table coordinates pass through InterpreterFrom on their way to world positions, and
 * zero3 stands for "not found". A quest point can be asked for in two ways: from the spheres that
 * PrepareQuestPoints built, or straight from the place table.
 */
#include "core/log.h"
#include "data/field_table_wrapper_center.h"
#include "data/tables/spawn.h"
#include "engine/base/format.h"
#include "engine/physics/collider.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/records/entity_enums.h"
#include "world/events/map_block_event_area.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/streaming/map_loader.h"

using engine::Vec3;

// --- Where NPCs and doodads appear

void LevelManager::PrepareSpawnData() {
    // Cleared before the group is looked up, so that a level without spawns keeps nothing of the
    // last one. dumpedPositionTable is derived from the other two and has to go with them.
    spawnFinder.clear();
    spawnsInOrder_.clear();
    dumpedPositionTable.clear();
    const VoskStaticDataCenter* data = game::Data();
    const auto* group = data && data->spawnTable ? data->spawnTable->FindGroup(currentLevelId) : nullptr;
    hasSpawns_ = group != nullptr;
    if (!group) return;
    for (const int id : group->groupedElements) {
        const auto* row = game::Row(&VoskStaticDataCenter::spawnTable, id);
        if (!row) continue;
        const int type = static_cast<int>(row->ObjectType);
        // emplace tells whether the id is new for this type. A repeated id keeps its first row and
        // enters the ordered list once: ids 7, 9, 7 give the list 7, 9.
        if (spawnFinder[type].emplace(row->ObjectId, row).second) spawnsInOrder_[type].push_back(row);
    }
}

const VoskStaticDataSpawnEle* LevelManager::FindSpawn(ObjectType type, int id) const {
    const std::string_view name = DescribeEnum(type).NameOf(static_cast<int64_t>(type));
    const auto rows = spawnFinder.find(static_cast<int>(type));
    if (rows == spawnFinder.end()) {
        LogMgr::WarningParam(LogMgr::Map, "FindTypeSpecEle fail, type {0} not found, id is {1}", name, id);
        return nullptr;
    }
    const auto found = rows->second.find(id);
    if (found != rows->second.end()) return found->second;
    LogMgr::WarningParam(LogMgr::Map, "FindTypeSpecEle type {1} fail, id {0} not found", id, name);
    return nullptr;
}

// Without a spawn group the search is skipped, so such a level logs no warnings. The position is
// written on a miss too, which the Ex variants rely on: they return it without looking at the
// result.
bool LevelManager::FindSpawnData(ObjectType type, int id, Vec3& position) const {
    const VoskStaticDataSpawnEle* row = hasSpawns_ ? FindSpawn(type, id) : nullptr;
    position = row ? InterpreterFrom(row->CenterX, row->CenterY, true) : engine::zero3;
    return row != nullptr;
}

bool LevelManager::FindNPCPosition(int index, Vec3& position) const {
    return FindSpawnData(ObjectType::npc, index, position);
}

bool LevelManager::FindDoodadPosition(int index, Vec3& position) const {
    return FindSpawnData(ObjectType::doodad, index, position);
}

Vec3 LevelManager::FindNPCPositionEx(int index) const {
    Vec3 position;
    FindNPCPosition(index, position);
    return position;
}

Vec3 LevelManager::FindDoodadPositionEx(int index) const {
    Vec3 position;
    FindDoodadPosition(index, position);
    return position;
}

// Puts the table position onto the navmesh. A missing map loader gives zero3 silently, an unknown
// id gives zero3 with an alert.
Vec3 LevelManager::GetNpcClientPosition(int index) const {
    Vec3 position;
    if (!mapLoader) return engine::zero3;
    if (FindNPCPosition(index, position)) return RaycastToNavmesh(position, false);
    LogMgr::LogAlertFormat("没能找到该npc {0}", index);
    return engine::zero3;
}

Vec3 LevelManager::FindNPCServerPosition(int index) const {
    const Vec3 position = GetNpcClientPosition(index);
    // The miss value has to leave unconverted, or callers could no longer recognise it by
    // comparing with zero3.
    if (position == engine::zero3) return position;
    const ServerUnit place = InterpreterTo(position);
    return {place.coordX, place.coordY, 0};
}

// Empty both for a level without spawns and for a type it lacks, but just the second is logged.
// The list is a copy, while the rows it points to still belong to the table.
std::optional<std::vector<const VoskStaticDataSpawnEle*>> LevelManager::ListAllSpawn(ObjectType type) const {
    if (!hasSpawns_) return std::nullopt;
    const auto found = spawnsInOrder_.find(static_cast<int>(type));
    if (found != spawnsInOrder_.end()) return found->second;
    LogMgr::WarningParam(LogMgr::Map, "FindTypeSpecEle fail, type {0} not found",
                         DescribeEnum(type).NameOf(static_cast<int64_t>(type)));
    return std::nullopt;
}

const std::vector<IndexedPosition>* LevelManager::FindSpawnIndexPosition(ObjectType type) {
    // The positions of a type are converted at the first request and kept. The returned pointer
    // leads into this cache, so it must not be held across PrepareSpawnData, which clears it.
    const auto known = dumpedPositionTable.find(static_cast<int>(type));
    if (known != dumpedPositionTable.end()) return &known->second;
    if (!hasSpawns_) return nullptr;
    const auto rows = ListAllSpawn(type);
    // Nothing is cached for a type the level lacks, so asking again searches and logs again.
    if (!rows) {
        LogMgr::ErrorParam(LogMgr::Map, "No places of type {0} in level {1}", static_cast<int>(type),
                           currentLevelId);
        return nullptr;
    }
    std::vector<IndexedPosition>& places = dumpedPositionTable[static_cast<int>(type)];
    for (const auto* row : *rows)
        places.push_back({row->ObjectId, InterpreterFrom(row->CenterX, row->CenterY, true)});
    return &places;
}

const std::vector<IndexedPosition>* LevelManager::ListCurrentAllIndexedNPCPositions() {
    return FindSpawnIndexPosition(ObjectType::npc);
}

const std::vector<IndexedPosition>* LevelManager::ListCurrentAllIndexedDoodadPositions() {
    return FindSpawnIndexPosition(ObjectType::doodad);
}

// --- Places of quests

namespace {

// The centre keeps ownership of the table; null means it has none, which callers test for.
const TarnGame::PlaceTableWrapper* Places() {
    return FieldTableWrapperCenter::Instance()->placeTable.get();
}

}  // namespace

void LevelManager::PrepareQuestPoints() {
    const auto* places = Places();
    const auto rows = places ? places->FindGroupSceneID(currentLevelId) : std::nullopt;
    if (!rows || !mapLoader) return;
    engine::SceneObject* root = mapLoader->Owner()->Find("QuestRoot");
    // The root is looked up first so that a second call hangs its spheres under the same object.
    if (!root) root = engine::SceneObject::Create("QuestRoot", mapLoader->Owner());
    for (const auto& row : *rows) {
        // Makes the method repeatable: points that have a sphere are left alone and new ones are
        // added.
        if (questPoints_.contains(row.ID())) continue;
        EventAreaInfo event;
        event.eventType = EventAreaInfo::EventType::QuestPoint;
        event.eventId = row.ID();
        const engine::SceneObject* point =
            MakeTriggerSphere(engine::Format("QuestPoint{0}", row.ID()), root, row.CenterX(), row.CenterY(),
                              row.ClientDistance(), event);
        // MakeTriggerSphere gives null when there is no standard sphere to copy. That would hold
        // for the remaining rows as well, so the loop ends here.
        if (!point) return;
        // The position is read back from the finished sphere. The collider may be null, which
        // IsActorInQuestPoint checks before it uses it.
        questPoints_[row.ID()] = {point->GetTransform()->Position(), point->GetComponent<engine::Collider>()};
    }
}

// Knows just the points that have a sphere; FindPositionForQuestPoint reads the table and needs
// none.
bool LevelManager::FindQuestPointPosition(int index, Vec3& position) const {
    const auto found = questPoints_.find(index);
    position = found == questPoints_.end() ? engine::zero3 : found->second.position;
    return found != questPoints_.end();
}

Vec3 LevelManager::FindQuestPointPositionEx(int index) const {
    Vec3 position;
    FindQuestPointPosition(index, position);
    return position;
}

int LevelManager::FindSceneIDForQuestPointId(int questId) const {
    return Places() ? Places()->FindRow(questId).SceneID() : 0;
}

Vec3 LevelManager::FindPositionForQuestPoint(int questId) const {
    if (!Places()) return engine::zero3;
    const auto row = Places()->FindRow(questId);
    // FindRow hands back a row object even for an unknown id; a negative index marks the miss.
    return row.index < 0 ? engine::zero3 : InterpreterFrom(row.CenterX(), row.CenterY(), true);
}

bool LevelManager::IsActorInQuestPoint(int questPointId, const Actor* actor) const {
    const auto found = questPoints_.find(questPointId);
    if (found == questPoints_.end() || !found->second.collider || !actor || !actor->Proxy()) return false;
    // The test is against the box around the sphere, which reaches further than the ball towards
    // its corners. With a radius of 5, an actor 4 away along both x and z is inside, although
    // about 5.7 from the centre.
    return found->second.collider->WorldBounds().Contains(actor->Proxy()->GetTransform()->Position());
}

// --- Placed things

void LevelManager::RegisterInstanceLoadCareSet(int instId, InstanceLoadCare* care) {
    auto& cares = instLoadCareMap[instId];
    // A listener that registers twice for the same instance is still told once per load.
    if (std::find(cares.begin(), cares.end(), care) == cares.end()) cares.emplace_back(care);
}

void LevelManager::OnInstanceLoaded(engine::SceneObject*, int instId) {
    const auto found = instLoadCareMap.find(instId);
    if (found == instLoadCareMap.end()) return;
    // Walks a copy, because a listener may register another one for the same id while it is being
    // told, and that can move the list's storage. The newcomer hears of the next load.
    for (const auto& care : std::vector(found->second)) {
        if (care) care->OnInstanceLoaded(instId);
    }
}

void LevelManager::OnInstanceUnloaded(int instId) {
    const auto found = instLoadCareMap.find(instId);
    if (found == instLoadCareMap.end()) return;
    // A copy for the same reason as on loading.
    for (const auto& care : std::vector(found->second)) {
        if (care) care->OnInstanceUnloaded(instId);
    }
}

engine::SceneObject* LevelManager::FindLoadedInstance(int instId) const {
    return mapLoader ? mapLoader->FindLoadedInstance(instId) : nullptr;
}

int LevelManager::GetAISweepLinePointCount() const {
    // The fallback of 0 points makes a loop over the sweep line end at once when no map loader is
    // there.
    if (mapLoader) return mapLoader->GetAISweepLinePointCount();
    LogMgr::ErrorParam(LogMgr::Map, "GetAISweepLinePointCount fail, maploader not ready");
    return 0;
}

Vec3 LevelManager::GetAISweepLinePointAt(int index) const {
    if (mapLoader) return mapLoader->GetAISweepLinePointAt(index);
    LogMgr::ErrorParam(LogMgr::Map, "GetAISweepLinePointCount fail, maploader not ready");
    return engine::zero3;
}
