#pragma once
// The sample game's content, packed for tests that start the game.

#include <chrono>
#include <filesystem>
#include <gtest/gtest.h>
#include <thread>

#include "core/client_types.h"
#include "engine/application.h"
#include "engine/base/folder.h"
#include "pack/packer.h"
#include "paths.h"

// Its folder. Levels take long to bake, so all tests of this build share what the first of them packs; each has a copy.
inline const std::string& PackedSampleContent() {
    static const std::string folder = [] {
        RegisterClientTypes();
        const std::string shared = BuiltPath("tests/sample_content"),
                          own = testing::TempDir() + "sample_content";
        engine::FolderLock turn;
        for (std::string ignored; !turn.Take(shared + ".turn", ignored);) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
        for (const std::string& mistake :
             Pack({SourcePath("sample/content"), shared, false, ThisProgram()}).mistakes) {
            ADD_FAILURE() << mistake;
        }
        std::filesystem::copy(shared, own, std::filesystem::copy_options::recursive);
        engine::DeletePath(own + "/config.json");  // there is no update server: it is played as it is
        return own;
    }();
    return folder;
}

// Makes it the content of this program.
inline void UseSampleContent() {
    engine::Application::SetFolders(PackedSampleContent(), testing::TempDir() + "data");
}
