/*
 * Wraps one non-blocking datagram socket. Send names no receiver, so Connect has to come before
 * it; Receive does its waiting in poll and then takes one datagram.
 */
#include "engine/net/udp_socket.h"

#include <cerrno>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/net/socket_calls.h"

namespace engine {

// A failure is not reported here: the handle is then negative, and Bind or Connect fails on it
// with a reason.
UdpSocket::UdpSocket(bool isV6)
    : handle_(socket(isV6 ? AF_INET6 : AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {}

UdpSocket::~UdpSocket() {
    if (handle_ >= 0) close(handle_);
}

bool UdpSocket::Bind(const EndPoint& local, std::string& error) {
    sockaddr_storage raw;
    const uint32_t size = local.Write(raw);
    if (bind(handle_, reinterpret_cast<sockaddr*>(&raw), size) == 0) return true;
    error = ErrorText(errno);
    return false;
}

bool UdpSocket::Connect(const EndPoint& to, std::string& error) {
    sockaddr_storage raw;
    const uint32_t size = to.Write(raw);
    if (connect(handle_, reinterpret_cast<sockaddr*>(&raw), size) == 0) return true;
    error = ErrorText(errno);
    return false;
}

void UdpSocket::Close() {
    // The handle stays open until the destructor, so a thread still in Receive cannot meet its
    // number reused for something else.
    shutdown(handle_, SHUT_RDWR);
}

bool UdpSocket::Send(std::span<const uint8_t> datagram, std::string& error) {
    // A full buffer counts as a failure too, because the socket does not wait for room.
    if (send(handle_, datagram.data(), datagram.size(), MSG_NOSIGNAL) >= 0) return true;
    error = ErrorText(errno);
    return false;
}

std::optional<size_t> UdpSocket::Receive(std::span<uint8_t> into, double seconds, std::string& error) {
    if (!WaitFor(handle_, POLLIN, seconds)) return std::nullopt;
    // MSG_TRUNC gives the datagram's true length: 1500 bytes received into 1000 return 1500. A
    // count of 0 is an empty datagram.
    const ssize_t count = recv(handle_, into.data(), into.size(), MSG_TRUNC);
    if (count >= 0) return static_cast<size_t>(count);
    // When the datagram is gone after all, `error` stays as it was.
    if (!IsOnlyForNow(errno)) error = ErrorText(errno);
    return std::nullopt;
}

EndPoint UdpSocket::Local() const {
    return LocalEnd(handle_);
}

void UdpSocket::SetBufferSizes(int send, int receive) {
    SetOption(handle_, SOL_SOCKET, SO_SNDBUF, send);
    SetOption(handle_, SOL_SOCKET, SO_RCVBUF, receive);
}

}  // namespace engine
