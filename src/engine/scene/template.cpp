/*
 * Copies trees of scene objects and brings the copies into the running world. A copy goes through
 * passes: objects and their stored fields first, then references, which are led to the copies by a
 * pointer noted in each source's handle slot, then the clearing of those pointers, then the
 * FieldsLoaded hooks. The new roots are hung under their parent, or among the world's roots, at
 * the very end. Entering the world is a step of its own, so a caller can place a copy before its
 * Created and Enabled run.
 */
#include "engine/scene/template.h"

#include "engine/base/console.h"
#include "engine/scene/tree_depth.h"
#include "engine/scene/world.h"

namespace engine {

// Copies trees. What each object became is noted in its handle's slot, so nothing is allocated but the
// copies.
class TreeCopier {
  public:
    // All trees are copied before references are looked through, since they may refer to each other. No hook
    // except FieldsLoaded runs yet, and nobody else can reach the copies until that is done: the other hooks
    // are Enter's part.
    static void Copy(std::span<SceneObject* const> sources, SceneObject* parent, SceneObject** copies) {
        for (size_t i = 0; i < sources.size(); ++i) copies[i] = CopyObject(*sources[i], parent);
        for (size_t i = 0; i < sources.size(); ++i) RemapObject(*copies[i]);
        // The slots are shared by all copying, so they are cleared before FieldsLoaded runs: a
        // hook that copies something itself could otherwise have its references led into this
        // copy.
        for (const SceneObject* source : sources) Forget(*source);
        for (size_t i = 0; i < sources.size(); ++i) FinishObject(*copies[i]);
        // Not until now does the parent list the copies. A tree copied under one of its own
        // objects would otherwise meet its own copy while it is walked.
        std::vector<SceneObject*>& siblings = parent ? parent->children_ : World::Get().roots_;
        siblings.insert(siblings.end(), copies, copies + sources.size());
    }

    static SceneObject* Copy(const SceneObject& source, SceneObject* parent) {
        if (IsTooDeep(&source, parent)) throw std::length_error("the scene is nested too deeply");
        SceneObject* const sources[] = {const_cast<SceneObject*>(&source)};
        SceneObject* copy = nullptr;
        Copy(sources, parent, &copy);
        return copy;
    }

    static void Enter(SceneObject* copy) {
        // Under a parent that is outside the world the copy stays outside too, and no entering
        // hooks run for it here.
        if (!copy->parent_ || copy->parent_->inWorld_) World::Get().Enter({&copy, 1});
    }
    static void Enter(std::span<SceneObject* const> roots) { World::Get().Enter(roots); }

  private:
    // What is being destroyed can still be copied, but nothing refers to it and its slot may be another's.
    static void Note(const Object& source, Object* copy) {
        const detail::ObjectHandle handle = detail::HandleOf(&source);
        if (handle.IsAlive()) detail::objectSlots[handle.slot].copy = copy;
    }

    static void CopyFields(const Object& source, Object& copy) {
        for (const FieldInfo* field : source.Type().AllFields()) {
            // Fields that aren't stored keep what the constructor gave them. References still
            // point at the source's targets until RemapObject.
            if (field->IsStored()) field->type->assign(field->In(&copy), field->In(&source));
        }
    }

    static SceneObject* CopyObject(const SceneObject& source, SceneObject* parent) {
        auto* copy = new SceneObject;
        copy->parent_ = parent;
        CopyFields(source, *copy);
        Note(source, copy);
        copy->components_.reserve(source.components_.size());
        for (const Component* component : source.components_) {
            // One that is being destroyed may still hold the transform that another has replaced.
            if (component != source.transform_ && component->Type().IsA(TypeOf<Transform>())) continue;
            // A type that can't be created is left out. No copy is noted for it, so references to
            // it go on pointing at the original.
            if (component->Type().create) Note(*component, CopyComponent(*component, copy));
        }
        copy->children_.reserve(source.children_.size());
        for (const SceneObject* child : source.children_) copy->children_.push_back(CopyObject(*child, copy));
        return copy;
    }

    static Component* CopyComponent(const Component& source, SceneObject* owner) {
        auto* copy = static_cast<Component*>(source.Type().create());
        owner->Attach(copy);
        CopyFields(source, *copy);
        return copy;
    }

    static void RemapObject(SceneObject& copy) {
        for (Component* component : copy.components_) {
            if (component->Type().HoldsReferences()) RemapFields(component->Type(), component);
        }
        for (SceneObject* child : copy.children_) RemapObject(*child);
    }

    // FieldsLoaded may add to the copy and take from it.
    static void FinishObject(SceneObject& copy) {
        copy.FinishLoad();
        // Moves on only if the component is still in its place. When B of A, B, C takes itself
        // away, C slides to index 1 and is finished next instead of being skipped.
        for (size_t i = 0; i < copy.components_.size();) {
            Component* component = copy.components_[i];
            component->FinishLoad();
            if (i < copy.components_.size() && copy.components_[i] == component) ++i;
        }
        for (size_t i = 0; i < copy.children_.size(); ++i) FinishObject(*copy.children_[i]);
    }

    static void RemapFields(const TypeInfo& type, void* object) {
        for (const FieldInfo* field : type.AllFields()) {
            if (field->IsStored()) Remap(*field->type, field->In(object));
        }
    }

    static void Remap(const ValueType& type, void* value) {
        if (type.kind == ValueKind::Object) {
            Object* target = type.getObject(value);
            // A target inside the copied trees has a copy noted in its slot. One outside has none,
            // and the reference stays as it is.
            Object* copy = target ? detail::objectSlots[detail::HandleOf(target).slot].copy : nullptr;
            if (copy) type.setObject(value, copy);
        } else if (type.kind == ValueKind::Record) {
            if (type.type()->HoldsReferences()) RemapFields(*type.type(), value);
        } else if (type.kind == ValueKind::List) {
            const ValueType& element = *type.element();
            // Decided once by the element type, so a long list of plain numbers isn't walked.
            if (element.kind != ValueKind::Object && element.kind != ValueKind::Record &&
                element.kind != ValueKind::List) {
                return;
            }
            for (size_t i = 0; i < type.count(value); ++i) Remap(element, type.at(value, i));
        }
    }

    static void Forget(const SceneObject& source) {
        Note(source, nullptr);
        for (const Component* component : source.components_) Note(*component, nullptr);
        for (const SceneObject* child : source.children_) Forget(*child);
    }
};

SceneObject* Instantiate(const SceneObject& source, SceneObject* parent) {
    SceneObject* copy = TreeCopier::Copy(source, parent);
    TreeCopier::Enter(copy);
    return copy;
}

SceneObject* Instantiate(const SceneObject& source, const Vec3& position, const Quat& rotation,
                         SceneObject* parent) {
    SceneObject* copy = TreeCopier::Copy(source, parent);
    // World values are turned into local ones through parent_, which CopyObject has set already.
    // The scale stays the source's.
    copy->GetTransform()->SetPosition(position);
    copy->GetTransform()->SetRotation(rotation);
    TreeCopier::Enter(copy);
    return copy;
}

SceneObject* Template::Instantiate(SceneObject* parent) const {
    if (root) return engine::Instantiate(*root, parent);
    LogError("Template {0} holds no object", name);
    return nullptr;
}

SceneObject* Template::Instantiate(const Vec3& position, const Quat& rotation, SceneObject* parent) const {
    if (root) return engine::Instantiate(*root, position, rotation, parent);
    LogError("Template {0} holds no object", name);
    return nullptr;
}

void Template::InstantiateScene() const {
    if (!root) return;
    std::vector<SceneObject*> made(root->Children().size());
    // All topmost objects are copied in one call, so references from one to another end up in the
    // copies. The root itself isn't copied.
    TreeCopier::Copy(root->Children(), nullptr, made.data());
    TreeCopier::Enter(made);
}

}  // namespace engine
