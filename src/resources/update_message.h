#pragma once
// What the setting up of bundles is at, for whoever shows it.

#include <string>

#include "engine/base/callback.h"

inline engine::Event<const std::string&> onUpdateMessage;
inline void SendUpdateMessage(const std::string& text) {
    onUpdateMessage(text);
}
