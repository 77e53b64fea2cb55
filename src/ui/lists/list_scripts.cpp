/*
 * Wraps the calls into the scripts so that a failing script can't break off the layout of a list,
 * and makes named, visible copies of cell templates.
 */
#include "ui/lists/list_scripts.h"

#include <cmath>
#include <limits>

#include "engine/base/text.h"
#include "engine/scene/template.h"
#include "script/lua_manager.h"

using engine::SceneObject;

float AskScriptForSize(std::string_view module, std::string_view function,
                       const engine::script::Arguments& args) {
    float size = 0;
    engine::CallGuarded(function, [&] {
        const auto results = TarnGame::LuaManager::CallMethod(module, function, args);
        if (results.empty()) return;
        constexpr float none = std::numeric_limits<float>::quiet_NaN();
        // The fallback NaN marks a result that isn't a number; its text is parsed instead, so
        // "120" gives 120 and other words give 0.
        size = results.front().As<float>(none);
        if (std::isnan(size)) size = engine::ParseNumber<float>(results.front().Text()).value_or(0);
    });
    // A negative answer becomes 0, as does no answer or a failed call, because size starts at 0.
    return std::max(size, 0.0f);
}

void CallListScript(const engine::Component& list, std::string_view module, std::string_view function,
                    const engine::script::Arguments& args) {
    list.CallGuarded([&] { TarnGame::LuaManager::CallMethod(module, function, args); });
}

std::string CellName(int count) {
    return "VisibleCounterCellInstance_" + std::to_string(count);
}

SceneObject* CopyCellObject(const SceneObject& prefab, std::string_view name, SceneObject* parent) {
    SceneObject* object = engine::Instantiate(prefab, parent);
    object->name = name;
    object->SetActive(true);
    return object;
}
