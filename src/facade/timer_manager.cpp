/*
 * Keeps a list of timers and calls their targets on a schedule. Removing, stopping and resuming
 * only set flags that Run reads, so a target may do so from within its own TimerUpdate.
 */
#include "facade/timer_manager.h"

#include <algorithm>

namespace Velder {

void TimerManager::StartTimer(float value) {
    Interval = value;
    CallEvery(
        value, [this] { Run(); }, "Run");
}

void TimerManager::StopTimer() {
    CancelCalls("Run");
}

bool TimerManager::Holds(const InfoPtr& info) const {
    // Compares pointers: two infos for the same target are two entries.
    return std::ranges::find(objects, info) != objects.end();
}

void TimerManager::AddTimerEvent(const InfoPtr& info) {
    if (!Holds(info)) objects.push_back(info);
}

void TimerManager::RemoveTimerEvent(const InfoPtr& info) {
    if (Holds(info)) info->isDeleted = true;
}

void TimerManager::StopTimerEvent(const InfoPtr& info) {
    if (Holds(info)) info->stop = true;
}

void TimerManager::ResumeTimerEvent(const InfoPtr& info) {
    if (Holds(info)) info->stop = false;
}

void TimerManager::Run() {
    // A copy, because TimerUpdate may add entries and so move the vector's storage. New ones are
    // first called in the next run.
    const std::vector<InfoPtr> present = objects;
    for (const InfoPtr& info : present) {
        auto* target = dynamic_cast<ITimerBehaviour*>(info->target.Get());
        if (!target || info->isDeleted || info->stop) continue;
        target->TimerUpdate();
        ++info->tick;
    }
    // Entries are dropped only here, after the loop, including those marked during it.
    std::erase_if(objects, [](const InfoPtr& info) { return info->isDeleted; });
}

}  // namespace Velder
