#pragma once
// Single datagrams to and from one remote end. One thread may wait for datagrams while the others send.

#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/net/udp_socket.h"

class UDPNet {
  public:
    UDPNet() = default;
    virtual ~UDPNet() = default;
    UDPNet(const UDPNet&) = delete;
    UDPNet& operator=(const UDPNet&) = delete;

    // An address literal, or with bDNS a host name.
    bool InitNet(const std::string& strIPOrDns, int port, bool bDNS);
    bool InitNet(const engine::IpAddress& addr, int port);
    bool InitNet();  // without a remote end: only receives

    bool SendData(std::span<const uint8_t> sendData);
    // The length of the datagram that came, or 0. Below 1 ms it waits until one comes.
    int _AsynReceiveData(std::span<uint8_t> destData, int waitMilSecond);
    int Receive(std::vector<uint8_t>& revData);
    void Close();  // wakes up who waits
    void InitClear() {}
    engine::EndPoint GetLocalAddress() const;

    virtual void Log(std::string_view info) {}  // what went wrong

  private:
    std::shared_ptr<engine::UdpSocket> Socket() const;
    std::shared_ptr<engine::UdpSocket> MakeSocket(bool isV6);

    mutable std::mutex lock;
    std::shared_ptr<engine::UdpSocket> mUdpClient;
};

// Log texts for a collector in the local network. The setting "logCollector" holds its address; without one
// nothing is sent.
class UDPLog : public UDPNet {
  public:
    UDPLog();
    void SendLog(std::string_view info);
};
