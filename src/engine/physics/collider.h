#pragma once
// Where an object can be hit or touched. Rays and overlaps find every enabled collider, triggers too
// (physics.h). A trigger lets everything through and tells its object's listeners who comes and goes
// (trigger_listener.h); falling bodies land on all others. Moves, other layers and other shapes count for the
// very next query.

#include <memory>

#include "engine/physics/collider_form.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/change_list.h"
#include "engine/scene/component.h"

struct btDbvtNode;

namespace engine {

class Mesh;

class Collider : public Component {
    TARN_TYPE(Collider, Component, "Collider")
  public:
    static void Describe(TypeBuilder<Collider>& type);

    bool IsTrigger() const { return isTrigger_; }
    void SetTrigger(bool on);
    Bounds WorldBounds() const { return MakeForm().bounds; }  // also of one that is switched off
    RigidBody* Body() const;  // that it is a part of: its object's, or the next above

    virtual ColliderForm MakeForm() const = 0;  // as it stands now

    void FieldsLoaded() override { ShapeChanged(); }
    void Enabled() override;
    void Disabled() override;
    void ParentChanged() override { ShapeChanged(); }

  protected:
    Collider() = default;
    void ShapeChanged();

  private:
    friend class BodySimulation;
    friend class ColliderQuery;
    friend class ColliderSpace;
    friend class RigidBody;
    friend class TriggerPairs;
    static constexpr uint32_t none = UINT32_MAX;

    bool isTrigger_ = false;
    bool isRoaming_ = false;  // has moved since it was switched on
    bool isGround_ = false;   // falling bodies are near it
    uint32_t layer_ = 0;      // its bit
    uint32_t pairPlace_ = none;
    btDbvtNode* leaf_ = nullptr;
    ColliderForm form_;  // when it was last looked at
    ChangeWatch watch_;
};

class BoxCollider : public Collider {
    TARN_TYPE(BoxCollider, Collider, "BoxCollider")
  public:
    static void Describe(TypeBuilder<BoxCollider>& type);
    const Vec3& Center() const { return center_; }
    const Vec3& Size() const { return size_; }
    void SetShape(const Vec3& center, const Vec3& size);
    ColliderForm MakeForm() const override;

  private:
    Vec3 center_{0, 0, 0}, size_{1, 1, 1};
};

class SphereCollider : public Collider {
    TARN_TYPE(SphereCollider, Collider, "SphereCollider")
  public:
    static void Describe(TypeBuilder<SphereCollider>& type);
    const Vec3& Center() const { return center_; }
    float Radius() const { return radius_; }
    void SetShape(const Vec3& center, float radius);
    ColliderForm MakeForm() const override;

  private:
    Vec3 center_{0, 0, 0};
    float radius_ = 0.5f;
};

// Stands upright in its object. The height counts from end to end, round ones included.
class CapsuleCollider : public Collider {
    TARN_TYPE(CapsuleCollider, Collider, "CapsuleCollider")
  public:
    static void Describe(TypeBuilder<CapsuleCollider>& type);
    const Vec3& Center() const { return center_; }
    float Radius() const { return radius_; }
    float Height() const { return height_; }
    void SetShape(const Vec3& center, float radius, float height);
    ColliderForm MakeForm() const override;

  private:
    Vec3 center_{0, 0, 0};
    float radius_ = 0.5f, height_ = 2;
};

// The triangles of a mesh, from both sides. As a trigger and as a body it counts as the box around them.
class MeshCollider : public Collider {
    TARN_TYPE(MeshCollider, Collider, "MeshCollider")
  public:
    static void Describe(TypeBuilder<MeshCollider>& type);
    const std::shared_ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(std::shared_ptr<Mesh> mesh);  // again after the mesh itself was changed
    ColliderForm MakeForm() const override;

    void FieldsLoaded() override { SetMesh(mesh_); }

  private:
    std::shared_ptr<Mesh> mesh_;
    mutable MeshPlace place_;
};

}  // namespace engine
