#pragma once
// What Core must ask of higher rooms, which set it when they come up. Main thread only.

#include <string>

namespace upper_rooms {

inline std::string (*scriptTrace)() = nullptr;  // where the scripts are; empty when they can't be asked
inline bool (*errorsCarryTrace)() = nullptr;    // not while the game starts
inline bool isQuitting = false;                 // singletons that are gone stay gone

}  // namespace upper_rooms
