#pragma once
// What the code of the playing game asks everywhere: tuning and tables, the scripts, and who the player is. Each
// answers while the game starts and ends, too.

#include "data/game_data.h"
#include "script/call_fight.h"

class Actor;
class MainRole;

namespace game {

MainRole* PlayerRole();  // null when there is none
Actor* Controlled();     // the actor that the player steers, or null
bool IsPlaying();        // a level is being played
bool IsShowcase();       // the developers' showcase runs, without a server

}  // namespace game
