#pragma once
// The one TCP connection to the game server. A send and a read thread, each waking every 50 ms, move the
// bytes; Process, on the main thread, cuts what has come into frames. Messages go to the scripts'
// "Network.OnSocket", answers to whoever waits for them, and what happens to the connection to the event
// handler. The client never connects again by itself: the scripts decide.

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/worker.h"
#include "engine/net/tcp_socket.h"
#include "engine/reflect/object.h"
#include "messages/byte_buffer.h"
#include "net/frame_cutter.h"
#include "net/size_logger.h"

namespace TarnGame {

class ISocketEvents {
  public:
    virtual ~ISocketEvents() = default;
    virtual void AddEvent(int32_t id, std::shared_ptr<Velder::ByteBuffer> data) = 0;  // from any thread
};

enum class ConnectState { NoConnecting = 0, Connecting = 1, Connected = 2 };
enum class DisType { Exception = 0, Disconnect = 1, ConnectFailed = 2 };

class ConnectSocketState {
  public:
    ConnectState State() const { return state; }
    void SetState(ConnectState value) {
        state = value;
        connectingTime = 0;
    }
    bool ConnectSocketSuccess() const { return state == ConnectState::Connected; }
    bool CheckConnectOverTime();  // once a frame: whether an attempt has taken too long

  private:
    float connectingTime = 0;  // seconds
    ConnectState state = ConnectState::NoConnecting;
};

class SocketClient : public engine::Object {
    TARN_TYPE(SocketClient, engine::Object, "TarnGame.SocketClient")
  public:
    static constexpr int MAX_READ = 8192;           // bytes that one pass of the read thread takes
    static constexpr int _maxMsgNumPerFrame = 100;  // so that a burst doesn't stall a frame

    static inline SocketClient* Self = nullptr;  // the one made last

    explicit SocketClient(ISocketEvents& eventHandler);
    ~SocketClient() override;

    void OnRegister();  // starts the threads, which serve every connection from then on
    void OnRemove();

    void SendConnect();  // to the address in AppConst
    void SendConnectServer(const std::string& serverAddress, int serverPort) {
        ConnectServer(serverAddress, serverPort);
    }
    // The host is an address literal. Frames that wait to be sent are dropped.
    void ConnectServer(const std::string& host, int port);
    void Close();  // what waits to be sent stays
    // As long as the result lives, the threads do nothing, and so no event of theirs comes.
    auto Hold() { return std::scoped_lock(sendLock, connectionLock); }

    // A whole frame, for the send thread. The buffer goes back to the pool.
    void SendRawMessage(std::shared_ptr<Velder::ByteBuffer> buffer);
    // A block of its own with a 16-bit length before it, sent at once.
    void SendMessage(Velder::ByteBuffer& buffer);

    void TakeReceived(std::span<const uint8_t> bytes);  // what a read has brought
    void Process();                                     // once a frame
    void Pause() { paused = true; }
    void Resume() { paused = false; }
    bool Paused() const { return paused; }

    // What the threads do every 50 ms.
    void SendQueued();
    void ReadArrived();

    std::optional<std::string> RemoteEndPoint();
    void LogSendPackage(int id, int length) { logger.LogSize(false, id, 1, length); }
    void LogToFile(std::string& text) const { logger.Write(text); }

  private:
    void RunPasses(const std::stop_token& stop, void (SocketClient::*pass)(), std::string_view failure);
    void ClearQueue();
    void OnConnect();
    void Flush();
    void DropConnection();
    void OnDisconnected(DisType dis, std::string_view msg);
    void SendDisconnectEvent(int protocal);
    void CheckConnectOverTime();
    bool HasUnheard();
    bool Receive(engine::TcpSocket& from);  // false when the connection is lost
    void DeliverFrames(int& left);
    bool NextFrame(Frame& frame);

    // Locks are taken in the order in which they stand here; the event handler's comes last.
    std::recursive_mutex sendLock;
    std::vector<uint8_t> sendQueue;  // whole frames, one behind the other
    int queuedFrames = 0;

    std::recursive_mutex connectionLock;
    std::shared_ptr<engine::TcpSocket> client;
    ConnectSocketState connectSocketState;
    std::vector<uint8_t> unsent;  // frames on their way that the system has not taken yet

    std::mutex mRevLock;
    std::vector<uint8_t> mRevBuffer;       // what has come since the main thread last took it
    bool mayHoldFrames = false;            // what it took may have whole frames left
    std::atomic<bool> wasDropped = false;  // what has been taken out of it belongs to an earlier connection

    std::atomic<bool> paused = false;
    FrameCutter frames;
    std::shared_ptr<Velder::ByteBuffer> mRevMsgData;  // the payload that is being delivered
    SizeLogger logger;
    ISocketEvents& eventHandler;

    engine::Thread sendThread, readThread;  // last, so that they end first
};

}  // namespace TarnGame
