/*
 * Tests NetworkManager by what a script gets to see, frame by frame, and by a real connection to a
 * local GameServer. Events go in through AddEvent, come out when a frame runs, and are read back
 * as text from MessageScripts. The log test also reads the file that PrintLog leaves behind.
 */
#include "net/network_manager.h"

#include <gtest/gtest.h>

#include "../game_server.h"
#include "../message_scripts.h"
#include "engine/application.h"
#include "engine/base/file.h"
#include "engine/frame.h"
#include "engine/scene/world.h"

using TarnGame::NetworkManager;
using Velder::ByteBuffer;

namespace {

class NetworkManagerTest : public testing::Test {
  protected:
    // Takes the record after the frame, so the result holds what arrived since the last call.
    std::string NextFrame() {
        engine::RunFrame(0.01);
        return scripts.TakeReceived();
    }

    MessageScripts scripts;
    NetworkManager* manager = engine::SceneObject::Create("start")->AddComponent<NetworkManager>();
};

TEST_F(NetworkManagerTest, EventsWaitWhilePausedAndGoWithTheirConnection) {
    EXPECT_FALSE(std::as_const(*manager).Paused());
    for (const int id : {1025, 1026, 1027}) manager->AddEvent(id, std::make_shared<ByteBuffer>());
    // The pause comes from inside the handler of 1026, so 1027 has to stay queued within the same
    // frame.
    scripts.Run("function onMessage(id) if id == 1026 then TarnGame.NetworkManager.Instance:Pause() end end");
    EXPECT_EQ(NextFrame(), "1025 1026 ");
    EXPECT_EQ(NextFrame(), "");
    manager->Resume();
    EXPECT_EQ(NextFrame(), "1027 ");

    scripts.Run("function onMessage() error('broken') end");
    for (const int id : {1025, 1026}) manager->AddEvent(id, std::make_shared<ByteBuffer>());
    EXPECT_EQ(NextFrame(), "1025 1026 ") << "a handler that fails delays no other message";
    scripts.Run("onMessage = nil");

    // The first event is queued before Disconnect and the second before a new attempt to connect.
    // Neither may reach the script.
    manager->AddEvent(1022, std::make_shared<ByteBuffer>());
    manager->Disconnect();
    manager->AddEvent(1022, std::make_shared<ByteBuffer>());
    manager->SendConnectServer("no address", 1);
    EXPECT_EQ(NextFrame(), "");
}

TEST_F(NetworkManagerTest, TheSizeLogNamesWhatWentOverTheWire) {
    engine::Application::SetFolders("", testing::TempDir());
    manager->StartRoutine(manager->Init());
    EXPECT_GE(manager->InitProgress(), 1);
    GameServer server;
    manager->SendConnectServer("127.0.0.1", server.Port());
    ASSERT_TRUE(server.Accept());

    // The first buffer held 100 bytes before it went back to the pool. If the next one reuses it,
    // the log must still say 6: 4 of header and 2 of payload.
    scripts.Run(R"(
        local old = Velder.ByteBuffer()
        old:WriteRawProto(7, string.rep("x", 96))
        Velder.ByteBuffer.PushFree(old)
        local buffer = Velder.ByteBuffer.GetOrNew()
        buffer:WriteRawProto(8, "12")
        TarnGame.NetworkManager.Instance:SendRawMessage(8, buffer))");
    EXPECT_EQ(server.Receive(6).size(), 6u);
    std::string received;
    const auto waitFor = [&](std::string_view last) {
        for (int i = 0; i < 6000 && !received.ends_with(last); ++i) {
            received += NextFrame();
            usleep(10000);
        }
    };
    waitFor("1021 ");  // a message that arrives in the same frame would come first
    // The header is 1500 and 7 in little-endian order, and the 7 counts the header too. The
    // literal is split because "abc" would otherwise be read as more hex digits, and it needs its
    // length because of the zero byte.
    server.Send(
        std::string_view("\xDC\x05\x07\x00"
                         "abc",
                         7));
    waitFor("abc ");
    EXPECT_EQ(received, "1021 1500:abc ");

    manager->PrintLog();
    std::string log = engine::ReadFile(testing::TempDir() + "netlog.txt").value_or("");
    // Time stamps differ from run to run, so what follows a tab and starts with "20" is replaced
    // up to the end of its line. The new text doesn't match the search, so the loop moves on.
    for (size_t at = 0; (at = log.find("\t20", at)) != log.npos;)
        log.replace(at, log.find('\n', at) - at, "\ttime");
    EXPECT_EQ(log, "begin recv\n\n1500\t7\ttime\nend recv\n\n\n\nbegin send\n\n8\t6\ttime\nend send\n\n");
}

TEST_F(NetworkManagerTest, HostNamesBecomeAddresses) {
    EXPECT_EQ(manager->ResolveDNS("127.0.0.1"), "127.0.0.1");
    const std::string local = manager->ResolveDNS("localhost");
    EXPECT_TRUE(local == "127.0.0.1" || local == "::1") << local;
    // A DNS name can't be 300 characters long, so this fails with or without a network.
    EXPECT_EQ(manager->ResolveDNS(std::string(300, 'x')), "");
}

}  // namespace
