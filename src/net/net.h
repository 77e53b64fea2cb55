#pragma once
// The facade of the message framework's connection.

#include <cstdint>
#include <string>

class Net {
  public:
    // An address packed into 64 bits: unused, port, and the four numbers of an IPv4 address from the first
    // on, each behind the one before. False when that gives no usable address; ports above 32,767 never do.
    static bool ParseIp(uint64_t ipAddr, std::string& ip, int& port);
};
