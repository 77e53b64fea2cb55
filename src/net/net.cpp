/*
 * Unpacks a 64-bit address into dotted text and a port.
 */
#include "net/net.h"

#include "engine/base/format.h"

bool Net::ParseIp(uint64_t ipAddr, std::string& ip, int& port) {
    const auto part = [ipAddr](int bit) { return static_cast<uint8_t>(ipAddr >> bit); };
    ip = engine::Format("{0}.{1}.{2}.{3}", part(32), part(40), part(48), part(56));
    // The signed cast turns 40000 into -25536, so the result is false.
    port = static_cast<int16_t>(ipAddr >> 16);
    return port > 0;
}
