/*
 * Checks how a packed address is taken apart and takes a client connection through its whole life
 * against a local game server. The event manager comes first, then Init, then the factories by
 * name, and only then the connection. Running frames drives it, and clearing the world at the end
 * takes the event centre away again.
 */
#include "messages/net.h"

#include <gtest/gtest.h>

#include "../game_server.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "messages/events/event_center.h"
#include "messages/events/request_events.h"
#include "messages/events/tcp_client_net.h"
#include "messages/events/time_events.h"

namespace {

TEST(Net, ReadsPackedAddresses) {
    std::string ip;
    int port = 0;
    EXPECT_TRUE(Net::ParseIp(72058140028305408, ip, port));
    EXPECT_EQ(ip, "127.0.0.1");
    EXPECT_EQ(port, 8080);
    EXPECT_FALSE(Net::ParseIp(0x0100007F'0000FFFF, ip, port)) << "no port";
    EXPECT_FALSE(Net::ParseIp(0x0100007F'80000000, ip, port)) << "the port counts as signed";
}

TEST(Net, ConnectsAsksAndStops) {
    engine::SceneObject::Create("events")->AddComponent<TarnGame::EventManager>();
    EXPECT_FALSE(Net::Start("Ask"));
    Net::Init();
    Net::Register("Ask", std::make_shared<DefineFactory<tNetEvent>>());
    Net::Register("Closed", std::make_shared<DefaultEventFactory>());
    GameServer server;
    Net::StartConnect("127.0.0.1", server.Port(), false, nullptr, "Closed", "", 1, 60);
    ASSERT_TRUE(server.Accept());
    for (int i = 0; i < 60000 && !Net::gNetEventCenter->NetTool()->IsOk(); ++i) {
        usleep(1000);
        engine::RunFrame(0.001);
    }

    const auto ask = std::dynamic_pointer_cast<tNetEvent>(Net::Start("Ask"));
    // The first round ends the wait through an answer that carries the request's mID, the second
    // by finishing the request itself.
    for (bool isAnswered : {true, false}) {
        Net::msUIWaitEffect = std::make_shared<DefaultEvent>();
        ask->SetFinished(false);
        ask->DoEvent();
        EXPECT_FALSE(Net::msUIWaitEffect->GetFinished());
        const auto answer = std::dynamic_pointer_cast<ResponsionEvent>(Net::Start("ResponsionC2S"));
        answer->mID = ask->mID;
        isAnswered ? (void)answer->DoEvent() : ask->Finish();
        EXPECT_TRUE(Net::msUIWaitEffect->GetFinished());
    }
    engine::RunFrame(0.001);
    EXPECT_EQ(server.Receive(1), "\x07");

    Net::Stop();
    EXPECT_FALSE(Net::gNetEventCenter->NetTool()->IsOk());
    while (!server.ReceiveSome(1000).empty()) {
    }
    Net::msUIWaitEffect = nullptr;
    engine::World::Get().Clear();
    EXPECT_FALSE(Net::Start("Ask")) << "the centre went with its manager";
}

}  // namespace
