#pragma once

#include "engine/script/handles.h"

namespace TarnGame {

// The scripts' "Network.OnSocket"(id, data), which takes every message of the game server and every event of
// the connection. None while the scripts have not defined it.
const engine::script::Function& OnSocketFunction();

}  // namespace TarnGame
