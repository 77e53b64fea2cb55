#pragma once
// Datagrams to and from one other end. One thread may wait in Receive while another one sends or closes. A
// call that fails leaves the reason in `error`.

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "engine/net/end_point.h"

namespace engine {

class UdpSocket {
  public:
    explicit UdpSocket(bool isV6 = false);
    ~UdpSocket();
    UdpSocket(const UdpSocket&) = delete;
    UdpSocket& operator=(const UdpSocket&) = delete;

    bool Bind(const EndPoint& local, std::string& error);  // port 0 takes a free one
    // From now on Send goes there, and only what comes from there is received.
    bool Connect(const EndPoint& to, std::string& error);
    void Close();  // wakes up who waits

    bool Send(std::span<const uint8_t> datagram, std::string& error);  // whole or not at all
    // The length of the next datagram, which is more than `into` holds when its end was lost. None when
    // nothing came in time; below 0 seconds it waits for ever.
    std::optional<size_t> Receive(std::span<uint8_t> into, double seconds, std::string& error);

    EndPoint Local() const;
    void SetBufferSizes(int send, int receive);

  private:
    const int handle_;
};

}  // namespace engine
