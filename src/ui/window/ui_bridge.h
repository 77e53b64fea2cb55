#pragma once
// The game's side of the window module: windows come from the templates that the UI table names. One whose name has
// a class of its own, ZUI and that name, gets it as its controller, every other one a script.

#include "ui/window/i_ui_bridge.h"

namespace engine {
class EventSystem;
}

class UIBridge : public Corvel::UI::IUIBridge {
  public:
    void InitBridge() override;
    Corvel::UI::UIController* CreateUIController(engine::SceneObject& uiObj,
                                                 const std::string& uiTemplateName) override;
    void UIObjectFilter(Corvel::UI::UIController&, engine::SceneObject&) override {}
    engine::Routine LoadUIAsset(Corvel::UI::UILoadStatePtr state,
                                std::shared_ptr<Corvel::UI::UILoadRequest> request) override;

    // Where the window's scripts lie: its name up to the second capital, "MainWindowX" in "Main".
    static std::string GetFloderName(std::string_view uiTemplateName);
    static int LoadingCount() { return loadingCount; }  // windows that are being loaded

    engine::Ref<engine::EventSystem> EventSystem;

  private:
    static inline int loadingCount = 0;
    struct Counted {  // also a load that fails, or ends with the game
        Counted() { ++loadingCount; }
        ~Counted() { --loadingCount; }
    };
};
