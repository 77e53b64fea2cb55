#include "engine/scene/template.h"

#include "engine/base/console.h"
#include "engine/scene/world.h"

namespace engine {

// Copies trees. What each object became is noted in its handle's slot, so nothing is allocated but the
// copies.
class TreeCopier {
  public:
    // All trees are copied before references are looked through, since they may refer to each other. The
    // copies are in place, but no hook has run yet: that is Enter's part.
    static void Copy(std::span<SceneObject* const> sources, SceneObject* parent) {
        std::vector<SceneObject*>& siblings = parent ? parent->children_ : World::Get().roots_;
        const size_t first = siblings.size();
        for (const SceneObject* source : sources) siblings.push_back(CopyObject(*source, parent));
        for (size_t i = 0; i < sources.size(); ++i) FinishObject(*sources[i], *siblings[first + i]);
        for (const SceneObject* source : sources) Forget(*source);
    }

    static SceneObject* Copy(const SceneObject& source, SceneObject* parent) {
        SceneObject* const sources[] = {const_cast<SceneObject*>(&source)};
        Copy(sources, parent);
        return (parent ? parent->children_ : World::Get().roots_).back();
    }

    static void Enter(SceneObject* copy) {
        if (!copy->parent_ || copy->parent_->inWorld_) World::Get().Enter({&copy, 1});
    }
    static void Enter(std::span<SceneObject* const> roots) { World::Get().Enter(roots); }

  private:
    static void Note(const Object& source, Object* copy) { detail::objectSlots[SlotOf(source)].copy = copy; }
    static uint32_t SlotOf(const Object& object) { return detail::HandleOf(&object).slot; }

    static void CopyFields(const Object& source, Object& copy) {
        for (const FieldInfo* field : source.Type().AllFields()) {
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

    static void FinishObject(const SceneObject& source, SceneObject& copy) {
        copy.FinishLoad();
        for (const Component* component : source.components_) {
            auto* made = static_cast<Component*>(detail::objectSlots[SlotOf(*component)].copy);
            if (!made) continue;
            if (made->Type().HoldsReferences()) RemapFields(made->Type(), made);
            made->FinishLoad();
        }
        // By the copy's children: a copy that stands below its source has become one more child there.
        for (size_t i = 0; i < copy.children_.size(); ++i)
            FinishObject(*source.children_[i], *copy.children_[i]);
    }

    static void RemapFields(const TypeInfo& type, void* object) {
        for (const FieldInfo* field : type.AllFields()) {
            if (field->IsStored()) Remap(*field->type, field->In(object));
        }
    }

    static void Remap(const ValueType& type, void* value) {
        if (type.kind == ValueKind::Object) {
            Object* target = type.getObject(value);
            Object* copy = target ? detail::objectSlots[SlotOf(*target)].copy : nullptr;
            if (copy) type.setObject(value, copy);
        } else if (type.kind == ValueKind::Record) {
            if (type.type()->HoldsReferences()) RemapFields(*type.type(), value);
        } else if (type.kind == ValueKind::List) {
            const ValueType& element = *type.element();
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
    const size_t before = World::Get().Roots().size();
    TreeCopier::Copy(root->Children(), nullptr);
    const std::vector<SceneObject*> made(World::Get().Roots().begin() + static_cast<std::ptrdiff_t>(before),
                                         World::Get().Roots().end());
    TreeCopier::Enter(made);
}

}  // namespace engine
