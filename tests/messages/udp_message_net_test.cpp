/*
 * Checks how messages are cut into datagrams, put together again in order and dropped when
 * damaged. The first part of a message ends with the count of parts, the code of the message and a
 * 0; later parts end with just the code and their index. Channel records what is delivered and can
 * be fed without a socket, while Peer is a real socket on the same machine. Tests that call Init()
 * with a channel finish with Init(nullptr), since that channel is shared.
 */
#include "messages/udp_message_net.h"

#include <gtest/gtest.h>

#include "../hex.h"
#include "engine/base/format.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "messages/broadcast_udp.h"
#include "messages/events/event_center.h"
#include "messages/events/time_events.h"

namespace {

class Channel : public UDPMessageNet {
  public:
    // The thread has to end here, before the list of delivered messages is destroyed.
    ~Channel() override { EndThread(); }
    void OnReceivePacket(DataBuffer& packet, int size) override {
        delivered.emplace_back(engine::AsText(packet.getData().first(static_cast<size_t>(size))));
    }
    void Take(std::string_view bytes, std::string_view trailer) {
        DataBuffer datagram(1496);
        datagram.write(engine::AsBytes(bytes));
        datagram.write(FromHex(trailer));
        const int size = datagram.tell();
        // The cursor goes back to the start for reading, and the size is passed along because the
        // buffer itself is larger than the datagram.
        datagram.seek(0);
        OnReceiveMsg(datagram, size);
    }
    std::vector<std::string> delivered;
};

using Messages = std::vector<std::string>;

// The other end, on 127.0.0.1.
class Peer {
  public:
    // Port 0 lets the system choose a free port, which Port() then tells.
    Peer() { socket_.Bind({*engine::IpAddress::Parse("127.0.0.1"), 0}, error_); }
    int Port() const { return socket_.Local().port; }
    std::string Receive() {
        std::vector<uint8_t> bytes(2000);
        // A failed or timed-out receive gives an empty string.
        bytes.resize(socket_.Receive(bytes, 60, error_).value_or(0));
        return std::string(engine::AsText(bytes));
    }
    void Send(const engine::EndPoint& to, std::string_view hex) {
        // Only the port of the given address is used; the host is always this machine.
        socket_.Connect({*engine::IpAddress::Parse("127.0.0.1"), to.port}, error_);
        socket_.Send(FromHex(hex), error_);
    }

  private:
    engine::UdpSocket socket_;
    std::string error_;
};

TEST(UdpMessageNet, MessagesGoOutInParts) {
    Peer peer;
    const auto channel = std::make_shared<Channel>();
    UDPMessageNet::Init(channel);
    UDPMessageNet::Connect("127.0.0.1", peer.Port());
    // One byte more than 255 parts of 1480 bytes, so sending all of it is refused below.
    DataBuffer data(255 * 1480 + 1);
    data.write(engine::AsBytes("hello"));
    EXPECT_TRUE(UDPMessageNet::SendDataPacket(data, 5));
    EXPECT_EQ(ToHex(engine::AsBytes(peer.Receive())), "68 65 6C 6C 6F 01 01 00");
    EXPECT_TRUE(UDPMessageNet::SendDataPacket(data, 1481));
    // 1481 bytes make two parts: 1480 with a trailer of 3 bytes, then 1 byte with a trailer of 2.
    // That last byte is followed by code 2 and index 1.
    EXPECT_EQ(peer.Receive().size(), 1483u);
    EXPECT_EQ(ToHex(engine::AsBytes(peer.Receive())), "00 02 01");
    EXPECT_FALSE(UDPMessageNet::SendDataPacket(data, data.size()));
    // Send() passes the bytes on as they are, without a trailer.
    EXPECT_TRUE(UDPMessageNet::Send(data, 2));
    EXPECT_EQ(peer.Receive(), "he");
    UDPMessageNet::Init(nullptr);
}

TEST(UdpMessageNet, ReceivesAgainAfterAStop) {
    Peer peer;
    Channel channel;
    for (int round = 1; round <= 2; ++round) {
        ASSERT_TRUE(channel.StartNet("127.0.0.1", peer.Port()));
        // The second round goes on with code 2, so the order of messages carries over the stop.
        peer.Send(channel.GetLocalAddress(), round == 1 ? "61 01 01 00" : "62 01 02 00");
        // Waits up to 6000 times 10 ms, a minute, but leaves as soon as the message of this round
        // is there.
        for (int i = 0; i < 6000 && channel.delivered.size() < static_cast<size_t>(round); ++i) {
            usleep(10000);
            channel.ProcessReceive();
        }
        channel.StopNet();
    }
    EXPECT_EQ(channel.delivered, (Messages{"a", "b"}));
    EXPECT_FALSE(channel.StartNet("not an address", 1));
}

TEST(UdpMessageNet, PartsAndMessagesAreDeliveredInOrder) {
    Channel channel;
    // Part 2 comes first, then part 0, which alone tells that there are 3 parts. Nothing is
    // delivered until part 1 fills the gap.
    channel.Take("c", "01 02");
    channel.Take("a", "03 01 00");
    EXPECT_TRUE(channel.delivered.empty());
    channel.Take("b", "01 01");
    EXPECT_EQ(channel.delivered, Messages{"abc"});
    channel.Take("d", "01 02 00");
    channel.Take("e", "01 03 00");
    EXPECT_EQ(channel.delivered, (Messages{"abc", "d", "e"}));
}

TEST(UdpMessageNet, CodesBeginAnew) {
    Channel channel;
    // Eight messages are begun, two more than are kept, and the codes run on from 255 to 0.
    for (int code : {250, 251, 252, 253, 254, 255, 0, 1}) {
        channel.Take("x", ToHex(std::vector<uint8_t>{static_cast<uint8_t>(code), 1}));  // part 1 of 2
    }
    // 250 and 251 gave way to 0 and 1; 252 is the oldest now.
    channel.Take("1", "02 01 00");
    EXPECT_TRUE(channel.delivered.empty());
    channel.Take("2", "02 FC 00");
    EXPECT_EQ(channel.delivered, Messages{"2x"});
}

TEST(UdpMessageNet, CutDatagramsAreDropped) {
    Channel channel;
    // These are too short for a trailer: no bytes, one byte, and an index of 0 without the count
    // that must come with it.
    for (std::string_view trailer : {"", "00", "01 00"}) channel.Take("", trailer);
    channel.Take("", "FF 01 00");  // 255 parts that never come
    // This message is whole but stays behind the unfinished one with code 1.
    channel.Take("a", "01 02 00");
    EXPECT_TRUE(channel.delivered.empty());
}

TEST(UdpMessageNet, TheServerTriesTheChannelOut) {
    engine::SceneObject::Create("events")->AddComponent<TarnGame::EventManager>();
    UDPMessageNet::Init(std::make_shared<BroadcastUDP>());
    Peer peer;
    // Both notices carry the same values, with the address and port under different names.
    const auto tell = [&](std::string_view event, std::string_view ip, std::string_view port) {
        const EventPtr notice = EventCenter::Start(event);
        notice->set(ip, "127.0.0.1");
        notice->set(port, peer.Port());
        notice->set("CHECK_CODE", uint64_t(0x0102030405060708));
        EXPECT_TRUE(notice->DoEvent());
    };
    tell("CS_NotifyStartBroadcast", "SERVER_IP", "SERVER_PORT");
    // 100 frames of 0.1 s let ten seconds pass for the channel. Its datagrams wait in the peer's
    // socket and are read afterwards.
    for (int i = 0; i < 100; ++i) engine::RunFrame(0.1);
    tell("CS_NotityConnectUDP", "CHECK_IP", "CHECK_PORT");
    for (std::string_view code : {"01", "02", "03", "04", "05"}) {
        // Four zero bytes, then the trailer: one part, codes 1 to 5, index 0.
        EXPECT_EQ(ToHex(engine::AsBytes(peer.Receive())), engine::Format("00 00 00 00 01 {0} 00", code));
    }
    // The check code arrives low byte first and without a trailer.
    EXPECT_EQ(ToHex(engine::AsBytes(peer.Receive())), "08 07 06 05 04 03 02 01");
    UDPMessageNet::Init(nullptr);
    engine::World::Get().Clear();
}

}  // namespace
