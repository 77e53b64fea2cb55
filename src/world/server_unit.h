#pragma once

// A place on the server's grid: x goes along the world's x axis, y along its z axis.
struct ServerUnit {
    int coordX = 0;
    int coordY = 0;

    int X() const { return coordX; }
    int Y() const { return coordY; }
    void Assign(int x, int y) {
        coordX = x;
        coordY = y;
    }
    bool operator==(const ServerUnit&) const = default;
};
