/*
 * Collects the spawners that the root's owner gives out into one list and writes it to a file as
 * JSON. ToFile calls ToJSon, which empties the list, lets each spawner store its present position
 * and then copies its data, so each export starts afresh.
 */
#include "tools/levels/npc_spawner.h"

#include <algorithm>

#include "engine/base/file.h"
#include "engine/reflect/json.h"
#include "engine/scene/scene_object.h"

void SpawnCenter::Describe(engine::TypeBuilder<SpawnCenter>& type) {
    type.Fields<&SpawnCenter::x, &SpawnCenter::y, &SpawnCenter::z>();
}

void NPCSpawnPointData::Describe(engine::TypeBuilder<NPCSpawnPointData>& type) {
    using D = NPCSpawnPointData;
    type.Fields<&D::npcID, &D::radius, &D::maxNumber, &D::spawnRate, &D::EmergencyTriggerNumber,
                &D::EmergencySpawnNumber, &D::EmergencyCoolDown, &D::center>();
}

void NPCSpawner::Describe(engine::TypeBuilder<NPCSpawner>& type) {
    type.Fields<&NPCSpawner::data>();
}

void NPCSpawner::OnToJson() {
    const engine::Vec3 position = GetTransform()->Position();
    data.center = {position.x, position.y, position.z};
}

void NPCSpawnerRootData::Describe(engine::TypeBuilder<NPCSpawnerRootData>& type) {
    type.Fields<&NPCSpawnerRootData::points>();
}

void NPCSpawnerRoot::Describe(engine::TypeBuilder<NPCSpawnerRoot>& type) {
    type.Fields<&NPCSpawnerRoot::data>();
}

std::string NPCSpawnerRoot::ToJSon() {
    // Without this a second export would add the points again: 3 spawners would give 6 entries.
    data.points.clear();
    Owner()->ForEachComponent<NPCSpawner>([this](NPCSpawner* spawner) {
        // Has to come before the copy, which would otherwise carry the centre from an earlier
        // export.
        spawner->OnToJson();
        data.points.push_back(spawner->data);
    });
    return engine::ToJson(data);
}

std::string NPCSpawnerRoot::ToFile(std::string_view path) {
    std::string file = std::string(path) + ".spawn.bytes";
    if (!engine::ReplaceFile(file, ToJSon())) return {};
    // The file is written by now, so only the returned name changes: "maps\a.spawn.bytes" comes
    // back as "maps/a.spawn.bytes".
    std::ranges::replace(file, '\\', '/');
    return file;
}
