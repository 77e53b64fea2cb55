/*
 * Tells whether a tree would nest past deepestTree, by adding the parent's levels to the tree's
 * own: 400 above and 600 below still fit, 601 don't.
 */
#include "engine/scene/tree_depth.h"

#include "engine/scene/scene_object.h"

namespace engine {

namespace {

int Depth(const SceneObject* object) {
    int depth = 0;
    for (; object; object = object->Parent()) ++depth;
    return depth;
}

int Height(const SceneObject& object) {
    int height = 0;
    for (const SceneObject* child : object.Children()) height = std::max(height, Height(*child));
    return height + 1;
}

}  // namespace

bool IsTooDeep(const SceneObject* tree, const SceneObject* parent) {
    return Depth(parent) + (tree ? Height(*tree) : 1) > deepestTree;
}

}  // namespace engine
