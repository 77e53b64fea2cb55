/*
 * Lets scripts switch behaviour trees on and off, hand them an external behaviour and ask whether
 * one is running.
 */
#include "engine/behavior/behavior_tree.h"
#include "engine/script/binder.h"

namespace engine {

void BindBehavior(script::Binder& binder) {
    binder.Class<BehaviorTree>()
        .Setters<&BehaviorTree::SetExternalBehavior>()
        .Property("isRunning", &BehaviorTree::IsRunning)
        .Methods<&BehaviorTree::EnableBehavior, &BehaviorTree::DisableBehavior>();
}

}  // namespace engine
