/*
 * Passes commands between the game and the object in `sdk`, and works out how much of the screen's
 * width a notch takes. Device messages come as JSON in two shapes, and both end in the
 * two-argument FromSDK. Init has to run first: without `sdk`, commands are logged as errors and
 * dropped. ScreenAdaptation sets the offset and hands its share to the scripts, and from then on
 * Update hands it over again after each change of orientation.
 */
#include "launcher/sdk_manager.h"

#include "core/log.h"
#include "core/original_resolution.h"
#include "data/irregular_screen_table.h"
#include "engine/application.h"
#include "engine/base/text.h"
#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/reflect/json.h"
#include "launcher/platform/web_view.h"
#include "script/lua_manager.h"

using TarnGame::LuaManager;

namespace {

struct SdkMsgItem {
    std::string command, param;
    static void Describe(engine::TypeBuilder<SdkMsgItem>& type) {
        type.Name("SdkMsgItem").Fields<&SdkMsgItem::command, &SdkMsgItem::param>();
    }
};

struct SdkAction {
    std::string action;
    static void Describe(engine::TypeBuilder<SdkAction>& type) {
        type.Name("SdkAction").Fields<&SdkAction::action>();
    }
};

}  // namespace

engine::Routine SDKManager::Init() {
    progress = 1;
    sdk = std::make_unique<AndroidSDK>();
    co_return;
}

void SDKManager::ToSDK(const std::string& command, const std::string& param) {
    if (sdk) {
        sdk->ToSDK(command, param);
    } else {
        LogMgr::ErrorParam(LogMgr::General, "SDK not exist for command {0}", command);
    }
}

void SDKManager::FromSDK(const std::string& command, const std::string& param) {
    if (sdk) {
        sdk->FromSDK(command, param);
    } else {
        LogMgr::ErrorParam(LogMgr::General, "SDK not exist for command {0}", command);
    }
}

void SDKManager::FromSDK(const std::string& msg) {
    SdkMsgItem item;
    std::string error;
    if (engine::FromJson(msg, item, error)) {
        FromSDK(item.command, item.param);
    } else {
        LogMgr::ErrorParam(LogMgr::General, "The device sent no message: {0}", error);
    }
}

void SDKManager::CallFromSDK(const std::string& content) {
    SdkAction message;
    std::string error;
    // Text that parses but leaves the action empty is logged like broken JSON, so no empty command
    // gets through.
    if (engine::FromJson(content, message, error) && !message.action.empty()) {
        FromSDK(message.action, content);
    } else {
        LogMgr::ErrorParam(LogMgr::General, "CallFromSDK action not exist, content={0}", content);
    }
}

engine::Rect SDKManager::GetSafeArea() const {
    // Until Init has made the adapter, the window's own safe area stands in.
    return sdk ? sdk->GetSafeArea() : engine::Window::SafeArea();
}

void SDKManager::ScreenAdaptation(const std::string& size) {
    // Lower than any width, so that neither the default nor an earlier report can win the maximum
    // below.
    OffsetX = -1;
    engine::Log("size:{0}", size);
    for (std::string_view piece : engine::Split(size, '|')) {
        // "80|96" gives 96. A piece that is no number counts as 0.
        OffsetX = std::max(OffsetX, engine::ParseNumber<float>(piece).value_or(0));
    }
    engine::Log("OffsetX:{0}", OffsetX);
    const Notch& notch = DeviceNotch();
    // A notch size known for this device outranks what was reported.
    OffsetX = notch.isKnown ? static_cast<float>(notch.size) : std::max(OffsetX, 0.0f);
    screenOrientationKind = engine::GetScreenOrientation();
    const bool isWide = screenOrientationKind < engine::ScreenOrientation::Portrait;
    engine::Log("ScreenAdaptation:{0}OffsetX:{1}PerfManager.Instance.originalResolution.x:{2}",
                isWide ? "Landscape" : "Portrait", OffsetX, OriginalResolution().x);
    // 96 pixels on a width of 2400 give 0.04.
    offsetRate = OffsetX / OriginalResolution().x;
    liuHai = true;
    InitView();
}

void SDKManager::InitView() {
    const engine::Rect safe = engine::Window::SafeArea();
    engine::Log("{0} {1} {2} {3}", safe.width, safe.x, safe.height, safe.y);
    // A share above 0 is kept. Otherwise the larger side margin counts: with a width of 2400,
    // safe.x 120 and safe.width 2280, the right side leaves 0 and the left 120, so the share is
    // 0.05.
    if (offsetRate <= 0) {
        const float width = OriginalResolution().x;
        offsetRate = std::max(width - safe.width - safe.x, safe.x) / width;
        engine::Log("safeArea 刘海宽度 ->->-> {0}", offsetRate);
    } else {
        engine::Log("android 刘海宽度 ->->-> {0}", offsetRate);
    }
    LuaManager::CallMethod("Game.Fight", "InitView", {offsetRate});
}

// The orientation is watched only once ScreenAdaptation has run. A page that CloseLatest finds
// uses up the key, so that one press doesn't ask to leave the game as well.
void SDKManager::Update() {
    if (liuHai && engine::GetScreenOrientation() != screenOrientationKind) {
        screenOrientationKind = engine::GetScreenOrientation();
        InitView();
    }
    // The phone's back button, too.
    if (engine::Input::Get().IsKeyPressed(engine::Key::Escape) && !WebView::CloseLatest()) OnKeyExit();
}

// Away from Android the scripts get "ExitOk" at once. On Android they are asked first, and only
// their yes sends "OnExit" to the device.
void SDKManager::OnKeyExit() {
    if (engine::Application::GetPlatform() != engine::Platform::Android) {
        LuaManager::CallMethod("Game", "gFnFromSDK", {std::string("ExitOk"), std::string("true")});
    } else if (LuaManager::CallBoolMethod("Game", "checkExitToSdk")) {
        ToSDK("OnExit", "");
    }
}
