#include "engine/bind_engine.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"

namespace engine {

using script::Overload;

namespace {

void BindObject(script::Binder& binder) {
    binder.Class<Object>().Property("instanceId", &Object::InstanceId);
    binder.Class<Asset>();
    binder.Class<Component>()
        .Property("sceneObject", &Component::Owner)
        .Property("transform", &Component::GetTransform)
        .Setter("enabled", &Component::SetEnabled)
        .Method("GetComponent",
                [](const Component& self, const TypeInfo& type) { return self.Owner()->GetComponent(type); })
        .Method("Destroy", &Component::Destroy)
        .Method("DestroyNow", &Component::DestroyNow);
}

void BindSceneObject(script::Binder& binder) {
    binder.Class<SceneObject>()
        .StaticMethod("Create", &SceneObject::Create, nullptr)
        .StaticMethod("FindByName", [](std::string_view name) { return World::Get().FindObject(name); })
        .Setter("layer", [](SceneObject& self, int layer) { self.SetLayer(layer); })
        .Setter("active", &SceneObject::SetActive)
        .Property("activeInHierarchy", &SceneObject::IsActiveInHierarchy)
        .Property("transform", &SceneObject::GetTransform)
        .Property("parent", &SceneObject::Parent)
        .Property("children", &SceneObject::Children)
        .Property("siblingIndex", &SceneObject::SiblingIndex, &SceneObject::SetSiblingIndex)
        .Property("path", &SceneObject::Path)
        .Method("SetActive", &SceneObject::SetActive)
        .Method("SetLayer", &SceneObject::SetLayer, false)
        .Method("SetParent", &SceneObject::SetParent, true)
        .Method("SetAsLastSibling", &SceneObject::SetAsLastSibling)
        .Method("IsBelow", &SceneObject::IsBelow)
        .Method("Find", &SceneObject::Find)
        .Method("FindDeep", &SceneObject::FindDeep)
        .Method("SurviveSceneChanges", &SceneObject::SurviveSceneChanges)
        .Method("Destroy", Overload<>(&SceneObject::Destroy))
        .Method("Destroy", Overload<float>(&SceneObject::Destroy))
        .Method("DestroyNow", &SceneObject::DestroyNow)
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
        .Property("components", &SceneObject::Components);
    binder.Function("Instantiate", Overload<const SceneObject&, SceneObject*>(&Instantiate), nullptr)
        .Function("Instantiate",
                  Overload<const SceneObject&, const Vec3&, const Quat&, SceneObject*>(&Instantiate),
                  nullptr);
}

void BindTransform(script::Binder& binder) {
    binder.Class<Transform>()
        .Setter("localPosition", &Transform::SetLocalPosition)
        .Setter("localRotation", &Transform::SetLocalRotation)
        .Setter("localScale", &Transform::SetLocalScale)
        .Property("localEuler", &Transform::LocalEuler, &Transform::SetLocalEuler)
        .Property("position", &Transform::Position, &Transform::SetPosition)
        .Property("rotation", &Transform::Rotation, &Transform::SetRotation)
        .Property("euler", &Transform::Euler, &Transform::SetEuler)
        .Property("lossyScale", &Transform::LossyScale)
        .Property("right", &Transform::Right)
        .Property("up", &Transform::Up)
        .Property("forward", &Transform::Forward)
        .Method("PointToWorld", &Transform::PointToWorld)
        .Method("PointToLocal", &Transform::PointToLocal)
        .Method("DirectionToWorld", &Transform::DirectionToWorld)
        .Method("DirectionToLocal", &Transform::DirectionToLocal)
        .Method("LookAt", &Transform::LookAt, up3)
        .Method("Rotate", &Transform::Rotate)
        .Method("RotateAround", &Transform::RotateAround);
}

}  // namespace

void BindScene(script::Binder& binder) {
    BindObject(binder);
    BindSceneObject(binder);
    BindTransform(binder);
    binder.Class<Template>()
        .Method("Instantiate", Overload<SceneObject*>(&Template::Instantiate), nullptr)
        .Method("Instantiate", Overload<const Vec3&, const Quat&, SceneObject*>(&Template::Instantiate),
                nullptr);
}

}  // namespace engine
