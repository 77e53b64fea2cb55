#pragma once
// The scene object of an actor. Its Update drives the actor while the game is played. Whenever a command moves it, the
// player's own stays on the navigation mesh, while all others are where the server says and take their height from it.

#include <optional>

#include "entity/proxies/entity_proxy.h"

namespace engine {
class Material;
class NavigationAgent;
}  // namespace engine
class Actor;
class STimelineTrack;

class ActorProxy : public EntityProxy {
    TARN_TYPE(ActorProxy, EntityProxy, "ActorProxy")
  public:
    ::Actor* Actor() const { return actor; }
    void SetActor(::Actor* value) { actor = value; }
    engine::NavigationAgent* NavAgent() const { return navAgent.Get(); }
    engine::SceneObject* EventCollider() const { return eventCollider.Get(); }

    void CreateNavAgent();
    void AddAuraTimeline(const STimelineTrack* auraTimeline);
    void DeleteAuraTimeline(const STimelineTrack* auraTimeline);
    void SwitchGhostShape(bool on, float cycle, float shapeLife,
                          const std::shared_ptr<engine::Material>& material);
    engine::Transform* FindSocket(std::string_view name);
    void CreateEventCollider();  // by which event areas know the main role

    void Started() override;
    void Update() override;
    void LateUpdate() override;
    bool NeedTweenRotate() override;
    void Reset() override;
    void ResetPosition(int x, int y, int face_direction) override;
    void Show() override;
    void Hide() override;
    Entity* GetEntity() override;
    engine::Transform* FindSocketTransform(BindingSocket socket) override;
    engine::Transform* FindCustomSocketTransform(std::string_view boneName) override;
    engine::Transform* FindWeaponTransform(std::string_view boneName) override;
    void UpdateVisible(bool isAppear) override;
    bool UpdatePosition(engine::Vec3 nextPos, float delta, bool doubleCheck) override;

  private:
    engine::SceneObject* Model() const;
    void TurnModel(float angle);  // from where he is headed
    void Place(engine::Vec3 pos);
    bool StayOnMesh(engine::Vec3 nextPos, float delta, bool doubleCheck);
    void FollowServer(engine::Vec3 nextPos);

    ::Actor* actor = nullptr;
    engine::Ref<engine::NavigationAgent> navAgent;
    bool auraGhostFlg = false;
    std::optional<float> shownHeading;  // of the model
    engine::Vec3 shownPlace{0};
    engine::Ref<engine::SceneObject> turnedModel;
    engine::Quat modelRotation = engine::noRotation;  // its own
    engine::Ref<engine::SceneObject> eventCollider;
};
