// 100,000 frames of 64 bytes between the scripts and the system, against the bare minimum.

#include <lua.hpp>
#include <thread>

#include "../tests/game_server.h"
#include "../tests/message_scripts.h"
#include "compare.h"
#include "net/socket_client.h"

namespace {

// Both benchmarks repeat their work this often within a single measured call, on the engine's side
// and on the bare one.
constexpr int turns = 1000;
constexpr int framesInTurn = TarnGame::SocketClient::_maxMsgNumPerFrame;
constexpr int frameSize = 64;

// Each frame begins with a 16-bit message number and a 16-bit length that counts the four header
// bytes too. With 1500 and 64 the bytes are DC 05 40 00, followed by 60 zeros of payload.
std::vector<uint8_t> Frames() {
    std::vector<uint8_t> frames(framesInTurn * frameSize);
    for (size_t i = 0; i < frames.size(); i += frameSize) {
        engine::PutLittle<uint16_t>(&frames[i], 1500);
        engine::PutLittle<uint16_t>(&frames[i + 2], frameSize);
    }
    return frames;
}

// Drops the events, so nothing piles up beside the frames being measured.
struct NoEvents : TarnGame::ISocketEvents {
    void AddEvent(int32_t, std::shared_ptr<Velder::ByteBuffer>) override {}
};

// From the receive buffer to a script function, against copying the payloads out and calling it barely.
void ReceiveFrames(benchmark::State& state) {
    const std::vector<uint8_t> frames = Frames();
    // The script function has an empty body, which leaves the way to it as the thing measured.
    const MessageScripts scripts("Network = {OnSocket = function(id, data) end}");
    NoEvents events;
    TarnGame::SocketClient client(events);

    std::vector<uint8_t> buffer(frames.size()), payload(frameSize);
    lua_State* L = luaL_newstate();
    (void)luaL_dostring(L, "return function(id, data) end");
    // From here on index 1 holds the function returned by the chunk and index 2 this userdata,
    // which takes the place of the data argument. The loop below relies on both staying there.
    lua_newuserdata(L, 8);

    Compare(
        state,
        [&] {
            for (int turn = 0; turn < turns; ++turn) {
                client.TakeReceived(frames);
                client.Process();
            }
        },
        [&] {
            for (int turn = 0; turn < turns; ++turn) {
                std::copy(frames.begin(), frames.end(), buffer.begin());
                for (size_t i = 0; i < buffer.size(); i += frameSize) {
                    // Skips the header and copies the remaining 60 bytes, into the same vector for
                    // each frame.
                    std::copy_n(&buffer[i + 4], frameSize - 4, payload.begin());
                    // Function, number and data are pushed as copies; lua_pcall takes all three
                    // off and asks for no results, so the stack is back at two entries for the
                    // next frame.
                    lua_pushvalue(L, 1);
                    lua_pushinteger(L, engine::GetLittle<uint16_t>(&buffer[i]));
                    lua_pushvalue(L, 2);
                    lua_pcall(L, 2, 0, 0);
                }
            }
        });
    lua_close(L);
}
BENCHMARK(ReceiveFrames)->Iterations(51);

// What a script needs to send a message, written by hand for this one purpose: a function that checks its
// object for each step, and a lock where the send thread looks in.
struct BareSender {
    // The metatable stays at index 1 throughout. In each round the userdata holding this becomes
    // the upvalue of the function, which in turn is taken off by lua_setglobal, so the next round
    // finds the stack as before.
    BareSender() {
        luaL_openlibs(L);
        luaL_newmetatable(L, kind);
        for (const luaL_Reg& entry : {luaL_Reg{"GetOrNew", GetOrNew}, {"Write", Write}, {"Send", Send}}) {
            *static_cast<BareSender**>(lua_newuserdata(L, sizeof this)) = this;
            lua_pushvalue(L, 1);
            lua_setmetatable(L, -2);
            lua_pushcclosure(L, entry.func, 1);
            lua_setglobal(L, entry.name);
        }
    }
    ~BareSender() { lua_close(L); }

    // The userdata holds only a pointer to the sender, hence the double dereference. An argument
    // of another kind raises a Lua error instead of returning.
    static BareSender& Check(lua_State* L) {
        return **static_cast<BareSender**>(luaL_checkudata(L, 1, kind));
    }
    // Hands out the userdata kept in the upvalue, the same one at each call, so getting a buffer
    // allocates nothing.
    static int GetOrNew(lua_State* L) {
        lua_pushvalue(L, lua_upvalueindex(1));
        return 1;
    }
    // Arguments are the object, the number and the text. A text of 60 bytes gives a frame of 64,
    // with 64 in the length field, as in Frames(). The vector is used again for each message.
    static int Write(lua_State* L) {
        std::vector<uint8_t>& frame = Check(L).frame;
        size_t size;
        const char* text = luaL_checklstring(L, 3, &size);
        frame.resize(size + 4);
        engine::PutLittle(&frame[0], static_cast<uint16_t>(luaL_checkinteger(L, 2)));
        engine::PutLittle(&frame[2], static_cast<uint16_t>(frame.size()));
        std::memcpy(&frame[4], text, size);
        return 0;
    }
    // Appends a copy of the frame, so the next Write may overwrite it while out goes on
    // collecting.
    static int Send(lua_State* L) {
        BareSender& self = Check(L);
        const std::lock_guard guard(self.lock);
        self.out.insert(self.out.end(), self.frame.begin(), self.frame.end());
        return 0;
    }

    static constexpr const char* kind = "sender";
    // Created by its initializer and therefore ready when the constructor body runs.
    lua_State* L = luaL_newstate();
    std::mutex lock;
    std::vector<uint8_t> frame, out;
};

// Takes whatever comes.
class Sink {
  public:
    int Port() const { return server_.Port(); }
    void Accept() {
        server_.Accept();
        // The thread reads until Receive returns nothing. As thread_ is declared after server_, it
        // is destroyed, and so joined, before the server it reads from.
        thread_ = std::jthread([this] {
            while (!server_.Receive(65536).empty()) {
            }
        });
    }

  private:
    GameServer server_;
    std::jthread thread_;
};

// From a script to the system, 100 frames at once, against the same script on hand-written functions.
void SendFrames(benchmark::State& state) {
    MessageScripts scripts("");
    NoEvents events;
    TarnGame::SocketClient client(events);
    Sink sink, bareSink;
    client.ConnectServer("127.0.0.1", sink.Port());
    sink.Accept();
    while (!client.RemoteEndPoint()) client.ReadArrived();
    client.ReadArrived();
    // The script looks this global up each time it sends, so it has to be set before the first
    // call.
    scripts.State().Globals().Set("client", &client);
    // The chunk runs once and returns the inner function; GetOrNew and the payload are kept as
    // upvalues, so string.rep is not part of the measurement.
    const auto send = scripts.State().RunText<engine::script::Function>(R"(
        local GetOrNew, payload = Velder.ByteBuffer.GetOrNew, string.rep("x", 60)
        return function()
            for i = 1, 100 do
                local buffer = GetOrNew()
                buffer:WriteRawProto(1500, payload)
                client:SendRawMessage(buffer)
            end
        end)",
                                                                        "bench");
    BareSender bare;
    (void)luaL_dostring(bare.L, R"(
        local payload = string.rep("x", 60)
        return function()
            for i = 1, 100 do
                local buffer = GetOrNew()
                Write(buffer, 1500, payload)
                Send(buffer)
            end
        end)");
    std::string error;
    const auto socket = engine::TcpSocket::Connect(
        {*engine::IpAddress::Parse("127.0.0.1"), static_cast<uint16_t>(bareSink.Port())}, error);
    bareSink.Accept();

    Compare(
        state,
        [&] {
            // Each turn queues 100 messages from the script and then sends them, which makes
            // 100,000 messages in 1000 turns.
            for (int turn = 0; turn < turns; ++turn) {
                send.Call();
                client.SendQueued();
            }
        },
        [&] {
            for (int turn = 0; turn < turns; ++turn) {
                // Calls a copy, because lua_pcall removes what it calls and the function has to
                // stay on top for the next turn.
                lua_pushvalue(bare.L, -1);
                lua_pcall(bare.L, 0, 0, 0);
                // One turn has gathered 100 * 64 = 6400 bytes, sent together. Clearing keeps the
                // vector's memory for the next turn.
                socket->Send(bare.out, 1);
                bare.out.clear();
            }
        });
    // The sinks' threads read until nothing more comes, and their destructors wait for them, so
    // both connections are closed before the function ends.
    client.Close();
    socket->Close();
}
BENCHMARK(SendFrames)->Iterations(51);

}  // namespace
