/*
 * Answers three events of the server on the client's UDP channel. The constructor registers a
 * factory under each event's name; two of the handlers take an address and port from the event's
 * fields, connect through the static UDPMessageNet calls and send at once. Starting a broadcast
 * sends one zero and leaves the further ones to a callback, which counts them in the channel
 * itself.
 */
#include "messages/broadcast_udp.h"

#include "engine/base/console.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"

namespace {

constexpr int tests = 4;
constexpr float secondsBetweenTests = 2;

void SendZero() {
    DataBuffer data;
    data.write<int32_t>(0);
    UDPMessageNet::SendDataPacket(data, data.tell());
}

std::shared_ptr<BroadcastUDP> ChannelInUse() {
    // Null when no channel is installed or it is of another type, so the handlers test the result
    // before they use it.
    return std::dynamic_pointer_cast<BroadcastUDP>(UDPMessageNet::msUDPMsgNet);
}

class CS_NotifyStartBroadcast : public DefaultNetEvent {
  public:
    bool _DoEvent() override {
        UDPMessageNet::Connect(get("SERVER_IP"), get("SERVER_PORT"));
        SendZero();
        if (const auto channel = ChannelInUse()) {
            // The callback holds the channel by shared_ptr, so the channel lives at least as long
            // as the callback.
            EventCenter::WaitUpdate([channel] { return channel->SendTest(); }, secondsBetweenTests);
        }
        return true;
    }
};

class CS_NotityConnectUDP : public DefaultNetEvent {
  public:
    bool _DoEvent() override {
        UDPMessageNet::Connect(get("CHECK_IP"), get("CHECK_PORT"));
        DataBuffer data;
        data.write(get("CHECK_CODE").UInt64());
        UDPMessageNet::Send(data, data.tell());
        return true;
    }
};

class CS_NotifyStopSendBroadcast : public DefaultNetEvent {
  public:
    bool _DoEvent() override {
        if (const auto channel = ChannelInUse()) channel->OnNotifyStopSendBroadcast();
        return true;
    }
};

}  // namespace

BroadcastUDP::BroadcastUDP() {
    EventCenter::StaticRegister("CS_NotifyStartBroadcast",
                                std::make_shared<DefineFactory<CS_NotifyStartBroadcast>>());
    EventCenter::StaticRegister("CS_NotityConnectUDP",
                                std::make_shared<DefineFactory<CS_NotityConnectUDP>>());
    EventCenter::StaticRegister("CS_NotifyStopSendBroadcast",
                                std::make_shared<DefineFactory<CS_NotifyStopSendBroadcast>>());
}

void BroadcastUDP::OnReceivePacket(DataBuffer&, int packetSize) {
    engine::Log("Rev udp data size >{0}", packetSize);
}

bool BroadcastUDP::SendTest() {
    SendZero();
    // Counts first, then compares: calls 1 to 3 return true, and the fourth sends its zero and
    // returns false.
    return ++mSendCount < tests;
}
