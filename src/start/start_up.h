#pragma once
// What the start-up components create and initialise, and in which order, as data.

#include <span>
#include <vector>

#include "core/i_module_initable.h"
#include "engine/scene/scene_object.h"

namespace start_up {

struct ManagerStep {
    const engine::TypeInfo& (*type)();
    void (*fetchInstance)();  // makes the singleton refer to the component just added; none where nobody asks
    float progress;           // what GameStart's progress gains by it
    float luaProgress;        // the same for GameLuaStart
    bool onlyInGame = false;  // GameLuaStart leaves it out
};
using ManagerGroup = std::span<const ManagerStep>;  // added in one frame

std::span<const ManagerGroup> ManagerGroups();
ManagerGroup DemoManagers();
ManagerGroup ShowcaseManagers();
void AddManager(engine::SceneObject& object, const ManagerStep& step);
constexpr float lastProgress = 0.02f;  // closes the last group

using ModuleList = std::vector<engine::Ref<IModuleInitable>>;
ModuleList GameModules();
ModuleList LuaModules();
ModuleList DemoModules();

}  // namespace start_up
