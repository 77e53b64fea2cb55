#include "messages/udp_net.h"

#include <chrono>
#include <thread>

#include "core/log.h"
#include "engine/base/bytes.h"
#include "engine/base/settings.h"
#include "messages/records/static_define.h"

namespace {

constexpr int socketBuffers = 0x20000;
constexpr size_t longestDatagram = 65535;
constexpr double longestLookUp = 5;  // seconds
constexpr int logPort = 4980;
constexpr size_t longestLog = 1200;

}  // namespace

std::shared_ptr<engine::UdpSocket> UDPNet::Socket() const {
    const std::lock_guard guard(lock);
    return mUdpClient;
}

std::shared_ptr<engine::UdpSocket> UDPNet::MakeSocket(bool isV6) {
    const std::lock_guard guard(lock);
    if (!mUdpClient) {
        mUdpClient = std::make_shared<engine::UdpSocket>(isV6);
        mUdpClient->SetBufferSizes(socketBuffers, socketBuffers);
    }
    return mUdpClient;
}

bool UDPNet::InitNet(const std::string& strIPOrDns, int port, bool bDNS) {
    if (strIPOrDns.empty() || port <= 0 || port > 65535) {
        LOG::logWarn(engine::Format("ERROR UDP IP or port>{0}:{1}", strIPOrDns, port));
        return false;
    }
    if (bDNS) {
        std::string error;
        const std::vector<engine::IpAddress> found = engine::LookUpHost(strIPOrDns, longestLookUp, error);
        return !found.empty() && InitNet(found.front(), port);
    }
    const std::optional<engine::IpAddress> address = engine::IpAddress::Parse(strIPOrDns);
    if (!address) {
        Log("IP is error >" + strIPOrDns);
        return false;
    }
    return InitNet(*address, port);
}

bool UDPNet::InitNet(const engine::IpAddress& addr, int port) {
    std::string error;
    const bool connected = MakeSocket(addr.IsV6())->Connect({addr, static_cast<uint16_t>(port)}, error);
    if (!connected) Log(error);
    return connected;
}

bool UDPNet::InitNet() {
    std::string error;
    const bool bound = MakeSocket(false)->Bind({}, error);
    if (!bound) Log(error);
    return bound;
}

bool UDPNet::SendData(std::span<const uint8_t> sendData) {
    std::string error = "no connection";
    const std::shared_ptr<engine::UdpSocket> socket = Socket();
    if (socket && socket->Send(sendData, error)) return true;
    Log("XXX Error: 发送失败 need size >" + error);
    return false;
}

int UDPNet::_AsynReceiveData(std::span<uint8_t> destData, int waitMilSecond) {
    const std::shared_ptr<engine::UdpSocket> socket = Socket();
    if (!socket) {
        std::this_thread::sleep_for(std::chrono::milliseconds(waitMilSecond));
        return 0;
    }
    std::string error;
    const std::optional<size_t> size =
        socket->Receive(destData, waitMilSecond < 1 ? -1 : waitMilSecond / 1000.0, error);
    if (!error.empty()) Log("UDP Rev Error: >" + error);
    if (!size) return 0;
    if (*size > destData.size()) {
        Log("XXX Error: 接收缓存已满");
        return 0;
    }
    return static_cast<int>(*size);
}

int UDPNet::Receive(std::vector<uint8_t>& revData) {
    if (!Socket()) return 0;
    std::vector<uint8_t> datagram(longestDatagram);
    const int size = _AsynReceiveData(datagram, 0);
    datagram.resize(static_cast<size_t>(size));
    if (size > 0) revData = std::move(datagram);
    return size;
}

void UDPNet::Close() {
    const std::lock_guard guard(lock);
    if (mUdpClient) mUdpClient->Close();
    mUdpClient = nullptr;
}

engine::EndPoint UDPNet::GetLocalAddress() const {
    const std::shared_ptr<engine::UdpSocket> socket = Socket();
    return socket ? socket->Local() : engine::EndPoint();
}

UDPLog::UDPLog() {
    const std::string address = engine::Settings::Text("logCollector");
    if (!address.empty()) InitNet(address, logPort, false);
}

void UDPLog::SendLog(std::string_view info) {
    const std::string bytes = StaticDefine::GetBytes(info);
    SendData(engine::AsBytes(std::string_view(bytes).substr(0, longestLog)));
}
