/*
 * Carries traffic between the scripts and one socket client. Connection events may come from other
 * threads, so they wait in a locked static queue. Update first lets the client deliver its frames
 * and then hands over the queued events one by one. Connecting and disconnecting empty the queue
 * while holding the client's locks, so that no stale event slips in between.
 */
#include "net/network_manager.h"

#include "core/log.h"
#include "engine/application.h"
#include "engine/base/bytes.h"
#include "engine/base/file.h"
#include "engine/base/random.h"
#include "net/on_socket.h"
#include "script/lua_manager.h"

namespace TarnGame {

namespace {

constexpr double longestLookUp = 5;  // seconds; the frame waits as long

}  // namespace

TarnGame::SocketClient& NetworkManager::SocketClient() {
    // The client keeps a reference to this manager as its event handler, so it must not outlive
    // it.
    if (!socket) socket = std::make_unique<TarnGame::SocketClient>(*this);
    return *socket;
}

engine::Routine NetworkManager::Init() {
    SocketClient().OnRegister();
    progress = 100;
    co_await engine::NextFrame{};
}

void NetworkManager::Destroyed() {
    VoskSingleton::Destroyed();
    // Comes before the queue is cleared, because closing an open connection posts one more event.
    if (socket) socket->OnRemove();
    ClearEvents();  // the next manager has a connection of its own
}

void NetworkManager::AddEvent(int32_t id, std::shared_ptr<Velder::ByteBuffer> data) {
    {
        const std::lock_guard lock(m_lockObject);
        mEvents.emplace_back(id, std::move(data));
    }
    engine::Log("NetworkManager AddEvent id :{0}", id);
}

void NetworkManager::ClearEvents() {
    const std::lock_guard lock(m_lockObject);
    LogMgr::LogWarningFormat(" ClearEvents  mEvents count = {0}", mEvents.size());
    mEvents.clear();
}

std::optional<NetworkManager::Message> NetworkManager::TakeEvent() {
    // The lock ends with this method, before the script runs, so a handler may itself cause events
    // to be added or cleared.
    const std::lock_guard lock(m_lockObject);
    if (mEvents.empty()) return std::nullopt;
    Message oldest = std::move(mEvents.front());
    mEvents.pop_front();
    return oldest;
}

void NetworkManager::Update() {
    // Without a client Paused() is false, so the first Update makes one.
    if (!Paused()) SocketClient().Process();
    // Asked again before each event, since a handler may pause the connection. Events that a
    // handler causes are still delivered in the same Update.
    while (!Paused()) {
        const std::optional<Message> message = TakeEvent();
        if (!message || !ExecuteMessage(*message)) return;
    }
}

// False when the scripts have no function for it.
bool NetworkManager::ExecuteMessage(const Message& message) {
    const engine::script::Function& onSocket = OnSocketFunction();
    if (!onSocket) return false;
    // The outcome of the guarded call is not looked at: a handler that fails doesn't keep the
    // later events from being delivered.
    engine::CallGuarded("Network.OnSocket", [&] { onSocket.Call(message.first, message.second); });
    return true;
}

void NetworkManager::SendConnectServer(const std::string& host, int port) {
    const auto hold =
        SocketClient().Hold();  // or the old connection's next event would pass for the new one's
    ClearEvents();
    SocketClient().SendConnectServer(host, port);
}

void NetworkManager::Disconnect() {
    LogMgr::LogWarning("主动断开连接");
    const auto hold = SocketClient().Hold();
    // Must come before Close, whose own Disconnect event has to stay in the queue for the scripts.
    ClearEvents();
    SocketClient().Close();
}

void NetworkManager::SendRawMessage(uint16_t id, std::shared_ptr<Velder::ByteBuffer> buffer) {
    // Not its Length(): a pooled buffer may have held a longer frame.
    const int length = buffer->dataSize();
    // Gives the buffer away, so the length had to be read before.
    SocketClient().SendRawMessage(std::move(buffer));
    SocketClient().LogSendPackage(id, length);
}

std::string NetworkManager::ResolveDNS(const std::string& hostName) {
    std::string error;
    const std::vector<engine::IpAddress> addresses = engine::LookUpHost(hostName, longestLookUp, error);
    if (!error.empty()) engine::LogError("ResolveDNS exception={0}, hostName={1}", error, hostName);
    if (addresses.empty()) return {};
    const int chosen = engine::Random::Get().Range(0, static_cast<int>(addresses.size()));
    return addresses[static_cast<size_t>(chosen)].Text();
}

void NetworkManager::PrintLog() {
    const std::string path = engine::Application::PersistentDataPath() + "/netlog.txt";
    std::string text, error;
    SocketClient().LogToFile(text);
    const bool written = engine::ReplaceFile(path, engine::AsBytes(text), error);
    LogMgr::AssertParam(LogMgr::Resource, written, "cannot create file:{0}", path);
}

void NetworkManager::Paused(bool isPause) {
    LogMgr::LogWarningFormat("NetworkManager.OnApplicationPause {0}", isPause ? "true" : "false");
    LuaManager::CallMethod("Game.Fight", "OnApplicationPause", {isPause});
}

}  // namespace TarnGame
