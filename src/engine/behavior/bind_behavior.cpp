#include "engine/behavior/behavior_tree.h"
#include "engine/script/binder.h"

namespace engine {

void BindBehavior(script::Binder& binder) {
    binder.Class<BehaviorTree>()
        .Setter("externalBehavior", &BehaviorTree::SetExternalBehavior)
        .Property("isRunning", &BehaviorTree::IsRunning)
        .Method("EnableBehavior", &BehaviorTree::EnableBehavior)
        .Method("DisableBehavior", &BehaviorTree::DisableBehavior);
}

}  // namespace engine
