#pragma once
// Where NPCs spawn. Designers place the points below one root, which writes them into a file for the server.

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"

// Written with x, y and z by name.
struct SpawnCenter {
    static void Describe(engine::TypeBuilder<SpawnCenter>& type);
    float x = 0, y = 0, z = 0;
};

struct NPCSpawnPointData {
    static void Describe(engine::TypeBuilder<NPCSpawnPointData>& type);
    int npcID = 0;
    float radius = 0;
    int maxNumber = 0;  // alive at the same time
    float spawnRate = 0;
    int EmergencyTriggerNumber = 0;
    int EmergencySpawnNumber = 0;
    int EmergencyCoolDown = 0;
    SpawnCenter center;  // where the point lies in the level
};

class NPCSpawner : public engine::Component {
    TARN_TYPE(NPCSpawner, engine::Component, "NPCSpawner")
  public:
    static void Describe(engine::TypeBuilder<NPCSpawner>& type);
    NPCSpawnPointData data;

    void OnToJson();
};

struct NPCSpawnerRootData {
    static void Describe(engine::TypeBuilder<NPCSpawnerRootData>& type);
    std::vector<NPCSpawnPointData> points;
};

class NPCSpawnerRoot : public engine::Component {
    TARN_TYPE(NPCSpawnerRoot, engine::Component, "NPCSpawnerRoot")
  public:
    static void Describe(engine::TypeBuilder<NPCSpawnerRoot>& type);
    NPCSpawnerRootData data;

    std::string ToJSon();  // of all active points
    // Writes "<path>.spawn.bytes" and gives that name with "/" between folders; empty when it can't be written.
    std::string ToFile(std::string_view path);
};
