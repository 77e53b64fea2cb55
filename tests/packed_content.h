#pragma once
// Content for tests that run the client, or a part of it, on packed files: the packer's output in a folder of
// its own, which the application then uses. Without sources it is the sample game's content.

#include <chrono>
#include <gtest/gtest.h>
#include <string>
#include <thread>
#include <vector>

#include "core/client_types.h"
#include "engine/application.h"
#include "engine/base/clock.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/frame.h"
#include "pack/packer.h"

class PackedContent {
  public:
    struct Source {
        std::string path, text;
    };
    explicit PackedContent(const std::vector<Source>& sources) {
        RegisterClientTypes();
        engine::DeletePath(folder);
        for (const Source& source : sources) engine::ReplaceFile(folder + "/in/" + source.path, source.text);
        const PackResult packed = Pack({folder + "/in", Content(), false, ""});
        for (const std::string& mistake : packed.mistakes) ADD_FAILURE() << mistake;
        engine::Application::SetFolders(Content(), Data());
    }
    ~PackedContent() { engine::DeletePath(folder); }

    std::string Content() const { return folder + "/content"; }
    std::string Data() const { return folder + "/data"; }

  private:
    const std::string folder = testing::TempDir() + "packed";
};

// Servers and threads work beside the frames, which therefore wait a little.
inline void RunFrameBesideOthers(double seconds) {
    engine::RunFrame(seconds);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

template <class F>
bool FramesUntil(F condition, int most) {
    for (int i = 0; i < most && !condition(); ++i) RunFrameBesideOthers(1.0 / 30);
    return condition();
}

// Only what never comes takes five minutes.
template <class F>
bool FramesUntil(F condition) {
    for (const engine::Stopwatch watch; !FramesUntil(condition, 3000);) {
        if (watch.Seconds() > 300) return false;
    }
    return true;
}

// For what gives up on a server after some game time, which these frames don't outrun.
template <class F>
bool FramesInRealTimeUntil(F condition) {
    constexpr double longestFrame = 0.1;
    engine::Stopwatch watch, last;
    while (!condition() && watch.Seconds() < 600) {
        const double seconds = std::min(last.Seconds(), longestFrame);
        last.Restart();
        RunFrameBesideOthers(seconds);
    }
    return condition();
}
