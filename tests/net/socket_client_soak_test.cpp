/*
 * Runs NetworkManager for a long time against a server that echoes bytes and breaks off at random.
 * The Lua side numbers its frames from 0 on each connection and asserts that they come back in
 * that order and at full length. The C++ loop supplies one random number per round, from which the
 * script derives what to send and when to connect, disconnect or pause. Both generators have fixed
 * seeds, so the choices repeat while the timing does not.
 */
#include <gtest/gtest.h>
#include <random>
#include <thread>

#include "../game_server.h"
#include "../message_scripts.h"
#include "../soak.h"
#include "engine/base/clock.h"
#include "engine/base/console.h"
#include "engine/script/state.h"
#include "net/network_manager.h"

namespace {

// Sends everything back, and now and then leaves in the middle of it.
class Echo {
  public:
    // The stop must be requested before the call: the call wakes a thread that waits in Accept,
    // and by then the loop has to find the request.
    ~Echo() {
        thread_.request_stop();
        GameServer::Caller().Call(Port());  // it may be waiting for somebody
    }
    int Port() const { return server_.Port(); }

  private:
    // Each caller gets a budget of 0 to 499999 bytes, echoed in pieces of 1 to 5000, so pieces end
    // anywhere within a frame. When the budget is used up or the caller has left, it turns to the
    // next one.
    void Run(const std::stop_token& stop) {
        std::mt19937 random(1);
        while (!stop.stop_requested()) {
            if (!server_.Accept()) continue;
            for (size_t left = random() % 500000; left > 0 && !stop.stop_requested();) {
                const std::string bytes = server_.ReceiveSome(std::min<size_t>(left, 1 + random() % 5000));
                if (bytes.empty()) break;
                server_.Send(bytes);
                left -= bytes.size();
            }
        }
    }

    GameServer server_;
    // Declared last, so the thread starts when server_ exists and is joined before server_ is
    // destroyed.
    std::jthread thread_{[this](const std::stop_token& stop) { Run(stop); }};
};

// Frames of all sizes go out and come back, while the connection is lost, dropped, paused and made again.
constexpr std::string_view traffic = R"(
    local ByteBuffer, manager = Velder.ByteBuffer, TarnGame.NetworkManager.Instance
    local isConnected, sent, back = false, 0, 0
    connections, received = 0, 0

    Network = {}
    function Network.OnSocket(id, data)
        if id == 1021 then
            isConnected, sent, back, connections = true, 0, 0, connections + 1
        elseif id >= 1020 and id <= 1023 then
            isConnected = false
        else
            local number, text = data:ReadInt(), data:ReadString()
            assert(number == back and #text == id, "frame " .. number .. " in place of " .. back)
            back, received = back + 1, received + 1
        end
    end

    function Frame(port, random)
        if not isConnected then
            if random % 20 == 0 then manager:SendConnectServer("127.0.0.1", port) end
            return
        end
        for i = 1, random % 10 do
            local size = 1 + random * i % (random % 50 == 0 and 900 or 200)
            local payload, frame = ByteBuffer(), ByteBuffer.GetOrNew()
            payload:WriteInt(sent)
            payload:WriteString(string.rep("x", size))
            frame:WriteRawProto(size, payload:ToBytes())
            manager:SendRawMessage(size, frame)
            sent = sent + 1
        end
        if random % 997 == 0 then manager:Disconnect() end
        if random % 101 == 0 then manager:Pause() else manager:Resume() end
    end)";

// Frames of all sizes go out and come back, while the connection is lost, dropped, paused and made again.
TEST(SocketClientSoak, NothingIsLostOrMixedUpWhileAConnectionLasts) {
    engine::console::SetPrinted(engine::LogKind::Exception);
    Echo echo;
    MessageScripts scripts("");
    auto* manager = engine::SceneObject::Create("start")->AddComponent<TarnGame::NetworkManager>();
    manager->StartRoutine(manager->Init());
    // The script uses a frame's text length as its id, so OnSocket can check one against the
    // other. Lengths run from 1 to 900 and thus never meet the event ids from 1020 on.
    scripts.Run(traffic);
    const engine::script::Function frame = scripts.State().FindFunction("Frame");

    const auto count = [&](const char* name) { return scripts.State().Globals().Get<int>(name); };
    // Without enough connections and frames a quiet run would prove nothing.
    const auto isEnough = [&] { return count("connections") > 10 && count("received") > 10000; };

    std::mt19937 random(2);
    // Runs for SoakSeconds, and up to 600 seconds longer while there is too little traffic. After
    // that it ends anyway and the checks below fail.
    for (engine::Stopwatch watch; watch.Seconds() < (isEnough() ? SoakSeconds() : SoakSeconds() + 600);) {
        frame.Call(echo.Port(), static_cast<int>(random() % 1000000));
        manager->Update();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_GT(count("connections"), 10);
    EXPECT_GT(count("received"), 10000);
}

}  // namespace
