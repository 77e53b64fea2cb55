/*
 * Puts a script table behind a window: the controller finds the script by the window's template
 * name, starts it when it is first needed and passes the window's life events on to the table's
 * functions. OnOpen is the gate for activation and deactivation, which are passed on only after
 * the script's "OnOpen" has returned with the window still open. OnUninit drops the table, so a
 * window used again starts its script afresh.
 */
#include "ui/scripts/lua_ui_controller.h"

#include "core/debuger.h"
#include "engine/script/binder.h"
#include "script/table_functions.h"
#include "ui/scripts/component_script.h"
#include "ui/window/ui_bridge.h"

using Corvel::Debuger;
using engine::script::Function;
using engine::script::Table;
using engine::script::Value;

void LuaUIController::Describe(engine::TypeBuilder<LuaUIController>& type) {
    type.Fields<&LuaUIController::cachedComponets>();
    type.Field("UITemplateName", &LuaUIController::UITemplateName);  // of a window that stands in a scene
}

// With the template "UIBag" in a folder "Bag" this gives "Refactoring/UI/Bag/UIBagCtrl".
std::string LuaUIController::UILuaPath() const {
    return engine::Format("Refactoring/UI/{0}/{1}Ctrl", UIBridge::GetFloderName(UITemplateName),
                          UITemplateName);
}

// After a failure only OnInit and OnOpen try again; OnClose doesn't start a script that has
// already failed.
bool LuaUIController::CheckInitScript(bool tryAgain) {
    if (_luaTable) return true;
    if (hasFailed && !tryAgain) return false;
    // Set before the start, so that a start that throws counts as failed, too.
    hasFailed = true;
    // A UILuaOutlet on the same object takes precedence over the controller's own components.
    const auto* outlet = GetComponent<UILuaOutlet>();
    hasFailed = !StartComponentScript(_luaTable, UILuaPath(), UITemplateName, *this,
                                      outlet ? &outlet->cachedComponets : &cachedComponets);
    return !hasFailed;
}

void LuaUIController::OnInit() {
    UIController::OnInit();
    CheckInitScript(true);
}

void LuaUIController::OnOpen(const Arguments& args) {
    LastOnOpenArgs = args;
    UIController::OnOpen(args);
    if (!CheckInitScript(true)) return;
    const Function open = FindTableFunction(_luaTable, "OnOpen");
    if (!open) {
        LogMgr::LogErrorFormat("Not Exists `OnOpen` in lua: {0}", UITemplateName);
        return;
    }
    if (args.size() > mostOnOpenArgs) {
        LogMgr::LogErrorFormat("OnOpen too many args {0}", UITemplateName);
        return;
    }
    std::vector<Value> all{_luaTable};
    all.insert(all.end(), args.begin(), args.end());
    open.CallWith(all);
    hasOpened = IsOpenning();       // it may have closed itself
    if (hasOpened) ResumeUpdate();  // begun in "OnInit", or before the window was closed
}

void LuaUIController::OnClose() {
    UIControllerPlus::OnClose();
    hasOpened = false;
    if (CheckInitScript()) CallTableFunction(_luaTable, "OnClose");
}

void LuaUIController::OnActivated() {
    if (!hasOpened) return;
    UIControllerPlus::OnActivated();
    CallTableFunction(_luaTable, "OnEnable");
}

void LuaUIController::OnDeactivated() {
    if (!hasOpened) return;
    UIControllerPlus::OnDeactivated();
    CallTableFunction(_luaTable, "OnDisable");
}

void LuaUIController::OnUninit() {
    // A copy, so that the call keeps its table even if the script's function leads to _luaTable
    // being emptied.
    const Table table = _luaTable;
    CallGuarded([&] { CallTableFunction(table, "OnUninit"); });
    _luaTable = {};
    hasFailed = hasOpened = false;
    UIControllerPlus::OnUninit();
}

void LuaUIController::Destroyed() {
    _luaTable = {};
    Super::Destroyed();
}

engine::Routine LuaUIController::OnUpdate(float interval) {
    for (;;) {
        co_await engine::WaitSeconds{interval};
        // The script gets the interval asked for, not the time that really passed. The loop has no
        // end of its own and must be stopped from outside.
        CallGuarded([&] { CallTableFunction(_luaTable, "OnUpdate", interval); });
    }
}

void BindLuaUIController(engine::script::Binder& binder) {
    using T = LuaUIController;
    using Path = const std::string&;
    // GetControl with a root but without isLog returns the controller itself, whatever type, path
    // and root say.
    binder.Class<T>()
        .Methods<&T::OnInit, &T::OnOpen, &T::OnClose, &T::OnUninit>()
        .Property<&T::UILuaPath>()
        .Property("LastOnOpenArgs", [](const T& self) { return self.LastOnOpenArgs; })
        .Method("GetControl", [](const T& self, const engine::TypeInfo& type,
                                 Path path) { return self.GetControl(type, path); })
        .Method("GetControl",
                [](T& self, const engine::TypeInfo&, Path, const engine::Transform*) { return &self; })
        .Method("GetControl",
                [](const T& self, const engine::TypeInfo& type, Path path, const engine::Transform* root,
                   bool isLog) { return self.GetControl(type, path, root, isLog); })
        .TakesNil();
}
