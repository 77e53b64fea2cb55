#pragma once
// A volume of a level in which something happens while the player, or an NPC of one kind, is inside. The record
// says what; the area knows who is inside and tells the processor that it makes when it starts.

#include <memory>
#include <string>
#include <vector>

#include "engine/physics/trigger_listener.h"
#include "engine/reflect/enum.h"
#include "engine/reflect/type_info.h"
#include "engine/scene/component.h"

class LocalEventProcesser;

// Hears of one placed thing of the level.
class InstanceLoadCare {
  public:
    virtual ~InstanceLoadCare() = default;
    virtual void OnInstanceLoaded(int instId) = 0;
    virtual void OnInstanceUnloaded(int instId) = 0;
};

struct EventAreaInfo {
    TARN_CLASS_ENUM(CaredTarget, int32_t, Player, IndexedNPC, TypedNPC)
    TARN_CLASS_ENUM(EventType, int32_t, Invalid, PostProcessing, EnviromentSound, DeparturePoint, ServerEvent,
                    AnimatorBool, AnimatorTrigger, CutScene, PassiveCameraMode, QuestPoint, ReplaceSkybox,
                    LayerDefinedArea, ReplaceFogSetting, ReplaceFrustumSetting, AnimatorBoolUI,
                    TransparentByXRaySight, DressNPC, ShakeCamera)
    static void Describe(engine::TypeBuilder<EventAreaInfo>& type);

    CaredTarget caredTarget = CaredTarget::Player;
    int caredIntParam = 0;  // the NPC's template
    EventType eventType = EventType::Invalid;
    int eventId = 0;
    std::string paramStr1;
    int paramId1 = 0;
    int paramId2 = 0;
    int paramId3 = 0;
    int paramId4 = 0;
    std::vector<float> floatParams;
    bool muteEnter = false;
    bool muteLeave = false;
    bool infinite = false;  // what counts its uses never runs out
    std::shared_ptr<engine::Asset> imbedObject;
    engine::Vec3 paramPosition{0};
};

class MapBlockEventArea : public engine::Component, public engine::TriggerListener, public InstanceLoadCare {
    TARN_TYPE(MapBlockEventArea, engine::Component, "MapBlockEventArea")
  public:
    MapBlockEventArea();
    ~MapBlockEventArea() override;
    static void Describe(engine::TypeBuilder<MapBlockEventArea>& type);

    EventAreaInfo eventInfo;
    engine::Ref<engine::SceneObject> targetObject;
    int driveTargetInstId = 0;  // or the placed thing of that id

    uint32_t SerialId() const { return serialId; }
    engine::SceneObject* GetTargetObject() const;  // null while it isn't loaded
    int GetEnteredCount() const { return static_cast<int>(enteredObjects.size()); }
    engine::SceneObject* GetEntered(int i) const { return enteredObjects[static_cast<size_t>(i)].Get(); }
    bool IsCaredCollider(const engine::Collider& other) const;
    void DoDestroy();  // the level is left; nothing happens here any more

    void OnInstanceLoaded(int instId) override;
    void OnInstanceUnloaded(int instId) override;
    void Started() override;
    void Update() override;
    void Disabled() override;
    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider& other) override;

  private:
    void Leave(engine::SceneObject* object);
    void LeaveAll();

    static inline uint32_t serialIdCounter = 0;
    const uint32_t serialId;
    bool entered = false;
    bool isOver_ = false;
    std::vector<engine::Ref<engine::SceneObject>> enteredObjects;  // the earliest first
    std::unique_ptr<LocalEventProcesser> processer;
};
