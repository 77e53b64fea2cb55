/*
 * Passes the index of a chosen menu row on to a script function. RegisterValueChange looks for the
 * menu itself, so it needn't wait for Started.
 */
#include "ui/widgets/menu_scripts.h"

#include "core/log.h"
#include "engine/script/binder.h"

void MenuScripts::RegisterValueChange(const engine::script::Table& table,
                                      const engine::script::Function& func) {
    TakeMenu();
    if (!dp) return;
    // Each call adds one more listener and replaces none, so registering twice calls the script
    // twice.
    dp->onSubClick.Add({this, [table, func](int index) {
                            if (func && table) func.Call(table, index);
                        }});
}

void MenuScripts::OnSubItemClick(int index) {
    LogMgr::LogErrorFormat("OnSubItemClick index = {0}", index);
}

void BindMenuScripts(engine::script::Binder& binder) {
    binder.Class<MenuScripts>()
        .Methods<&MenuScripts::RegisterValueChange, &MenuScripts::OnSubItemClick>()
        .TakesNil();
}
