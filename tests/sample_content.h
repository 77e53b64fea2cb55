#pragma once
// The sample game's content, packed for tests that start the game.

#include <gtest/gtest.h>

#include "core/client_types.h"
#include "engine/application.h"
#include "engine/base/folder.h"
#include "pack/packer.h"
#include "paths.h"

// Its folder. Packed once in each test program.
inline const std::string& PackedSampleContent() {
    static const std::string folder = [] {
        RegisterClientTypes();
        std::string out = testing::TempDir() + "sample_content";
        for (const std::string& mistake : Pack({SourcePath("sample/content"), out, false, ""}).mistakes) {
            ADD_FAILURE() << mistake;
        }
        engine::DeletePath(out + "/config.json");  // there is no update server: it is played as it is
        return out;
    }();
    return folder;
}

// Makes it the content of this program.
inline void UseSampleContent() {
    engine::Application::SetFolders(PackedSampleContent(), testing::TempDir() + "data");
}
