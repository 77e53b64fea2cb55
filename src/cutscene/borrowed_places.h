#pragma once
// The tracks of a scene may lead creatures of the game about, whose places are the server's. When the last scene that has
// one lets him go, he stands where the server has him; the player's own role stays where he is, and the server hears of it.

class Actor;

namespace borrowed_places {

void Take(Actor& actor);  // before a scene moves him
void GiveBack(Actor& actor);

}  // namespace borrowed_places
