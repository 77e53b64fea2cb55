#include "messages/udp_message_net.h"

#include <algorithm>
#include <thread>

namespace {

constexpr int mostParts = 255;
constexpr int receiveWait = 100;  // ms
constexpr std::chrono::milliseconds pauseAfterPart(2);

}  // namespace

void UDPMessageNet::Init(std::shared_ptr<UDPMessageNet> udpNet) {
    Close();
    msUDPMsgNet = std::move(udpNet);
}

void UDPMessageNet::Close() {
    if (msUDPMsgNet) msUDPMsgNet->StopNet();
}

void UDPMessageNet::Connect(const std::string& serverIP, int port) {
    if (!msUDPMsgNet) return;
    msUDPMsgNet->ClearWaitData();
    msUDPMsgNet->mUDPNet.InitNet(serverIP, port, false);
    msUDPMsgNet->StartUpdate();
}

bool UDPMessageNet::Send(const DataBuffer& sendData, int sendSize) {
    if (!msUDPMsgNet || sendSize < 0 || sendSize > sendData.size()) return false;
    return msUDPMsgNet->mUDPNet.SendData(sendData.getData().first(static_cast<size_t>(sendSize)));
}

bool UDPMessageNet::SendDataPacket(const DataBuffer& sendData, int sendSize) {
    return msUDPMsgNet && msUDPMsgNet->SendPacket(sendData, sendSize);
}

bool UDPMessageNet::StartNet(const std::string& connectIP, int port) {
    ClearWaitData();
    if (!mUDPNet.InitNet(connectIP, port, false)) return false;
    StartUpdate();
    return true;
}

bool UDPMessageNet::StartNet(const engine::IpAddress& connectIP, int port) {
    ClearWaitData();
    mUDPNet.InitNet(connectIP, port);
    StartUpdate();
    return true;
}

void UDPMessageNet::StartUpdate() {
    if (!mbExist) return;
    EndThread();
    mbExist = false;
    mReceiveThread = engine::Thread("udp", [this](const std::stop_token& stop) { ThreadUpdate(stop); });
}

void UDPMessageNet::StopNet() {
    mbExist = true;
    mReceiveThread.RequestStop();
}

void UDPMessageNet::ThreadUpdate(const std::stop_token& stop) {
    Buffer buffer = TakeFreeBuffer();
    while (!stop.stop_requested()) {
        const int size = mUDPNet._AsynReceiveData(buffer->getData(), receiveWait);
        if (size < 1) continue;
        buffer->seek(size);
        {
            const std::lock_guard lock(mThreadLock);
            mDataList.push_back(std::move(buffer));
            mbHaveData = true;
        }
        NotifyReceive();
        buffer = TakeFreeBuffer();
    }
}

UDPMessageNet::Buffer UDPMessageNet::TakeFreeBuffer() {
    const std::lock_guard lock(mFreeListLock);
    if (mFreeList.empty()) return std::make_unique<DataBuffer>(partCapacity);
    Buffer buffer = std::move(mFreeList.back());
    mFreeList.pop_back();
    return buffer;
}

bool UDPMessageNet::SendPacket(const DataBuffer& sendData, int sendSize) {
    if (sendSize < 1) return true;
    if (sendData.size() < sendSize) return false;
    const int parts = (sendSize + MAX_UDP_MSG_SIZE - 1) / MAX_UDP_MSG_SIZE;
    if (parts > mostParts) return false;
    ++mSendPacketCode;
    for (int i = 0; i < parts; ++i) {
        const int from = i * MAX_UDP_MSG_SIZE;
        mSendDataBuffer.seek(0);
        mSendDataBuffer.write(sendData.getData(), from, std::min(MAX_UDP_MSG_SIZE, sendSize - from));
        if (i == 0) mSendDataBuffer.write(static_cast<uint8_t>(parts));
        mSendDataBuffer.write(mSendPacketCode);
        mSendDataBuffer.write(static_cast<uint8_t>(i));
        mUDPNet.SendData(mSendDataBuffer.getData().first(static_cast<size_t>(mSendDataBuffer.tell())));
        std::this_thread::sleep_for(pauseAfterPart);
    }
    return true;
}

bool UDPMessageNet::ProcessReceive() {
    if (!mbHaveData) return true;
    {
        const std::lock_guard lock(mThreadLock);
        mDataList.swap(mProcessDataList);
        mbHaveData = false;
    }
    for (Buffer& buffer : mProcessDataList) {
        const int size = buffer->tell();
        buffer->seek(0);
        OnReceiveMsg(*buffer, size);
        const std::lock_guard lock(mFreeListLock);
        mFreeList.push_back(std::move(buffer));
    }
    mProcessDataList.clear();
    return true;
}

void UDPMessageNet::OnReceiveMsg(DataBuffer& revData, int revSize) {
    const std::span<const uint8_t> bytes = revData.getData().first(static_cast<size_t>(revSize));
    if (revSize < 2) return;
    const int index = bytes[bytes.size() - 1];
    const uint8_t code = bytes[bytes.size() - 2];
    const int trailer = index == 0 ? 3 : 2;
    if (revSize < trailer) return;

    std::unique_ptr<MsgData>& slot = mWaitMsgList[code];
    if (!slot || !slot->mUse) {
        _CheckClear();
        if (!slot) slot = std::make_unique<MsgData>();
        slot->mUse = true;
    }
    if (index == 0) slot->mPartCount = bytes[bytes.size() - 3];
    _AppendMsgData(*slot, index, revData, revSize - trailer);
    _CheckRunMsg();
}

void UDPMessageNet::_AppendMsgData(MsgData& msg, int index, const DataBuffer& data, int size) {
    const auto place = static_cast<size_t>(index);
    if (msg.mMsgData.size() <= place) msg.mMsgData.resize(place + 1);
    Buffer& part = msg.mMsgData[place];
    if (!part) part = std::make_unique<DataBuffer>(partCapacity);
    part->seek(0);
    part->write(data.getData(), size);
}

void UDPMessageNet::MsgData::Init() {
    mUse = false;
    mPartCount = 0;
    for (Buffer& part : mMsgData) {
        if (part) part->seek(0);
    }
}

bool UDPMessageNet::MsgData::IsComplete() const {
    const auto count = static_cast<size_t>(mPartCount);
    return count > 0 && count <= mMsgData.size() &&
           std::all_of(mMsgData.begin(), mMsgData.begin() + mPartCount,
                       [](const Buffer& part) { return part && part->tell() > 0; });
}

void UDPMessageNet::ClearWaitData() {
    for (auto& msg : mWaitMsgList) {
        if (msg) msg->Init();
    }
}

// Makes room for another message in progress.
void UDPMessageNet::_CheckClear() {
    const auto inUse = std::ranges::count_if(mWaitMsgList, [](auto& msg) { return msg && msg->mUse; });
    if (inUse <= MAX_WAIT_MSG_COUNT) return;
    mWaitMsgList[static_cast<size_t>(_FirstMsgPos())]->Init();
}

// The code of the oldest message in progress, -1 without any. After a wide gap the codes have begun anew, so
// what stands behind it is older than what stands before it.
int UDPMessageNet::_FirstMsgPos() const {
    int first = -1, gap = 0;
    for (int code = 0; code < 256; ++code) {
        const std::unique_ptr<MsgData>& msg = mWaitMsgList[static_cast<size_t>(code)];
        if (!msg || !msg->mUse) {
            ++gap;
            continue;
        }
        if (gap > MAX_WAIT_MSG_COUNT + 2) return code;
        if (first < 0) first = code;
        gap = 0;
    }
    return first;
}

void UDPMessageNet::_CheckRunMsg() {
    bool started = false;
    const int start = _FirstMsgPos();
    if (start < 1) {
        _FromCheckMsg(0, started);
    } else if (_FromCheckMsg(start, started)) {
        _FromCheckMsg(0, started);
    }
}

// Delivers complete messages one after the other. True when it came to the end of the table.
bool UDPMessageNet::_FromCheckMsg(int startPos, bool& started) {
    for (int code = startPos; code < 256; ++code) {
        const std::unique_ptr<MsgData>& msg = mWaitMsgList[static_cast<size_t>(code)];
        if (!msg) continue;
        const bool isNext = !started || code == static_cast<uint8_t>(mLastRunMessageCode + 1);
        if (!msg->mUse || !isNext || !_RunMsg(*msg)) return false;
        started = true;
        ++mLastRunMessageCode;
        msg->Init();
    }
    return true;
}

bool UDPMessageNet::_RunMsg(MsgData& msg) {
    if (!msg.IsComplete()) return false;
    if (msg.mPartCount == 1) {
        DataBuffer& part = *msg.mMsgData.front();
        const int size = part.tell();
        part.seek(0);
        OnReceivePacket(part, size);
        return true;
    }
    DataBuffer packet(msg.mPartCount * MAX_UDP_MSG_SIZE);
    for (int i = 0; i < msg.mPartCount; ++i) {
        const DataBuffer& part = *msg.mMsgData[static_cast<size_t>(i)];
        packet.write(part.getData(), part.tell());
    }
    const int size = packet.tell();
    packet.seek(0);
    OnReceivePacket(packet, size);
    return true;
}
