#include "messages/events/time_events.h"

#include <algorithm>

#include "core/log.h"
#include "engine/base/time.h"
#include "messages/events/event_center.h"
#include "messages/events/request_events.h"
#include "messages/net.h"

void TimeEventManager::OnWaitEvent(const EventPtr& waitEvent, float timeSecond) {
    mWillWaitEventList.push_back({waitEvent, GetNowTime() + timeSecond, ++waitEvent->mWaitTimeFlag});
}

void TimeEventManager::StartUpdate(const EventPtr& needUpdateEvent) {
    mWillUpdateList.push_back({needUpdateEvent, ++needUpdateEvent->mUpdateFlag});
}

void TimeEventManager::RemoveEvent(tEvent& removeEvt) {
    RemoveWaitEvent(removeEvt);
    RemoveUpdateEvent(removeEvt);
}

void TimeEventManager::RemoveEvent(const CheckRemoveFunction& checkNeedRemove) {
    for (const WaitTimeEventData& entry : mWaitEventList) {
        if (checkNeedRemove(*entry.mWaitEvent)) RemoveWaitEvent(*entry.mWaitEvent);
    }
    std::erase_if(mWillWaitEventList, [&](const auto& entry) { return checkNeedRemove(*entry.mWaitEvent); });
    for (const UpdateData& entry : mUpdateList) {
        if (checkNeedRemove(*entry.mEvent)) RemoveUpdateEvent(*entry.mEvent);
    }
    std::erase_if(mWillUpdateList, [&](const auto& entry) { return checkNeedRemove(*entry.mEvent); });
}

void TimeEventManager::RemoveAll() {
    mWillWaitEventList.clear();
    mWillUpdateList.clear();
    for (const WaitTimeEventData& entry : mWaitEventList) ++entry.mWaitEvent->mWaitTimeFlag;
    for (const UpdateData& entry : mUpdateList) ++entry.mEvent->mUpdateFlag;
}

void TimeEventManager::_AppendWillWaitList() {
    for (WaitTimeEventData& entry : mWillWaitEventList) {
        const auto later = std::find_if(mWaitEventList.begin(), mWaitEventList.end(),
                                        [&](const auto& other) { return other.mWaitTime > entry.mWaitTime; });
        mWaitEventList.insert(later, std::move(entry));
    }
    mWillWaitEventList.clear();
}

void TimeEventManager::Update(float onceTime) {
    _AppendWillWaitList();
    const float now = GetNowTime();
    while (!mWaitEventList.empty()) {
        const WaitTimeEventData& first = mWaitEventList.front();
        const bool isValid =
            !first.mWaitEvent->GetFinished() && first.mFlag == first.mWaitEvent->mWaitTimeFlag;
        if (isValid && first.mWaitTime > now) break;
        const EventPtr evt = first.mWaitEvent;
        mWaitEventList.pop_front();
        if (isValid) evt->DoOverTime();
    }

    mUpdateList.insert(mUpdateList.end(), mWillUpdateList.begin(), mWillUpdateList.end());
    mWillUpdateList.clear();
    for (auto entry = mUpdateList.begin(); entry != mUpdateList.end();) {
        const EventPtr evt = entry->mEvent;
        const bool isValid = !evt->GetFinished() && entry->mFlag == evt->mUpdateFlag;
        entry = isValid && evt->Update(onceTime) ? std::next(entry) : mUpdateList.erase(entry);
    }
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
    try {
        mPreferedAction();
    } catch (const std::exception& error) {
        LOG::logError(engine::Format("Run action > {0}", error.what()));
    }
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
    if (passed <= static_cast<float>(mRunCount) * mSpaceTime) return true;
    ++mRunCount;
    try {
        return mAction();
    } catch (const std::exception& error) {
        LOG::logError(engine::Format("Run action > {0}", error.what()));
        return false;
    }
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
    if (Net::gNetEventCenter == EventCenter::Self) Net::gNetEventCenter = nullptr;
    EventCenter::Self = nullptr;
}

}  // namespace TarnGame
