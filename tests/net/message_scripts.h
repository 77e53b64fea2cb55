/*
 * Gives a test a Lua state with the network bindings and sets a receiver as TarnGame::onSocket,
 * which appends to the Lua global "received" for the C++ side to read or empty.
 */
#pragma once
// Scripts that keep what reaches their "Network.OnSocket", as "1500:abc" for a message and "1021" for an
// event.

#include <string>

#include "engine/script/state.h"
#include "net/bind_network.h"
#include "net/on_socket.h"

class MessageScripts {
  public:
    // The text is kept before onMessage runs, so a handler that throws still leaves its record.
    MessageScripts() {
        state_.Bind(BindNetwork);
        TarnGame::onSocket = state_.RunText<engine::script::Function>(R"(
            received = ""
            function Keep(text) received = received .. text .. " " end
            return function(id, data)
                Keep(id >= 1020 and id <= 1028 and id or id .. ":" .. data:ReadRawBuffer())
                if onMessage then onMessage(id) end
            end)",
                                                                      "test");
    }
    // The function belongs to state_, so onSocket must let go of it before state_ is destroyed.
    ~MessageScripts() { TarnGame::onSocket = {}; }

    void Keep(const std::string& text) { state_.FindFunction("Keep").Call(text); }
    void Run(std::string_view text) { state_.RunText(text, "test"); }
    std::string Received() { return state_.Globals().Get<std::string>("received"); }
    std::string TakeReceived() {
        std::string received = Received();
        state_.Globals().Set("received", "");
        return received;
    }

  private:
    engine::script::State state_;
};
