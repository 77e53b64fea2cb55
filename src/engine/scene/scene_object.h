#pragma once
// A node of the scene: a name, a layer, an active flag, a transform, components in the order in which they
// were added, and children in order. Every search goes object before children, depth first, children in
// order. An object is active in effect only if all its parents are. Objects of a template stand in no scene:
// their components can be read, and none of their hooks run.

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/transform.h"

namespace engine {

class SceneObject final : public Object {
    TARN_TYPE(SceneObject, Object, "SceneObject")
  public:
    static void Describe(TypeBuilder<SceneObject>& type);

    // In the running scene, under a parent or at the top; under a parent that is in no scene, it is in none
    // either.
    static SceneObject* Create(std::string_view name, SceneObject* parent = nullptr);
    // In no scene, for whoever loads a template. The caller owns it.
    static std::unique_ptr<SceneObject> CreateDetached(std::string_view name);

    SceneObject() = default;
    ~SceneObject() override;

    std::string name;

    int Layer() const { return layer_; }
    void SetLayer(int layer, bool withChildren = false);  // 0 to 31; others are refused

    bool IsActive() const { return active_; }  // its own flag
    bool IsActiveInHierarchy() const { return activeInHierarchy_; }
    void SetActive(bool active);  // runs the hooks of everything that changes before it returns
    bool IsInScene() const { return inWorld_; }
    bool IsGoing() const { return going_; }  // marked for destruction: takes no part in layout

    void Destroy();               // at the end of the frame
    void Destroy(float seconds);  // after that much game time, also while inactive
    void DestroyNow();            // hooks run and handles end at once
    void SurviveSceneChanges();   // counts for the whole tree it is in
    bool SurvivesSceneChanges() const { return Root()->survives_; }

    // Hierarchy
    Transform* GetTransform() const { return transform_; }
    SceneObject* Parent() const { return parent_; }
    const SceneObject* Root() const;
    SceneObject* Root() { return const_cast<SceneObject*>(std::as_const(*this).Root()); }
    std::span<SceneObject* const> Children() const { return children_; }
    // Keeping the place in the world, or the local values. Null puts it at the top of the scene. An own
    // descendant is refused.
    void SetParent(SceneObject* parent, bool keepWorldPlace = true);
    int SiblingIndex() const;
    void SetSiblingIndex(int index);  // clamped to the siblings there are
    void SetAsLastSibling() { SetSiblingIndex(INT32_MAX); }
    bool IsBelow(const SceneObject* ancestor) const;          // itself included
    SceneObject* Find(std::string_view path) const;           // below it, "a/b/c"; inactive ones included
    SceneObject* FindDeep(std::string_view childName) const;  // direct children first, then theirs
    std::string Path() const;                                 // from the top, "a/b/c"

    // Components
    template <class T>
    T* AddComponent() {
        return static_cast<T*>(Add(new T));
    }
    Component* AddComponent(const TypeInfo& type);       // null, with a log line, when it can't be made
    Component* AddComponent(std::string_view typeName);  // likewise
    std::span<Component* const> Components() const { return components_; }

    // By class, derived classes included, or by interface. Searches over children and parents pass over
    // inactive objects unless told otherwise.
    template <class T>
    T* GetComponent() const;
    template <class T>
    T* GetComponentInChildren(bool includeInactive = false) const;  // itself first
    template <class T>
    T* GetComponentInParent(bool includeInactive = false) const;  // itself first, then upwards
    template <class T, class F>
    void ForEachComponent(F&& call, bool includeInactive = false) const;  // in the whole tree; call(T*)
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool includeInactive = false) const;
    Component* GetComponent(std::string_view typeName) const;
    Component* GetComponent(const TypeInfo& type) const;
    Component* GetComponentInChildren(const TypeInfo& type, bool includeInactive = false) const;

    void FieldsLoaded() override;

  private:
    friend class Component;
    friend class ObjectReader;
    friend class TreeCopier;
    friend class World;

    Component* Add(Component* component);  // with the transform that it needs
    Component* Attach(Component* component);
    void RefreshActive();
    void MarkActive(bool parentActive);
    void SyncTree();
    void Detach();
    void TellParentChanged();

    Transform* transform_ = nullptr;
    SceneObject* parent_ = nullptr;
    std::vector<Component*> components_;  // owned
    std::vector<SceneObject*> children_;  // owned
    int layer_ = 0;
    uint32_t removals_ = 0;  // tells a walk over children or components that places have shifted
    bool active_ = true;
    bool activeInHierarchy_ = false;
    bool inWorld_ = false;
    bool survives_ = false;
    bool going_ = false;
    bool gone_ = false;
};

template <class T>
T* SceneObject::GetComponent() const {
    for (Component* component : components_) {
        if (T* found = As<T>(component)) return found;
    }
    return nullptr;
}

template <class T>
T* SceneObject::GetComponentInChildren(bool includeInactive) const {
    if (!includeInactive && !activeInHierarchy_) return nullptr;
    if (T* found = GetComponent<T>()) return found;
    for (SceneObject* child : children_) {
        if (T* found = child->GetComponentInChildren<T>(includeInactive)) return found;
    }
    return nullptr;
}

template <class T>
T* SceneObject::GetComponentInParent(bool includeInactive) const {
    for (const SceneObject* at = this; at; at = at->parent_) {
        if (!includeInactive && !at->activeInHierarchy_) continue;
        if (T* found = at->GetComponent<T>()) return found;
    }
    return nullptr;
}

template <class T, class F>
void SceneObject::ForEachComponent(F&& call, bool includeInactive) const {
    if (!includeInactive && !activeInHierarchy_) return;
    for (size_t i = 0; i < components_.size(); ++i) {
        if (T* found = As<T>(components_[i])) call(found);
    }
    for (size_t i = 0; i < children_.size(); ++i) children_[i]->ForEachComponent<T>(call, includeInactive);
}

template <class T>
std::vector<T*> SceneObject::GetComponentsInChildren(bool includeInactive) const {
    std::vector<T*> found;
    ForEachComponent<T>([&](T* component) { found.push_back(component); }, includeInactive);
    return found;
}

template <class T>
T* Component::GetComponent() const {
    return owner_->GetComponent<T>();
}

}  // namespace engine
