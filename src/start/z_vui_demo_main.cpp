#include "start/z_vui_demo_main.h"

#include "resources/vosk_bundle_center.h"
#include "start/app_engine.h"
#include "start/game_state_manager.h"
#include "start/start_up.h"

void ZVuiDemoMain::Started() {
    StartRoutine(StartGame());
}

engine::Routine ZVuiDemoMain::StartGame() {
    Owner()->SurviveSceneChanges();
    for (const start_up::ManagerStep& manager : start_up::DemoManagers())
        start_up::AddManager(*Owner(), manager);
    // None of its modules sets up the bundles, which scripts and tables come from.
    VoskBundleCenter::Instance()->Director().initLocalBunldeGroup({}, {});
    const engine::Ref<Corvel::AppEngine> runner = Corvel::AppEngine::New(Owner(), start_up::DemoModules());
    co_await engine::WaitUntil([&] { return !runner || runner->IsInited; });
    if (!runner) co_return;  // a script has ended the start
    GameStateManager::Instance()->SwitchTo("Login");
}
