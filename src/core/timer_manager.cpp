/*
 * Hands each frame's time to the registered actions and builds the scripts' repeating timers on
 * top of them. A script timer is a slot plus the callback that updates it; both are kept together,
 * so that a release can take out the very callback that was registered.
 */
#include "core/timer_manager.h"

#include "engine/base/time.h"

namespace Manager {

void TimerManager::LocalLuaCallbackSlot::Release() {
    _table = {};
    _func = {};
}

void TimerManager::LocalLuaCallbackSlot::Update(float seconds) {
    time += seconds;
    if (time < _cycle) return;
    // What exceeds the cycle is dropped: with a cycle of 1 and frames of 0.4 seconds, calls come
    // at 1.2 and 2.4.
    time = 0;
    const engine::script::Function func = _func;  // it may release this slot
    func.Call(_table);
}

TimerManager::SlotPtr TimerManager::QueryLuaTimer(float cycle, engine::script::Table table,
                                                  engine::script::Function func) {
    auto slot = std::make_shared<LocalLuaCallbackSlot>(cycle, std::move(table), std::move(func));
    const TimeAction update = [slot](float seconds) { slot->Update(seconds); };
    ResignTimeAction(update);
    slots.push_back({slot, update});
    return slot;
}

bool TimerManager::ReleaseLuaTimer(const SlotPtr& slot) {
    const auto found = std::ranges::find(slots, slot, &Timer::slot);
    if (found == slots.end()) return false;
    UnResignTimeAction(found->update);
    slots.erase(found);
    // Taking the action out holds only from the next frame on, so the slot itself is emptied too.
    slot->Release();
    return true;
}

void TimerManager::Update() {
    timeUpdateAction(engine::Time::Delta());
}

void TimerManager::Destroyed() {
    for (const Timer& timer : slots) timer.slot->Release();
    slots.clear();
}

}  // namespace Manager
