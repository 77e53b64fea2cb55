/*
 * Moves bytes between a TCP socket and the main thread. Frames to send wait in sendQueue until the
 * send pass moves them to unsent, which Flush empties as the system accepts them. Arriving bytes
 * gather in mRevBuffer until NextFrame passes them to the cutter, and DeliverFrames hands each
 * frame to the answer receiver or the script function. Changes of the connection leave as events.
 * When the server ends the connection, the passes put off reporting it while received bytes still
 * wait to be delivered.
 */
#include "net/socket_client.h"

#include "core/app_const.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "messages/answer_receiver.h"
#include "net/on_socket.h"
#include "net/protocal.h"

namespace TarnGame {

using Velder::ByteBuffer;

namespace {

constexpr int startCapacity = 16384;       // of what receives
constexpr size_t mostWaiting = 512 << 10;  // bytes that wait for the main thread
constexpr double passSeconds = 0.05;
constexpr float longestConnect = 2;  // seconds
constexpr size_t longestBlock = 65535;

std::string_view NameOf(DisType dis) {
    // Indexed by the value of DisType, so the order here must be that of the enum.
    constexpr std::string_view names[] = {"Exception", "Disconnect", "ConnectFailed"};
    return names[static_cast<size_t>(dis)];
}

int EventOf(DisType dis) {
    // In the order of DisType, too.
    constexpr int events[] = {Protocal::Exception, Protocal::Disconnect, Protocal::ConnectFailed};
    return events[static_cast<size_t>(dis)];
}

}  // namespace

bool ConnectSocketState::CheckConnectOverTime() {
    if (state != ConnectState::Connecting) return false;
    // Tested before this frame's time is added, so an attempt is late on the call after its sum
    // has passed 2 seconds. One stalled frame adds at most longestFrame.
    if (connectingTime > longestConnect) return true;
    // Scripts may have stopped the game's clock.
    connectingTime += std::min(engine::Time::UnscaledDelta(), static_cast<float>(engine::Time::longestFrame));
    return false;
}

SocketClient::SocketClient(ISocketEvents& handler)
    : mRevMsgData(std::make_shared<ByteBuffer>(startCapacity, true)), eventHandler(handler) {
    Self = this;
}

SocketClient::~SocketClient() {
    // A client made later may have taken the place of this one; it then stays.
    if (Self == this) Self = nullptr;
}

void SocketClient::OnRegister() {
    sendThread = engine::Thread("send", [this](const std::stop_token& stop) {
        RunPasses(stop, &SocketClient::SendQueued, "写入线程出错 {0}");
    });
    readThread = engine::Thread("read", [this](const std::stop_token& stop) {
        RunPasses(stop, &SocketClient::ReadArrived, "ReadThread exception:{0}");
    });
}

void SocketClient::OnRemove() {
    Close();
    // The send thread is told first, so that it can wind down while the read thread is being
    // stopped.
    sendThread.RequestStop();
    readThread.Stop();
    sendThread.Stop();
    ClearQueue();
}

// Needs sendLock, except in OnRemove, which calls it after stopping the send thread.
void SocketClient::ClearQueue() {
    sendQueue.clear();
    queuedFrames = 0;
}

void SocketClient::RunPasses(const std::stop_token& stop, void (SocketClient::*pass)(),
                             std::string_view failure) {
    // The first pass runs at once. An exception ends just its own pass, and the thread goes on
    // after the pause.
    do {
        try {
            (this->*pass)();
        } catch (const std::exception& error) {
            engine::LogError(failure, error.what());
        }
    } while (engine::SleepUnlessStopped(stop, passSeconds));
}

void SocketClient::SendConnect() {
    ConnectServer(AppConst::SocketAddress, AppConst::SocketPort);
}

void SocketClient::ConnectServer(const std::string& host, int port) {
    {
        const std::lock_guard lock(sendLock);
        if (queuedFrames > 0) {
            LogMgr::LogWarningFormat("重新连接服务器时，发送队列容量：{0}，将其清除", queuedFrames);
            ClearQueue();
        }
    }
    const std::lock_guard lock(connectionLock);
    DropConnection();
    LogMgr::LogWarningFormat("SocketClient ConnectServer Begin host={0}, port={1}", host, port);
    // Set before the host is parsed, so a host that can't be parsed leaves the state idle. That
    // case returns without an event, while a bad port or a failed Connect posts Disconnect.
    connectSocketState.SetState(ConnectState::NoConnecting);
    const std::optional<engine::IpAddress> address = engine::IpAddress::Parse(host);
    if (!address) {
        engine::LogError("ConnectServer TryParse host error:{0}", host);
        return;
    }
    std::string error = "the port is out of range";
    if (port >= 0 && port <= 65535) {
        client = engine::TcpSocket::Connect({*address, static_cast<uint16_t>(port)}, error);
    }
    if (client) {
        // The attempt may still be under way. ReadArrived calls OnConnect once the socket has left
        // its connecting state, and CheckConnectOverTime gives up on it when that takes too long.
        connectSocketState.SetState(ConnectState::Connecting);
    } else {
        SendDisconnectEvent(Protocal::Disconnect);
        engine::LogError("{0}", error);
    }
    LogMgr::LogWarningFormat("SocketClient ConnectServer End host={0}, port={1}", host, port);
}

// Called from ReadArrived with connectionLock held and a client present. OnDisconnected locks it
// again through Close, which the recursive mutex allows.
void SocketClient::OnConnect() {
    engine::LogWarning("SocketClient OnConnect Begin ");
    if (client->IsConnected()) {
        eventHandler.AddEvent(Protocal::Connect, std::make_shared<ByteBuffer>());
        connectSocketState.SetState(ConnectState::Connected);
    } else {
        OnDisconnected(DisType::ConnectFailed, "OnConnect called, but not client.Connected");
    }
    engine::LogWarning("SocketClient OnConnect End ");
}

void SocketClient::Close() {
    const std::lock_guard lock(connectionLock);
    // Without a client nothing is posted, so closing twice gives one Disconnect event.
    if (!client) return;
    DropConnection();
    LogMgr::LogWarning("SocketClient Close Finished");
    connectSocketState.SetState(ConnectState::NoConnecting);
    SendDisconnectEvent(Protocal::Disconnect);
}

// Needs connectionLock. The rest of a partly sent frame goes with unsent, as a new connection
// couldn't make sense of it.
void SocketClient::DropConnection() {
    if (client) client->Close();
    client = nullptr;
    unsent.clear();
    const std::lock_guard lock(mRevLock);
    mRevBuffer.clear();
    // The cutter is used on the main thread without a lock, so this flag asks NextFrame to clear
    // it there.
    wasDropped = true;
}

void SocketClient::OnDisconnected(DisType dis, std::string_view msg) {
    // With an open client this already posts Disconnect, so two events go out: a failed attempt
    // gives 1023 and then 1020.
    Close();
    engine::LogError("Connection was closed by the server:>{0} Distype:>{1}", msg, NameOf(dis));
    SendDisconnectEvent(EventOf(dis));
}

void SocketClient::SendDisconnectEvent(int protocal) {
    engine::Log("SocketClient begin SendDisconnectEvent id :{0}", protocal);
    auto data = std::make_shared<ByteBuffer>();
    data->WriteShort(static_cast<uint16_t>(protocal));
    eventHandler.AddEvent(protocal, std::move(data));
    engine::Log("SocketClient end SendDisconnectEvent id :{0}", protocal);
}

std::optional<std::string> SocketClient::RemoteEndPoint() {
    const std::lock_guard lock(connectionLock);
    if (!client || !client->IsConnected()) return std::nullopt;
    return client->Remote().Text();
}

void SocketClient::SendRawMessage(std::shared_ptr<ByteBuffer> buffer) {
    const auto frame = engine::AsBytes(buffer->Written().substr(0, static_cast<size_t>(buffer->dataSize())));
    {
        const std::lock_guard lock(sendLock);
        sendQueue.insert(sendQueue.end(), frame.begin(), frame.end());
        ++queuedFrames;
    }
    // The bytes are copied by now, so the buffer can be reused.
    ByteBuffer::PushFree(std::move(buffer));
}

void SocketClient::SendMessage(ByteBuffer& buffer) {
    const std::string_view block = buffer.Written();
    const std::lock_guard lock(connectionLock);
    if (!client || !client->IsConnected()) {
        engine::LogError("WriteMessage error  ==> client.connected----->>false");
    } else if (block.size() > longestBlock) {
        engine::LogError("WriteMessage error  ==> {0} bytes are too many", block.size());
    } else {
        const auto length = static_cast<uint16_t>(block.size());
        // Low byte first: a block of 300 bytes gets 44 and 1 before it. Appending to unsent
        // completes a partly sent frame first, but puts the block ahead of frames still in
        // sendQueue.
        unsent.insert(unsent.end(), {static_cast<uint8_t>(length), static_cast<uint8_t>(length >> 8)});
        unsent.insert(unsent.end(), block.begin(), block.end());
        Flush();
    }
    buffer.Close();
}

// The send thread's pass.
void SocketClient::SendQueued() {
    const std::lock_guard queue(sendLock);
    const std::lock_guard connection(connectionLock);
    if (!client || !connectSocketState.ConnectSocketSuccess()) return;
    if (!unsent.empty()) Flush();
    // New frames wait until the earlier ones are wholly with the system, so unsent is empty at the
    // swap below.
    if (sendQueue.empty() || !unsent.empty()) return;
    if (!client->IsConnected()) {
        // The loss is reported in a later pass, once the main thread has dealt with the bytes that
        // came before it.
        if (HasUnheard()) return;
        engine::LogError("SendThread client.connected----->>false, errType={0}", "client.Connected == false");
        OnDisconnected(DisType::Exception, "client.connected");
        return;
    }
    unsent.swap(sendQueue);
    // The swap has already emptied sendQueue; what is left to reset is the count.
    ClearQueue();
    Flush();
}

// Gives the system what it takes now. A failure shows up as a lost connection when the next frame is sent.
void SocketClient::Flush() {
    const std::optional<size_t> sent = client->Send(unsent);
    if (!sent) engine::LogError("OnWrite--->>>{0}", client->Error());
    // If the system takes 600 of 1,000 bytes, 400 stay for the next pass. After a failure
    // everything is dropped.
    unsent.erase(unsent.begin(), unsent.begin() + static_cast<std::ptrdiff_t>(sent.value_or(unsent.size())));
}

// The read thread's pass. What finds no room stays with the system, which holds the server back.
void SocketClient::ReadArrived() {
    const std::lock_guard connection(connectionLock);
    if (!client) return;
    if (connectSocketState.State() == ConnectState::Connecting) {
        if (client->GetState() != engine::TcpSocket::State::Connecting) OnConnect();
        // OnConnect may have dropped the client, so it must not be used below; reading starts with
        // the next pass.
        return;
    }
    if (!client->IsConnected() || !client->WaitReadable(0))
        return;  // the server's end of it can be read, too
    // Readable with no bytes available means the end of the stream, which waits until the received
    // frames are delivered.
    if (client->Available() == 0 && HasUnheard()) return;
    if (!Receive(*client)) OnDisconnected(DisType::Exception, "Onread  asr  off-line !!!");
}

bool SocketClient::Receive(engine::TcpSocket& from) {
    const std::lock_guard lock(mRevLock);
    const size_t held = mRevBuffer.size();
    // A full buffer is no lost connection, hence true.
    if (held >= mostWaiting) return true;
    // Grows for the read and is cut back to what came. With 520,000 bytes held, 4,288 are asked
    // for instead of 8,192, to stay within 524,288.
    mRevBuffer.resize(held + std::min(static_cast<size_t>(MAX_READ), mostWaiting - held));
    const std::optional<size_t> count = from.Receive(std::span(mRevBuffer).subspan(held));
    mRevBuffer.resize(held + count.value_or(0));
    return count.has_value();
}

// The server's last words are heard before its end.
bool SocketClient::HasUnheard() {
    const std::lock_guard lock(mRevLock);
    // mayHoldFrames stands for frames that have left mRevBuffer for the cutter but may not be
    // delivered yet.
    return !mRevBuffer.empty() || mayHoldFrames;
}

void SocketClient::TakeReceived(std::span<const uint8_t> bytes) {
    const std::lock_guard lock(mRevLock);
    mRevBuffer.insert(mRevBuffer.end(), bytes.begin(), bytes.end());
}

void SocketClient::Process() {
    CheckConnectOverTime();
    // Shared by all rounds of the loop. A frame is counted before its handler runs, so failing
    // ones use up the limit, too, and the loop ends.
    int left = _maxMsgNumPerFrame;
    // The messages behind one that fails don't wait for it.
    while (left > 0 && !engine::CallGuarded("Network.OnSocket", [&] { DeliverFrames(left); })) {
    }
}

// At most `left` of them, which it counts down.
void SocketClient::DeliverFrames(int& left) {
    Frame frame;
    if (paused || !NextFrame(frame)) return;
    const int64_t now = engine::UtcTicks();
    engine::script::CallSeries call(OnSocketFunction(), mRevMsgData);
    do {
        --left;
        // The payload is a view into the cutter's bytes, and one buffer serves all frames, so a
        // handler can rely on the content just until the next frame is cut.
        mRevMsgData->Present(frame.payload);
        if (frame.id == 0) {
            if (auto* receiver = IAnswerReceiver::current) receiver->OnAnswer(frame.serial, *mRevMsgData);
        } else if (call) {
            // The 4 bytes of id and length are added: a payload of 10 bytes is logged as 14.
            logger.LogSize(true, frame.id, 1, static_cast<int>(frame.payload.size()) + 4, now);
            call(frame.id);
        } else {
            LOG::logError("Exe msg lua function no find Network.OnSocket");
            return;
        }
    } while (left > 0 && !paused && NextFrame(frame));
}

void SocketClient::CheckConnectOverTime() {
    // The read thread changes the state under this lock, so a connection that has just been made
    // isn't taken for a late one.
    const std::lock_guard lock(connectionLock);
    if (!connectSocketState.CheckConnectOverTime()) return;
    LogMgr::LogWarning("连接socket超时");
    OnDisconnected(DisType::ConnectFailed, "connect socket over time");
}

bool SocketClient::NextFrame(Frame& frame) {
    // Bytes left from the earlier connection would otherwise run into those of the new one. The
    // plain read spares the exchange while nothing was dropped.
    if (wasDropped && wasDropped.exchange(false)) frames.Clear();
    FrameCutter::Result result = frames.Next(frame);
    // The lock is needed just when the cutter has run out; frames it already holds are cut without
    // it.
    if (result == FrameCutter::Result::Incomplete) {
        const std::lock_guard lock(mRevLock);
        frames.TakeAll(mRevBuffer);
        result = frames.Next(frame);
        // Set under the lock that also covers emptying mRevBuffer, so HasUnheard can't miss frames
        // on their way between the two.
        mayHoldFrames = result == FrameCutter::Result::Cut;
    }
    // mRevLock must be free by now: OnDisconnected takes connectionLock and then mRevLock, which
    // is not recursive.
    if (result == FrameCutter::Result::Broken) {
        OnDisconnected(DisType::Exception, frame.id ? "Msg size error" : "Response msg size error");
    }
    return result == FrameCutter::Result::Cut;
}

}  // namespace TarnGame
