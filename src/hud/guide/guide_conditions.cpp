/*
 * Answers whether the conditions of a guide hold, by asking the managers and the scripts anew on
 * each call. The conditions store no result, so one that held before can fail later.
 * CheckConditions joins a list so that all must hold, and ConditionCollection runs its reactions
 * on top of that. The Describe functions register the fields that content can fill in.
 */
#include "hud/guide/guide_conditions.h"

#include <algorithm>

#include "combat/skills/aura_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/guide/guide_manager.h"
#include "hud/guide/guide_reactions.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::TypeBuilder;

void Condition::Describe(TypeBuilder<Condition>& type) {
    type.Fields<&Condition::description>();
}

void ActorAppearCondition::Describe(TypeBuilder<ActorAppearCondition>& type) {
    type.Fields<&ActorAppearCondition::npcId, &ActorAppearCondition::auraId>();
}

bool ActorAppearCondition::Satisfied() {
    // Passes 0 where ActorRangeCondition passes its own range.
    const Actor* npc = EntityManager::Instance()->FindTargetNpcNearby(npcId, 0, nullptr);
    // An auraId below 1 asks for no aura: with 0 the NPC alone is enough, with 5 it must also have
    // aura 5.
    return npc && (auraId < 1 || npc->AuraCom()->HasAura(auraId));
}

void ActorRangeCondition::Describe(TypeBuilder<ActorRangeCondition>& type) {
    type.Fields<&ActorRangeCondition::npcId, &ActorRangeCondition::range>();
}

bool ActorRangeCondition::Satisfied() {
    return EntityManager::Instance()->FindTargetNpcNearby(npcId, range, nullptr) != nullptr;
}

void ButtonAppearCondition::Describe(TypeBuilder<ButtonAppearCondition>& type) {
    type.Fields<&ButtonAppearCondition::buttonKey, &ButtonAppearCondition::buttonId>();
}

bool ButtonAppearCondition::Satisfied() {
    return GuideManager::Instance()->IsGuideNodeAppear(buttonKey, buttonId);
}

void ButtonDisappearCondition::Describe(TypeBuilder<ButtonDisappearCondition>& type) {
    type.Fields<&ButtonDisappearCondition::buttonKey, &ButtonDisappearCondition::buttonId>();
}

// The exact opposite of ButtonAppearCondition for the same key and id. It doesn't ask whether the
// control was there before.
bool ButtonDisappearCondition::Satisfied() {
    return !GuideManager::Instance()->IsGuideNodeAppear(buttonKey, buttonId);
}

// Has no fields, as it concerns whichever control the manager is guiding at the time.
bool ButtonClickCondition::Satisfied() {
    return GuideManager::Instance()->IsGuidingNodeClicked();
}

void MapCondition::Describe(TypeBuilder<MapCondition>& type) {
    type.Fields<&MapCondition::mapId>();
}

bool MapCondition::Satisfied() {
    return LevelManager::Instance()->CurrentLevelId() == mapId;
}

void MoveGuideCondition::Describe(TypeBuilder<MoveGuideCondition>& type) {
    type.Fields<&MoveGuideCondition::range>();
}

bool MoveGuideCondition::Satisfied() {
    // Without a player, or while he has no proxy, there is no position to measure, and the
    // condition doesn't hold.
    const MainRole* player = game::PlayerRole();
    return player && player->Proxy() &&
           GuideManager::Instance()->IsMoveGuideSuccess(player->Proxy()->GetTransform()->Position(), range);
}

void QuestCondition::Describe(TypeBuilder<QuestCondition>& type) {
    type.Fields<&QuestCondition::questId, &QuestCondition::questState>();
}

bool QuestCondition::Satisfied() {
    // The quest's state is known to the script side, which gets the id and the wanted state.
    const auto answer = game::CallFight("IsQuestSatisfied", questId, questState);
    // An empty answer counts as no, and has to be ruled out before the first element is read.
    return !answer.empty() && answer[0].As<bool>();
}

bool CheckConditions(const std::vector<std::shared_ptr<Condition>>& conditions) {
    // Stops at the first condition that fails, so later ones aren't asked. An empty list holds at
    // once.
    return std::all_of(conditions.begin(), conditions.end(),
                       [](const auto& condition) { return condition && condition->Satisfied(); });
}

void ConditionCollection::Describe(TypeBuilder<ConditionCollection>& type) {
    type.Fields<&ConditionCollection::description, &ConditionCollection::requiredConditions,
                &ConditionCollection::reactionCollection>();
}

// Nothing records that it has reacted: each call while the conditions hold runs the reactions
// again. The result is true even when there is no reactionCollection.
bool ConditionCollection::CheckAndReact() {
    if (!CheckConditions(requiredConditions)) return false;
    if (reactionCollection) reactionCollection->React();
    return true;
}
