#pragma once

#include <string>

// A script that the program's options name. It runs once the game's scripts are up.
struct ScriptRun {
    static void Add(std::string name, std::string text);
    static inline bool hasStarted = false, hasFailed = false;
};
