#pragma once
// What the scripts tell when something comes into view. Positions are server grid coordinates, directions
// 1/8192 of a full turn.

#include <cstdint>

struct CharAppearData {
    uint32_t char_id = 0;
    int x = 0;
    int y = 0;
    int face_direction = 0;
    int move_state = 0;  // COMMON_DEF::CHAR_MOVE_STATE
    int move_speed = 0;  // centimetres a server frame
    int cur_hp = 0;
    int max_hp = 0;
    bool invisible = false;
    int appear_type = 0;  // SCENE_OBJECT_APPEAR_TYPE
    int pk_color = 0;
};

struct DoodadAppearData {
    uint32_t doodad_id = 0;
    int doodad_template_id = 0;
    int x = 0;
    int y = 0;
    int face_direction = 0;
    int doodad_state = 0;  // DOODAD_STATE
    bool operator==(const DoodadAppearData&) const = default;
};

struct DropItemData {
    uint32_t srcId = 0;  // what it falls from; 0: it lies at x, y
    int x = 0;
    int y = 0;
    uint32_t dropId = 0;
    int itemCount = 0;
    int itemId = 0;
    int ownerId = 0;  // who may pick it up; 0 for anyone
    int npcId = 0;    // template of the NPC or doodad that dropped it
};
