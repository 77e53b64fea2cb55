/*
 * Frames events and packets for sending and cuts the received byte stream back into them. Sending
 * builds one frame in mDatabuffer, BeginFrame first and SendFrame last, and queues it in
 * mSendBuffer, which _NetSend drains into the connection. _ReceivePacket takes complete frames out
 * of mRevBuffer, moves the payload into the same mDatabuffer, and Dispatch turns it into an event
 * or a packet and runs it. Since both directions share that buffer, a payload must have been read
 * before its handler sends anything. The handlers at the end finish the pending connect event and
 * run the events set for success, end and error.
 */
#include "messages/events/base_net_tool.h"

#include "core/log.h"
#include "messages/events/event_center.h"
#include "messages/events/event_factory.h"
#include "messages/zip_tool.h"

// --- Sending

bool OutputBuffer::Write(std::span<const uint8_t> data) {
    // One byte of the ring stays unused. With a size of 16384 and 16000 bytes taken, room is 383,
    // so 500 new bytes lead to Resize(118).
    const int size = static_cast<int>(data.size()), room = Size() - DataSize() - 1;
    if (size >= room && !Resize(size - room + 1)) return false;
    Append(data);
    return true;
}

void OutputBuffer::_NetSend(BaseNetTool& net) {
    uint8_t block[16 * 1024];
    while (const int size = std::min<int>(DataSize(), sizeof block)) {
        // Peek leaves the bytes in the ring and Skip drops only those taken, so after a partial
        // write the rest follows in order.
        Peek(block, 0, size);
        const size_t taken = net.tryWrite({block, static_cast<size_t>(size)});
        if (taken == 0) return;
        Skip(static_cast<int>(taken));
    }
}

bool BaseNetTool::Send(tEvent& evt, int) {
    if (!IsOk()) {
        if (EventCenter* center = GetEventCenter()) center->OnSendEvent(evt);
        evt.Log("***** Error: net is not connect or not ready. >>> send fail >>>");
        evt.OnSendFail(eNetDisconnect);
        return false;
    }
    BeginFrame();
    // With a target of 1 or more the event is wrapped: the target byte, a 1 in four bytes and
    // PACKET_EVENT stand before it, and the frame itself goes out as PACKET_TRANSFER_DATA.
    const int target = evt.GetEventFactory() ? evt.GetEventFactory()->GetTargetFlag() : eNetFlagNone;
    if (target >= 1) {
        mDatabuffer.write(static_cast<uint8_t>(target));
        mDatabuffer.write<int32_t>(1);
        mDatabuffer.write<uint8_t>(PACKET_EVENT);
    }
    EventCenter* center = GetEventCenter();
    if (!center || !center->SerializeMsg(evt, mDatabuffer)) {
        Log("Event serialize fail >" + evt.GetEventName());
        return false;
    }
    center->OnSendEvent(evt);
    if (SendFrame(target >= 1 ? PACKET_TRANSFER_DATA : PACKET_EVENT)) return true;
    evt.OnSendFail(eWriteSendDataFail);
    return false;
}

bool BaseNetTool::SendPacket(Packet& msgPacket) {
    BeginFrame();
    if (!msgPacket.Write(mDatabuffer)) {
        Log(engine::Format("Packet Write data fail >{0}", msgPacket.GetPacketID()));
        return false;
    }
    if (SendFrame(msgPacket.GetPacketID())) return true;
    LOG::logError(engine::Format("Send packet fail >{0}", msgPacket.GetPacketID()));
    return false;
}

void BaseNetTool::BeginFrame() {
    // Lifts the limit that FitTo set for the last received frame, as the buffer is the same.
    mDatabuffer.LimitObjects(SIZE_MAX);
    mDatabuffer.seek(0);
    // The length is known only once the payload is written, so five zero bytes keep the head's
    // place until SendFrame fills it in.
    for (int i = 0; i < CONFIG_PACKHEAD_LENGTH; ++i) mDatabuffer.write<uint8_t>(0);
}

// What has been written behind the room for the head.
bool BaseNetTool::SendFrame(uint8_t packetID) {
    // Taken before going back to the begin, since the position is what tells this frame's end from
    // older bytes behind it. 25 bytes written mean a payload of 20.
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
        // An incomplete head or payload stays in the ring untouched, and the next call starts
        // again at the same head.
        if (!mRevBuffer.Peek(head, 0, CONFIG_PACKHEAD_LENGTH)) return true;
        // Only the low three bytes count: 0x01000010 gives 16.
        const int length = static_cast<int>(engine::GetLittle<uint32_t>(head + 1) & lengthBits);
        if (head[0] == eNotifyHeartBeat) {  // without a payload, whatever its length says
            mRevBuffer.Skip(CONFIG_PACKHEAD_LENGTH);
            continue;
        }
        // Has to come before the wait for the payload: a frame too large for the ring would never
        // be complete.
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

// Makes room for a payload. A little behind it reads as zero, whatever an earlier frame left there; more would cost
// every frame after a large one.
static void FitTo(DataBuffer& buffer, int length) {
    constexpr int smallest = 2048;
    constexpr size_t mostObjects = 250'000;
    buffer.LimitObjects(mostObjects);
    // A payload of 100 bytes still gets 2048, one of 5000 gets 5000.
    buffer._resize(std::max(length, smallest));
    buffer._setZero(length);
    buffer.seek(0);
}

bool BaseNetTool::TakePayload(int length) {
    FitTo(mDatabuffer, length);
    if (!mRevBuffer.Peek(mDatabuffer.getData(), 0, length)) return false;
    mRevBuffer.Skip(length);
    return true;
}

bool BaseNetTool::Inflate(int length) {
    constexpr int sizeLength = 4;
    constexpr uint32_t mostBytes = 0xffffff;
    // The payload starts with the plain size in four bytes, so four or fewer leave nothing to
    // unpack.
    if (length <= sizeLength) {
        Log("XXX >>> zip data is error, so small");
        return false;
    }
    // The compressed bytes go to mZipBuffer, and mDatabuffer becomes free for the plain ones,
    // where Dispatch expects them.
    std::swap(mDatabuffer, mZipBuffer);
    uint32_t size = 0;
    mZipBuffer.read(size);
    // The size comes from the other side, so it is held to 16777215 before it turns into an int
    // and a buffer of that length.
    bool isWhole = size <= mostBytes;
    if (isWhole) {
        const int plain = static_cast<int>(size);
        FitTo(mDatabuffer, plain);
        // A length of 104 means 100 compressed bytes from offset 4 on.
        isWhole = ZipTool::RestoreZipData(mZipBuffer.getData(), sizeLength, length - sizeLength,
                                          mDatabuffer.getData(), plain);
    }
    Log(isWhole ? engine::Format("*** Succeed to un zip data Zip size[{0}], scr size[{1}]",
                                 length - sizeLength, size)
                : "XXX >>> un compress zip data fail.");
    return isWhole;
}

// The payload has left the ring by now, so a frame that is unknown or can't be read costs just
// itself, and the next one begins at its own head. For a compressed event, length is still the
// compressed one; the event branch doesn't use it.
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
    // The copy keeps the packet alive should Execute register another under the same id.
    const std::shared_ptr<Packet> packet = entry->second;
    packet->InitData();
    if (packet->Read(mDatabuffer, length)) {
        packet->Execute(*this);
    } else {
        LOG::logError(engine::Format("{0} >Packet read data fail", packetID));
    }
}

bool BaseNetTool::OnReceive() {
    EventCenter* center = GetEventCenter();
    if (!center) return false;
    EventPtr evt;
    try {
        // A restore that throws leaves evt empty and so ends like one that returns none.
        evt = center->RestoreMsg(mDatabuffer);
    } catch (const std::exception& error) {
        LOG::logError(engine::Format(
            "Error: restore packet data fail. may be event restore error. >>> \r\n{0}", error.what()));
    }
    if (!evt) return false;
    // Held here so that the factory is still there to take the event back after its work.
    const FactoryPtr factory = evt->GetEventFactory();
    try {
        center->OnReceiveEvent(*evt);
        const bool result = evt->DoEvent();
        factory->FreeEvent(evt);
        return result;
    } catch (const std::exception& error) {  // a request that can't wait for its answer
        LOG::logError(engine::Format("Error: run net event fail. >>> {0}>>>{1}", factory->GetEventName(),
                                     error.what()));
        return false;
    }
}

// A later packet replaces the one of the same id. Ids 3, 7, 9 and 10 are handled before the
// lookup, so a packet registered under one of them is never read.
void BaseNetTool::RegisterPacket(std::shared_ptr<Packet> msgPacket) {
    const uint8_t id = msgPacket->GetPacketID();
    mNetPacketList[id] = std::move(msgPacket);
}

// --- The connection's life

void BaseNetTool::Log(std::string_view info) const {
    if (GetEventCenter()) LOG::log(info);
}

void BaseNetTool::InitClear() {
    // Half a frame left from an old connection would shift every head of the new one.
    mSendBuffer.Clear();
    mRevBuffer.Clear();
}

void BaseNetTool::SetConnectEvent(EventPtr evt) {
    // Exchanged before finishing, so that whatever the old event's end sets off finds the new one
    // in place. Setting the same event again leaves it running.
    const EventPtr before = std::exchange(mConnectEvent, std::move(evt));
    if (before && before != mConnectEvent) before->Finish();
}

void BaseNetTool::FinishConnectEvent() {
    // Emptied first: a call from within Finish finds nothing left to do.
    if (const EventPtr evt = std::exchange(mConnectEvent, nullptr)) evt->Finish();
}

void BaseNetTool::OnConnect() {
    Log("*** Net connect succeed. Ok *****************************");
    mbStartNet = true;
    FinishConnectEvent();
    // The local pointer keeps the event alive if its work replaces the member. NETAUTOFINISH is
    // read after the work, which may therefore set it.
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
    // Done even without a centre, so that no connect event is left waiting.
    FinishConnectEvent();
    EventCenter* center = GetEventCenter();
    if (!center) return;
    if (!mCloseEventName.empty()) {
        if (const EventPtr evt = center->StartEvent(mCloseEventName)) {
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
    EventCenter* center = GetEventCenter();
    if (!center) return;
    LOG::log("XXX Net Error: " + errorInfo);
    // The event's work runs before OnError returns and may close or reconnect, so callers must
    // look at the state afresh afterwards.
    if (const EventPtr evt = center->StartEvent("NET_ERROR", false)) {
        evt->set("ERROR", errorInfo);
        evt->DoEvent();
    }
}
