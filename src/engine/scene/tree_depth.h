#pragma once

namespace engine {

class SceneObject;

// Levels of scene objects, since code that walks trees calls itself for each.
constexpr int deepestTree = 1000;

// Whether the tree would lead deeper below the parent; without a tree, whether a new object would.
bool IsTooDeep(const SceneObject* tree, const SceneObject* parent);

}  // namespace engine
