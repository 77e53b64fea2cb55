#pragma once
// Events of the game's story: ways out, places of quests, cutscenes, people who are only there to be seen.

#include "core/pool.h"
#include "engine/scene/scene_object.h"
#include "resources/loaders/asset_file_loader.h"
#include "world/events/animator_processers.h"

class BaseEffect;
class CutSceneControl;
class DressActorProxy;
class DressNpc;
class SEffectItem;

// Nothing happens here; the server knows who is inside.
class LocalEventServerArea : public LocalEventProcesser {};

// The texts of such areas name sounds by numbers that no sound has yet.
class LocalEventSoundProcesser : public LocalEventProcesser {};

// A way to another level, with its effect; a second one shows while somebody stands in it.
class LocalEventDepartureProcesser : public LocalEventProcesser {
  public:
    ~LocalEventDepartureProcesser() override;
    void OnInit(const EventAreaInfo& info) override;
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;
    void OnDestroy(const EventAreaInfo& info) override;

  private:
    void LoadEffect(const SEffectItem* item, bool isInner);
    void ShowLastChild(bool show) const;

    std::vector<PoolRef<BaseEffect>> effects_;
    // Effects may arrive when this has gone.
    std::shared_ptr<LocalEventDepartureProcesser*> self_ =
        std::make_shared<LocalEventDepartureProcesser*>(this);
};

class QuestPointProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
};

// Counts for the layers of the level's grid, such as safe areas.
class LayerDefinedAreaProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;
};

class CutSceneProcesser : public LocalEventProcesser {
  public:
    void OnInit(const EventAreaInfo& info) override;
    void OnEnter(const EventAreaInfo& info) override;
    void OnDestroy(const EventAreaInfo& info) override;

  private:
    int remainCount = 0;
    std::shared_ptr<Corvel::AssetFileLoader> assetLoader;
    engine::Ref<CutSceneControl> cutscene;
};

// Shows an NPC that the server knows nothing of, unless the real one is near.
class LocalEventDressNPCProcesser : public LocalEventAnimatorBoolProcesser {
  public:
    void OnInit(const EventAreaInfo& info) override;
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;
    void OnDestroy(const EventAreaInfo& info) override;
    void OnUpdate(float dt, const EventAreaInfo& info) override;

  private:
    void CheckMutex(const EventAreaInfo& info);
    void ValidateVisibility(const EventAreaInfo& info);

    PoolRef<DressNpc> actor;
    engine::Ref<DressActorProxy> proxy;
    float checkMutexRemain = 0;  // seconds
    int mutexNpcTemplateId = 0;
    bool entered = false;
    bool mutexChecked = false;
    bool mutexExist = false;
};
