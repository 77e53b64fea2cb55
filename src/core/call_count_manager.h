#pragma once
// Counts and measures named sections of code for developers:
//     CallCountManager::Instance()->BeginCall("FindPath"); ... EndCall("FindPath");
// While DebugEnable is on ("--set CallCountDebug=true --log all"), the log gets a list of those that took longest, every
// printInterval seconds.

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "core/singleton.h"

struct CallCountInfo {
    std::string name;
    uint32_t totalCount = 0, lastCount = 0;       // runs, and those since the last print
    int64_t totalTicks = 0, lastTicks = 0;        // their time, in ticks of 100 ns
    int64_t lastCallTicks = 0;                    // when the latest began
    int64_t totalMaxTicks = 0, lastMaxTicks = 0;  // of the longest one
};

// Orders records by one number, the largest first, and by the other one where that is the same.
template <auto First, auto Second>
struct CountComparer {
    bool operator()(const CallCountInfo& a, const CallCountInfo& b) const {
        return std::tie(a.*First, a.*Second) > std::tie(b.*First, b.*Second);
    }
};
using CountComparer_TotalCount = CountComparer<&CallCountInfo::totalCount, &CallCountInfo::totalTicks>;
using CountComparer_TotalTicks = CountComparer<&CallCountInfo::totalTicks, &CallCountInfo::totalCount>;
using CountComparer_LastCount = CountComparer<&CallCountInfo::lastCount, &CallCountInfo::lastTicks>;
using CountComparer_LastTicks = CountComparer<&CallCountInfo::lastTicks, &CallCountInfo::lastCount>;

class CallCountManager : public VoskSingleton<CallCountManager> {
    TARN_TYPE(CallCountManager, VoskSingleton, "CallCountManager")
  public:
    enum class PrintMode { Last = 0, Total = 1 };  // what ran since the last print, or since the start
    bool DebugEnable = false;
    float printInterval = 30;
    int topCount = 10;
    PrintMode printMode = PrintMode::Last;

    void BeginCall(std::string_view functionName) { Begin(callDict, functionName); }
    void EndCall(std::string_view functionName);
    // A list of its own, which each print empties. The end gives the run's ticks when it was the longest one,
    // else 0.
    void BeginCustomCall(std::string_view functionName) { Begin(customCallDict, functionName); }
    int64_t EndCustomCall(std::string_view functionName);
    void Reset() { callDict.clear(); }  // the next print still shows what ran before

    void PrintLastResults() const;
    void PrintTotalResults() const;
    void PrintCustomResults() const;
    // Append the first topCount records in that order, one a line: their runs since the last print, or all.
    using Records = std::vector<CallCountInfo>;
    using Comparer = std::function<bool(const CallCountInfo&, const CallCountInfo&)>;
    void PrintLastResult(Records values, const Comparer& comparer, std::string& builder) const;
    void PrintTotalResult(Records values, const Comparer& comparer, std::string& builder) const;

    void Started() override;
    void Update() override;

  private:
    using Sections = std::map<std::string, std::shared_ptr<CallCountInfo>, std::less<>>;
    static void Begin(Sections& sections, std::string_view name);
    static Records RecordsOf(const Sections& sections);

    Sections callDict;
    Sections lastCallDict;  // those of callDict that ran since the last print
    Sections customCallDict;
    float leftTimeToPrint = 0;
};
