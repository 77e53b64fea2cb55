#pragma once

#include <string>

#include "../paths.h"
#include "engine/base/file.h"

// Goes before a script that taps and drags: Part, Middle, Drag and Tap.
inline std::string Finger() {
    return engine::ReadFile(SourcePath("tests/playthrough/finger.lua")).value();
}
