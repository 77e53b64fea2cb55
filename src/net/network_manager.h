#pragma once
// The scripts' connection to the game server. They connect, send, pause and resume through it; what arrives,
// and what happens to the connection, reaches their "Network.OnSocket" once a frame: first the messages, then
// the events.

#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "net/socket_client.h"

namespace TarnGame {

class NetworkManager : public VoskSingleton<NetworkManager>, public IModuleInitable, public ISocketEvents {
    TARN_TYPE(NetworkManager, VoskSingleton, "TarnGame.NetworkManager")
  public:
    TarnGame::SocketClient& SocketClient();  // made on first use

    engine::Routine Init() override;  // starts the client's threads
    double InitProgress() const override { return progress; }

    void AddEvent(int32_t id, std::shared_ptr<Velder::ByteBuffer> data) override;  // from any thread
    void ClearEvents();

    void SendConnect() { SocketClient().SendConnect(); }
    void SendConnectServer(const std::string& host, int port);  // an address literal; see ResolveDNS
    void Disconnect();

    void SendMessage(Velder::ByteBuffer& buffer) { SocketClient().SendMessage(buffer); }
    // A whole frame. The buffer is not the caller's any more.
    void SendRawMessage(uint16_t id, std::shared_ptr<Velder::ByteBuffer> buffer);

    // While paused neither messages nor events are delivered.
    void Pause() { SocketClient().Pause(); }
    void Resume() { SocketClient().Resume(); }
    bool Paused() const { return socket && socket->Paused(); }

    std::string ResolveDNS(const std::string& hostName);  // one of its addresses, or empty
    std::optional<std::string> RemoteEndPoint() { return SocketClient().RemoteEndPoint(); }
    void PrintLog();  // "netlog.txt" in the persistent data folder

    void Update() override;
    void Paused(bool isPause) override;  // the application
    void Destroyed() override;

  private:
    using Message = std::pair<int32_t, std::shared_ptr<Velder::ByteBuffer>>;

    std::optional<Message> TakeEvent();
    bool ExecuteMessage(const Message& message);

    std::unique_ptr<TarnGame::SocketClient> socket;
    double progress = 0;

    static inline std::mutex m_lockObject;  // taken after all locks of the client
    static inline std::deque<Message> mEvents;
};

}  // namespace TarnGame
