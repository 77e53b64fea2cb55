#pragma once
// The scripts' "Network.OnSocket"(id, data), which takes every message of the game server and every event of
// the connection.

#include "engine/script/handles.h"

namespace TarnGame {

inline engine::script::Function onSocket;  // none while the scripts have not defined it

}  // namespace TarnGame
