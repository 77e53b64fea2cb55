/*
 * Carries commands between the game's scripts and the device, with one adapter for each kind of
 * device. ToSDK is the way out and FromSDK the way back, which ends in the Lua function
 * gFnFromSDK. The adapters also tell which part of the window is free; on Android the device
 * reports that as a command, and it is kept for later questions.
 */
#include "launcher/platform/sdk_adapters.h"

#include "engine/base/console.h"
#include "engine/base/text.h"
#include "engine/platform/window.h"
#include "engine/reflect/json.h"
#include "script/lua_manager.h"

using TarnGame::LuaManager;

namespace {

void TellScripts(const std::string& command, const std::string& param) {
    LuaManager::CallMethod("Game", "gFnFromSDK", {command, param});
}

// Takes the inset off on both sides, even if only one has a notch, so the area stays in the
// middle. A window of 2000 x 1000 with an inset of {80, 0} gives x 80, y 0, width 1840, height
// 1000.
engine::Rect Within(const engine::Vec2& inset) {
    const engine::Vec2 screen = engine::Window::Size();
    return {inset.x, inset.y, screen.x - 2 * inset.x, screen.y - 2 * inset.y};
}

// Whole numbers as texts
struct Insets {
    std::string x, y;
    static void Describe(engine::TypeBuilder<Insets>& type) {
        type.Name("Insets").Fields<&Insets::x, &Insets::y>();
    }
};

}  // namespace

// Parameters may hold the player's log-in, so the log tells only how long they are.
void AndroidSDK::ToSDK(const std::string& command, const std::string& param) {
    engine::Log("Android ToSDK, command={0}, param={1}", command, param.size());
    GetAndoidObject().FromGame(command, param);
}

void AndroidSDK::FromSDK(const std::string& command, const std::string& param) {
    engine::Log("Android FromSDK, command={0}, param={1}", command, param.size());
    if (command == "uncaughtException") {
        engine::LogError("uncaughtException:{0}", param);
        // Ends in the log; the scripts don't hear of it.
        return;
    }
    // Before the scripts are told, so that one asking for the safe area in answer gets the new
    // one.
    if (command == "SafeArea") TakeSafeArea(param);
    TellScripts(command, param);
}

void AndroidSDK::TakeSafeArea(const std::string& param) {
    Insets texts;
    std::string error;
    if (!engine::FromJson(param, texts, error)) {
        engine::LogError("SafeArea: {0}", error);
        // The inset known so far stays in force, as it does below for a value that isn't a whole
        // number. The two are independent: a bad x doesn't stop a good y.
        return;
    }
    const auto x = engine::ParseNumber<int32_t>(texts.x), y = engine::ParseNumber<int32_t>(texts.y);
    if (!texts.x.empty()) engine::Log("Contains x, sx={0}", texts.x);
    if (!texts.y.empty()) engine::Log("Contains y, sy={0}", texts.y);
    if (x) inset.x = static_cast<float>(*x);
    if (y) inset.y = static_cast<float>(*y);
    engine::Log("SafeArea2, x={0}, y={1}, inset.x={2}, inset.y={3}", x.value_or(0), y.value_or(0), inset.x,
                inset.y);
}

engine::Rect AndroidSDK::GetSafeArea() const {
    return Within(inset);
}

void IPhoneSDK::FromSDK(const std::string& command, const std::string& param) {
    engine::Log("FromSDK>command>>>>>>>>>>>>>>>>>>>>>{0}", command);
    engine::Log("FromSDK>param>>>>>>>>>>>>>>>>>>>>>{0}", param.size());
    TellScripts(command, param);
}

engine::Rect IPhoneSDK::GetSafeArea() const {
    return Within({0, 0});
}

void NoSDK::ToSDK(const std::string& command, const std::string& param) {
    // There is no device to ask, so the command goes to another Lua function than answers do,
    // gFnOnLocalSDK.
    LuaManager::CallMethod("Game", "gFnOnLocalSDK", {command, param});
}

void NoSDK::FromSDK(const std::string& command, const std::string& param) {
    TellScripts(command, param);
}

engine::Rect NoSDK::GetSafeArea() const {
    return engine::Window::SafeArea();
}
