/*
 * Watches for a single new touch in each fixed step and looks up what lies under it. If nothing
 * there bears the name of the panel or of rect, the object is switched off and the script is
 * called.
 */
#include "ui/widgets/out_panel_clicked.h"

#include <algorithm>

#include "engine/platform/input.h"
#include "engine/script/binder.h"

void OutPanelClicked::Describe(engine::TypeBuilder<OutPanelClicked>& type) {
    type.Fields<&OutPanelClicked::rect>();
}

void OutPanelClicked::SetCallBack(engine::script::Table table, engine::script::Function function) {
    lua = std::move(table);
    func = std::move(function);
}

// Names count, so that parts of the panel which lie elsewhere can belong to it.
bool OutPanelClicked::IsTouched(const engine::Vec2& point) {
    engine::EventSystem::Current()->RaycastAll(point, results);
    return std::any_of(results.begin(), results.end(), [this](const engine::UiHit& hit) {
        return hit.object &&
               (hit.object->name == Owner()->name || (rect && hit.object->name == rect->Owner()->name));
    });
}

void OutPanelClicked::FixedUpdate() {
    if (!rect) rect = engine::RectOf(Owner());
    const auto touches = engine::Input::Get().Touches();
    // A second finger makes the step ignore both touches. The event system is checked here because
    // IsTouched uses it without asking.
    if (touches.size() != 1 || touches[0].phase != engine::TouchPhase::Began ||
        !engine::EventSystem::Current())
        return;
    if (IsTouched(touches[0].position)) return;
    Owner()->SetActive(false);
    if (func && lua) func.Call(lua);
}

void BindOutPanelClicked(engine::script::Binder& binder) {
    binder.Class<OutPanelClicked>().Methods<&OutPanelClicked::SetCallBack>().TakesNil();
}
