#pragma once
// Runs the developers' showcase of characters and skills, without a server.

struct ShowGameController {
    static bool IsRunning() { return false; }
};
