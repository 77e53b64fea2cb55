#pragma once
// For whoever lets touches through to what lies behind.

#include <vector>

#include "engine/ui/event_system.h"

// Everything under the pointer, front first. As handles, since whoever gets the event may destroy those behind it.
std::vector<engine::Ref<engine::SceneObject>> ObjectsUnder(const engine::UiEvent& event);
