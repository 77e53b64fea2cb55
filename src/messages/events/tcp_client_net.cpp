#include "messages/events/tcp_client_net.h"

#include "core/log.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"
#include "messages/zip_tool.h"

// --- Sending

bool OutputBuffer::Write(std::span<const uint8_t> data) {
    const int size = static_cast<int>(data.size()), room = Size() - DataSize() - 1;
    if (size >= room && !Resize(size - room + 1)) return false;
    Append(data);
    return true;
}

void OutputBuffer::_NetSend(BaseNetTool& net) {
    uint8_t block[16 * 1024];
    while (const int size = std::min<int>(DataSize(), sizeof block)) {
        Peek(block, 0, size);
        const size_t taken = net.tryWrite({block, static_cast<size_t>(size)});
        if (taken == 0) return;
        Skip(static_cast<int>(taken));
    }
}

bool BaseNetTool::Send(tEvent& evt, int) {
    if (!IsOk()) {
        if (mEventCenter) mEventCenter->OnSendEvent(evt);
        evt.Log("***** Error: net is not connect or not ready. >>> send fail >>>");
        evt.OnSendFail(eNetDisconnect);
        return false;
    }
    mDatabuffer.seek(0);
    for (int i = 0; i < CONFIG_PACKHEAD_LENGTH; ++i) mDatabuffer.write<uint8_t>(0);
    const int target = evt.GetEventFactory() ? evt.GetEventFactory()->GetTargetFlag() : eNetFlagNone;
    if (target >= 1) {
        mDatabuffer.write(static_cast<uint8_t>(target));
        mDatabuffer.write<int32_t>(1);
        mDatabuffer.write<uint8_t>(PACKET_EVENT);
    }
    if (!mEventCenter || !mEventCenter->SerializeMsg(evt, mDatabuffer)) {
        Log("Event serialize fail >" + evt.GetEventName());
        return false;
    }
    mEventCenter->OnSendEvent(evt);
    if (SendFrame(target >= 1 ? PACKET_TRANSFER_DATA : PACKET_EVENT)) return true;
    evt.OnSendFail(eWriteSendDataFail);
    return false;
}

bool BaseNetTool::SendPacket(Packet& msgPacket) {
    mDatabuffer.seek(0);
    for (int i = 0; i < CONFIG_PACKHEAD_LENGTH; ++i) mDatabuffer.write<uint8_t>(0);
    if (!msgPacket.Write(mDatabuffer)) {
        Log(engine::Format("Packet Write data fail >{0}", msgPacket.GetPacketID()));
        return false;
    }
    if (SendFrame(msgPacket.GetPacketID())) return true;
    LOG::logError(engine::Format("Send packet fail >{0}", msgPacket.GetPacketID()));
    return false;
}

// What has been written behind the room for the head.
bool BaseNetTool::SendFrame(uint8_t packetID) {
    const int size = mDatabuffer.tell();
    mDatabuffer.seek(0);
    mDatabuffer.write(packetID);
    mDatabuffer.write(static_cast<uint32_t>(size - CONFIG_PACKHEAD_LENGTH));
    return mSendBuffer.Write(mDatabuffer.getData().first(static_cast<size_t>(size)));
}

// --- Receiving

bool BaseNetTool::_ReceivePacket() {
    constexpr uint32_t lengthBits = 0xffffff;
    for (;;) {
        uint8_t head[CONFIG_PACKHEAD_LENGTH];
        if (!mRevBuffer.Peek(head, 0, CONFIG_PACKHEAD_LENGTH)) return true;
        const int length = static_cast<int>(engine::GetLittle<uint32_t>(head + 1) & lengthBits);
        if (head[0] == eNotifyHeartBeat) {  // without a payload, whatever its length says
            mRevBuffer.Skip(CONFIG_PACKHEAD_LENGTH);
            continue;
        }
        if (length > ByteRing::MAX_DATA_BUFFER_SIZE - 2 - CONFIG_PACKHEAD_LENGTH) {
            OnError(engine::Format("a frame of {0} bytes can't be received", length));
            Close(true);
            return false;
        }
        if (mRevBuffer.DataSize() < CONFIG_PACKHEAD_LENGTH + length) return true;
        mRevBuffer.Skip(CONFIG_PACKHEAD_LENGTH);
        if (!TakePayload(length)) return false;
        if (head[0] == PACKET_COMPRESS_EVENT && !Inflate(length)) return false;
        Dispatch(head[0], length);
    }
}

// Bytes of an earlier frame behind it read as zero.
bool BaseNetTool::TakePayload(int length) {
    if (mDatabuffer.size() < length) mDatabuffer._resize(length);
    if (!mRevBuffer.Peek(mDatabuffer.getData(), 0, length)) return false;
    mRevBuffer.Skip(length);
    mDatabuffer._setZero(length);
    mDatabuffer.seek(0);
    return true;
}

bool BaseNetTool::Inflate(int length) {
    constexpr int sizeLength = 4;
    constexpr uint32_t mostBytes = 0xffffff;
    if (length <= sizeLength) {
        Log("XXX >>> zip data is error, so small");
        return false;
    }
    std::swap(mDatabuffer, mZipBuffer);
    uint32_t size = 0;
    mZipBuffer.read(size);
    bool isWhole = size <= mostBytes;
    if (isWhole) {
        const int plain = static_cast<int>(size);
        if (mDatabuffer.size() < plain) mDatabuffer._resize(plain);
        isWhole = ZipTool::RestoreZipData(mZipBuffer.getData(), sizeLength, length - sizeLength,
                                          mDatabuffer.getData(), plain);
        mDatabuffer._setZero(plain);
        mDatabuffer.seek(0);
    }
    Log(isWhole ? engine::Format("*** Succeed to un zip data Zip size[{0}], scr size[{1}]",
                                 length - sizeLength, size)
                : "XXX >>> un compress zip data fail.");
    return isWhole;
}

void BaseNetTool::Dispatch(uint8_t packetID, int length) {
    if (packetID == PACKET_EVENT || packetID == PACKET_COMPRESS_EVENT) {
        OnReceive();
        return;
    }
    if (packetID == eNotifyNetEventID) {
        if (EventCenter::Self) EventCenter::Self->UpdateNetMsgIndex(mDatabuffer);
        return;
    }
    const auto entry = mNetPacketList.find(packetID);
    if (entry == mNetPacketList.end()) {
        LOG::logError(engine::Format("Unkwon msg >{0}, now give up msg data >{1}", packetID, length));
        return;
    }
    const std::shared_ptr<Packet> packet = entry->second;
    packet->InitData();
    if (packet->Read(mDatabuffer, length)) {
        packet->Execute(*this);
    } else {
        LOG::logError(engine::Format("{0} >Packet read data fail", packetID));
    }
}

bool BaseNetTool::OnReceive() {
    if (!mEventCenter) return false;
    EventPtr evt;
    try {
        evt = mEventCenter->RestoreMsg(mDatabuffer);
    } catch (const std::exception& error) {
        LOG::logError(engine::Format(
            "Error: restore packet data fail. may be event restore error. >>> \r\n{0}", error.what()));
    }
    if (!evt) return false;
    const FactoryPtr factory = evt->GetEventFactory();
    try {
        mEventCenter->OnReceiveEvent(*evt);
        const bool result = evt->DoEvent();
        factory->FreeEvent(evt);
        return result;
    } catch (const std::exception& error) {  // a request that can't wait for its answer
        LOG::logError(engine::Format("Error: run net event fail. >>> {0}>>>{1}", factory->GetEventName(),
                                     error.what()));
        return false;
    }
}

void BaseNetTool::RegisterPacket(std::shared_ptr<Packet> msgPacket) {
    const uint8_t id = msgPacket->GetPacketID();
    mNetPacketList[id] = std::move(msgPacket);
}

// --- The connection's life

void BaseNetTool::Log(std::string_view info) const {
    if (mEventCenter) LOG::log(info);
}

void BaseNetTool::InitClear() {
    mSendBuffer.Clear();
    mRevBuffer.Clear();
}

void BaseNetTool::SetConnectEvent(EventPtr evt) {
    const EventPtr before = std::exchange(mConnectEvent, std::move(evt));
    if (before && before != mConnectEvent) before->Finish();
}

void BaseNetTool::FinishConnectEvent() {
    if (const EventPtr evt = std::exchange(mConnectEvent, nullptr)) evt->Finish();
}

void BaseNetTool::OnConnect() {
    Log("*** Net connect succeed. Ok *****************************");
    mbStartNet = true;
    FinishConnectEvent();
    if (const EventPtr evt = mNotifyConnectFinishEvent) {
        evt->DoEvent();
        bool finishes = false;
        if (evt->get("NETAUTOFINISH", finishes) && finishes) {
            Log("Info: connect finish event set auto finish");
            evt->Finish();
        }
    } else {
        Log("not set connect finish event------------------");
    }
}

void BaseNetTool::OnClose() {
    FinishConnectEvent();
    if (!mEventCenter) return;
    if (!mCloseEventName.empty()) {
        if (const EventPtr evt = mEventCenter->StartEvent(mCloseEventName)) {
            evt->set("IP", GetIP());
            evt->set("PORT", GetPort());
            evt->DoEvent();
        } else {
            LOG::logError("No register event >" + mCloseEventName);
        }
    }
    Log("XXX Connect close ===================");
}

void BaseNetTool::OnConnectFail() {
    Log("***XXX Net connect fail. ***************");
    FinishConnectEvent();
}

void BaseNetTool::OnError(const std::string& errorInfo) {
    if (!mEventCenter) return;
    LOG::log("XXX Net Error: " + errorInfo);
    if (const EventPtr evt = mEventCenter->StartEvent("NET_ERROR", false)) {
        evt->set("ERROR", errorInfo);
        evt->DoEvent();
    }
}

// --- The socket

bool TcpClientNet::Connect(const std::string& strIp, int port) {
    Log(engine::Format("Begin connect to ip >{0}>Port>{1}", strIp, port));
    mPort = port;
    const auto address = engine::IpAddress::Parse(strIp);
    if (!address) {
        Log("IP is error >" + strIp);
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
    if (addresses.empty()) {
        Log(error);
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
    const std::shared_ptr<engine::TcpSocket> socket = mTcpClient;
    if (!socket || !mIsOk) return;  // an event has ended it, or begun another attempt
    const bool isOpen = Receive();
    _ReceivePacket();
    if (!isOpen && socket == mTcpClient) Close(true);
}

bool TcpClientNet::Receive() {
    uint8_t block[16 * 1024];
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
    if (!std::exchange(mIsOk, bOk) && bOk) OnConnect();
}

void TcpClientNet::Close(bool bRunCloseEvent) {
    Disconnect();
    if (bRunCloseEvent) {
        OnClose();
    } else {
        Log("=========== Net close and not need run close event. ============");
    }
}

// --- Connecting

void NET_TryConnectEventOnIp::Prepare(std::shared_ptr<BaseNetTool> net, const std::string& ip, int port,
                                      int tryCount, float overTime, const std::string& connectFailEvent) {
    mNet = std::move(net);
    mIp = ip;
    mPort = port;
    mTryCount = tryCount;
    mOverTime = overTime;
    mConnectFailEventName = connectFailEvent;
}

std::string NET_TryConnectEventOnIp::IpInfo() const {
    return engine::Format("[{0}]:[{1}]", mIp, mPort);
}

bool NET_TryConnectEventOnIp::NetProcess() {
    mNet->Process(0);
    return mNet->IsOk();
}

bool NET_TryConnectEventOnIp::_DoEvent() {
    if (!mNet) return false;  // the other side has sent one
    mNet->SetConnectEvent(shared_from_this());
    Log(engine::Format("*** Begin connect to {0} *******************", IpInfo()));
    Connect();
    if (NetProcess()) {
        Finish();
    } else {
        WaitTime(mOverTime);
    }
    return true;
}

void NET_TryConnectEventOnIp::_OnTimeOver() {
    if (mNet->IsOk()) {
        Finish();
        return;
    }
    ++mCurrentTryCount;
    if (mCurrentTryCount < mTryCount) {
        mNet->OnError(
            engine::Format("XXX Try connect fail once time >>>{0} to {1}", mCurrentTryCount, IpInfo()));
        Log(engine::Format("XXX Try [{0}] fail, now try once time to connect >>> {1} *******",
                           mCurrentTryCount, IpInfo()));
        if (GetFinished()) return;  // who heard of the error has given up, or tries elsewhere
        mNet->ReConnect();
        if (NetProcess()) {
            Finish();
        } else {
            WaitTime(mOverTime);
        }
        return;
    }
    Finish();
    mNet->OnConnectFail();
    mNet->OnError("XXXXXX Fail: connect to " + IpInfo());
    EventCenter* center = mNet->GetEventCenter();
    if (mConnectFailEventName.empty() || !center) return;
    if (const EventPtr evt = center->StartEvent(mConnectFailEventName)) {
        evt->set("IP", mIp);
        evt->set("PORT", mPort);
        evt->DoEvent();
    } else {
        LOG::logError("No register event > " + mConnectFailEventName);
    }
}
