#pragma once
// A UDP channel that the server tries out: it tells the client over the event protocol where to connect to
// and what to send. Make one and pass it to UDPMessageNet::Init.

#include "messages/udp_message_net.h"

class BroadcastUDP : public UDPMessageNet {
  public:
    BroadcastUDP();  // registers the server's events at the global centre
    ~BroadcastUDP() override { EndThread(); }

    void OnReceivePacket(DataBuffer& revPacket, int packetSize) override;
    virtual void OnNotifyStopSendBroadcast() {}
    bool SendTest();  // through the channel in use; false when it was the last one

  private:
    int mSendCount = 0;
};
