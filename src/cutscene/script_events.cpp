/*
 * Calls global script functions from a cutscene: one event at a single moment with two texts, and
 * one action at its start and its end. Both go through CallScript, which does nothing for an empty
 * name or without a LuaManager.
 */
#include "cutscene/script_events.h"

#include "script/lua_manager.h"

namespace TarnGame {

namespace {

void CallScript(std::string_view function, const ScriptHost::Arguments& args = {}) {
    if (!function.empty() && LuaManager::IsInstanceExist())
        LuaManager::Instance()->CallFunction(function, args);
}

}  // namespace

void CutsceneTriggerScriptEvent::Describe(engine::TypeBuilder<CutsceneTriggerScriptEvent>& type) {
    using C = CutsceneTriggerScriptEvent;
    type.Fields<&C::scriptsName, &C::scriptsEvent, &C::scriptsParam1>();
}

void CutsceneTriggerScriptEvent::Trigger(engine::SceneObject*) {
    CallScript(scriptsName, {scriptsEvent, scriptsParam1});
}

void CutsceneStartEndScriptAction::Describe(engine::TypeBuilder<CutsceneStartEndScriptAction>& type) {
    using C = CutsceneStartEndScriptAction;
    type.Fields<&C::startScriptsName, &C::endScriptsName>();
}

void CutsceneStartEndScriptAction::Trigger() {
    isUnderWay_ = true;
    CallScript(startScriptsName);
}

void CutsceneStartEndScriptAction::End() {
    // Cleared before the call, so a Stop that comes while the script runs doesn't call the end
    // again.
    isUnderWay_ = false;
    CallScript(endScriptsName);
}

void CutsceneStartEndScriptAction::Stop() {
    // After a regular end, or without a start, there is nothing to give back.
    if (isUnderWay_) End();
}

}  // namespace TarnGame
