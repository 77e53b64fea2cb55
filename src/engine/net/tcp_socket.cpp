/*
 * Runs a non-blocking connection whose state goes from Connecting to Connected or Ended and never
 * back. Connect only starts the attempt; GetState finds out how it went, and Receive and Send ask
 * it first through IsConnected. Failures meet in End, which keeps the reason for Error.
 */
#include "engine/net/tcp_socket.h"

#include <cerrno>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/net/socket_calls.h"

namespace engine {

std::shared_ptr<TcpSocket> TcpSocket::Connect(const EndPoint& to, std::string& error) {
    const int family = to.address.IsV6() ? AF_INET6 : AF_INET;
    const int handle = socket(family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (handle < 0) {
        error = ErrorText(errno);
        return nullptr;
    }
    // Owns the handle from here on, so the paths below need not close it.
    std::shared_ptr<TcpSocket> made(new TcpSocket(handle));
    sockaddr_storage raw;
    const uint32_t size = to.Write(raw);
    // EINPROGRESS is the usual answer of a non-blocking socket. After any other failure the caller
    // still gets an object, already ended and with its reason.
    if (connect(handle, reinterpret_cast<sockaddr*>(&raw), size) < 0 && errno != EINPROGRESS)
        made->End(errno);
    return made;
}

TcpSocket::~TcpSocket() {
    close(handle_);
}

TcpSocket::State TcpSocket::GetState() {
    // Asked with 0 seconds, so it does not wait. The socket becomes writable after a failed
    // attempt too, so the port of the other end has to tell the two apart.
    if (state_ == State::Connecting && WaitFor(handle_, POLLOUT, 0)) {
        State connecting = State::Connecting;
        if (RemoteEnd(handle_).port != 0) {
            // Changes nothing but Connecting, so a Close from another thread in the meantime is
            // not undone.
            state_.compare_exchange_strong(connecting, State::Connected);
        } else {
            int error = 0;
            socklen_t size = sizeof error;
            getsockopt(handle_, SOL_SOCKET, SO_ERROR, &error, &size);
            End(error);
        }
    }
    return state_;
}

void TcpSocket::End(int error) {
    // The reason goes in before the state, so whoever sees Ended finds it there; 0 leaves an
    // earlier reason alone.
    if (error) error_ = error;  // the system tells it only once
    state_ = State::Ended;
}

std::string TcpSocket::Error() const {
    return error_ ? ErrorText(error_) : std::string();
}

void TcpSocket::Close() {
    // Set before the shutdown, so that threads woken by it already find the end.
    state_ = State::Ended;
    shutdown(handle_, SHUT_RDWR);
}

int TcpSocket::Available() const {
    return AvailableBytes(handle_);
}

bool TcpSocket::WaitReadable(double seconds) const {
    return WaitFor(handle_, POLLIN, seconds);
}

std::optional<size_t> TcpSocket::Receive(std::span<uint8_t> into) {
    if (!IsConnected()) return std::nullopt;
    const ssize_t count = recv(handle_, into.data(), into.size(), 0);
    if (count > 0) return static_cast<size_t>(count);
    if (count < 0 && IsOnlyForNow(errno)) return 0;
    // A count of 0 means that the other side closed, which is an end without a reason.
    End(count < 0 ? errno : 0);
    return std::nullopt;
}

std::optional<size_t> TcpSocket::Send(std::span<const uint8_t> bytes, double seconds) {
    size_t sent = 0;
    // `seconds` limits each wait, not the whole call, so a slow receiver can hold it longer. If
    // the connection ends midway, the bytes already taken are not reported.
    while (sent < bytes.size()) {
        if (!IsConnected()) return std::nullopt;
        const ssize_t count = send(handle_, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
        if (count >= 0) {
            sent += static_cast<size_t>(count);
        } else if (!IsOnlyForNow(errno)) {
            End(errno);
            return std::nullopt;
        } else if (seconds <= 0 || !WaitFor(handle_, POLLOUT, seconds)) {
            break;
        }
    }
    return sent;
}

EndPoint TcpSocket::Local() const {
    return LocalEnd(handle_);
}

EndPoint TcpSocket::Remote() const {
    return RemoteEnd(handle_);
}

void TcpSocket::SetBufferSizes(int send, int receive) {
    SetOption(handle_, SOL_SOCKET, SO_SNDBUF, send);
    SetOption(handle_, SOL_SOCKET, SO_RCVBUF, receive);
}

void TcpSocket::SetAddressReuse(bool on) {
    SetOption(handle_, SOL_SOCKET, SO_REUSEADDR, on);
}

}  // namespace engine
