#pragma once
// One goal of automatic play: fight, walk somewhere, talk to somebody, follow a quest. AIManagerX runs one of them,
// a step each frame. Most consist of smaller ones, of which the newest runs first.
//
// A target activates itself in its first step, and again after a pause; it makes its plan then.

#include <memory>
#include <string_view>
#include <vector>

#include "core/pool.h"
#include "engine/base/maths.h"
#include "engine/reflect/enum.h"

namespace engine {
class BehaviorTree;
}
class Actor;

class AITarget {
  public:
    TARN_CLASS_ENUM(Status, int32_t, active, inactive, completed, failed)

    explicit AITarget(Actor* owner);
    virtual ~AITarget() = default;

    virtual void Activate();
    virtual Status Update() = 0;
    virtual void Terminate();  // by whoever runs it, also when it has ended
    virtual void Pause();
    virtual void Pend(float seconds);  // a pause that some only count while the actor stands idle
    virtual void OnEntityDisappearImp(uint32_t uid) {}
    void OnEntityDisappear(uint32_t uid) { OnEntityDisappearImp(uid); }
    // Before each step. The role that comes back, as it does with each level, is another body.
    virtual void GoOnFor(Actor* player);

    bool isComplete() const { return status == Status::completed; }
    bool isActive() const { return status == Status::active; }
    bool isInactive() const { return status == Status::inactive; }
    bool hasFailed() const { return status == Status::failed; }
    void ActivateIfInactive() {
        if (isInactive()) Activate();
    }
    void ReactivateIfFailed() {
        if (hasFailed()) status = Status::inactive;
    }
    std::string Name() const;  // of its class, for the log

  protected:
    // Whether it is still parked. Time only passes while the actor stands idle.
    bool IsPending();
    bool IsOwnerNear(engine::Vec3 place, float range) const;  // on the ground plane
    void StopOwnMove();
    Status Fail() { return status = Status::failed; }

    PoolRef<Actor> owner;
    Status status = Status::inactive;
    float pendTime = 0;
};

class AITarget_Composite : public AITarget {
  public:
    using AITarget::AITarget;
    void AddTarget(std::unique_ptr<AITarget> target);
    template <class T, class... Args>
    void Push(Args&&... args) {
        AddTarget(std::make_unique<T>(owner.Get(), std::forward<Args>(args)...));
    }
    Status UpdateTargets();
    void RemoveAllTargets();

    void Terminate() override;
    void Pause() override;
    void Pend(float seconds) override;
    void OnEntityDisappearImp(uint32_t uid) override;
    void GoOnFor(Actor* player) override;

  protected:
    AITarget* Front() const { return targets.empty() ? nullptr : targets.front().get(); }
    void RemoveEnded();

    std::vector<std::unique_ptr<AITarget>> targets;  // the first one runs
};

// The shared trees. Enabling starts one from its beginning; it stops by itself when its work is done.
void EnableTree(engine::BehaviorTree* tree);
void DisableTree(engine::BehaviorTree* tree);
bool IsTreeRunning(const engine::BehaviorTree* tree);
