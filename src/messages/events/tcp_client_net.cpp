/*
 * Keeps one TCP socket to one remembered address and moves bytes between it and the buffers of the
 * base class. Connect and ConnectDNS settle the address and begin an attempt; Process, called
 * again and again, notices that it succeeded and from then on sends, receives and cuts packets. A
 * socket without mIsOk is an attempt under way. Disconnect ends things quietly, while Close also
 * decides whether OnClose runs.
 */
#include "messages/events/tcp_client_net.h"

#include "engine/base/format.h"

bool TcpClientNet::Connect(const std::string& strIp, int port) {
    Log(engine::Format("Begin connect to ip >{0}>Port>{1}", strIp, port));
    mPort = port;
    const auto address = engine::IpAddress::Parse(strIp);
    // The range check on the port also keeps the cast to 16 bits in ReConnect from losing digits.
    if (!address || port < 0 || port > UINT16_MAX) {
        Log(engine::Format("IP is error >{0}>Port>{1}", strIp, port));
        return false;
    }
    mIP = address;
    ReConnect();
    return true;
}

bool TcpClientNet::ConnectDNS(const std::string& urlDNS, int port) {
    constexpr double patience = 5;
    mPort = port;
    std::string error;
    const std::vector<engine::IpAddress> addresses = engine::LookUpHost(urlDNS, patience, error);
    if (addresses.empty() || port < 0 || port > UINT16_MAX) {
        Log(addresses.empty() ? error : engine::Format("the port {0} is out of range", port));
        return false;
    }
    mIP = addresses[0];
    ReConnect();
    return true;
}

void TcpClientNet::ReConnect() {
    constexpr int socketBuffers = 64 * 1024;
    if (!mIP) {
        Log("ip or url is error");
        return;
    }
    // Sets mIsOk back to false as well, so Process reports the new connection through SetOk once
    // more.
    Disconnect();
    std::string error;
    mTcpClient = engine::TcpSocket::Connect({*mIP, static_cast<uint16_t>(mPort)}, error);
    if (mTcpClient) {
        mTcpClient->SetBufferSizes(socketBuffers, socketBuffers);
    } else {
        Log(error);
    }
}

void TcpClientNet::Disconnect() {
    mIsOk = false;
    if (mTcpClient) mTcpClient->Close();
    mTcpClient = nullptr;
    InitClear();
}

// What came before the other side closed is still delivered.
void TcpClientNet::Process(float) {
    if (!mTcpClient) return;
    if (!mIsOk) {
        if (!mTcpClient->IsConnected()) return;  // the attempt's event keeps the time
        Log("Connect succeed");
        SetOk(true);
    }
    mSendBuffer._NetSend(*this);
    // Kept for the comparison at the end: a packet's event may reconnect, and the end of the old
    // socket must not close the new one.
    const std::shared_ptr<engine::TcpSocket> socket = mTcpClient;
    if (!socket || !mIsOk) return;  // an event has ended it, or begun another attempt
    const bool isOpen = Receive();
    _ReceivePacket();
    if (!isOpen && socket == mTcpClient) Close(true);
}

bool TcpClientNet::Receive() {
    uint8_t block[16 * 1024];
    // A full buffer ends the loop with true, and the rest waits in the socket for the next
    // Process. With room for 20,000 bytes the reads ask for at most 16,384 and then 3,616.
    while (const int room = std::min<int>(mRevBuffer.Room(), sizeof block)) {
        const auto count = mTcpClient->Receive({block, static_cast<size_t>(room)});
        if (!count) return false;
        if (*count == 0) break;
        mRevBuffer.write(block, static_cast<int>(*count));
    }
    return true;
}

size_t TcpClientNet::tryWrite(std::span<const uint8_t> data) {
    if (!mTcpClient) return 0;
    const auto count = mTcpClient->Send(data);
    if (count) return *count;
    // The error has to be read before Close, which sets mTcpClient to null.
    Log(mTcpClient->Error());
    Close(true);
    return 0;
}

std::optional<engine::EndPoint> TcpClientNet::GetLocalPoint() const {
    return mTcpClient ? std::optional(mTcpClient->Local()) : std::nullopt;
}

void TcpClientNet::SetPortReuse(bool bReuse) {
    if (mTcpClient) mTcpClient->SetAddressReuse(bReuse);
}

void TcpClientNet::SetOk(bool bOk) {
    // OnConnect runs only on the change from false to true, so a repeated SetOk(true) tells nobody
    // twice.
    if (!std::exchange(mIsOk, bOk) && bOk) OnConnect();
}

void TcpClientNet::Close(bool bRunCloseEvent) {
    // Comes before OnClose, so that a handler may call ReConnect without losing its new socket
    // here.
    Disconnect();
    if (bRunCloseEvent) {
        OnClose();
    } else {
        Log("=========== Net close and not need run close event. ============");
    }
}
