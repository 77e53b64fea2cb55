/*
 * Decides whether an actor counts as the player's friend and stores the answer in the actor
 * through SetFriend. The strategies choose by the kind of actor and the PK mode, and
 * FriendStrategyRole hands most modes on to one of the conditions. A condition normally just
 * returns its answer; the one by owner also stores it, because it may first have to bring the
 * owner's own state up to date. An actor of the wrong class is logged and taken for a friend,
 * while missing player or role details make an enemy.
 */
#include "entity/strategies/friend_strategy.h"

#include "combat/quests/team_manager.h"
#include "combat/skills/skill_monitor.h"
#include "core/log.h"
#include "engine/base/format.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/model/pet.h"
#include "world/game.h"

namespace {

// An actor that has no appearance data yet counts as having the player's colour, so the battle
// modes treat it as a friend.
bool HasPlayersColor(const Actor& actor) {
    return !actor.AppearData() || actor.AppearData()->pk_color == SkillMonitor::Instance()->pkColor;
}

void LogUnknown(std::string_view text, const Actor& actor) {
    LogMgr::LogAlert(engine::Format("{0}{1}", text, actor.UID));
}

}  // namespace

// --- Single questions

bool FriendConditionByTeammember::CheckIsFriend(Actor* actor) {
    return TeamManager::Instance()->IsTeammember(actor->UID);
}

bool FriendConditionByGuild::CheckIsFriend(Actor* actor) {
    const auto* role = dynamic_cast<Role*>(actor);
    if (!role) {
        LogUnknown("并不是role，无法根据npc数据判断敌我 ", *actor);
        return true;
    }
    const MainRole* player = game::PlayerRole();
    // Without details on both sides the guilds can't be compared, and the answer is enemy, unlike
    // the wrong class above.
    if (!player || !player->DetailData() || !role->DetailData()) return false;
    return role->DetailData()->guild_id == player->DetailData()->guild_id;
}

// The colour comes from the fight scripts by UID, so this works for an actor of any class. No
// answer is logged and counts as friend.
bool FriendConditionByNameColor::CheckIsFriend(Actor* actor) {
    const auto answer = game::CallFight("GetModelProperty", std::string("NameColor"), actor->UID);
    if (answer.empty()) {
        LogUnknown("can't get nameColor ", *actor);
        return true;
    }
    const int color = answer[0].As<int>();
    // Red and grey alone mean enemy; every other colour is a friend.
    return color != static_cast<int>(ROLE_NAME_COLOR::rncRed) &&
           color != static_cast<int>(ROLE_NAME_COLOR::rncGrey);
}

bool FriendConditionByRoleGuild::CheckIsFriend(Actor* actor) {
    const auto* role = dynamic_cast<Role*>(actor);
    if (!role) {
        LogUnknown("并不是role，无法根据npc数据判断敌我 ", *actor);
        return true;
    }
    const MainRole* player = game::PlayerRole();
    return player && role->DetailData() && role->DetailData()->npc_guild_id == player->NpcGuildId;
}

bool FriendConditionByNpcType::CheckIsFriend(Actor* actor) {
    const auto* npc = dynamic_cast<Npc*>(actor);
    if (!npc) {
        LogUnknown("并不是npc，无法根据npc类型判断敌我 ", *actor);
        return true;
    }
    switch (npc->npcType) {
        case NPC_TYPE::NPC:
            return true;
        case NPC_TYPE::MONSTER:
        case NPC_TYPE::BOSS:
        case NPC_TYPE::ELITE_MONSTER:
        case NPC_TYPE::NEW_ELITE_MONSTER:
            return false;
        // A type without a case is logged and treated as hostile, so a new friendly type needs its
        // own case.
        default:
            LogMgr::LogAlert(engine::Format("unknown npc type {0} uid {1}",
                                            DescribeEnum(npc->npcType).NameOf(static_cast<int>(npc->npcType)),
                                            actor->UID));
            return false;
    }
}

// Takes over the owner's answer. A pet names its owner in its details, or 0 while it has none; for
// other actors the owner is derived from the UID.
bool FriendConditionByOwner::CheckIsFriend(Actor* actor) {
    const auto* pet = dynamic_cast<Pet*>(actor);
    const uint32_t ownerId =
        pet ? (pet->DetailData() ? pet->DetailData()->host_id : 0) : Entity::GetOwnerId(actor->UID);
    Actor* owner = EntityManager::Instance()->FindActor(ownerId);
    bool isFriend = false;
    // Two pets that name each other as owner would ask each other without end.
    if (dynamic_cast<Pet*>(owner)) owner = nullptr;
    if (owner && owner->FriendStrategy()) {
        // The owner is brought up to date first, since its stored flag may stem from an earlier PK
        // mode. The mode is the player's current one, whatever mode the caller was given.
        owner->FriendStrategy()->UpdateFriendState(owner, SkillMonitor::Instance()->PKMode);
        // An owner without a strategy skips this branch and leaves the creature an enemy, without
        // a log entry.
        isFriend = owner->IsFriend();
    } else if (!owner && !game::IsShowcase()) {
        LogUnknown("找不到该生物的主人 ", *actor);
    }
    actor->SetFriend(isFriend);
    return isFriend;
}

// --- Answers for a kind

void FriendStrategyAlwaysFriend::UpdateFriendState(Actor* actor, int) {
    actor->SetFriend(true);
}

void FriendStrategyAlwaysEnemy::UpdateFriendState(Actor* actor, int) {
    actor->SetFriend(false);
}

// The returned answer can be dropped, as the condition has already stored it in the actor.
void FriendStrategyActorDummyRoleAndPet::UpdateFriendState(Actor* actor, int) {
    FriendConditionByOwner::CheckIsFriend(actor);
}

void FriendStrategyRole::UpdateFriendState(Actor* actor, int pkMode) {
    const auto isFriend = [&] {
        switch (pkMode) {
            case PK_HEPING:
                return true;
            case PK_DUIWU:
                return FriendConditionByTeammember::CheckIsFriend(actor);
            case PK_HANGHUI:
                return FriendConditionByGuild::CheckIsFriend(actor);
            case PK_SHANE:
                return FriendConditionByNameColor::CheckIsFriend(actor);
            case PK_ZHANDOU:
            case PK_ServerBattle:
                return HasPlayersColor(*actor);
            case PK_QUAN:
                return false;
            case PK_ZONGPAI:
                return FriendConditionByRoleGuild::CheckIsFriend(actor);
            default:
                // A mode outside the list, such as 9, is logged and makes the role an enemy.
                LogMgr::LogAlert(engine::Format("unknown pkmode {0} uid {1}", pkMode, actor->UID));
                return false;
        }
    };
    actor->SetFriend(isFriend());
}

// Force 4 shows how the modes differ: in peace mode 4 is not Force_canAttack, so the NPC is a
// friend; in mode PK_QUAN it is neither friendly nor invincible, so it is an enemy; in mode
// PK_ZONGPAI it is a friend only if its guild is the player's.
void FriendStrategyNPC::UpdateFriendState(Actor* actor, int pkMode) {
    const auto* npc = dynamic_cast<Npc*>(actor);
    if (!npc) {
        LogUnknown("并不是npc，无法根据npc类型判断敌我 ", *actor);
        return actor->SetFriend(true);
    }
    const bool isSafe = npc->forceId == Force_friendly || npc->forceId == Force_invincible;
    switch (pkMode) {
        case PK_HEPING:
        case PK_DUIWU:
        case PK_HANGHUI:
        case PK_SHANE:
            return actor->SetFriend(npc->forceId != Force_canAttack);
        case PK_ZHANDOU:
        case PK_ServerBattle:
            return actor->SetFriend(HasPlayersColor(*actor));
        case PK_QUAN:
            return actor->SetFriend(isSafe);
        case PK_ZONGPAI: {
            const MainRole* player = game::PlayerRole();
            const bool isOfGuild =
                npc->forceId != Force_canAttack && player && player->NpcGuildId == npc->npcGuildID;
            return actor->SetFriend(isSafe || isOfGuild);
        }
        default:
            // An unknown mode leaves the flag as it was, whereas FriendStrategyRole would set it
            // to enemy.
            return;
    }
}
