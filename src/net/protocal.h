#pragma once
// Events of the connection. The scripts get them in "Network.OnSocket", like the ids of messages.

#include "engine/reflect/constants.h"

namespace TarnGame {

struct Protocal {
    TARN_CONSTANTS(Protocal)
    static constexpr int ConnectFailed = 1020;
    static constexpr int Connect = 1021;
    static constexpr int Exception = 1022;
    static constexpr int Disconnect = 1023;
    // For the download of further content; the scripts post them themselves.
    static constexpr int AddonOk = 1025;
    static constexpr int AddonJumpBegin = 1026;
    static constexpr int AddonJumpEnd = 1027;
    static constexpr int AddonJumpPrepare = 1028;
};

}  // namespace TarnGame

namespace Velder {

struct Protocal {
    TARN_CONSTANTS(Protocal)
    static constexpr int Connect = 1021;
    static constexpr int Exception = 1022;
    static constexpr int Disconnect = 1023;
};

}  // namespace Velder
