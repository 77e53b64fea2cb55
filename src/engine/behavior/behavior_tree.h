#pragma once
// Behaviour trees: decisions as data. A tree is a data asset, written as JSON:
//     { "class": "ExternalBehavior", "behaviorName": "Guard", "variables": [["range", 5]],
//       "root": { "class": "BehaviorSequence", "children": [
//           { "class": "IsNear", "range": ["range"] }, { "class": "Attack" } ] } }
// Each BehaviorTree component runs a copy of its own, one tick a frame. The tasks are the game's own classes; they
// share numbers through the tree's variables and hold nothing of the scene.

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/component.h"

namespace engine {

enum class TaskStatus : uint8_t { Running, Success, Failure };

// A variable of the tree by its name, or a number of the task's own when it has none.
class SharedFloat {
  public:
    SharedFloat() = default;
    SharedFloat(float value) : own_(value) {}
    float Get() const { return variable_ ? *variable_ : own_; }
    void Set(float value) { (variable_ ? *variable_ : own_) = value; }
    static void Describe(TypeBuilder<SharedFloat>& type);

  private:
    friend class BehaviorTree;
    std::string name_;
    float own_ = 0;
    float* variable_ = nullptr;
};

// Base of every node. Actions do something, conditions ask; a tree makes no difference between them.
class BehaviorTask : public Asset {
    TARN_TYPE(BehaviorTask, Asset, "BehaviorTask")
  public:
    virtual void OnStart() {}
    virtual TaskStatus OnUpdate() { return TaskStatus::Success; }
    virtual void OnEnd() {}  // also when the tree is switched off meanwhile

    TaskStatus Tick();
    void Abort();
    bool IsRunning() const { return running_; }

  protected:
    virtual void AbortChildren() {}

  private:
    bool running_ = false;
};

class BehaviorParent : public BehaviorTask {
    TARN_TYPE(BehaviorParent, BehaviorTask, "BehaviorParent")
  public:
    static void Describe(TypeBuilder<BehaviorParent>& type);
    std::vector<std::shared_ptr<BehaviorTask>> children;

  protected:
    void AbortChildren() override;
};

// Its children in order, until one fails.
class BehaviorSequence : public BehaviorParent {
    TARN_TYPE(BehaviorSequence, BehaviorParent, "BehaviorSequence")
  public:
    void OnStart() override { next_ = 0; }
    TaskStatus OnUpdate() override { return RunUntil(TaskStatus::Failure); }

  protected:
    TaskStatus RunUntil(TaskStatus end);  // else the other result once all are through

  private:
    size_t next_ = 0;
};

// Its children in order, until one succeeds.
class BehaviorSelector : public BehaviorSequence {
    TARN_TYPE(BehaviorSelector, BehaviorSequence, "BehaviorSelector")
  public:
    TaskStatus OnUpdate() override { return RunUntil(TaskStatus::Success); }
};

// Its first child again and again, once a frame.
class BehaviorRepeater : public BehaviorParent {
    TARN_TYPE(BehaviorRepeater, BehaviorParent, "BehaviorRepeater")
  public:
    static void Describe(TypeBuilder<BehaviorRepeater>& type);
    int count = 0;  // 0: for ever
    bool endOnFailure = false;

    void OnStart() override { done_ = 0; }
    TaskStatus OnUpdate() override;

  private:
    int done_ = 0;
};

// The contrary of its first child.
class BehaviorInverter : public BehaviorParent {
    TARN_TYPE(BehaviorInverter, BehaviorParent, "BehaviorInverter")
  public:
    TaskStatus OnUpdate() override;
};

struct BehaviorVariable {
    std::string name;
    float value = 0;
    static void Describe(TypeBuilder<BehaviorVariable>& type);
};

class ExternalBehavior : public Asset {
    TARN_TYPE(ExternalBehavior, Asset, "ExternalBehavior")
  public:
    static void Describe(TypeBuilder<ExternalBehavior>& type);
    std::string behaviorName;
    std::vector<BehaviorVariable> variables;
    std::shared_ptr<BehaviorTask> root;
};

class BehaviorTree : public Component {
    TARN_TYPE(BehaviorTree, Component, "BehaviorTree")
  public:
    static void Describe(TypeBuilder<BehaviorTree>& type);

    std::string behaviorName;
    bool startWhenEnabled = false;
    bool resetValuesOnRestart = true;

    void SetExternalBehavior(std::shared_ptr<ExternalBehavior> external);  // ends what runs

    void EnableBehavior();  // from the root, unless it runs already
    void DisableBehavior();
    bool IsRunning() const { return running_; }  // from EnableBehavior until the root has ended
    float* FindVariable(std::string_view name);  // null when there is none

    void Enabled() override;
    void Disabled() override { DisableBehavior(); }
    void Update() override;

  private:
    std::shared_ptr<BehaviorTask> Copy(const BehaviorTask& task, int depth, int& room);
    void TakeFields(BehaviorTask& task, const BehaviorTask& source);

    std::shared_ptr<ExternalBehavior> external_;
    std::shared_ptr<BehaviorTask> root_;
    std::vector<BehaviorVariable> variables_;
    uint32_t runs_ = 0;
    bool running_ = false;
};

}  // namespace engine
