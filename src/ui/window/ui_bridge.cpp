/*
 * Gives the window module its objects and controllers. LoadUIAsset looks up a window's row in the
 * UI table and puts the loaded asset into the request; CreateUIController then fits the object
 * with a controller. Both report failure by logging and leaving a null behind, which the module
 * checks. The loader goes into the load state, which holds it until the module releases it.
 */
#include "ui/window/ui_bridge.h"

#include "core/log.h"
#include "data/schema/windows.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "engine/ui/event_system.h"
#include "ui/scripts/lua_ui_controller.h"
#include "ui/window/ui_static_asset_loader.h"
#include "ui/window/ui_tables.h"

using engine::SceneObject;

// The windows need it in every scene.
void UIBridge::InitBridge() {
    SceneObject* object = engine::World::Get().FindObject("EventSystem");
    if (!object) object = SceneObject::Create("EventSystem");
    object->SurviveSceneChanges();
    EventSystem = object->GetComponent<engine::EventSystem>();
    if (!EventSystem) EventSystem = object->AddComponent<engine::EventSystem>();
}

Corvel::UI::UIController* UIBridge::CreateUIController(SceneObject& uiObj,
                                                       const std::string& uiTemplateName) {
    const engine::TypeInfo* type = engine::FindType("ZUI" + uiTemplateName);
    if (!type) type = &engine::TypeOf<LuaUIController>();
    // A prefab may already carry its controller; taking that one keeps the object from getting a
    // second.
    engine::Component* controller = uiObj.GetComponent(*type);
    if (!controller) controller = uiObj.AddComponent(*type);
    auto* result = engine::As<Corvel::UI::UIController>(controller);
    if (!result) LogMgr::LogErrorFormat("{0} has no window controller", uiTemplateName);
    return result;
}

engine::Routine UIBridge::LoadUIAsset(Corvel::UI::UILoadStatePtr state,
                                      std::shared_ptr<Corvel::UI::UILoadRequest> request) {
    const VoskStaticDataUIEle* row = ui_tables::FindWindow(state->TemplateName);
    if (!row || row->prefabPath.empty()) {
        LogMgr::LogErrorFormat("LoadUIAsset failed: {0} data is null or data.prefabPath is null",
                               state->TemplateName);
        // The request's Asset stays null, which the waiting UIModule::Load takes as a failure.
        co_return;
    }
    // Stands after the table check, so a window without a row or a prefab path isn't counted.
    const Counted isLoading;
    const auto loader = UIStaticAssetLoader::Load(row->prefabPath.View(), {}, Corvel::LoaderMode::Sync);
    state->UIResourceLoader = loader;
    if (loader->RefCount() > 1) {
        LogMgr::LogWarningFormat("{0} shares the object of another window, since both have the template {1}",
                                 state->TemplateName, row->prefabPath.View());
    }
    while (!loader->IsCompleted()) co_await engine::NextFrame{};
    request->Asset = loader->TheAsset();
    if (!request->Asset) {
        LogMgr::LogErrorFormat("LoadUIAsset failed: {0} cannot find prefab at {1}", state->TemplateName,
                               row->prefabPath.View());
    }
}

std::string UIBridge::GetFloderName(std::string_view uiTemplateName) {
    // Starting at 1 skips the first letter, whatever it is: "UIMain" stops at once and gives "U".
    // A name with no later capital, or an empty one, comes back whole.
    size_t end = 1;
    while (end < uiTemplateName.size() && !(uiTemplateName[end] >= 'A' && uiTemplateName[end] <= 'Z')) ++end;
    return std::string(uiTemplateName.substr(0, end));
}

void BindUIBridge(engine::script::Binder& binder) {
    binder.Class<UIBridge>("UIBridge")
        .StaticMethod("GetFloderName", &UIBridge::GetFloderName)
        .StaticProperty("LoadingCount", &UIBridge::LoadingCount);
}
