/*
 * Sets up a LuaManager on a scene object and runs a Lua text in it, so that C++ can call the
 * script's functions and read what they gathered in one global string. The destructor clears the
 * whole world, so whatever else a test has put there goes with the scripts.
 */
#pragma once
// Scripts that keep what reaches their "Network.OnSocket", as "1500:abc" for a message and "1021" for an
// event.

#include <string>

#include "engine/scene/world.h"
#include "script/lua_manager.h"

class MessageScripts {
  public:
    explicit MessageScripts(std::string_view text = R"(
        received = ""
        function Keep(text) received = received .. text .. " " end
        Network = {}
        function Network.OnSocket(id, data)
            Keep(id >= 1020 and id <= 1028 and id or id .. ":" .. data:ReadRawBuffer())
            if onMessage then onMessage(id) end
        end)") {
        engine::SceneObject::Create("scripts")->AddComponent<TarnGame::LuaManager>();
        Run(text);
    }
    ~MessageScripts() { engine::World::Get().Clear(); }

    engine::script::State& State() { return *TarnGame::LuaManager::Instance()->GetState(); }
    void Run(std::string_view text) { State().RunText(text, "test"); }
    void Keep(const std::string& text) { State().FindFunction("Keep").Call(text); }
    std::string Received() { return State().Globals().Get<std::string>("received"); }
    // Empties the global after reading it, so that the next check sees just what came since.
    std::string TakeReceived() {
        std::string received = Received();
        State().Globals().Set("received", "");
        return received;
    }
};
