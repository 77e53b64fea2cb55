#include <gtest/gtest.h>

#include "../net/sample_server.h"
#include "../sample_content.h"
#include "engine/base/format.h"

namespace {

// Walks, and begins anew whenever there is no level.
constexpr std::string_view script = R"(
    local Session = require "Network/Session"
    Session.Tell = print
    StartRoutine(function()
        while true do
            if Session.self then Session.Walk(1, 0) else Session.Begin("localhost", {0}, "{1}", 1, 1001) end
            Wait(1)
        end
    end))";

class Player : public Process {
  public:
    Player(const std::string& name, const SampleServer& server)
        : Process({BuiltPath("src/tarn"), "--no-render", "--content", PackedSampleContent(), "--data",
                   testing::TempDir() + name, "--run", Script(name, server)},
                  testing::TempDir() + name + ".txt") {}

    // Whether something of the kind is printed from now on.
    bool Hears(const std::string& text) const {
        const size_t before = Output().size();
        return Eventually([&] { return Output().find(text, before) != std::string::npos; });
    }

  private:
    static std::string Script(const std::string& name, const SampleServer& server) {
        std::string path = testing::TempDir() + name + ".lua";
        engine::ReplaceFile(path, engine::Format(script, server.Port(), name));
        return path;
    }
};

TEST(TwoPlayers, MeetAndMeetAgainAfterTheServerWasGone) {
    SampleServer server;
    const Player ann("Ann", server), bob("Bob", server);
    EXPECT_TRUE(ann.Hears("Bob 走到")) << ann.Output() << ann.Log();
    EXPECT_TRUE(bob.Hears("Ann 走到")) << bob.Output() << bob.Log();
    server.Kill();
    EXPECT_TRUE(ann.Hears("服务器没有回应")) << ann.Output() << ann.Log();
    server.Start();
    EXPECT_TRUE(ann.Hears("Bob 走到")) << ann.Output() << ann.Log();
    EXPECT_TRUE(bob.Hears("Ann 走到")) << bob.Output() << bob.Log();
}

}  // namespace
