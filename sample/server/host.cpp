// Runs the Lua program of a server with the same interpreter and modules as the game's scripts:
//     sample_server PROGRAM.lua PORT [FOLDER]
// Port 0 takes a free one; the folder is for what has to last. The program finds the game's own scripts by their
// names, and as the globals `port`, `contentFolder` and `dataFolder` what it needs to know. IsEnding() tells it
// that it has been asked to end.

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "engine/script/binder.h"
#include "engine/script/file_loader.h"
#include "engine/script/state.h"

namespace {

volatile std::sig_atomic_t isEnding = 0;

void BindHost(engine::script::Binder& binder) {
    binder.Function("IsEnding", [] { return isEnding != 0; });
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3 && count != 4) {
        std::fprintf(stderr, "usage: sample_server PROGRAM.lua PORT [FOLDER]\n");
        return 2;
    }
    const std::filesystem::path program = std::filesystem::absolute(arguments[1]);
    const std::string content = (program.parent_path().parent_path() / "content/").string();
    engine::script::FileLoader files;
    files.AddSearchFolder(program.parent_path().string());
    files.AddSearchFolder(content + "Assets/Lua");

    engine::script::State scripts;
    scripts.Globals().Set("port", std::atoi(arguments[2]));
    scripts.Globals().Set("contentFolder", content);
    if (count == 4) scripts.Globals().Set("dataFolder", std::filesystem::absolute(arguments[3]).string());
    scripts.Bind(BindHost);
    std::signal(SIGTERM, [](int) { isEnding = 1; });
    try {
        scripts.RunFile(program.filename().string());
    } catch (const engine::script::ScriptError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
