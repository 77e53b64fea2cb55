/*
 * Changes the program's first scene in two steps: ChangeTo only notes a name, and ChangeIfAsked
 * later ends the world, resets static state and enters the noted scene. The delay lets a button or
 * script ask from inside the scene that is about to go.
 */
#include "start/first_scene.h"

#include "core/upper_rooms.h"
#include "engine/asset/resource_folder.h"
#include "engine/base/settings.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "engine/ui/stored_listener.h"
#include "launcher/launcher_update.h"
#include "messages/events/time_events.h"
#include "resources/loaders/resource_loader.h"
#include "resources/loaders/z_behaviour.h"
#include "script/lua_manager.h"
#include "start/yellow_log.h"

// The flag outlasts a change of scene: the first call reads the setting, later ones give an empty
// text, so a launcher entered again starts the game.
std::string FirstScene::TakeTool() {
    return std::exchange(toolWasTaken_, true) ? std::string() : engine::Settings::Text("tool");
}

void FirstScene::Enter(const std::string& name) {
    using TarnGame::Launcher::LauncherUpdate;
    if (const auto scene = engine::ResourceFolder::Load<engine::Template>(name)) scene->InstantiateScene();
    if (name != launcher) return;
    LauncherUpdate* update = LauncherUpdate::GetInstance();
    // The template may have brought an updater; only without one is an object made for it.
    if (!update) update = engine::SceneObject::Create("Launcher")->AddComponent<LauncherUpdate>();
    update->Owner()->AddComponent<YellowLog>();
    update->Owner()->AddComponent<TarnGame::EventManager>();
}

bool FirstScene::ChangeTo(const std::string& name) {
    if (name != launcher && !engine::ResourceFolder::Load<engine::Template>(name)) return false;
    next_ = name;
    return true;
}

void FirstScene::ChangeIfAsked() {
    if (next_.empty()) return;
    engine::World::Get().Quit();
    // These statics outlive the world, so they are put back before Enter creates new objects.
    upper_rooms::isQuitting = false;
    Corvel::ZBehaviour::BeginAnew();
    Corvel::AbstractResourceLoader::Reset();
    engine::Time::SetScale(1);
    TarnGame::LuaManager::initOk = false;
    // The name is taken out before Enter runs, so a change asked for meanwhile is kept for the
    // next call.
    Enter(std::exchange(next_, {}));
}

void FirstSceneLink::Describe(engine::TypeBuilder<FirstSceneLink>& type) {
    type.Fields<&FirstSceneLink::scene>();
    engine::MayBeStored<FirstSceneLink, &FirstSceneLink::Go>();
}

void BindFirstScene(engine::script::Binder& binder) {
    binder.Class<FirstScene>("FirstScene").Methods<&FirstScene::ChangeTo>();
}
