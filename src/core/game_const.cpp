/*
 * Holds the members of GameConst that can't be compile-time constants.
 */
#include "core/game_const.h"

#include "core/app_const.h"
#include "engine/application.h"
#include "engine/base/settings.h"

// Filled during static initialisation, so initialisers of globals in other files can't rely on its
// contents.
const std::set<std::string, std::less<>> GameConst::BigFilePath = {
    "Assets/GameRoot/SUI/UIImage/UIDefalutImage",
};

bool GameConst::LoadFromFile(std::string_view) {
    return NeedDebugPoints();
}

bool GameConst::NeedDebugPoints() {
    return engine::Application::IsEditor() && TarnGame::AppConst::DebugMode;
}

std::string GameConst::zoneFileServer() {
    return engine::Settings::Text("zoneFileServer", "http://127.0.0.1:6688");
}
