/*
 * Walks a tree depth first and hands the renderers and lights of active objects to the derived
 * class; an inactive object ends its branch, and the last SceneSettings met replace earlier ones.
 */
#include "engine/gfx/scenery_reader.h"

#include "engine/gfx/light.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/scene_object.h"

namespace engine {

void SceneryReader::Add(const SceneObject& tree, const Matrix& place) {
    if (!tree.IsActive()) return;
    for (Component* component : tree.Components()) {
        if (const auto* renderer = As<MeshRenderer>(component)) {
            AddRenderer(*renderer, place * tree.GetTransform()->LocalToWorld());
        } else if (const auto* settings = As<SceneSettings>(component)) {
            surroundings_ = settings->settings;
        } else if (const auto* light = As<Light>(component)) {
            AddLight(*light);
        }
    }
    // place goes on unchanged, since LocalToWorld() holds the parents' transforms already.
    for (const SceneObject* child : tree.Children()) Add(*child, place);
}

}  // namespace engine
