#pragma once
// What scripts that come over the net may do with files. Their `io` and `os` are those of the language, but reach no
// other files than the app itself may on a phone, and start no programs.

#include <string>

#include "engine/script/handles.h"

namespace engine::script {

class State;

// From now on the state's scripts read and write in the first folder, read in the second one, and that is all.
void ConfineFiles(State& state, const std::string& ownFolder, const std::string& contentFolder);

// "io" or "os" as it was before, for scripts of the developer's own.
Table WholeLibrary(State& state, std::string_view name);

}  // namespace engine::script
