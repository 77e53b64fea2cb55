#pragma once
// What both kinds of sockets ask of the system.

#include <string>

#include "engine/net/end_point.h"

namespace engine {

std::string ErrorText(int error);
bool IsOnlyForNow(int error);                            // there is nothing to take, or no room, right now
bool WaitFor(int handle, short events, double seconds);  // or until the socket has failed or was shut down
int AvailableBytes(int handle);
EndPoint LocalEnd(int handle);
EndPoint RemoteEnd(int handle);
void SetOption(int handle, int level, int name, int value);

}  // namespace engine
