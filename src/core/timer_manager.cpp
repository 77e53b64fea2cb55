#include "core/timer_manager.h"

#include "engine/base/time.h"

namespace Manager {

void TimerManager::Update() {
    timeUpdateAction(engine::Time::Delta());
}

}  // namespace Manager
