#pragma once
// Addresses of the internet, IPv4 and IPv6. Texts are address literals; names need LookUpHost.

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct sockaddr;
struct sockaddr_storage;

namespace engine {

class IpAddress {
  public:
    IpAddress() = default;  // 0.0.0.0
    static std::optional<IpAddress> Parse(const std::string& literal);

    bool IsV6() const { return isV6_; }
    std::string Text() const;
    friend bool operator==(const IpAddress&, const IpAddress&) = default;

  private:
    friend struct EndPoint;
    std::array<uint8_t, 16> bytes_{};
    uint32_t scope_ = 0;  // the interface that an address of the local link belongs to
    bool isV6_ = false;
};

struct EndPoint {
    IpAddress address;
    uint16_t port = 0;

    std::string Text() const;  // "127.0.0.1:80", "[::1]:80"
    friend bool operator==(const EndPoint&, const EndPoint&) = default;

    // As the system's calls take and give it.
    static EndPoint From(const sockaddr* raw);
    uint32_t Write(sockaddr_storage& raw) const;  // gives its length
};

// Every address of a host name, in the system's order; the reason in `error` when there is none. The look-up
// runs on a thread of its own, and the caller waits for it at most so long.
std::vector<IpAddress> LookUpHost(const std::string& name, double seconds, std::string& error);

}  // namespace engine
