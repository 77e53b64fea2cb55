#pragma once
// The sample game's server with a program of the tests' own beside its files, which changes what it does and then
// requires "game".

#include <filesystem>

#include "../net/sample_server.h"

// The program to start SampleServer with; `name` is a file of this folder.
inline std::string ChangedServer(const std::string& name) {
    namespace fs = std::filesystem;
    const std::string folder = testing::TempDir() + "changed/";
    fs::create_directories(folder);
    fs::copy(SourcePath("sample/server"), folder + "server");
    fs::copy(SourcePath("tests/playthrough/" + name), folder + "server/" + name);
    fs::create_directory_symlink(SourcePath("sample/content"), folder + "content");
    return folder + "server/" + name;
}
