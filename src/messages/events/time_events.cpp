/*
 * Runs events when their time comes or once per update. New entries gather in the mWill lists and
 * are merged at the start of a run, so handlers may register while the lists are walked. An entry
 * carries the flag that its event had at registration; once the event's counter has moved on, the
 * entry is stale and is dropped when met. Two events for delayed and repeated calls build on this,
 * and the EventManager component makes, pumps and drops the global centre.
 */
#include "messages/events/time_events.h"

#include "core/log.h"
#include "engine/base/time.h"
#include "messages/events/event_center.h"
#include "messages/events/request_events.h"
#include "messages/net.h"

namespace {

// Turns a std::exception into a log line and false, so one failing event doesn't stop the others
// and a repeated call that throws ends.
template <class Call>
bool Guard(Call call) {
    try {
        return call();
    } catch (const std::exception& error) {
        LOG::logError(engine::Format("Run action > {0}", error.what()));
        return false;
    }
}

}  // namespace

void TimeEventManager::OnWaitEvent(const EventPtr& waitEvent, float timeSecond) {
    // Raising the flag makes an earlier wait of the same event stale: asking for 5 seconds and
    // then for 2 leaves only the 2.
    mWillWaitEventList.push_back({GetNowTime() + timeSecond, {waitEvent, ++waitEvent->mWaitTimeFlag}});
}

void TimeEventManager::StartUpdate(const EventPtr& needUpdateEvent) {
    mWillUpdateList.push_back({needUpdateEvent, ++needUpdateEvent->mUpdateFlag});
}

void TimeEventManager::RemoveEvent(tEvent& removeEvt) {
    RemoveWaitEvent(removeEvt);
    RemoveUpdateEvent(removeEvt);
}

void TimeEventManager::RemoveEvent(const CheckRemoveFunction& checkNeedRemove) {
    // Merged entries stay in their list, because an event's Update may call this while RunUpdates
    // walks by index. The mWill lists aren't walked while events run, so theirs are erased at
    // once.
    for (const auto& [time, entry] : mWaitEventList) {
        if (checkNeedRemove(*entry.event)) RemoveWaitEvent(*entry.event);
    }
    std::erase_if(mWillWaitEventList,
                  [&](const auto& entry) { return checkNeedRemove(*entry.second.event); });
    for (const Entry& entry : mUpdateList) {
        if (checkNeedRemove(*entry.event)) RemoveUpdateEvent(*entry.event);
    }
    std::erase_if(mWillUpdateList, [&](const auto& entry) { return checkNeedRemove(*entry.event); });
}

void TimeEventManager::RemoveAll() {
    mWillWaitEventList.clear();
    mWillUpdateList.clear();
    for (const auto& [time, entry] : mWaitEventList) ++entry.event->mWaitTimeFlag;
    for (const Entry& entry : mUpdateList) ++entry.event->mUpdateFlag;
}

void TimeEventManager::Update(float onceTime) {
    RunDue();
    RunUpdates(onceTime);
}

void TimeEventManager::RunDue() {
    // Equal times are put behind those already there, which keeps the order of registration.
    for (auto& [time, entry] : mWillWaitEventList) mWaitEventList.emplace(time, std::move(entry));
    mWillWaitEventList.clear();
    const float now = GetNowTime();
    while (!mWaitEventList.empty()) {
        const auto first = mWaitEventList.begin();
        const EventPtr evt = first->second.event;
        const bool isValid = !evt->GetFinished() && first->second.flag == evt->mWaitTimeFlag;
        // Stale entries at the front go even before their time. With now at 10 and entries at 8
        // (stale), 9, 12 (stale) and 15, the 9 runs, the 12 is dropped and the 15 ends the loop.
        if (isValid && first->first > now) break;
        // Leaves the map before its event runs, so a nested Update can't run it twice; evt keeps
        // the event alive.
        mWaitEventList.erase(first);
        if (isValid) Guard([&] { return evt->DoOverTime(), true; });
    }
}

void TimeEventManager::RunUpdates(float onceTime) {
    mUpdateList.insert(mUpdateList.end(), mWillUpdateList.begin(), mWillUpdateList.end());
    mWillUpdateList.clear();
    ++updating_;
    for (size_t i = 0; i < mUpdateList.size(); ++i) {
        // A copy, since a nested update may append to mUpdateList and move its entries. The index
        // stays good because erasing waits for the outermost walk.
        const Entry entry = mUpdateList[i];
        if (entry.isRunning) continue;  // it is what asked for this update
        mUpdateList[i].isRunning = true;
        const bool isValid = !entry.event->GetFinished() && entry.flag == entry.event->mUpdateFlag;
        const bool goesOn = isValid && Guard([&] { return entry.event->Update(onceTime); });
        mUpdateList[i].isRunning = false;
        // A changed flag means that the event was stopped or registered anew meanwhile; stopping
        // it here would cancel the new registration.
        if (!goesOn && entry.flag == entry.event->mUpdateFlag) entry.event->StopUpdate();
    }
    if (--updating_ > 0) return;  // the update around this one still walks the list
    std::erase_if(mUpdateList, [](const Entry& entry) { return entry.flag != entry.event->mUpdateFlag; });
}

float GameTimeManager::GetNowTime() const {
    return engine::Time::Now();
}

float WebTimeEventManager::GetNowTime() const {
    return static_cast<float>(engine::Time::RealNow());
}

// --- Later and repeated calls

void TM_WaitToRunAction::_OnTimeOver() {
    if (!mPreferedAction) {
        Log("ERROR: Function object is null");
        return;
    }
    Guard([&] { return mPreferedAction(), true; });
}

void TM_WaitToRunAction::InitData() {
    BaseEvent::InitData();
    mPreferedAction = nullptr;
}

bool TM_WaitUpdateAction::_DoEvent() {
    const auto center = EventCenter::Self;
    if (!center) return false;
    mNowTime = center->GetNowTime();
    StartUpdate();
    return true;
}

bool TM_WaitUpdateAction::Update(float) {
    const auto center = EventCenter::Self;
    if (!mAction || !center) return false;
    const float passed = center->GetNowTime() - mNowTime;
    // mNowTime is the time of the start. With mSpaceTime 0.5 the calls come after more than 0.5,
    // 1.0 and 1.5 seconds; after a long pause the missed ones are made up, one per update.
    if (passed <= static_cast<float>(mRunCount) * mSpaceTime) return true;
    ++mRunCount;
    return Guard(mAction);
}

void TM_WaitUpdateAction::InitData() {
    BaseEvent::InitData();
    mNowTime = 0;
    mRunCount = 1;
    mSpaceTime = 1;
    mAction = nullptr;
}

// --- The pump

void StartEventCenter() {
    EventCenter::Self = std::make_shared<EventCenter>();
    EventCenter::Self->InitSetTimeManager(std::make_unique<GameTimeManager>());
    ReceiveAnswers();
}

void ProcessEventCenter() {
    // The local pointer keeps the centre alive even if an event resets Self during Process.
    if (const auto center = EventCenter::Self) center->Process(engine::Time::Delta());
}

namespace TarnGame {

void EventManager::Created() {
    StartEventCenter();
}

void EventManager::Update() {
    ProcessEventCenter();
}

void EventManager::Destroyed() {
    VoskSingleton::Destroyed();
    if (EventCenter::Self && EventCenter::Self->GetLog()) EventCenter::Self->SetLog(nullptr);
    EventCenter::mWaitEventMapList.clear();
    EventCenter::mWaitEventList.clear();
    // Compared while Self is still set. The facade's pointer would otherwise keep this centre
    // alive; another centre chosen there is left alone.
    if (Net::gNetEventCenter == EventCenter::Self) Net::gNetEventCenter = nullptr;
    EventCenter::Self = nullptr;
}

}  // namespace TarnGame
