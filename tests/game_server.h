#pragma once
// The other end of a connection inside a test, on 127.0.0.1 and a port of its own. It takes one client at a
// time; the test reads and writes bytes itself.

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <string>
#include <string_view>
#include <sys/socket.h>
#include <unistd.h>

class GameServer {
  public:
    static constexpr int queueLength = 1;  // of those who wait for Accept

    // Somebody else who connects and then says nothing.
    class Caller {
      public:
        ~Caller() { close(socket_); }
        void Call(int port) {
            const sockaddr_in address = Loopback(port);
            connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address);
        }

      private:
        int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    };

    // Port 0 takes a free one.
    explicit GameServer(int port = 0) {
        const int on = 1;
        setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        sockaddr_in address = Loopback(port);
        socklen_t size = sizeof address;
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, queueLength);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port_ = ntohs(address.sin_port);
    }
    ~GameServer() {
        Leave();
        close(listener_);
    }

    int Port() const { return port_; }
    bool Accept() {
        Leave();
        if (Wait(listener_)) client_ = accept(listener_, nullptr, nullptr);
        return client_ >= 0;
    }
    void Leave() {
        if (client_ >= 0) close(client_);
        client_ = -1;
    }

    void Send(std::string_view bytes) {
        while (!bytes.empty()) {
            const ssize_t count = send(client_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (count <= 0) return;
            bytes.remove_prefix(static_cast<size_t>(count));
        }
    }
    // What is there, at most so many bytes. Empty when the client has left or says nothing for a minute.
    std::string ReceiveSome(size_t most) {
        std::string bytes(most, 0);
        const ssize_t count = Wait(client_) ? recv(client_, bytes.data(), most, 0) : 0;
        bytes.resize(static_cast<size_t>(std::max<ssize_t>(count, 0)));
        return bytes;
    }
    // Exactly so many bytes, or fewer when no more come.
    std::string Receive(size_t count) {
        std::string bytes, more;
        while (bytes.size() < count && !(more = ReceiveSome(count - bytes.size())).empty()) bytes += more;
        return bytes;
    }

  private:
    static sockaddr_in Loopback(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }
    static bool Wait(int socket) {
        pollfd wanted{socket, POLLIN, 0};
        return poll(&wanted, 1, 60000) > 0;
    }

    int listener_ = socket(AF_INET, SOCK_STREAM, 0);
    int client_ = -1;
    int port_ = 0;
};
