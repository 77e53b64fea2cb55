#pragma once
// The scripts' "Network.OnSocket", which takes every message of the game server and every event of the
// connection.

#include <cstdint>
#include <functional>
#include <memory>

namespace Velder {
class ByteBuffer;
}

namespace TarnGame {

using OnSocketFunction = std::function<void(int32_t id, const std::shared_ptr<Velder::ByteBuffer>& data)>;
inline OnSocketFunction onSocket;  // none while the scripts have not defined it

}  // namespace TarnGame
