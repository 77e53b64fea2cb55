#pragma once
// Friend or enemy of the player, by the player's PK mode and what the other one is. Stateless and shared; the
// answer is stored in the actor.

class Actor;

class FriendStrategy {
  public:
    static constexpr int PK_HEPING = 1;   // peace
    static constexpr int PK_DUIWU = 2;    // team
    static constexpr int PK_HANGHUI = 3;  // guild
    static constexpr int PK_SHANE = 4;    // good and evil, by the colour of the name
    static constexpr int PK_ZHANDOU = 5;  // battle, by the colour of the camp
    static constexpr int PK_QUAN = 6;     // everybody
    static constexpr int PK_ZONGPAI = 7;  // NPC guild
    static constexpr int PK_ServerBattle = 8;
    static constexpr int Force_canAttack = 1;
    static constexpr int Force_friendly = 2;
    static constexpr int Force_invincible = 3;
    static constexpr int Force_npcGuild = 4;

    virtual ~FriendStrategy() = default;
    virtual void UpdateFriendState(Actor* actor, int pkMode) = 0;
};

class FriendStrategyAlwaysFriend : public FriendStrategy {
  public:
    void UpdateFriendState(Actor* actor, int pkMode) override;
};
class FriendStrategyAlwaysEnemy : public FriendStrategy {
  public:
    void UpdateFriendState(Actor* actor, int pkMode) override;
};
class FriendStrategyActorDummyRoleAndPet : public FriendStrategy {
  public:
    void UpdateFriendState(Actor* actor, int pkMode) override;
};
class FriendStrategyRole : public FriendStrategy {
  public:
    void UpdateFriendState(Actor* actor, int pkMode) override;
};
class FriendStrategyNPC : public FriendStrategy {
  public:
    void UpdateFriendState(Actor* actor, int pkMode) override;
};

// The single questions behind them.
class FriendConditionBase {};
struct FriendConditionByTeammember : FriendConditionBase {
    static bool CheckIsFriend(Actor* actor);
};
struct FriendConditionByGuild : FriendConditionBase {
    static bool CheckIsFriend(Actor* actor);
};
struct FriendConditionByNameColor : FriendConditionBase {
    static bool CheckIsFriend(Actor* actor);
};
struct FriendConditionByRoleGuild : FriendConditionBase {
    static bool CheckIsFriend(Actor* actor);
};
struct FriendConditionByNpcType : FriendConditionBase {
    static bool CheckIsFriend(Actor* actor);
};
struct FriendConditionByOwner : FriendConditionBase {
    static bool CheckIsFriend(Actor* actor);
};
