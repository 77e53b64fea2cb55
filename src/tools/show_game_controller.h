#pragma once
// Runs the developers' showcase of characters and skills, without a server. Bare so far.

struct ShowGameController {
    static bool IsRunning() { return false; }
};
