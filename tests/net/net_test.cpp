/*
 * Checks how an address and a port are unpacked from 64 bits: the upper half holds the address,
 * lowest byte first, and bits 16 to 31 the port.
 */
#include "net/net.h"

#include <gtest/gtest.h>

TEST(Net, ReadsPackedAddresses) {
    std::string ip;
    int port = 0;
    EXPECT_TRUE(Net::ParseIp(72058140028305408, ip, port));
    EXPECT_EQ(ip, "127.0.0.1");
    EXPECT_EQ(port, 8080);
    EXPECT_FALSE(Net::ParseIp(0x0100007F'0000FFFF, ip, port)) << "no port";
    // 0x8000 is -32768 in 16 signed bits.
    EXPECT_FALSE(Net::ParseIp(0x0100007F'80000000, ip, port)) << "the port counts as signed";
}
