#pragma once
// Instances of templates that are used again instead of being made and destroyed. Idle ones wait, inactive,
// below the pool's group object. Each template has a sub-pool with settings of its own.

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/scene/template.h"

namespace engine {

// For components that want to hear of an instance's turns, anywhere in its tree.
class SpawnListener {
  public:
    virtual void Spawned() {}    // taken from the pool
    virtual void Despawned() {}  // given back to it

  protected:
    ~SpawnListener() = default;
};

class SpawnPool : public Component {
    TARN_TYPE(SpawnPool, Component, "SpawnPool")
  public:
    struct Settings {
        int preloadAmount = 0;
        bool cullDespawned =
            false;  // destroys idle instances above a number, some seconds after they came back
        int cullAbove = 50;
        float cullDelay = 60;
        int limit = 0;  // of instances, idle or not; 0: none
    };

    // Pools go by name. Creating one whose name is taken gives the one that is there.
    static SpawnPool* Create(std::string_view name);
    static SpawnPool* Find(std::string_view name);

    SceneObject* Group() const { return Owner(); }

    void CreateSubPool(const std::shared_ptr<Template>& source, const Settings& settings);
    bool HasSubPool(const Template* source) const { return pools_.contains(source); }
    // Destroys the sub-pool's instances, also those in use.
    void DeleteSubPool(const Template* source);
    // Destroys what is idle, at once. False without such a sub-pool.
    bool DestroyIdle(const Template* source);

    // Makes a sub-pool with plain settings when the template has none. With lazyActive the instance stays
    // inactive until the caller, having set it up, activates it. Null when the limit is reached or the
    // template is empty.
    SceneObject* Spawn(const std::shared_ptr<Template>& source, bool lazyActive = false,
                       SceneObject* parent = nullptr);
    bool Despawn(SceneObject* instance);  // false for an object that isn't out of this pool
    void DespawnAll();
    void Forget(SceneObject* instance);  // it was destroyed by somebody else

    int IdleCount(const Template* source) const;

    void Created() override;
    void Destroyed() override;

  private:
    struct SubPool {
        std::shared_ptr<Template> source;
        Settings settings;
        std::vector<Ref<SceneObject>> idle;  // the one that came back last at the end
        std::vector<Ref<SceneObject>> spawned;
        bool willCull = false;
    };
    SceneObject* Make(SubPool& pool);
    SubPool* PoolOf(const SceneObject* instance);
    void Cull(const Template* source);  // by a call, since the group may be inactive

    std::unordered_map<const Template*, SubPool> pools_;
    std::unordered_map<int, const Template*> instances_;  // by instance id: what it was made from
};

}  // namespace engine
