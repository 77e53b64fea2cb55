/*
 * Runs a script from a component on a scene object of its own. Add creates that object, and Update
 * then polls each frame until LuaManager has set initOk. The script runs once, with a print, io
 * and os handed to it as arguments. ScriptRun's flags tell whether it began and whether a script
 * error ended it.
 */
#include "app/script_run.h"

#include "engine/base/console.h"
#include "engine/scene/scene_object.h"
#include "engine/script/file_access.h"
#include "script/lua_manager.h"

// The game's own print writes to the log. What this script prints is its result.
constexpr std::string_view printText = R"(local io = ... return function(...)
    local texts = {...}
    for i = 1, select('#', ...) do texts[i] = tostring(texts[i]) end
    io.write(table.concat(texts, '\t'), '\n')
    io.flush()
end)";

namespace {

class Runner : public engine::Component {
    TARN_TYPE(Runner, engine::Component, "ScriptRun")
  public:
    std::string name, text;
    void Update() override;
};

void Runner::Update() {
    if (!TarnGame::LuaManager::initOk) return;
    // Asked for ahead of the script, so that one that throws doesn't leave the object behind.
    Owner()->Destroy();
    ScriptRun::hasStarted = true;
    engine::script::State& state = *TarnGame::LuaManager::Instance()->GetState();
    try {
        const engine::script::Table io = WholeLibrary(state, "io"), os = WholeLibrary(state, "os");
        const auto print = state.LoadText(printText, "=print").Call<engine::script::Function>(io);
        // The locals share the script's first line, so line numbers in its errors stay right.
        state.LoadText("local print, io, os = ... " + text, "@" + name).Call(print, io, os);
    } catch (const engine::script::ScriptError& error) {
        ScriptRun::hasFailed = true;
        engine::LogError(error.what());
    }
}

}  // namespace

void ScriptRun::Add(std::string name, std::string text) {
    engine::SceneObject* object = engine::SceneObject::Create("Script");
    object->SurviveSceneChanges();
    auto* run = object->AddComponent<Runner>();
    run->name = std::move(name);
    run->text = std::move(text);
}
