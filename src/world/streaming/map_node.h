#pragma once
// What a level consists of: things with their places and baked light, and the blocks in which they stream in.

#include <string>
#include <vector>

#include "engine/reflect/type_info.h"
#include "engine/scene/component.h"

struct MeshLightmapSetting {
    static void Describe(engine::TypeBuilder<MeshLightmapSetting>& type);
    int instanceId = 0;
    std::string name;
    int lightmapIndex = -1;
    engine::Vec4 lightmapScaleOffset{1, 1, 0, 0};  // scale x, y; offset x, y
    int realtimeLightmapIndex = -1;
    engine::Vec4 realtimeLightmapScaleOffset{1, 1, 0, 0};
};

struct InstanceNode {
    static void Describe(engine::TypeBuilder<InstanceNode>& type);
    int instanceId = 0;
    std::string prefabPath;
    engine::Vec3 position{0};
    engine::Vec3 scale{1};
    engine::Quat rotation = engine::noRotation;
    std::vector<MeshLightmapSetting> lightmapSetting;  // for its lit renderers, in their order
    uint8_t lod = 0;
};

struct BlockNode {
    static void Describe(engine::TypeBuilder<BlockNode>& type);
    std::string name;
    engine::Vec3 position{0};
    engine::Vec3 Scale{1};
    std::vector<int> insIds;
    engine::Bounds bounds;  // takes the place of the two above when it isn't empty
    engine::Ref<engine::SceneObject> transform;

    void ToFile(const std::string& folder) const;  // for the tools: "<name>.bytes"
};

struct LightmapData {
    static void Describe(engine::TypeBuilder<LightmapData>& type);
    std::string farPath;     // colour
    std::string nearPath;    // direction
    std::string shadowMask;  // any of them may be empty
};

class MapNode : public engine::Component {
    TARN_TYPE(MapNode, engine::Component, "MapNode")
  public:
    static void Describe(engine::TypeBuilder<MapNode>& type);
    std::vector<InstanceNode> insNodes;
    std::vector<BlockNode> blockNodes;
    std::vector<LightmapData> lightmaps;
    std::string lightmapMode;
    std::string dataPath;
};
