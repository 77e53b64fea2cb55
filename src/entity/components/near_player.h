#pragma once
// For components that watch whether the player comes near.

class ActorProxy;
class Entity;

const ActorProxy* PlayerBody();  // null between two levels
bool IsPlayerWithin(Entity* entity, float range);
