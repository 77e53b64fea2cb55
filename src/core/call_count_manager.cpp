/*
 * Times named stretches of code and logs the slowest at intervals. A begin call stores the clock
 * in the section's record and the matching end call adds the elapsed ticks, with regular sections
 * in callDict and custom ones in customCallDict. In Last mode lastCallDict shares the records of
 * callDict, to note which ran since the last print. Update counts down, prints copies of the
 * records sorted by time, then clears what belongs to the interval.
 */
#include "core/call_count_manager.h"

#include <algorithm>

#include "core/log.h"
#include "engine/base/clock.h"
#include "engine/base/settings.h"
#include "engine/base/time.h"

void CallCountManager::Started() {
    LogMgr::LogErrorRuvo("CallCountManager : Start Start");
    leftTimeToPrint = printInterval;
    DebugEnable = engine::Settings::Bool("CallCountDebug", DebugEnable);
    LogMgr::LogErrorRuvo("CallCountManager : Start End");
}

// --- Measuring

void CallCountManager::Begin(Sections& sections, std::string_view name) {
    auto section = sections.find(name);
    if (section == sections.end()) {
        section = sections.emplace(std::string(name), std::make_shared<CallCountInfo>()).first;
        section->second->name = name;
    }
    // Read last, so that making the record isn't counted. There is one start per name: beginning a
    // section again before its end overwrites the first start.
    section->second->lastCallTicks = engine::UtcTicks();
}

namespace {

int64_t AddRun(CallCountInfo& info) {
    const int64_t elapsed = engine::UtcTicks() - info.lastCallTicks;
    ++info.totalCount;
    ++info.lastCount;
    info.totalTicks += elapsed;
    info.lastTicks += elapsed;
    // Has to come before the maxima are raised, or no run would ever exceed them. Custom runs of
    // 5, 3 and 7 ticks return 5, 0 and 7.
    const bool isLongest = elapsed > info.lastMaxTicks || elapsed > info.totalMaxTicks;
    info.lastMaxTicks = std::max(info.lastMaxTicks, elapsed);
    info.totalMaxTicks = std::max(info.totalMaxTicks, elapsed);
    return isLongest ? elapsed : 0;
}

}  // namespace

void CallCountManager::EndCall(std::string_view functionName) {
    const auto section = callDict.find(functionName);
    if (section == callDict.end()) return;
    CallCountInfo& info = *section->second;
    AddRun(info);
    if (printMode != PrintMode::Last) return;
    // Reset empties callDict, but this map still holds the old record. After 3 runs, a Reset and 1
    // more, the new record has 1 run and takes over 3, so the print shows 4.
    std::shared_ptr<CallCountInfo>& last = lastCallDict[section->first];
    if (last == section->second) return;
    if (last) {  // from before a Reset: the runs of this interval go on counting
        info.lastCount += last->lastCount;
        info.lastTicks += last->lastTicks;
        info.lastMaxTicks = std::max(info.lastMaxTicks, last->lastMaxTicks);
    }
    last = section->second;
}

int64_t CallCountManager::EndCustomCall(std::string_view functionName) {
    const auto section = customCallDict.find(functionName);
    return section == customCallDict.end() ? 0 : AddRun(*section->second);
}

void CallCountManager::Update() {
    // Runs are recorded even while this is off; switched on later, the first list covers them too.
    if (!DebugEnable) return;
    leftTimeToPrint -= engine::Time::Delta();
    if (leftTimeToPrint >= 0) return;
    leftTimeToPrint = printInterval;
    if (printMode == PrintMode::Total) {
        PrintTotalResults();
    } else {
        PrintLastResults();
        // The records are shared with callDict, so their interval numbers must be set to zero;
        // clearing the map alone would carry these runs into the next list.
        for (const auto& [name, info] : lastCallDict) {
            info->lastCount = 0;
            info->lastTicks = info->lastMaxTicks = 0;
        }
        lastCallDict.clear();
    }
    if (!customCallDict.empty()) PrintCustomResults();
    // A custom run still open at this moment loses its record, so its end returns 0.
    customCallDict.clear();
}

// --- Printing

namespace {

std::string Header(std::string_view title) {
    return engine::Format("{0}===================>{1} Top Time Results: \n", engine::Time::Real(), title);
}

// The numbers that a list shows
struct Shown {
    uint32_t CallCountInfo::*count;
    int64_t CallCountInfo::*ticks;
    int64_t CallCountInfo::*longest;
};

void AppendTop(CallCountManager::Records& values, const CallCountManager::Comparer& comparer, int topCount,
               const Shown& shown, std::string& builder) {
    // A tick is 100 ns: 25000 ticks print as 2.5 ms.
    constexpr float ticksPerMillisecond = 10000;
    // One that never ended has no average.
    std::erase_if(values, [&](const CallCountInfo& info) { return info.*shown.count == 0; });
    // Stable, so records that tie on both numbers keep the order of the map, which is by name.
    std::stable_sort(values.begin(), values.end(), comparer);
    const size_t lines = std::min(values.size(), static_cast<size_t>(std::max(topCount, 0)));
    for (size_t i = 0; i < lines; ++i) {
        const CallCountInfo& info = values[i];
        const float milliseconds = static_cast<float>(info.*shown.ticks) / ticksPerMillisecond;
        builder += engine::Format(
            "{0}. | {1} |        | count <{2}> | time <{3}ms> | average <{4}ms> | max <{5}ms> |\n", i + 1,
            info.name, info.*shown.count, milliseconds, milliseconds / static_cast<float>(info.*shown.count),
            static_cast<float>(info.*shown.longest) / ticksPerMillisecond);
    }
}

}  // namespace

// Copies the records, so that AppendTop can drop and sort them without touching the live ones.
CallCountManager::Records CallCountManager::RecordsOf(const Sections& sections) {
    Records records;
    for (const auto& [name, info] : sections) records.push_back(*info);
    return records;
}

void CallCountManager::PrintLastResult(Records values, const Comparer& comparer, std::string& builder) const {
    using T = CallCountInfo;
    AppendTop(values, comparer, topCount, {&T::lastCount, &T::lastTicks, &T::lastMaxTicks}, builder);
}

void CallCountManager::PrintTotalResult(Records values, const Comparer& comparer,
                                        std::string& builder) const {
    using T = CallCountInfo;
    AppendTop(values, comparer, topCount, {&T::totalCount, &T::totalTicks, &T::totalMaxTicks}, builder);
}

void CallCountManager::PrintLastResults() const {
    std::string text = Header("Last");
    PrintLastResult(RecordsOf(lastCallDict), CountComparer_LastTicks(), text);
    LogMgr::Log(text);
}

void CallCountManager::PrintTotalResults() const {
    std::string text = Header("Total");
    PrintTotalResult(RecordsOf(callDict), CountComparer_TotalTicks(), text);
    LogMgr::Log(text);
}

void CallCountManager::PrintCustomResults() const {
    std::string text = Header("Custom");
    // The last numbers are also the totals here, since custom records are dropped after a print
    // and not set to zero.
    PrintLastResult(RecordsOf(customCallDict), CountComparer_LastTicks(), text);
    LogMgr::Log(text);
}
