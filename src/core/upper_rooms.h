#pragma once
// What lower rooms must know of higher ones, which set it, and what they ask of them. Main thread only.

#include <string>

namespace engine {
class SceneObject;
}

namespace upper_rooms {

inline std::string (*scriptTrace)() = nullptr;  // where the scripts are; empty when they can't be asked
inline bool (*errorsCarryTrace)() = nullptr;    // not while the game starts

// Scripts see these as the GameStateManager's.
inline bool isGameMode = false;     // the real game, not one of the tools' scenes
inline bool isGamePlaying = false;  // from the start of a game level to its end
inline bool isLoading = false;      // the loading screen is up
inline bool isQuitting = false;     // singletons that are gone stay gone

// start/game_start.cpp
void StartGame(engine::SceneObject& launcher);  // which becomes the game's own object
float StartUpProgress();                        // beyond 1 in the end, 0 before StartGame

}  // namespace upper_rooms
