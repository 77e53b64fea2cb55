// The program: reads its options, opens folders and window, brings in the first scene and runs frames until
// the player leaves or the options end the run.

#include <csignal>
#include <cstdlib>
#include <filesystem>

#include "app/options.h"
#include "app/script_run.h"
#include "core/app_const.h"
#include "core/client_types.h"
#include "core/game_const.h"
#include "core/log.h"
#include "engine/application.h"
#include "engine/asset/resource_folder.h"
#include "engine/audio/mixer.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/settings.h"
#include "engine/base/time.h"
#include "engine/base/worker.h"
#include "engine/frame.h"
#include "engine/gfx/drawing.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/ui/text.h"
#include "script/bindings.h"
#include "start/first_scene.h"

namespace {

namespace fs = std::filesystem;

// Opens the folder instead of asking whether it exists, so a missing one, a plain file and one
// without the right to read all give false. With the error code nothing is thrown.
bool IsReadableFolder(const std::string& path) {
    std::error_code error;
    fs::directory_iterator entries(path, error);
    return !error;
}

// Beside the program, or where ./play packs the sample game.
std::string FindContent() {
    std::error_code error;
    // If the link can't be read the path is empty, and this becomes "content" in the working
    // folder.
    const fs::path beside = fs::read_symlink("/proc/self/exe", error).parent_path() / "content";
    return IsReadableFolder(beside) ? beside.string() : ".run/content";
}

std::string FindData() {
    // A variable that is set but empty counts as not set.
    if (const char* base = std::getenv("XDG_DATA_HOME"); base && *base) return std::string(base) + "/tarn";
    const char* home = std::getenv("HOME");
    return std::string(home ? home : ".") + "/.local/share/tarn";
}

std::string Absolute(const std::string& path) {
    // Works on the text alone, so the folder needn't exist yet: /a/b/../c becomes /a/c.
    return fs::absolute(path).lexically_normal().string();
}

void ApplySettings() {
    using engine::Settings;
    using Velder::AppConst;
    // The present value is passed as the default here and below, so a setting that isn't given
    // changes nothing.
    GameConst::IsDebug = Settings::Bool("IsDebug", GameConst::IsDebug);
    LogMgr::mute = Settings::Bool("mute", LogMgr::mute);
    AppConst::cdkUrl =
        Settings::Text("dataCheckUrl", AppConst::cdkUrl);  // unless it has a setting of its own
    // Has to come after the line above: cdkUrl then holds the value of dataCheckUrl as its
    // default, and its own setting, if there is one, replaces it.
    for (auto [name, address] : {std::pair("webUrl", &AppConst::webUrl),
                                 {"dataCheckUrl", &AppConst::dataCheckUrl},
                                 {"cdkUrl", &AppConst::cdkUrl},
                                 {"loginServerUrl", &AppConst::loginServerUrl}}) {
        *address = Settings::Text(name, *address);
    }
}

// Ctrl+C and a shutdown end the game like a closed window; a second Ctrl+C ends it at once.
void EndWithSignals() {
    std::signal(SIGTERM, [](int) { engine::Application::Quit(); });
    std::signal(SIGINT, [](int) {
        engine::Application::Quit();
        std::signal(SIGINT, SIG_DFL);
    });
    // Left alone, this signal would end the process; ignored, it lets the write fail with an error
    // instead.
    std::signal(SIGXFSZ, SIG_IGN);  // a file that may not grow is like a full disk, which its writer reports
}

// For frames and seconds 0 means no limit.
bool IsOver(const Options& options, int64_t frames) {
    return engine::Application::WantsToQuit() || (options.frames > 0 && frames == options.frames) ||
           (options.seconds > 0 && engine::Time::RealExact() >= options.seconds);
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    int exitCode = 0;
    // Also false after --help, where exitCode is 0; a wrong option gives 2.
    if (!ReadOptions({arguments + 1, arguments + count}, options, exitCode)) return exitCode;

    const std::string content = Absolute(options.content.empty() ? FindContent() : options.content);
    const std::string data = Absolute(options.data.empty() ? FindData() : options.data);
    if (!IsReadableFolder(content)) {
        return Refuse(
            engine::Format("The folder {0} can't be read; --content names the game's content", content));
    }
    // Read this early so that a wrong path is refused before a window opens. From here on `script`
    // also tells whether there is one to run.
    const std::optional<std::string> script = engine::ReadFile(options.script);
    if (!options.script.empty() && !script) {
        return Refuse(engine::Format("The script {0} can't be read", options.script));
    }
    // Belongs to main, so the data folder stays taken until the program returns.
    engine::FolderLock lock;
    std::string error;
    if (!lock.Take(data, error))
        return Refuse(engine::Format("The data folder {0} can't be used: {1}", data, error));
    engine::Application::SetFolders(content, data);
    LimitFilesToApp({options.screenshot, engine::Settings::Text("voiceFolder")});
    engine::SavedSettings::Get().Open(data + "/settings.json");
    ApplySettings();

    // Without drawing there is no use for a visible window, so --no-render implies headless.
    if (!engine::Window::Open({.width = options.width,
                               .height = options.height,
                               .isHeadless = options.isHeadless || !options.draws,
                               .draws = options.draws}))
        return 1;
    // Sound is opened only for a run with a visible window.
    if (!options.isHeadless && options.draws) engine::Mixer::Open();
    EndWithSignals();
    RegisterClientTypes();
    engine::Text::SetDefaultFont(engine::ResourceFolder::Load<engine::Font>("Fonts/Default"));
    FirstScene::Enter();
    if (script) ScriptRun::Add(options.script, *script);
    // Counts finished frames and asks before each one, so --frames 3 runs exactly 3.
    for (int64_t frames = 0; !IsOver(options, frames); ++frames) {
        engine::RunFrame(options.fixedStep);
        // Scenes change between two frames, never in the middle of one.
        FirstScene::ChangeIfAsked();
    }

    // Has to happen while the window is still open, as the picture is its last frame.
    if (!options.screenshot.empty() && !engine::SaveScreenshot(options.screenshot)) exitCode = 1;
    if (script && !ScriptRun::hasStarted)
        engine::LogError("{0} never ran: the game's scripts didn't start", options.script);
    // A script that never got to run counts as failed, so a caller can rely on the exit code.
    if (script && (!ScriptRun::hasStarted || ScriptRun::hasFailed)) exitCode = 1;
    // The world ends first, while workers, sound and window still exist. Calls handed over are
    // dropped only after workers and threads have stopped, when these can't add new ones.
    engine::World::Get().Quit();
    engine::StopWorkers();
    engine::StopThreads();
    engine::DropHandedOverCalls();
    engine::Mixer::Close();
    engine::Window::Close();
    return exitCode;
}
