#include "core/call_count_manager.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "core/log.h"
#include "engine/base/clock.h"
#include "engine/base/time.h"

void CallCountManager::Started() {
    LogMgr::LogErrorRuvo("CallCountManager : Start Start");
    leftTimeToPrint = printInterval;
    LogMgr::LogErrorRuvo("CallCountManager : Start End");
}

void CallCountManager::Begin(Sections& sections, std::string_view name) {
    auto section = sections.find(name);
    if (section == sections.end()) {
        section = sections.emplace(std::string(name), CallCountInfo()).first;
        section->second.name = name;
    }
    section->second.lastCallTicks = engine::UtcTicks();
}

int64_t CallCountManager::End(Sections& sections, std::string_view name) {
    const auto section = sections.find(name);
    if (section == sections.end()) return 0;
    CallCountInfo& info = section->second;
    const int64_t elapsed = engine::UtcTicks() - info.lastCallTicks;
    ++info.totalCount;
    ++info.lastCount;
    info.totalTicks += elapsed;
    info.lastTicks += elapsed;
    const bool isLongest = elapsed > info.lastMaxTicks || elapsed > info.totalMaxTicks;
    info.lastMaxTicks = std::max(info.lastMaxTicks, elapsed);
    info.totalMaxTicks = std::max(info.totalMaxTicks, elapsed);
    return isLongest ? elapsed : 0;
}

void CallCountManager::Update() {
    if (!DebugEnable) return;
    leftTimeToPrint -= engine::Time::Delta();
    if (leftTimeToPrint >= 0) return;
    leftTimeToPrint = printInterval;
    if (printMode == PrintMode::Total) {
        PrintTotalResults();
    } else {
        PrintLastResults();
        for (auto& [name, info] : callDict) info.lastCount = 0, info.lastTicks = info.lastMaxTicks = 0;
    }
    if (!customCallDict.empty()) PrintCustomResults();
    customCallDict.clear();
}

void CallCountManager::PrintLastResults() const {
    Print("Last", callDict, false);
}

void CallCountManager::PrintTotalResults() const {
    Print("Total", callDict, true);
}

void CallCountManager::PrintCustomResults() const {
    Print("Custom", customCallDict, false);
}

void CallCountManager::Print(const char* title, const Sections& sections, bool ofAll) const {
    constexpr float ticksPerMillisecond = 10000;
    struct Line {
        int64_t ticks;
        uint32_t count;
        int64_t longest;
        const std::string* name;
    };
    std::vector<Line> lines;
    for (const auto& [name, info] : sections) {
        const Line line = ofAll ? Line{info.totalTicks, info.totalCount, info.totalMaxTicks, &name}
                                : Line{info.lastTicks, info.lastCount, info.lastMaxTicks, &name};
        if (line.count > 0) lines.push_back(line);
    }
    std::stable_sort(lines.begin(), lines.end(), [](const Line& a, const Line& b) {
        return std::tie(a.ticks, a.count) > std::tie(b.ticks, b.count);
    });
    std::string text =
        engine::Format("{0}===================>{1} Top Time Results: \n", engine::Time::Real(), title);
    for (size_t i = 0; i < std::min(lines.size(), static_cast<size_t>(std::max(topCount, 0))); ++i) {
        const Line& line = lines[i];
        const float milliseconds = static_cast<float>(line.ticks) / ticksPerMillisecond;
        text += engine::Format(
            "{0}. | {1} |        | count <{2}> | time <{3}ms> | average <{4}ms> | max <{5}ms> |\n", i + 1,
            *line.name, line.count, milliseconds, milliseconds / static_cast<float>(line.count),
            static_cast<float>(line.longest) / ticksPerMillisecond);
    }
    LogMgr::Log(text);
}
