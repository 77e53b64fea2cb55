#pragma once
// The player in a level of the sample game, which is the forest unless a test wants another. The server is inside of the
// client, as the scripts' `server` (inner_server.lua), and all goes by the game's own clock, as fast as it can.

#include "engine/base/file.h"
#include "engine/base/format.h"
#include "engine/script/file_access.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "script/lua_manager.h"
#include "whole_game.h"

class InLevel : public testing::Test {
  protected:
    // With a folder of the player's data the server keeps there what players have reached, and goes on with it.
    explicit InLevel(int level = 1002, const std::string& serverFolder = "") {
        WholeGame::Run("sampleFolder = '" + SourcePath("sample/") + "'");
        if (!serverFolder.empty()) WholeGame::Run("dataFolder = '" + serverFolder + "'");
        engine::script::State& scripts = *TarnGame::LuaManager::Instance()->GetState();
        for (const char* name : {"io", "os"}) {  // for the server
            scripts.Globals().Set(name, WholeLibrary(scripts, name));
        }
        RunFile("server", "inner_server.lua");
        WholeGame::Run(engine::Format(
            "StartRoutine(function() isThere = require 'Network/Session'.Play({0}, 'Player', 1) end)",
            level));
        PlayUntil("isThere");
    }

    // A file beside this one, whose result becomes a global.
    static void RunFile(const std::string& global, const std::string& name) {
        const std::string text = engine::ReadFile(SourcePath("tests/playthrough/" + name)).value();
        WholeGame::Run(global + " = (function() " + text + " end)()");
    }
    static void Play(double seconds) {
        constexpr double frame = 1.0 / 30;
        for (double time = 0; time < seconds; time += frame) engine::RunFrame(frame);
    }
    static void PlayUntil(const std::function<bool()>& condition) {  // but no longer than a minute
        for (int i = 0; i < 600 && !condition(); ++i) Play(0.1);
        ASSERT_TRUE(condition());
    }
    static void PlayUntil(const std::string& expression) {  // until it is neither nil nor false
        SCOPED_TRACE(expression);
        PlayUntil([&] { return WholeGame::Ask<bool>("not not (" + expression + ")"); });
    }
    // Near the player, and as `wolf` on the server.
    static Actor& AddWolf() {
        WholeGame::Run(R"lua(
            local place = server.hero.place
            wolf = server.Settle(3001, place.level, place.x + 60, place.y, 0)
            wolf.maxHp, wolf.hp = 9999, 9999
            server.world.Show(wolf))lua");
        EntityManager& entities = *EntityManager::Instance();
        const auto uid = WholeGame::Ask<uint32_t>("wolf.uid");
        PlayUntil([&] { return entities.FindActor(uid) && entities.FindActor(uid)->AnimatorHelper(); });
        return *entities.FindActor(uid);
    }

  private:
    const WholeGame game_;
};
