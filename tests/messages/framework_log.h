#pragma once

#include <string>
#include <vector>

#include "core/log.h"

// The lines that the message framework logs while this lives.
struct FrameworkLog {
    FrameworkLog() {
        LOG::SetSink([this](const std::string& line) { lines.push_back(line); });
    }
    ~FrameworkLog() { LOG::SetSink(nullptr); }
    std::vector<std::string> lines;
};
