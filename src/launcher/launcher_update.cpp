#include "launcher/launcher_update.h"

#include "core/app_engine.h"
#include "core/game_start.h"
#include "engine/base/worker.h"
#include "engine/scene/scene_object.h"

namespace TarnGame::Launcher {

bool LauncherUpdate::IsMainThread() {
    return engine::IsMainThread();
}

// Nothing is updated yet: every start hands over at once.
void LauncherUpdate::Started() {
    StartRoutine(HandOver());
}

engine::Routine LauncherUpdate::HandOver() {
    isInitGame = true;
    co_await engine::NextFrame{};
    CallLaterRealTime(0.02f, [this] { Owner()->AddComponent<GameStart>(); });
}

void LauncherUpdate::Update() {
    if (!isInitGame) return;
    float reached = 0;
    if (const auto& runner = Corvel::AppEngine::EngineInstance) {
        reached = runner->InitProgress * 0.9f + 0.3f;
    } else if (const auto* start = GetComponent<GameStart>()) {
        reached = start->InitProgress * 0.1f;
    }
    progress = std::min(progress < reached ? reached : progress + 0.002f, 1.0f);
}

// There is no list of add-ons yet, so none is known.
void LauncherUpdate::AddUpdateAddonResource(std::string_view, AddonAnswer, AddonAnswer failCall) {
    failCall("资源不存在");
}

}  // namespace TarnGame::Launcher
