/*
 * Copies a behaviour tree from its asset and runs the copy one tick a frame. EnableBehavior copies
 * tasks and variables, and TakeFields links each SharedFloat to the copied list. Update then ticks
 * the root, parents tick their children, and a result other than Running ends the run. Tasks may
 * switch the tree off or on from inside their own calls, which is why running_ is cleared early
 * and the root is held while it works.
 */
#include "engine/behavior/behavior_tree.h"

#include "engine/base/console.h"

namespace engine {

// --- What is stored

void SharedFloat::Describe(TypeBuilder<SharedFloat>& type) {
    // The name comes first, as in the asset's ["range"]. variable_ isn't described: it points into
    // one component's list, and TakeFields sets it for each copy.
    type.Name("SharedFloat").Fields<&SharedFloat::name_>().Field("value", &SharedFloat::own_);
}

void BehaviorVariable::Describe(TypeBuilder<BehaviorVariable>& type) {
    type.Name("BehaviorVariable").Fields<&BehaviorVariable::name, &BehaviorVariable::value>();
}

void BehaviorParent::Describe(TypeBuilder<BehaviorParent>& type) {
    type.Fields<&BehaviorParent::children>();
}

void BehaviorRepeater::Describe(TypeBuilder<BehaviorRepeater>& type) {
    type.Fields<&BehaviorRepeater::count, &BehaviorRepeater::endOnFailure>();
}

void ExternalBehavior::Describe(TypeBuilder<ExternalBehavior>& type) {
    type.Fields<&ExternalBehavior::behaviorName, &ExternalBehavior::variables, &ExternalBehavior::root>();
}

void BehaviorTree::Describe(TypeBuilder<BehaviorTree>& type) {
    type.Fields<&BehaviorTree::behaviorName, &BehaviorTree::startWhenEnabled,
                &BehaviorTree::resetValuesOnRestart>()
        .Field("externalBehavior", &BehaviorTree::external_, fieldReadOnly);
}

// --- Tasks

TaskStatus BehaviorTask::Tick() {
    if (!running_) {
        running_ = true;
        OnStart();
    }
    const TaskStatus status = OnUpdate();
    // running_ is already false when the update aborted this very task. Abort has then called
    // OnEnd, which must not run twice.
    if (status != TaskStatus::Running && running_) {
        running_ = false;
        OnEnd();
    }
    return status;
}

void BehaviorTask::Abort() {
    if (!running_) return;
    // Cleared first, so that an Abort from within OnEnd returns at once. Children end before their
    // parent.
    running_ = false;
    AbortChildren();
    OnEnd();
}

void BehaviorParent::AbortChildren() {
    for (const std::shared_ptr<BehaviorTask>& child : children) child->Abort();
}

TaskStatus BehaviorSequence::RunUntil(TaskStatus end) {
    // next_ outlasts the tick, so a child that was Running goes on next frame and those before it
    // aren't asked again. With no children a sequence succeeds and a selector fails.
    for (; next_ < children.size(); ++next_) {
        const TaskStatus status = children[next_]->Tick();
        // A task may have switched the tree off: then nothing else begins.
        if (status == TaskStatus::Running || status == end || !IsRunning()) return status;
    }
    return end == TaskStatus::Failure ? TaskStatus::Success : TaskStatus::Failure;
}

TaskStatus BehaviorRepeater::OnUpdate() {
    if (children.empty()) return TaskStatus::Success;
    const TaskStatus status = children[0]->Tick();
    if (status == TaskStatus::Running) return status;
    if (status == TaskStatus::Failure && endOnFailure) return status;
    // With count 3 the first two finished rounds give Running and the third Success. Each round
    // begins in a tick of its own, so a child that finishes at once can't hold up the frame.
    return ++done_ == count ? TaskStatus::Success : TaskStatus::Running;
}

TaskStatus BehaviorInverter::OnUpdate() {
    // Without a child the result is Failure, the contrary of an assumed Success.
    const TaskStatus status = children.empty() ? TaskStatus::Success : children[0]->Tick();
    if (status == TaskStatus::Running) return status;
    return status == TaskStatus::Success ? TaskStatus::Failure : TaskStatus::Success;
}

// --- Trees

void BehaviorTree::SetExternalBehavior(std::shared_ptr<ExternalBehavior> external) {
    DisableBehavior();
    // Makes the next EnableBehavior copy the new tree even when resetValuesOnRestart is off.
    root_ = nullptr;
    external_ = std::move(external);
}

// The pointer holds until variables_ is filled anew by EnableBehavior. Of two variables with one
// name the first is found.
float* BehaviorTree::FindVariable(std::string_view name) {
    for (BehaviorVariable& variable : variables_) {
        if (variable.name == name) return &variable.value;
    }
    return nullptr;
}

void BehaviorTree::TakeFields(BehaviorTask& task, const BehaviorTask& source) {
    for (const FieldInfo* field : task.Type().AllFields()) {
        // Lists of assets are left to Copy. Assigned here, they would make the copy share its
        // children, and their running state, with the asset.
        const bool isChildren =
            field->type->kind == ValueKind::List && field->type->element()->kind == ValueKind::Asset;
        if (!field->IsStored() || isChildren) continue;
        field->type->assign(field->In(&task), field->In(&source));
        if (field->type->kind != ValueKind::Record || field->type->type() != &TypeOf<SharedFloat>()) continue;
        auto& shared = *static_cast<SharedFloat*>(field->In(&task));
        shared.variable_ = FindVariable(shared.name_);
        // The task still works after this message: without a variable, Get and Set use its own
        // number.
        if (!shared.variable_ && !shared.name_.empty()) {
            LogError("Behaviour {0}: {1}.{2}: there is no variable {3}", external_->behaviorName,
                     task.Type().name, field->name, shared.name_);
        }
    }
}

// One task may stand in several places, and in a damaged tree in more than there is memory for.
std::shared_ptr<BehaviorTask> BehaviorTree::Copy(const BehaviorTask& task, int depth, int& room) {
    constexpr int deepest = 100;
    // `room` is shared by the whole recursion and counts places, not distinct tasks: a task that
    // stands in two places is copied twice, each with its own state. The depth limit also ends a
    // tree that contains itself. Whatever gives null is left out of its parent's children.
    if (!task.Type().create || depth > deepest || --room < 0) return nullptr;
    std::shared_ptr<BehaviorTask> copy(static_cast<BehaviorTask*>(task.Type().create()));
    TakeFields(*copy, task);
    const auto* parent = As<BehaviorParent>(const_cast<BehaviorTask*>(&task));
    if (!parent) return copy;
    for (const std::shared_ptr<BehaviorTask>& child : parent->children) {
        if (auto copied = child ? Copy(*child, depth + 1, room) : nullptr) {
            static_cast<BehaviorParent&>(*copy).children.push_back(std::move(copied));
        }
    }
    return copy;
}

void BehaviorTree::EnableBehavior() {
    if (running_ || !external_ || !external_->root) return;
    if (!root_ || resetValuesOnRestart) {
        // The tasks keep pointers into the list.
        variables_ = external_->variables;
        int room = 10000;
        root_ = Copy(*external_->root, 0, room);
        // Exactly 10000 tasks bring room to 0 and pass; one more makes it negative. The tree still
        // runs, without the tasks that found no room.
        if (room < 0) LogError("Behaviour {0} has too many tasks", external_->name);
    }
    running_ = root_ != nullptr;
    // Lets Update tell a new run from the one it was ticking.
    ++runs_;
}

void BehaviorTree::DisableBehavior() {
    if (!running_) return;
    // Cleared before the tasks end, so that a DisableBehavior from an OnEnd does nothing, while an
    // EnableBehavior there can start a new run.
    running_ = false;
    const std::shared_ptr<BehaviorTask> keep = root_;  // what ends may enable it again
    keep->Abort();
}

void BehaviorTree::Enabled() {
    if (startWhenEnabled) EnableBehavior();
}

void BehaviorTree::Update() {
    if (!running_) return;
    const std::shared_ptr<BehaviorTask> keep = root_;
    const uint32_t run = runs_;
    const TaskStatus status = keep->Tick();
    // A task may have disabled and enabled the tree during the tick. runs_ has then moved on, and
    // the old run's result must not end the new one.
    if (status != TaskStatus::Running && run == runs_) running_ = false;
}

}  // namespace engine
