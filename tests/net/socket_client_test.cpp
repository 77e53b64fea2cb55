/*
 * Tests SocketClient against a local GameServer, and InputBuffer by itself. The fixture is the
 * receiver of the client's events and answers: events are kept as text in a list, while messages
 * and answers go into the record of MessageScripts. Nothing is delivered to the scripts until a
 * test calls Process, so most tests alternate between sending bytes and running frames. Some feed
 * bytes in through TakeReceived and need no connection.
 */
#include "net/socket_client.h"

#include <gtest/gtest.h>

#include "../game_server.h"
#include "../hex.h"
#include "../message_scripts.h"
#include "allocations.h"
#include "engine/base/format.h"
#include "engine/base/time.h"
#include "messages/answer_receiver.h"
#include "messages/input_buffer.h"
#include "net/protocal.h"

using TarnGame::Protocal;
using TarnGame::SocketClient;
using Velder::ByteBuffer;

namespace {

std::string Bytes(std::string_view hex) {
    return std::string(engine::AsText(FromHex(hex)));
}
std::string Hex(std::string_view bytes) {
    return ToHex(engine::AsBytes(bytes));
}

class SocketClientTest : public testing::Test, TarnGame::ISocketEvents, TarnGame::IAnswerReceiver {
  protected:
    void SetUp() override {
        TarnGame::IAnswerReceiver::current = this;
        client.OnRegister();
    }
    // After this no event may arrive any more, since events and eventLock are declared after
    // client and so are destroyed before it.
    void TearDown() override {
        client.OnRemove();
        TarnGame::IAnswerReceiver::current = nullptr;
    }

    // The lock allows calls from a thread other than the test's. The text is the id and the data
    // in hex, so an event without data is "1021:".
    void AddEvent(int32_t id, std::shared_ptr<ByteBuffer> data) override {
        const std::lock_guard lock(eventLock);
        events.push_back(engine::Format("{0}:{1}", id, Hex(data->Written())));
    }
    // Uses the Lua state without a lock, so it has to be called on the test's thread.
    void OnAnswer(uint16_t serial, ByteBuffer& answer) override {
        scripts.Keep(engine::Format("answer {0}:{1}", serial, answer.ReadRawBuffer()));
    }

    // Returns a copy, which stays valid when the lock is released.
    std::vector<std::string> Events() {
        const std::lock_guard lock(eventLock);
        return events;
    }
    // Waits for the connected event and removes it, so a test starts with an empty list. It must
    // be the only event, so older ones have to be cleared before connecting again.
    void Connect() {
        client.ConnectServer("127.0.0.1", server.Port());
        ASSERT_TRUE(server.Accept());
        ASSERT_TRUE(RunUntil([&] { return !Events().empty(); }));
        ASSERT_EQ(Events(), std::vector<std::string>{"1021:"});
        ClearEvents();
    }
    void ClearEvents() {
        const std::lock_guard lock(eventLock);
        events.clear();
    }
    // Calls Process at least once before it looks at the condition, and gives up after 6000 rounds
    // of 10 ms, about a minute.
    template <class Condition>
    bool RunUntil(Condition condition) {
        for (int frame = 0; frame < 6000; ++frame) {
            client.Process();
            if (condition()) return true;
            usleep(10000);
        }
        return false;
    }
    // Waits for the length and then compares the text, so a wrong message fails at once instead of
    // after a minute. On success the record is emptied for the next check.
    bool Receives(const std::string& messages) {
        return RunUntil([&] { return scripts.Received().size() >= messages.size(); }) &&
               scripts.TakeReceived() == messages;
    }
    void SendFrame(uint16_t id, std::string_view payload) {
        std::shared_ptr<ByteBuffer> frame = ByteBuffer::GetOrNew();
        frame->WriteRawProto(id, payload);
        client.SendRawMessage(frame);
    }

    GameServer server;
    SocketClient client{*this};
    MessageScripts scripts;

  private:
    std::mutex eventLock;
    std::vector<std::string> events;
};

TEST_F(SocketClientTest, FramesGoBothWays) {
    SendFrame(1, "dropped by a new connection");
    client.ConnectServer("127.0.0.1", server.Port());
    SendFrame(1500, "abc");  // waits until it is connected
    ASSERT_TRUE(server.Accept());
    // 1500 is 0x05DC, and 7 is 4 bytes of header plus 3 of text. That these bytes come first shows
    // that the frame sent before connecting is gone.
    EXPECT_EQ(Hex(server.Receive(7)), "DC 05 07 00 61 62 63");

    // A block has the length first, and it counts what follows: 2 bytes of id and 2 of text make
    // 4.
    ByteBuffer block;
    block.WriteProtoString(1500, "hi");
    client.SendMessage(block);
    EXPECT_EQ(Hex(server.Receive(6)), "04 00 DC 05 68 69");

    // Five frames in one go: two messages, two with id 0, which are answers and carry a serial
    // before their text, and the start of a last one that breaks off in the middle of its length.
    server.Send(
        Bytes("DC 05 07 00 61 62 63 DC 05 04 00 00 00 09 00 01 00 78 79 7A 00 00 06 00 02 00 DC 05 07"));
    ASSERT_TRUE(Receives("1500:abc 1500: answer 1:xyz answer 2: "));
    server.Send(Bytes("00 61 62 64"));
    ASSERT_TRUE(Receives("1500:abd "));
    EXPECT_EQ(client.RemoteEndPoint(), "127.0.0.1:" + std::to_string(server.Port()));
}

// The data of these events is their own id, low byte first: FF 03 is 1023.
const std::vector<std::string> lost{"1023:FF 03", "1022:FE 03"};
const std::vector<std::string> notConnected{"1023:FF 03", "1020:FC 03"};

TEST_F(SocketClientTest, ALostConnectionIsReportedAndTheNextOneServes) {
    Connect();
    client.SendMessage(*std::make_shared<ByteBuffer>());
    server.Send(Bytes("DC 05 04 00"));
    server.Leave();
    // Lets the end of the connection arrive behind the message before any frame runs.
    usleep(200000);
    EXPECT_TRUE(Receives("1500: ")) << "what it said before it left";
    ASSERT_TRUE(RunUntil([&] { return Events().size() == 2; })) << "also by who sends nothing";
    EXPECT_EQ(Events(), lost);
    EXPECT_EQ(client.RemoteEndPoint(), std::nullopt);

    ClearEvents();
    Connect();
    server.Send(Bytes("DC 05 04 00"));
    EXPECT_TRUE(Receives("1500: "));
    client.Close();
    client.Close();
    // Closing on purpose reports 1023 without 1022, and closing twice reports it once.
    EXPECT_EQ(Events(), std::vector<std::string>{"1023:FF 03"});
}

TEST_F(SocketClientTest, TheServersLastWordsOutlastAPause) {
    Connect();
    scripts.Run("function onMessage() TarnGame.SocketClient.Self:Pause() end");
    server.Send(Bytes("01 00 04 00 02 00 04 00"));
    ASSERT_TRUE(RunUntil([&] { return client.Paused(); }));
    server.Leave();
    // Sending to a peer that has left can succeed at first; an error shows up only on a later
    // attempt, hence several frames with pauses.
    for (int i = 0; i < 4; ++i) {  // which shows the client that nobody is there
        SendFrame(1, "");
        usleep(100000);
    }
    client.Resume();
    EXPECT_TRUE(Receives("1: 2: "));
    // The handler is still in place and has paused the client again at message 2, so the loss is
    // reported only after another Resume.
    client.Resume();
    EXPECT_TRUE(RunUntil([&] { return Events() == lost; }));
}

TEST_F(SocketClientTest, AnAttemptThatFailsIsReported) {
    client.ConnectServer("localhost", server.Port());
    EXPECT_TRUE(Events().empty()) << "names are not looked up here";
    // Nothing is expected to listen on port 1, so the attempt is refused.
    client.ConnectServer("127.0.0.1", 1);
    EXPECT_TRUE(RunUntil([&] { return Events().size() == 2; }));
    EXPECT_EQ(Events(), notConnected);
}

TEST_F(SocketClientTest, AnAttemptEndsAfterTwoSecondsOfFrames) {
    // With its queue full, a listener answers nobody.
    std::vector<GameServer::Caller> callers(GameServer::queueLength + 1);
    for (GameServer::Caller& caller : callers) caller.Call(server.Port());
    client.ConnectServer("127.0.0.1", server.Port());
    // With a scale of 0 game time stands still, so the limit has to be measured in unscaled time.
    engine::Time::SetScale(0);  // as scripts may
    // Nine frames of 0.25 seconds make 2.25, and still nothing is reported; the next Process does
    // it.
    for (int frame = 0; frame < 9; ++frame) {
        engine::Time::BeginFrame(0.25);
        client.Process();
    }
    EXPECT_TRUE(Events().empty());
    client.Process();
    EXPECT_EQ(Events(), notConnected);
}

TEST_F(SocketClientTest, FramesWithImpossibleLengthsEndTheConnection) {
    // A length counts the 4 bytes of header, so 3 and 0 are too small. With id 0 a serial of 2
    // bytes must follow, which makes 5 too small as well.
    for (std::string_view frame : {"01 00 03 00", "01 00 00 00", "00 00 05 00 01", "00 00 00 00"}) {
        Connect();
        server.Send(Bytes("DC 05 04 00") + Bytes(frame) + Bytes("DC 05 04 00"));
        EXPECT_TRUE(RunUntil([&] { return Events().size() == 2; })) << frame;
        EXPECT_EQ(Events(), lost) << frame;
        EXPECT_EQ(scripts.TakeReceived(), "1500: ") << "only what came before it";
        ClearEvents();
    }
}

TEST_F(SocketClientTest, AFrameTakesAHundredMessagesAndPausesAtOnce) {
    std::string frames;
    for (int i = 0; i < 101; ++i) frames += Bytes("01 00 04 00");
    // Puts bytes in as if they had come from the socket.
    client.TakeReceived(engine::AsBytes(frames));
    scripts.Run("function onMessage() TarnGame.SocketClient.Self:Pause() end");
    client.Process();
    // A second frame shows that the pause holds beyond the one in which it began.
    client.Process();
    EXPECT_EQ(scripts.TakeReceived(), "1: ");
    scripts.Run("onMessage = nil");
    client.Resume();
    client.Process();
    // Each message leaves the 3 characters "1: ", and the 100 left of 101 just fit into one frame.
    EXPECT_EQ(scripts.TakeReceived().size(), 3u * 100);

    // With 101 waiting and no pause, the last one is left for the next frame.
    client.TakeReceived(engine::AsBytes(frames));
    client.Process();
    EXPECT_EQ(scripts.TakeReceived().size(), 3u * 100);
    client.Process();
    EXPECT_EQ(scripts.TakeReceived(), "1: ");
}

TEST_F(SocketClientTest, AMessageThatFailsHoldsUpNoOther) {
    std::string frames;
    // 51 messages stay below the limit of 100 per frame, so a single Process has to reach the
    // last.
    for (int i = 0; i < 50; ++i) frames += Bytes("01 00 04 00");
    client.TakeReceived(engine::AsBytes(frames + Bytes("02 00 04 00")));
    scripts.Run("function onMessage(id) if id == 1 then error 'no' end end");
    client.Process();
    EXPECT_TRUE(scripts.TakeReceived().ends_with("1: 2: "));
}

TEST_F(SocketClientTest, TheLongestFrameArrivesWhole) {
    Connect();
    // With the header this makes 65535, the most that two bytes of length can say. The empty
    // message behind it shows that the next frame is found at the right place.
    const std::string payload(65531, 'x');
    server.Send(Bytes("DC 05 FF FF") + payload + Bytes("DC 05 04 00"));
    EXPECT_TRUE(Receives("1500:" + payload + " 1500: "));
}

TEST_F(SocketClientTest, AWarmConnectionTakesNoMemory) {
    scripts.Run("function Network.OnSocket(id, data) return data:ReadInt() end");
    const std::string frame = Bytes("01 00 08 00 01 02 03 04");
    Connect();
    const auto calm = client.Hold();  // the test does what the threads would, in the same order each time
    size_t before = 0;
    for (int round = 0; round < 20; ++round) {
        // The first ten rounds may allocate while buffers and pools fill up; the last ten may not.
        if (round == 10) before = Allocations();
        // 50 messages are less than a frame takes, so Process can empty the queue in each round.
        for (int i = 0; i < 50; ++i) {
            client.TakeReceived(engine::AsBytes(frame));
            SendFrame(1, "1234");
        }
        client.Process();
        client.SendQueued();
    }
    EXPECT_EQ(Allocations(), before);
}

TEST(InputBuffer, GrowsOnlyToItsLimitAndKeepsTheOrder) {
    InputBuffer ring(10);
    const std::vector<uint8_t> ten = FromHex("00 01 02 03 04 05 06 07 08 09");
    EXPECT_EQ(ring.write(ten, 8), 8);
    EXPECT_EQ(ring.Size(), 10);
    ring.Skip(8);
    EXPECT_EQ(ring.write(ten, 10), 10);
    EXPECT_EQ(ring.Size(), 12);
    std::vector<uint8_t> taken(4);
    // Copies 3 bytes to position 1 of the result, so the first 00 is the untouched one.
    EXPECT_TRUE(ring.Peek(taken, 1, 3));
    EXPECT_EQ(ToHex(taken), "00 00 01 02");
    EXPECT_FALSE(ring.Peek(taken, 1, 4)) << "no room in the result";
    EXPECT_FALSE(ring.Skip(11));

    const std::vector<uint8_t> many(InputBuffer::MAX_DATA_BUFFER_SIZE);
    // One byte too many is refused as a whole: nothing is written and the 10 bytes remain.
    EXPECT_EQ(ring.write(many, ring.Room() + 1), 0);
    EXPECT_EQ(ring.DataSize(), 10);
    const int room = ring.Room();
    EXPECT_EQ(ring.write(many, room), room);
    EXPECT_EQ(ring.Room(), 0);
}

}  // namespace
