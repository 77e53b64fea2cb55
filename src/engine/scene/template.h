#pragma once
// A loaded tree of objects that is in no scene: its components can be read, none of their hooks run. Copies
// of it, or of any live object, take over the stored fields; references that point inside the tree point
// inside the copy, and run-time state starts fresh.

#include <memory>
#include <optional>

#include "engine/scene/scene_object.h"

namespace engine {

class Template : public Asset {
    TARN_TYPE(Template, Asset, "Template")
  public:
    explicit Template(std::unique_ptr<SceneObject> tree = nullptr) : root(std::move(tree)) {}

    SceneObject* Instantiate(SceneObject* parent = nullptr) const;
    SceneObject* Instantiate(const Vec3& position, const Quat& rotation, SceneObject* parent = nullptr) const;
    // For the template of a scene: the children of its root become the scene's topmost objects.
    void InstantiateScene() const;

    std::unique_ptr<SceneObject> root;
};

// Copies a tree into the running scene, with its own local placement or at a place in the world. Created and
// Enabled run before it returns.
SceneObject* Instantiate(const SceneObject& source, SceneObject* parent = nullptr);
SceneObject* Instantiate(const SceneObject& source, const Vec3& position, const Quat& rotation,
                         SceneObject* parent = nullptr);

}  // namespace engine
