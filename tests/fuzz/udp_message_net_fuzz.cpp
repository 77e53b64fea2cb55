/*
 * Cuts the input into datagrams and hands them to a message net without a socket. The channel adds
 * up the bytes handed in and aborts when a packet comes out that is larger than this sum or can't
 * be read in full.
 */
#include <cstdlib>

#include "messages/udp_message_net.h"

namespace {

class Channel : public UDPMessageNet {
  public:
    // Called here, while OnReceivePacket still leads to this class; in the base's destructor it no
    // longer would.
    ~Channel() override { EndThread(); }
    void OnReceivePacket(DataBuffer& packet, int size) override {
        if (size > received || !packet.readBytes(static_cast<uint32_t>(size))) std::abort();
    }
    int received = 0;
};

}  // namespace

// Datagrams as any peer may send them, each after a byte with its length.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Channel channel;
    std::span<const uint8_t> left(data, size);
    while (!left.empty()) {
        // A length of 200 with 10 bytes behind it gives 10. One byte says at most 255, which fits
        // the buffer of 1496.
        const size_t length = std::min<size_t>(left[0], left.size() - 1);
        DataBuffer datagram(1496);
        datagram.write(left.subspan(1, length));
        datagram.seek(0);
        // Counted before the call, since a packet may come out during it.
        channel.received += static_cast<int>(length);
        channel.OnReceiveMsg(datagram, static_cast<int>(length));
        left = left.subspan(1 + length);
    }
    return 0;
}
