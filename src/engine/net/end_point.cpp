/*
 * Converts addresses between text, the system's structures and EndPoint, and looks up host names.
 * Literals and names both go through AskSystem, which differs only by its flags. From and Write
 * are where ports change between the network's byte order and the machine's, so an EndPoint holds
 * them in the machine's.
 */
#include "engine/net/end_point.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cstring>
#include <future>
#include <memory>
#include <netdb.h>
#include <thread>

#include "engine/base/format.h"

namespace engine {

namespace {

struct Found {
    std::vector<IpAddress> addresses;
    std::string error;
};

Found AskSystem(const std::string& host, int flags) {
    addrinfo wanted{};
    // Without a socket type the system would list the same address once for each type.
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = flags;
    addrinfo* first = nullptr;
    Found found;
    if (const int failure = getaddrinfo(host.c_str(), nullptr, &wanted, &first)) {
        found.error = gai_strerror(failure);
        return found;
    }
    // Owns the list from here on, so it is freed however the function is left.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> list(first, freeaddrinfo);
    for (const addrinfo* entry = first; entry; entry = entry->ai_next) {
        found.addresses.push_back(EndPoint::From(entry->ai_addr).address);
    }
    return found;
}

}  // namespace

std::optional<IpAddress> IpAddress::Parse(const std::string& literal) {
    // The flag keeps the system from looking up anything that is not a literal.
    const Found found = AskSystem(literal, AI_NUMERICHOST);
    if (literal.empty() || found.addresses.empty()) return std::nullopt;
    return found.addresses.front();
}

std::string IpAddress::Text() const {
    sockaddr_storage raw;
    char text[NI_MAXHOST] = "";
    // The port does not show in the text, so 0 will do.
    const uint32_t size = EndPoint{*this, 0}.Write(raw);
    getnameinfo(reinterpret_cast<sockaddr*>(&raw), size, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    return text;
}

std::string EndPoint::Text() const {
    // The brackets keep the port apart from the colons within an IPv6 address.
    return Format(address.IsV6() ? "[{0}]:{1}" : "{0}:{1}", address.Text(), port);
}

EndPoint EndPoint::From(const sockaddr* raw) {
    EndPoint point;
    if (raw->sa_family == AF_INET6) {
        const auto* v6 = reinterpret_cast<const sockaddr_in6*>(raw);
        std::memcpy(point.address.bytes_.data(), &v6->sin6_addr, sizeof v6->sin6_addr);
        point.address.scope_ = v6->sin6_scope_id;
        point.address.isV6_ = true;
        point.port = ntohs(v6->sin6_port);
    } else if (raw->sa_family == AF_INET) {
        const auto* v4 = reinterpret_cast<const sockaddr_in*>(raw);
        // IPv4 fills the first 4 of the 16 bytes and leaves the rest zero, so that comparing whole
        // arrays works.
        std::memcpy(point.address.bytes_.data(), &v4->sin_addr, sizeof v4->sin_addr);
        point.port = ntohs(v4->sin_port);
    }
    return point;
}

uint32_t EndPoint::Write(sockaddr_storage& raw) const {
    // Clears what is not set below, such as the padding and the flow information.
    raw = {};
    if (address.isV6_) {
        auto& v6 = reinterpret_cast<sockaddr_in6&>(raw);
        v6.sin6_family = AF_INET6;
        v6.sin6_port = htons(port);
        v6.sin6_scope_id = address.scope_;
        std::memcpy(&v6.sin6_addr, address.bytes_.data(), sizeof v6.sin6_addr);
        return sizeof v6;
    }
    auto& v4 = reinterpret_cast<sockaddr_in&>(raw);
    v4.sin_family = AF_INET;
    v4.sin_port = htons(port);
    std::memcpy(&v4.sin_addr, address.bytes_.data(), sizeof v4.sin_addr);
    return sizeof v4;
}

std::vector<IpAddress> LookUpHost(const std::string& name, double seconds, std::string& error) {
    // The name is copied into the task, because the thread may outlive this call and the caller's
    // string.
    std::packaged_task<Found()> lookUp([name] { return AskSystem(name, AI_ADDRCONFIG); });
    std::future<Found> answer = lookUp.get_future();
    // Nothing can end a look-up, so one that takes too long is left to itself.
    std::thread(std::move(lookUp)).detach();
    // Returning early is possible because the future of a packaged_task, unlike that of
    // std::async, does not wait when it is destroyed.
    if (answer.wait_for(std::chrono::duration<double>(seconds)) != std::future_status::ready) {
        error = "no answer in time";
        return {};
    }
    Found found = answer.get();
    error = std::move(found.error);
    return std::move(found.addresses);
}

}  // namespace engine
