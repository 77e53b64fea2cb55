#pragma once
// Counts and measures named sections of code for developers:
//     CallCountManager::Instance()->BeginCall("FindPath"); ... EndCall("FindPath");
// While DebugEnable is on, the log gets a list of those that took longest, every printInterval seconds.

#include <map>
#include <string>
#include <string_view>

#include "core/singleton.h"

struct CallCountInfo {
    std::string name;
    uint32_t totalCount = 0, lastCount = 0;       // runs, and those since the last print
    int64_t totalTicks = 0, lastTicks = 0;        // their time, in ticks of 100 ns
    int64_t totalMaxTicks = 0, lastMaxTicks = 0;  // of the longest one
    int64_t lastCallTicks = 0;                    // when the latest began
};

class CallCountManager : public VoskSingleton<CallCountManager> {
    TARN_TYPE(CallCountManager, VoskSingleton, "CallCountManager")
  public:
    enum class PrintMode { Last = 0, Total = 1 };  // what ran since the last print, or since the start
    bool DebugEnable = false;
    float printInterval = 30;
    int topCount = 10;
    PrintMode printMode = PrintMode::Last;

    void BeginCall(std::string_view functionName) { Begin(callDict, functionName); }
    void EndCall(std::string_view functionName) { End(callDict, functionName); }
    // A list of its own, which each print empties. The end gives the run's ticks when it was the longest one,
    // else 0.
    void BeginCustomCall(std::string_view functionName) { Begin(customCallDict, functionName); }
    int64_t EndCustomCall(std::string_view functionName) { return End(customCallDict, functionName); }
    void Reset() { callDict.clear(); }

    void PrintLastResults() const;
    void PrintTotalResults() const;
    void PrintCustomResults() const;

    void Started() override;
    void Update() override;

  private:
    using Sections = std::map<std::string, CallCountInfo, std::less<>>;
    static void Begin(Sections& sections, std::string_view name);
    static int64_t End(Sections& sections, std::string_view name);
    void Print(const char* title, const Sections& sections, bool ofAll) const;

    Sections callDict, customCallDict;
    float leftTimeToPrint = 0;
};
