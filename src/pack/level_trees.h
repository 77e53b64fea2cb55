#pragma once
// Everything that stands in a level, for converters that work on whole scenes.

#include "engine/scene/template.h"
#include "pack/source_assets.h"
#include "world/streaming/map_node.h"

// Hands the scene and all that it streams in to baker.Add(tree, place). False without such a scene; what else is missing is
// named where the scene is packed.
template <class Baker>
bool AddLevel(std::string_view scene, SourceAssets& assets, Baker& baker) {
    const auto load = [&](std::string_view path) {
        return std::dynamic_pointer_cast<engine::Template>(assets.LoadAsset(path));
    };
    const auto level = load(scene);
    if (!level) return false;
    baker.Add(*level->root);
    const auto addInstances = [&](const MapNode* map) {
        for (const InstanceNode& node : map->insNodes) {
            const auto tree = load(node.prefabPath);
            if (!tree) continue;
            const engine::Matrix place = engine::TransformMatrix(node.position, node.rotation, node.scale);
            baker.Add(*tree->root, place * tree->root->GetTransform()->WorldToLocal());
        }
    };
    level->root->template ForEachComponent<MapNode>(addInstances, true);
    return true;
}
