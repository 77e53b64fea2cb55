#pragma once
// What the window module leaves to the game: how a window's object is loaded and which controller drives it.

#include <memory>
#include <string>

#include "engine/scene/routine.h"
#include "ui/window/ui_load_state.h"

namespace Corvel::UI {

struct UILoadRequest {
    engine::Ref<engine::Object> Asset;  // the window's object; none when it could not be loaded
};

class IUIBridge {
  public:
    virtual ~IUIBridge() = default;
    virtual void InitBridge() = 0;
    virtual UIController* CreateUIController(engine::SceneObject& uiObj,
                                             const std::string& uiTemplateName) = 0;
    virtual void UIObjectFilter(UIController& uiController, engine::SceneObject& uiObject) = 0;
    // Keeps its loader in the state.
    virtual engine::Routine LoadUIAsset(UILoadStatePtr state, std::shared_ptr<UILoadRequest> request) = 0;
};

}  // namespace Corvel::UI
