#pragma once

#include <string>
#include <vector>

namespace engine::script {
class State;
}

// Shows the scripts everything that they may use: whatever the build has found (engine/script/binder.h), and the files
// that are the app's own.
void BindAll(engine::script::State& state);

// From now on the client itself opens no other files either, whatever path a script gives it (engine/base/file_limits.h),
// but for those that the player has named when he started it.
void LimitFilesToApp(const std::vector<std::string>& named = {});
