#pragma once
// Scenes carry it as a mark; it does nothing.

#include "engine/scene/component.h"

class SyncSceneView : public engine::Component {
    TARN_TYPE(SyncSceneView, engine::Component, "SyncSceneView")
};
