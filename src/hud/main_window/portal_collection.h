#pragma once
// The entry buttons of the main window's menu bar. Each is a template with a script of its own; the window's script says
// which of them are built, and where. Stands on the window's own object.

#include "engine/base/ordered_map.h"
#include "engine/scene/template.h"
#include "ui/window/ui_controller.h"

class LuaUIController;

struct PortalConfig {
    static void Describe(engine::TypeBuilder<PortalConfig>& type);
    std::string name;
    std::shared_ptr<engine::Template> prefab;
};

class PortalCollection : public engine::Component, public Corvel::UI::UIControllerMate {
    TARN_TYPE(PortalCollection, engine::Component, "PortalCollection")
  public:
    static void Describe(engine::TypeBuilder<PortalCollection>& type);

    std::string portalPrefabsPath;  // kept for the scripts
    std::vector<PortalConfig> portalArray;

    // The script is "Refactoring/UI/{folder}/{controllerName}Ctrl". One that stands already is only initialised again.
    void AddPortalInMenuBar(const std::string& portalName, const std::string& controllerName,
                            engine::SceneObject& menuBar);
    void OnUIControllerUninit() override;  // the buttons stay

    void Created() override;

  private:
    engine::OrderedMap<std::string, std::shared_ptr<engine::Template>> portalLookup;
    engine::OrderedMap<std::string, engine::Ref<LuaUIController>> controllerMap;
};
