/*
 * Makes the scene's classes usable from scripts by registering their members with a script binder.
 * BindScene is the entry: it passes one binder through the helpers for objects and components,
 * scene objects and transforms, then registers templates itself. A string sets the script name
 * where it differs from the C++ one or where a lambda adapts the call. Values after a method, such
 * as nullptr or false, stand for its last parameters when a script leaves them out.
 */
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"

namespace engine {

using script::Overload;

namespace {

void BindObject(script::Binder& binder) {
    binder.Class<Object>().Properties<&Object::InstanceId>();
    binder.Class<Asset>();
    // The C++ GetComponent is a template that fixes its class at compile time. Scripts choose the
    // class at run time, so the lambda takes it as a TypeInfo and asks the owner.
    binder.Class<Component>()
        .Property("sceneObject", &Component::Owner)
        .Property("transform", &Component::GetTransform)
        .Setters<&Component::SetEnabled>()
        .Method("GetComponent",
                [](const Component& self, const TypeInfo& type) { return self.Owner()->GetComponent(type); })
        .Methods<&Component::Destroy, &Component::DestroyNow>();
}

void BindSceneObject(script::Binder& binder) {
    // SetLayer has a second parameter, which an assignment can't supply: the layer setter wraps it
    // in a lambda with one value, while the method form keeps both. Overload picks one Destroy by
    // its parameter types, since the bare name is ambiguous.
    binder.Class<SceneObject>()
        .Method<&SceneObject::Create>(nullptr)
        .StaticMethod("FindByName", [](std::string_view name) { return World::Get().FindObject(name); })
        .StaticProperty("roots", [] { return World::Get().Roots(); })
        .Setter("layer", [](SceneObject& self, int layer) { self.SetLayer(layer); })
        .Setters<&SceneObject::SetActive>()
        .Property("activeInHierarchy", &SceneObject::IsActiveInHierarchy)
        .Property("transform", &SceneObject::GetTransform)
        .Properties<&SceneObject::Parent, &SceneObject::Children>()
        .Property<&SceneObject::SiblingIndex, &SceneObject::SetSiblingIndex>()
        .Properties<&SceneObject::Path>()
        .Methods<&SceneObject::SetActive>()
        .Method<&SceneObject::SetLayer>(false)
        .Method<&SceneObject::SetParent>(nullptr, true)  // none: the root
        .Methods<&SceneObject::SetAsLastSibling, &SceneObject::IsBelow, &SceneObject::Find,
                 &SceneObject::FindDeep, &SceneObject::SurviveSceneChanges, Overload<>(&SceneObject::Destroy),
                 Overload<float>(&SceneObject::Destroy), &SceneObject::DestroyNow>()
        .Method("AddComponent",
                [](SceneObject& self, const TypeInfo& type) { return self.AddComponent(type); })
        .Method("GetComponent",
                [](const SceneObject& self, const TypeInfo& type) { return self.GetComponent(type); })
        .Method(
            "GetComponentInChildren",
            [](const SceneObject& self, const TypeInfo& type, bool includeInactive) {
                return self.GetComponentInChildren(type, includeInactive);
            },
            false)
        .Properties<&SceneObject::Components>();
    // Both forms share a name and differ in their parameters: with the parent left out, one takes
    // 1 argument and the other 3.
    binder.Function("Instantiate", Overload<const SceneObject&, SceneObject*>(&Instantiate), nullptr)
        .Function("Instantiate",
                  Overload<const SceneObject&, const Vec3&, const Quat&, SceneObject*>(&Instantiate),
                  nullptr);
}

// LossyScale and the three directions get no setter here, unlike the paired properties.
void BindTransform(script::Binder& binder) {
    binder.Class<Transform>()
        .Setters<&Transform::SetLocalPosition, &Transform::SetLocalRotation, &Transform::SetLocalScale>()
        .Property<&Transform::LocalEuler, &Transform::SetLocalEuler>()
        .Property<&Transform::Position, &Transform::SetPosition>()
        .Property<&Transform::Rotation, &Transform::SetRotation>()
        .Property<&Transform::Euler, &Transform::SetEuler>()
        .Properties<&Transform::LossyScale, &Transform::Right, &Transform::Up, &Transform::Forward>()
        .Methods<&Transform::PointToWorld, &Transform::PointToLocal, &Transform::DirectionToWorld,
                 &Transform::DirectionToLocal>()
        .Method<&Transform::LookAt>(up3)
        .Methods<&Transform::Rotate, &Transform::RotateAround>();
}

}  // namespace

void BindScene(script::Binder& binder) {
    BindObject(binder);
    BindSceneObject(binder);
    BindTransform(binder);
    // The template is the receiver, so without a parent these take 0 or 2 arguments.
    binder.Class<Template>()
        .Method<Overload<SceneObject*>(&Template::Instantiate)>(nullptr)
        .Method<Overload<const Vec3&, const Quat&, SceneObject*>(&Template::Instantiate)>(nullptr);
}

}  // namespace engine
