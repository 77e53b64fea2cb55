#pragma once
// The last move and stop of an actor as the server sent them, in server units, with the real time since
// start-up at which they came.

#include "engine/base/maths.h"

struct MoveData {
    int src_x = 0;
    int src_y = 0;
    int dest_x = 0;
    int dest_y = 0;
    int move_speed = 0;       // centimetres a server frame
    int move_direction = -1;  // 0 to 8191: straight ahead; -1: towards the destination
    float time = 0;
};

// The same move in the world's own measures.
struct ServerMove {
    engine::Vec3 src{0};
    engine::Vec3 dest{0};
    float speed = 0;  // metres a second
    MoveData told;
};

struct StopData {
    int stop_x = 0;
    int stop_y = 0;
    int face_direction = 0;
    float time = 0;
};
