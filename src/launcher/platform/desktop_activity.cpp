// Answers the game where no phone does. Answers come with the next frame, as a phone's do.

#include "engine/application.h"
#include "engine/base/worker.h"
#include "launcher/launcher_update.h"
#include "launcher/platform/sdk_adapters.h"

namespace {

using TarnGame::Launcher::LauncherUpdate;

class DesktopActivity : public DeviceActivity {
  public:
    // Other commands are ignored, and so is the second argument. "OnExit" acts at once, without
    // going through Answer.
    void FromGame(std::string_view command, std::string_view) override {
        if (command == "Init") {
            Answer([](LauncherUpdate& launcher) { launcher.SDKInitOk("debug"); });
        } else if (command == "CheckPermission") {
            Answer([](LauncherUpdate& launcher) { launcher.PermissionResult("1"); });
        } else if (command == "OnExit") {
            engine::Application::Quit();
        }
    }

  private:
    // A plain function pointer, so the lambdas can't capture anything. The launcher is looked up
    // when the answer runs, not when it is queued, since it may be gone by then.
    static void Answer(void (*call)(LauncherUpdate&)) {
        engine::RunOnMainThread([call] {
            if (LauncherUpdate* launcher = LauncherUpdate::GetInstance()) call(*launcher);
        });
    }
};

}  // namespace

DeviceActivity& AndroidSDK::GetAndoidObject() {
    // Made at the first call and never deleted, so the reference stays valid.
    static auto* activity = new DesktopActivity;
    return *activity;
}
