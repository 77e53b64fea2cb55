/*
 * Finds an object's drag handler or adds one, so repeated calls share the same events; null gives
 * null.
 */
#include "ui/input/vui_drag_handler.h"

VuiDragHandler* VuiDragHandler::Get(engine::SceneObject* go) {
    if (!go) return nullptr;
    auto* handler = go->GetComponent<VuiDragHandler>();
    return handler ? handler : go->AddComponent<VuiDragHandler>();
}
