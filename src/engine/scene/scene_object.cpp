/*
 * Keeps the tree of scene objects in order: who owns whom, which objects are active in effect, and
 * when hooks of components run. A change of activity goes in two passes: MarkActive sets the flags
 * of the subtree, then SyncTree walks it and syncs each component. The vectors of children and
 * components hold owning raw pointers, and objects without a parent stand in a list of the World,
 * so parent_ and the list that holds the object must change together. Nearly all of it relies on
 * transform_ being set, which is why CreateDetached attaches one first.
 */
#include "engine/scene/scene_object.h"

#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/scene/tree_depth.h"
#include "engine/scene/world.h"

namespace engine {

// A bare write to layer_ or active_ would skip the range check of SetLayer and the hooks of
// SetActive, so these two are read-only.
void SceneObject::Describe(TypeBuilder<SceneObject>& type) {
    type.Fields<&SceneObject::name>().Fields<&SceneObject::layer_, &SceneObject::active_>(fieldReadOnly);
}

std::unique_ptr<SceneObject> SceneObject::CreateDetached(std::string_view name) {
    auto object = std::make_unique<SceneObject>();
    object->name = name;
    // Attach and not Add, since Add reads the type of the present transform and there is none yet.
    object->Attach(new Transform);
    return object;
}

SceneObject* SceneObject::Create(std::string_view name, SceneObject* parent) {
    // Checked before anything is made, so a throw leaves the tree as it was.
    if (IsTooDeep(nullptr, parent)) throw std::length_error("the scene is nested too deeply");
    SceneObject* object = CreateDetached(name).release();
    // From here on the list that the object is pushed to owns it: that of the parent, or the one
    // at the top.
    object->parent_ = parent;
    (parent ? parent->children_ : World::Get().roots_).push_back(object);
    if (!parent || parent->inWorld_) World::Get().Enter({&object, 1});
    return object;
}

// Leaves the parent's list alone, so the object must be off that list before it is deleted, or a
// dangling pointer stays behind.
SceneObject::~SceneObject() {
    for (SceneObject* child : children_) delete child;
    for (Component* component : components_) delete component;
}

void SceneObject::SetLayer(int layer, bool withChildren) {
    if (layer < 0 || layer > 31) {
        LogError("Layer {0} of {1} is not between 0 and 31", layer, name);
        return;
    }
    // Only a real change is told. The children are visited either way, as their layers may differ
    // from this one.
    if (layer_ != layer) transform_->TellWatches();
    layer_ = layer;
    if (!withChildren) return;
    for (SceneObject* child : children_) child->SetLayer(layer, true);
}

// A loaded value hasn't gone through SetLayer. One outside 0 to 31 becomes 0 without a log line,
// so 40 gives 0.
void SceneObject::FieldsLoaded() {
    layer_ = layer_ < 0 || layer_ > 31 ? 0 : layer_;
}

// Below an inactive parent this changes just the own flag; the effective one follows once the
// parent becomes active.
void SceneObject::SetActive(bool active) {
    if (active_ == active) return;
    active_ = active;
    RefreshActive();
}

void SceneObject::RefreshActive() {
    if (!inWorld_) return;
    const bool parentActive = !gone_ && (!parent_ || parent_->activeInHierarchy_);
    // Without a change it may still have left, marked, a tree whose hooks are running and haven't reached it.
    if (activeInHierarchy_ == (active_ && parentActive) && World::Get().syncs_ == 0) return;
    // When only a running sync brought us here, the flags are right already and MarkActive returns
    // at once; SyncTree then does the work.
    MarkActive(parentActive);
    if (parent_) parent_->transform_->ChildrenReordered();
    SyncTree();
}

// All flags change before the first hook runs, so that every hook sees the whole tree in its new state.
void SceneObject::MarkActive(bool parentActive) {
    const bool active = active_ && parentActive && !gone_;
    // An unchanged effective state means that nothing below changes either. A child that is off
    // itself stays off when its parent goes on, and its subtree is skipped.
    if (active == activeInHierarchy_) return;
    activeInHierarchy_ = active;
    for (SceneObject* child : children_) child->MarkActive(active);
}

void SceneObject::SyncTree() {
    // A count and not a flag: a hook may start a walk of its own, and the end of that one must not
    // hide that the outer one still runs.
    ++World::Get().syncs_;
    // A hook may remove what is being walked. Syncing again what is in line already does nothing, so the walk
    // then simply starts over.
    for (size_t i = 0; i < components_.size();) {
        const uint32_t removals = removals_;
        components_[i]->Sync();
        i = removals == removals_ ? i + 1 : 0;
    }
    // With children A, B and C, if syncing B detaches A, then C slides to place 1, and going on at
    // 2 would miss it. Children added at the end are reached too, since the size is read anew each
    // time.
    for (size_t i = 0; i < children_.size();) {
        const uint32_t removals = removals_;
        children_[i]->SyncTree();
        i = removals == removals_ ? i + 1 : 0;
    }
    --World::Get().syncs_;
}

// Only marks and queues. The object keeps its place in the tree, and the parent's transform is
// told because a going child no longer counts in layout.
void SceneObject::Destroy() {
    if (!inWorld_) return;
    going_ = true;
    World::Get().goingObjects_.push_back(this);
    if (parent_) parent_->transform_->ChildrenReordered();
}

void SceneObject::Destroy(float seconds) {
    // Negative values and NaN fail the comparison and count as 0.
    const float wait = seconds > 0 ? seconds : 0;
    World::Get().lateDestructions_.push_back({this, Time::NowExact() + wait});
}

void SceneObject::DestroyNow() {
    World::Get().Remove(this);
}

// SurvivesSceneChanges asks only the root, so the flag is of use nowhere else.
void SceneObject::SurviveSceneChanges() {
    Root()->survives_ = true;
}

const SceneObject* SceneObject::Root() const {
    const SceneObject* root = this;
    while (root->parent_) root = root->parent_;
    return root;
}

void SceneObject::Detach() {
    std::vector<SceneObject*>& siblings = parent_ ? parent_->children_ : World::Get().roots_;
    const auto at = std::find(siblings.begin(), siblings.end(), this);
    if (at == siblings.end()) return;
    siblings.erase(at);
    if (parent_) {
        // Only a parent has such a count; the list at the top has none here.
        ++parent_->removals_;
        parent_->transform_->ChildrenReordered();
    }
    parent_ = nullptr;
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPlace) {
    if (parent == parent_ || gone_) return;
    // An object in a scene can't go under one that is in none, nor the other way round, and only
    // one in the scene can go to the top. IsBelow includes the object itself, so it can't become
    // its own parent.
    const bool fits = parent ? !parent->IsBelow(this) && parent->inWorld_ == inWorld_ && !parent->gone_ &&
                                   !IsTooDeep(this, parent)
                             : inWorld_;
    if (!fits) {
        LogError("{0} can't become a child of {1}", Path(), parent ? parent->Path() : "the scene");
        return;
    }
    // Read while the old parent still counts; after Detach these would give other values.
    const Vec3 position = transform_->Position(), scale = transform_->LossyScale();
    const Quat rotation = transform_->Rotation();
    // At the top it shares the fate of the tree that it comes from, elsewhere that of the tree it joins.
    survives_ = !parent && Root()->survives_;
    Detach();
    parent_ = parent;
    (parent ? parent->children_ : World::Get().roots_).push_back(this);
    transform_->Changed();
    transform_->ParentSet();
    if (keepWorldPlace) {
        transform_->SetPosition(position);
        transform_->SetRotation(rotation);
        // Undoes the new parent's scale: a world scale of 6 below an outer 2 becomes a local 3.
        // Where the outer scale is 0 the division is left out and the world value is taken as it
        // is.
        const Vec3 outer = parent ? parent->transform_->LossyScale() : one3;
        transform_->SetLocalScale({outer.x != 0 ? scale.x / outer.x : scale.x,
                                   outer.y != 0 ? scale.y / outer.y : scale.y,
                                   outer.z != 0 ? scale.z / outer.z : scale.z});
    }
    RefreshActive();
    // Asked again, since the hooks that RefreshActive ran may have removed the object.
    if (inWorld_ && !gone_) TellParentChanged();
}

void SceneObject::TellParentChanged() {
    // Indices, because a hook may change the vectors. Unlike SyncTree this doesn't start over,
    // which would tell some components twice.
    for (size_t i = 0; i < components_.size(); ++i) {
        if (components_[i]->created_) components_[i]->Call(&Component::ParentChanged);
    }
    for (size_t i = 0; i < children_.size(); ++i) children_[i]->TellParentChanged();
}

// An object that isn't in the list gives the number of siblings.
int SceneObject::SiblingIndex() const {
    const std::vector<SceneObject*>& siblings = parent_ ? parent_->children_ : World::Get().roots_;
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    std::vector<SceneObject*>& siblings = parent_ ? parent_->children_ : World::Get().roots_;
    const auto from = std::find(siblings.begin(), siblings.end(), this);
    if (from == siblings.end()) return;
    // The index is the place after the move. In A B C D, moving A to 2 gives B C A D, and moving D
    // to 1 gives A D B C.
    const auto to = siblings.begin() + std::clamp<std::ptrdiff_t>(index, 0, std::ssize(siblings) - 1);
    if (from == to) return;
    if (from < to) {
        std::rotate(from, from + 1, to + 1);
    } else {
        std::rotate(to, from, from + 1);
    }
    if (!parent_) return;
    // Nothing is removed, but places shift, so a walk over the children has to start over.
    ++parent_->removals_;
    parent_->transform_->ChildrenReordered();
}

bool SceneObject::IsBelow(const SceneObject* ancestor) const {
    for (const SceneObject* at = this; at; at = at->parent_) {
        if (at == ancestor) return true;
    }
    return false;
}

SceneObject* SceneObject::Find(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    for (SceneObject* child : children_) {
        if (child->name != first) continue;
        if (slash == std::string_view::npos) return child;
        // A dead end doesn't end the search: with two children "a" of which only the second has a
        // "b", "a/b" is still found.
        if (SceneObject* found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

SceneObject* SceneObject::FindDeep(std::string_view childName) const {
    for (SceneObject* child : children_) {
        if (child->name == childName) return child;
    }
    // Each child is searched to the bottom before the next, so a deep match under the first wins
    // over a shallower one under the second.
    for (SceneObject* child : children_) {
        if (SceneObject* found = child->FindDeep(childName)) return found;
    }
    return nullptr;
}

std::string SceneObject::Path() const {
    return parent_ ? parent_->Path() + "/" + name : name;
}

Component* SceneObject::AddComponent(const TypeInfo& type) {
    // The type is checked before anything is created, so the cast below holds and a refused type
    // costs no object.
    Object* object = type.create && type.IsA(TypeOf<Component>()) ? type.create() : nullptr;
    if (!object) {
        LogError("{0} is not a component that can be added to {1}", type.name, name);
        return nullptr;
    }
    return Add(static_cast<Component*>(object));
}

Component* SceneObject::AddComponent(std::string_view typeName) {
    if (const TypeInfo* type = FindType(typeName)) return AddComponent(*type);
    LogError("No component class {0} to add to {1}", typeName, name);
    return nullptr;
}

// The result may be another object than the one given, which is then deleted; callers must go on
// with what is returned.
Component* SceneObject::Add(Component* component) {
    // There is one transform, and others point to it: who asks for a kind that it is already gets it.
    if (As<Transform>(component) && transform_->Type().IsA(component->Type())) {
        delete component;
        return transform_;
    }
    const TypeInfo* needed = component->Type().neededTransform;
    // Goes first, so that the component finds its transform when its own hooks run.
    if (needed && !transform_->Type().IsA(*needed)) AddComponent(*needed);
    return Attach(component);
}

Component* SceneObject::Attach(Component* component) {
    component->owner_ = this;
    if (Transform* transform = As<Transform>(component)) {
        Transform* old = std::exchange(transform_, transform);
        // The transform stays at the front, which shifts the others and so counts as a removal for
        // a running walk.
        components_.insert(components_.begin(), transform);
        ++removals_;
        if (old) {  // another kind of transform takes the plain one's place
            transform->localPosition_ = old->localPosition_;
            transform->localRotation_ = old->localRotation_;
            transform->localScale_ = old->localScale_;
            transform->LocalPositionSet();
            old->HandOverWatches(*transform);
            // By now transform_ points to the new one, and values and watches have moved over, so
            // nothing is lost with the old.
            World::Get().Remove(old);
            for (SceneObject* child : children_) child->transform_->Changed();
        }
    } else {
        components_.push_back(component);
        if (transform_) transform_->TellWatches();  // it may listen to what they watch
    }
    if (inWorld_) {
        World::Get().EnterLists(component);
        component->Sync();
    }
    return component;
}

Component* SceneObject::GetComponent(std::string_view typeName) const {
    const TypeInfo* type = FindType(typeName);
    return type ? GetComponent(*type) : nullptr;
}

Component* SceneObject::GetComponent(const TypeInfo& type) const {
    for (Component* component : components_) {
        if (component->Type().IsA(type)) return component;
    }
    return nullptr;
}

Component* SceneObject::GetComponentInChildren(const TypeInfo& type, bool includeInactive) const {
    // Nothing below an inactive object is active in effect, so its whole subtree can be skipped.
    if (!includeInactive && !activeInHierarchy_) return nullptr;
    if (Component* found = GetComponent(type)) return found;
    for (SceneObject* child : children_) {
        if (Component* found = child->GetComponentInChildren(type, includeInactive)) return found;
    }
    return nullptr;
}

}  // namespace engine
