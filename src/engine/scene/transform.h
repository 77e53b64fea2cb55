#pragma once
// Where a scene object is: position, rotation and scale against its parent, and from them its place in the
// world. Conventions for axes and angles: maths.h. World values are computed when they are asked for.

#include "engine/scene/component.h"

namespace engine {

class ChangeWatch;

class Transform : public Component {
    TARN_TYPE(Transform, Component, "Transform")
  public:
    static void Describe(TypeBuilder<Transform>& type);
    ~Transform() override;

    const Vec3& LocalPosition() const { return localPosition_; }
    const Quat& LocalRotation() const { return localRotation_; }
    const Vec3& LocalScale() const { return localScale_; }
    Vec3 LocalEuler() const { return ToEuler(localRotation_); }
    void SetLocalPosition(const Vec3& position);
    void SetLocalRotation(const Quat& rotation);
    void SetLocalScale(const Vec3& scale);
    void SetLocalEuler(const Vec3& degrees) { SetLocalRotation(FromEuler(degrees)); }

    Vec3 Position() const { return Vec3(LocalToWorld()[3]); }
    Quat Rotation() const;
    Vec3 Euler() const { return ToEuler(Rotation()); }
    Vec3 LossyScale() const;  // exact while no parent is both turned and unevenly scaled
    void SetPosition(const Vec3& position);
    void SetRotation(const Quat& rotation);
    void SetEuler(const Vec3& degrees) { SetRotation(FromEuler(degrees)); }

    Vec3 Right() const { return Rotation() * right3; }
    Vec3 Up() const { return Rotation() * up3; }
    Vec3 Forward() const { return Rotation() * forward3; }

    const Matrix& LocalToWorld() const;
    Matrix WorldToLocal() const;
    Vec3 PointToWorld(const Vec3& local) const { return Vec3(LocalToWorld() * Vec4(local, 1)); }
    Vec3 PointToLocal(const Vec3& world) const { return Vec3(WorldToLocal() * Vec4(world, 1)); }
    Vec3 DirectionToWorld(const Vec3& local) const { return Rotation() * local; }  // keeps the length
    Vec3 DirectionToLocal(const Vec3& world) const { return glm::conjugate(Rotation()) * world; }

    void LookAt(const Vec3& point, const Vec3& up = up3);  // nothing changes when it is its own position
    void Rotate(const Vec3& degrees) { SetLocalRotation(localRotation_ * FromEuler(degrees)); }  // own axes
    void RotateAround(const Vec3& point, const Vec3& axis, float degrees);

    // Changes with every move, also of a parent: whoever mirrors the place compares it. Whoever mirrors many
    // has a ChangeList, which tells what has moved.
    uint32_t Version() const {
        LocalToWorld();
        return version_;
    }

    void FieldsLoaded() override { Changed(); }

  protected:
    // For transforms whose position follows from something else, such as a parent's rectangle.
    virtual void LocalPositionSet() {}  // somebody gave it a new local position
    virtual void ParentSet() {}         // it stands under another parent, with its old local values
    virtual void ChildrenReordered() {}
    virtual void Moved() {}  // its place in the world may differ from what was last read
    void PlaceAt(const Vec3& localPosition);

    const Transform* Parent() const;

  private:
    friend class ChangeWatch;
    friend class SceneObject;

    void Changed();
    void TellWatches();
    void HandOverWatches(Transform& successor);

    Vec3 localPosition_{0, 0, 0};
    Quat localRotation_{1, 0, 0, 0};
    Vec3 localScale_{1, 1, 1};
    mutable Matrix world_{1};
    mutable uint32_t version_ = 0;
    mutable bool stale_ = true;       // if set, it is set below as well
    ChangeWatch* watches_ = nullptr;  // the first of a chain
};

}  // namespace engine
