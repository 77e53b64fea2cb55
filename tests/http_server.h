/*
 * Takes connections on one thread and serves each on a thread of its own: Serve reads a whole
 * request, asks the handler and sends its text unchanged. Several connections can be in the
 * handler at once, so what it shares needs its own protection. The list of connections belongs to
 * the accepting thread until the destructor has joined that thread, and so it needs no lock.
 */
#pragma once
// A web server inside a test, on 127.0.0.1 and a port of its own. The handler runs on the connection's thread
// and gives the whole answer as it goes over the wire, so a test can also answer badly; Answer() makes a good
// one. A connection stays open until an answer says "Connection: close" or is empty. Behind an answer that
// says "Endless: yes" the same goes on and on until the client has enough.

#include <arpa/inet.h>
#include <atomic>
#include <functional>
#include <list>
#include <mutex>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

class HttpServer {
  public:
    struct Request {
        std::string method, path, head, body;
        bool Has(std::string_view line) const { return head.find(line) != head.npos; }
    };
    using Handler = std::function<std::string(const Request&)>;

    // Each line in headers has to bring its own "\r\n", because the blank line follows right
    // behind them. Answer("hi") says Content-Length: 2.
    static std::string Answer(std::string_view body, std::string_view status = "200 OK",
                              std::string_view headers = "") {
        std::string text = "HTTP/1.1 ";
        text.append(status).append("\r\nContent-Length: ").append(std::to_string(body.size())).append("\r\n");
        return text.append(headers).append("\r\n").append(body);
    }

    explicit HttpServer(Handler handler) : handler_(std::move(handler)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, 128);
        // The port was left at 0, so the system has picked a free one, and this call tells which.
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port_ = ntohs(address.sin_port);
        // Started last, when the socket listens and the port is known.
        thread_ = std::thread([this] { Accept(); });
    }

    ~HttpServer() {
        // Wakes the thread out of accept, which then fails and ends its loop. After the join no
        // connection can be added, so the list can be walked.
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
        for (Connection& connection : connections_) {
            // Ends a recv or send that the thread waits in. A handler that is still running is
            // waited for.
            shutdown(connection.socket, SHUT_RDWR);
            connection.thread.join();
            // The socket is closed here and not by its thread, so its number can't pass to another
            // socket while the list still holds it.
            close(connection.socket);
        }
    }

    std::string Address(std::string_view path) const {
        return "http://127.0.0.1:" + std::to_string(port_) + std::string(path);
    }
    size_t ConnectionCount() const { return connectionCount_; }

  private:
    struct Connection {
        int socket;
        std::thread thread;
    };

    void Accept() {
        for (;;) {
            const int socket = accept(listener_, nullptr, nullptr);
            if (socket < 0) return;
            ++connectionCount_;
            // A list doesn't move its entries, so the reference stays good. The thread takes the
            // socket by value and doesn't read the entry.
            Connection& connection = connections_.emplace_back(Connection{socket, {}});
            connection.thread = std::thread([this, socket] {
                while (Serve(socket)) {
                }
                shutdown(socket, SHUT_RDWR);
            });
        }
    }

    // Handles one request. True means that the connection stays open for the next one.
    bool Serve(int socket) {
        Request request;
        std::string received;
        size_t headEnd;
        while ((headEnd = received.find("\r\n\r\n")) == received.npos) {
            if (!Receive(socket, received)) return false;
        }
        // The line end of the last header is kept, so Has("Name: value\r\n") finds that one as
        // well.
        request.head = received.substr(0, headEnd + 2);
        // In "GET /a HTTP/1.1" the spaces are at 3 and 6, so the path has 6 - 3 - 1 = 2
        // characters.
        const size_t space = received.find(' '), pathEnd = received.find(' ', space + 1);
        request.method = received.substr(0, space);
        request.path = received.substr(space + 1, pathEnd - space - 1);
        const size_t length = request.head.find("Content-Length: ");
        // 16 is the length of "Content-Length: ", and stoul stops at the line end. The name has to
        // be spelled just like this; without it the request has no body.
        const size_t bodySize = length == received.npos ? 0 : std::stoul(request.head.substr(length + 16));
        while (received.size() < headEnd + 4 + bodySize) {
            if (!Receive(socket, received)) return false;
        }
        // Takes all that has come, so a client has to wait for its answer before it sends the next
        // request.
        request.body = received.substr(headEnd + 4);

        const std::string answer = handler_(request);
        for (size_t sent = 0; sent < answer.size();) {
            // May take just a part, hence the loop. With MSG_NOSIGNAL a client that has left gives
            // an error here instead of a signal that would end the test.
            const ssize_t count = send(socket, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
            if (count <= 0) return false;
            sent += static_cast<size_t>(count);
            if (sent == answer.size() && answer.find("Endless: yes") != answer.npos) sent = 0;
        }
        return !answer.empty() && answer.find("Connection: close") == answer.npos;
    }

    static bool Receive(int socket, std::string& text) {
        char block[65536];
        const ssize_t count = recv(socket, block, sizeof block, 0);
        if (count > 0) text.append(block, static_cast<size_t>(count));
        return count > 0;
    }

    Handler handler_;
    int listener_ = socket(AF_INET, SOCK_STREAM, 0);
    int port_ = 0;
    // Written by the accepting thread while the test reads it. It counts all connections ever
    // taken, also those that are over.
    std::atomic<size_t> connectionCount_ = 0;
    std::list<Connection> connections_;
    std::thread thread_;
};
