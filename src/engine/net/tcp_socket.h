#pragma once
// One TCP connection, from the attempt to its end. No call waits unless it is given seconds. Any thread may
// call at any time: Close wakes those who wait, and the system's socket goes only with this object, so hold
// it in a shared_ptr.

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "engine/net/end_point.h"

namespace engine {

class TcpSocket {
  public:
    // Begins to connect. Null, with the reason, when not even that can be done.
    static std::shared_ptr<TcpSocket> Connect(const EndPoint& to, std::string& error);
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    enum class State : uint8_t { Connecting, Connected, Ended };
    State GetState();  // looks whether the attempt has come to its end
    bool IsConnected() { return GetState() == State::Connected; }
    std::string Error() const;  // why it ended; empty when the other side closed it
    void Close();

    int Available() const;                    // bytes that are there to receive
    bool WaitReadable(double seconds) const;  // until there are bytes, or the end

    // How many bytes came, 0 when none are there. None once the connection has ended.
    std::optional<size_t> Receive(std::span<uint8_t> into);
    // How many bytes the system took; fewer than given when its buffer is full for longer than `seconds`.
    std::optional<size_t> Send(std::span<const uint8_t> bytes, double seconds = 0);

    EndPoint Local() const;
    EndPoint Remote() const;

    void SetBufferSizes(int send, int receive);
    void SetAddressReuse(bool on);

  private:
    explicit TcpSocket(int handle) : handle_(handle) {}
    void End(int error);

    const int handle_;
    std::atomic<State> state_ = State::Connecting;
    std::atomic<int> error_ = 0;
};

}  // namespace engine
