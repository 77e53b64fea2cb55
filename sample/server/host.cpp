// Runs the Lua program of a server with the same interpreter and modules as the game's scripts:
//     sample_server PROGRAM.lua PORT
// Port 0 takes a free one. The program finds the game's own scripts by their names, and as the globals `port`
// and `contentFolder` what it needs to know.

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "engine/script/file_loader.h"
#include "engine/script/state.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: sample_server PROGRAM.lua PORT\n");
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
    try {
        scripts.RunFile(program.filename().string());
    } catch (const engine::script::ScriptError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
