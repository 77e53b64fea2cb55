/*
 * Wraps the system calls that the TCP and UDP sockets share, mostly turning failure into a plain
 * answer such as 0 or false.
 */
#include "engine/net/socket_calls.h"

#include <cerrno>
#include <chrono>
#include <cmath>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <system_error>

namespace engine {

std::string ErrorText(int error) {
    return std::generic_category().message(error);
}

bool IsOnlyForNow(int error) {
    return error == EAGAIN || error == EWOULDBLOCK || error == EINTR;
}

bool WaitFor(int handle, short events, double seconds) {
    pollfd wanted{handle, events, 0};
    // Rounded up, so that 0.0004 s waits 1 ms instead of not at all; -1 s becomes -1000, which
    // poll takes as no limit.
    return poll(&wanted, 1, static_cast<int>(std::ceil(seconds * 1000))) > 0;
}

int AvailableBytes(int handle) {
    int count = 0;
    return ioctl(handle, FIONREAD, &count) < 0 ? 0 : count;
}

EndPoint LocalEnd(int handle) {
    sockaddr_storage raw{};
    socklen_t size = sizeof raw;
    getsockname(handle, reinterpret_cast<sockaddr*>(&raw), &size);
    return EndPoint::From(reinterpret_cast<sockaddr*>(&raw));
}

EndPoint RemoteEnd(int handle) {
    // Stays zero when there is no other end, which From turns into port 0. TcpSocket::GetState
    // relies on that.
    sockaddr_storage raw{};
    socklen_t size = sizeof raw;
    getpeername(handle, reinterpret_cast<sockaddr*>(&raw), &size);
    return EndPoint::From(reinterpret_cast<sockaddr*>(&raw));
}

void SetOption(int handle, int level, int name, int value) {
    setsockopt(handle, level, name, &value, sizeof value);
}

}  // namespace engine
