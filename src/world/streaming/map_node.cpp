#include "world/streaming/map_node.h"

#include <filesystem>

#include "engine/asset/object_compiler.h"
#include "engine/base/file.h"
#include "engine/reflect/json.h"
#include "engine/scene/scene_object.h"

using engine::TypeBuilder;

void MeshLightmapSetting::Describe(TypeBuilder<MeshLightmapSetting>& type) {
    using S = MeshLightmapSetting;
    type.Fields<&S::instanceId, &S::name, &S::lightmapIndex, &S::lightmapScaleOffset,
                &S::realtimeLightmapIndex, &S::realtimeLightmapScaleOffset>();
}

void InstanceNode::Describe(TypeBuilder<InstanceNode>& type) {
    type.Fields<&InstanceNode::instanceId>(engine::fieldDiffersInList);
    type.Fields<&InstanceNode::prefabPath>(engine::fieldAsset);
    type.Fields<&InstanceNode::position, &InstanceNode::scale, &InstanceNode::rotation,
                &InstanceNode::lightmapSetting, &InstanceNode::lod>();
}

void BlockNode::Describe(TypeBuilder<BlockNode>& type) {
    type.Fields<&BlockNode::name, &BlockNode::position, &BlockNode::Scale, &BlockNode::insIds,
                &BlockNode::bounds, &BlockNode::transform>();
}

void LightmapData::Describe(TypeBuilder<LightmapData>& type) {
    type.Fields<&LightmapData::farPath, &LightmapData::nearPath, &LightmapData::shadowMask>(
        engine::fieldAssetIfSet);
}

void MapNode::Describe(TypeBuilder<MapNode>& type) {
    type.Fields<&MapNode::insNodes, &MapNode::blockNodes, &MapNode::lightmaps, &MapNode::lightmapMode,
                &MapNode::dataPath>();
}

void BlockNode::ToFile(const std::string& folder) const {
    engine::ReplaceFile(folder + "/" + name + ".bytes", engine::ToJson(*this));
}
