#include "start/first_scene.h"

#include "core/upper_rooms.h"
#include "engine/asset/resource_folder.h"
#include "engine/base/settings.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "launcher/launcher_update.h"
#include "messages/events/time_events.h"
#include "resources/loaders/resource_loader.h"
#include "script/lua_manager.h"
#include "start/yellow_log.h"

namespace {

constexpr std::string_view launcherScene = "Launcher";

}  // namespace

void FirstScene::Enter() {
    Enter(engine::Settings::Text("firstScene", launcherScene));
}

void FirstScene::Enter(const std::string& name) {
    using TarnGame::Launcher::LauncherUpdate;
    if (const auto scene = engine::ResourceFolder::Load<engine::Template>(name)) scene->InstantiateScene();
    if (name != launcherScene) return;
    LauncherUpdate* launcher = LauncherUpdate::GetInstance();
    if (!launcher) launcher = engine::SceneObject::Create("Launcher")->AddComponent<LauncherUpdate>();
    launcher->Owner()->AddComponent<YellowLog>();
    launcher->Owner()->AddComponent<TarnGame::EventManager>();
}

void FirstScene::ChangeIfAsked() {
    if (next_.empty()) return;
    engine::World::Get().Clear();
    Corvel::AbstractResourceLoader::Reset();
    engine::Time::SetScale(1);
    TarnGame::LuaManager::initOk = false;
    Enter(std::exchange(next_, {}));
}

void BindFirstScene(engine::script::Binder& binder) {
    binder.Class<FirstScene>("FirstScene").Methods<&FirstScene::ChangeTo>();
}
