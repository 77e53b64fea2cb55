/*
 * Builds menu bar buttons from named templates and puts a script controller on each. Created fills
 * portalLookup from the content's array, so it has to run before the first AddPortalInMenuBar.
 * Finished buttons are kept by portal name in controllerMap, through which a second request and
 * the window's uninit reach them.
 */
#include "hud/main_window/portal_collection.h"

#include "core/log.h"
#include "engine/script/binder.h"
#include "ui/scripts/lua_ui_controller.h"

using engine::RectTransform;
using engine::SceneObject;

void PortalConfig::Describe(engine::TypeBuilder<PortalConfig>& type) {
    type.Fields<&PortalConfig::name, &PortalConfig::prefab>();
}

void PortalCollection::Describe(engine::TypeBuilder<PortalCollection>& type) {
    type.Fields<&PortalCollection::portalPrefabsPath, &PortalCollection::portalArray>();
}

namespace {

// A button whose script fails stands there all the same, and holds up no other.
void Initialise(LuaUIController& controller) {
    try {
        controller.OnInit();
    } catch (const std::exception& error) {
        engine::LogError("controller OnInit exception{0}", error.what());
    }
}

}  // namespace

void PortalCollection::Created() {
    for (const PortalConfig& portal : portalArray) portalLookup.Add(portal.name, portal.prefab);
}

void PortalCollection::AddPortalInMenuBar(const std::string& portalName, const std::string& controllerName,
                                          SceneObject& menuBar) {
    const engine::Ref<LuaUIController>* built = controllerMap.Find(portalName);
    // The entry is a Ref: if its button has been destroyed, it tests false and the button is built
    // again.
    if (built && *built) return Initialise(**built);
    const std::shared_ptr<engine::Template>* known = portalLookup.Find(portalName);
    if (!known || !*known) return LogMgr::LogAlertFormat("无法找到主界面按钮定义: {0}", portalName);

    SceneObject* place = SceneObject::Create(portalName, &menuBar);
    place->AddComponent<RectTransform>();
    SceneObject* button = (*known)->Instantiate(place);
    if (RectTransform* rect = engine::RectOf(button)) {
        // With both anchors in the middle, the button keeps its own size instead of stretching
        // with its place.
        rect->SetAnchorMin({0.5f, 0.5f});
        rect->SetAnchorMax({0.5f, 0.5f});
    }
    button->GetTransform()->SetLocalPosition({0, 0, 0});
    button->GetTransform()->SetLocalScale({1, 1, 1});
    auto* controller = button->AddComponent<LuaUIController>();
    // Both names have to be set before OnInit runs.
    controller->UITemplateName = controllerName;
    controller->UIName = portalName;
    // Entered before the script runs, so a button whose OnInit fails is found next time and not
    // built twice.
    controllerMap[portalName] = controller;
    Initialise(*controller);
}

void PortalCollection::OnUIControllerUninit() {
    // The entries stay, so a later AddPortalInMenuBar initialises the same buttons again.
    for (const auto& entry : controllerMap) {
        const engine::Ref<Corvel::UI::UIController> controller = entry.second.Get();
        if (controller) RunHook(controller, [&] { controller->OnUninit(); });
    }
}

void BindPortalCollection(engine::script::Binder& binder) {
    using T = PortalCollection;
    binder.Class<T>().Methods<&T::AddPortalInMenuBar, &T::OnUIControllerUninit>();
}
