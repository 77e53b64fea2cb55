/*
 * Adds to a role what belongs to the player's own: reports to the server, mount checks, camera and
 * quest effects, and a damage meter. Update works once a frame and asks to leave the mount where
 * it can't be kept. UpdateMoveToServer compares each move with the last report, kept in
 * lastRunPos, lastRunDir and lastRunWay, and updateRunDirty forces a new one. SendSpellCast notes
 * the time from which ShowDPSInfo begins to count.
 */
#include "entity/model/main_role.h"

#include <climits>

#include "appearance/animation/animator_helper.h"
#include "camera/camera_manager.h"
#include "combat/quests/quest_manager.h"
#include "combat/skills/skill_manager.h"
#include "core/log.h"
#include "data/schema/maps.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "engine/base/guard.h"
#include "engine/base/time.h"
#include "engine/navigation/navigation.h"
#include "engine/navigation/navigation_agent.h"
#include "entity/components/effect_com.h"
#include "entity/components/operation_com.h"
#include "entity/components/server_com.h"
#include "entity/components/wwise_sound_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/strategies/friend_strategy.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

constexpr int effectSoulBroken = 303;
constexpr int effectPickUp = 392;
constexpr int effectFlyShoe = 406;
constexpr int trainingTarget = 100;  // the NPC at which players measure their damage

// Without a current scene, as between levels, mounting counts as forbidden.
bool CanMountHere() {
    const VoskStaticDataMapEle* scene = LevelManager::Instance()->currentScene;
    return scene && scene->canMount >= 1;
}

}  // namespace

// `isTeleport` stays: a teleport ends in another level, by which time this may be another use of the object.
// `mountId` stays, too: the server tells it apart from the role.
void MainRole::OnResetImp() {
    Role::OnResetImp();
    // A showcase adds no server component, which is why the senders below test the pointer first.
    if (!serverCom && !game::IsShowcase()) serverCom = AddCom<ServerCom>();
    friendStrategy = EntityManager::GetFriendStrategyAlwaysFriend();
    isVisibleAfterOptimized = true;
    NpcGuildId = -1;
    soulSensorLevel = soulDetectLevel = 1;
    maxIgnoreRange = 2;
    minMoveAngle = 6;
    paramOffset = 0.05f;
    lastRunPos = lastRunDir = engine::zero3;
    lastRunWay = 0;
    // Makes the first move of this use pass the distance and angle tests in UpdateMoveToServer.
    updateRunDirty = true;
    // -1 stands for "not yet"; ShowDPSInfo takes only times above 0 as set.
    lastSpellTime = lastDamageTime = -1;
    totalDamageTime = 0;
    totalDamage = combo = 0;
}

void MainRole::OnDelete(float duration) {
    // Goes before the base delete, so that a load still under way or an effect already shown isn't
    // carried into the next use.
    OnDeleteItemDropGetEffect();
    Role::OnDelete(duration);
}

bool MainRole::IsSoulDetectable(const Entity* other) const {
    // Says how far the other's soul level may lie above the player's: 0, 5 or 10. With detect
    // level 2, a player of soul level 3 finds one of level 8, since 3 - 8 = -5, but not one of
    // level 9.
    const int below = soulDetectLevel <= 1 ? 0 : soulDetectLevel == 2 ? -5 : -10;
    return SoulLevel() - other->SoulLevel() >= below;
}

bool MainRole::CanUseCaptureSpell() const {
    return SkillManager::Instance()->HasCaptureSpell();
}

bool MainRole::CanLeaveFighting() {
    return !inFighting && !IsTransforming();
}

void MainRole::OnAppearanceShow(engine::SceneObject* root, bool resetAnim) {
    Role::OnAppearanceShow(root, resetAnim);
    if (::AnimatorHelper* helper = AnimatorHelper()) helper->enableFootWwiseAudio = true;
    if (proxy) proxy->CreateEventCollider();
    game::CallFight("OnMainRoleAppearanceShow");
}

// Every model and weapon that comes into sight asks for an update, too. His time must not run faster for that.
void MainRole::Update() {
    // The exchange stores this frame's number and yields the one of the last update; if they are
    // equal, this frame has had its update.
    if (std::exchange(updatedIn_, engine::Time::Frame()) == engine::Time::Frame()) return;
    engine::CallGuarded("The player's role", [this] {
        Role::Update();
        CheckUnmountCondition(false);
    });
}

// --- Mounting

bool MainRole::CheckMountCondition() {
    // isTeleport reads the other way round: OnAddTeleportEffect sets it to false and OnDeleFlyShoe
    // back to true, so false is what blocks mounting in between.
    return game::IsPlaying() && !HasMount() && CanMountHere() && !isDead && !IsTransforming() &&
           !operaCom->CheckOperation(OperationType::NoControl) &&
           !operaCom->CheckOperation(OperationType::NoMove) && isTeleport;
}

bool MainRole::CheckUnmountCondition(bool force) {
    if (!game::IsPlaying() || !HasMount()) return false;
    // The conditions are those for mounting, so a mount is left as soon as one of them fails.
    // `force` skips them all. True is returned only if the fight side was called.
    const bool staysOn = !force && CanMountHere() && !isDead && !IsTransforming() &&
                         !operaCom->CheckOperation(OperationType::NoControl) &&
                         !operaCom->CheckOperation(OperationType::NoMove) && isTeleport;
    if (staysOn) return false;
    game::CallFight("AutoRideMount");
    return true;
}

// --- Sound, health, soul

void MainRole::SetBankName(std::string_view configBankName) {
    // Only the first bank of a list is used: "a;b" gives "a". Without a semicolon, find returns
    // npos and substr keeps the whole name.
    wwiseCom->SetBankName(configBankName.substr(0, configBankName.find(';')));
}

void MainRole::LoadBank() {
    Role::LoadBank();
    wwiseCom->BindListener();
}

void MainRole::UnLoadBank() {
    Role::UnLoadBank();
    wwiseCom->UnBindListener();
}

void MainRole::UpdateHpPercent(float hp_percent) {
    Role::UpdateHpPercent(hp_percent);
    // On above 0 and up to 20 percent, both by the fraction given; at 0 it goes off again, so a
    // dead player doesn't keep it.
    CameraManager::Instance()->ToggleBloodScreenPP(hp_percent > 0 && hp_percent <= 0.2f);
    game::CallFight("MainRoleUpdateHPPercent", hp_percent);
}

void MainRole::OnTransformMove(engine::Vec2 start, engine::Vec2 end, float duration) {
    Role::OnTransformMove(start, end, duration);
    CameraManager::Instance()->ToggleSoulCamera(true, false, true);
}

void MainRole::UpdateSpEmptyState(bool isEmpty, bool isNew) {
    Role::UpdateSpEmptyState(isEmpty, isNew);
    // Takes off the effect that OnSpEmptyEffect added, as soon as the state is no longer empty.
    if (!isEmpty) effectCom->DeleteEffect(effectSoulBroken);
}

void MainRole::OnSpEmptyEffect(uint32_t sponsor_id) {
    Role::OnSpEmptyEffect(sponsor_id);
    effectCom->AddEffect(effectSoulBroken);
}

// --- Quests, teleports, picked-up things

void MainRole::OnQuestMoveStart(engine::Vec3 dest) {
    Role::OnQuestMoveStart(dest);
    QuestManager::Instance()->ShowQuestPointEffect(dest);
}

void MainRole::OnQuestMoveEnd() {
    QuestManager::Instance()->HideQuestPointEffect();
    Role::OnQuestMoveEnd();
}

void MainRole::OnAddTeleportEffect() {
    effectCom->AddEffect(effectFlyShoe);
    isTeleport = false;
}

void MainRole::OnDeleTeleportEffect() {
    effectCom->DeleteEffect(effectFlyShoe);
}

void MainRole::OnDeleFlyShoe() {
    isTeleport = true;
}

void MainRole::OnAddItemDropGetEffect() {
    // The handle stays set from the request until OnDeleteItemDropGetEffect, so there is one such
    // effect at a time, even while it loads.
    if (acceptLoadState || !proxy) return;
    acceptLoadState = EffectManager::Instance()->CreateEffectAtWorld(
        effectPickUp, engine::zero3, [self = PoolRef<MainRole>(this)](BaseEffect* effect) {
            // The load may end when the role has gone or has lost its proxy, hence the PoolRef and
            // the tests. AcceptEffect stays null until this has run, and OnShowItemDropEffect does
            // nothing before.
            if (!self || !self->proxy || !effect || !effect->transform()) return;
            self->AcceptEffect = effect->transform();
            effect->gameObject()->SetParent(self->proxy->Owner(), false);
        });
}

void MainRole::OnShowItemDropEffect() {
    if (!AcceptEffect || !proxy) return;
    AcceptEffect->SetPosition(proxy->GetTransform()->Position() + engine::Vec3(0, 1.1f, 0));
    AcceptEffect->Owner()->SetActive(false);  // off and on starts it anew
    AcceptEffect->Owner()->SetActive(true);
}

void MainRole::OnDeleteItemDropGetEffect() {
    AcceptEffect = nullptr;
    // The exchange clears the handle, so a second call unloads nothing and a later request can
    // load again.
    if (const auto load = std::exchange(acceptLoadState, nullptr))
        PoolAssetManager::Instance()->UnloadAsset(load);
}

void MainRole::AddDropItemDataToDropList(const DropItemData& data) {
    EntityManager::Instance()->HandleDropItemAppear(data);
}

void MainRole::ShowDPSInfo(Entity* target, int damage) {
    const auto* npc = dynamic_cast<Npc*>(target);
    if (!npc || !npc->DetailData() || npc->DetailData()->npc_template_id != trainingTarget) return;
    // The absolute value is taken in 64 bits because that of INT_MIN doesn't fit an int; the
    // result is then capped at INT_MAX.
    const auto amount = static_cast<int>(std::min<int64_t>(std::llabs(damage), INT_MAX));
    const float now = engine::Time::Now();
    // Hits less than 3 seconds apart form one series. A cast at 9 s and a hit of 100 at 10 s give
    // 1 s, total 100 and combo 1. A hit of 200 at 12 s makes it 3 s, total 300 and combo 2, so 100
    // a second is shown. A next hit at 15 s starts a new series.
    if (lastDamageTime > 0 && now - lastDamageTime < 3) {
        totalDamageTime += now - lastDamageTime;
        totalDamage = static_cast<int>(std::min<int64_t>(int64_t{totalDamage} + amount, INT_MAX));
        ++combo;
    } else {
        if (lastSpellTime > 0) totalDamageTime = now - lastSpellTime;
        // A hit at the very moment of the cast gives 0 seconds; one second is used instead, so
        // that the division below has a divisor above 0.
        if (totalDamageTime <= 0) {
            totalDamageTime = 1;
            LogMgr::LogWarning("last spell time is not set, dps value is not correct");
        }
        totalDamage = amount;
        combo = 1;
    }
    lastDamageTime = now;
    game::CallFight("ShowDPSInfo", amount, totalDamage / totalDamageTime, combo);
}

// --- Reports to the server

void MainRole::UpdatePositionToServer(bool stop) {
    // A position is sent on each call that passes here, without the distance and angle tests of
    // UpdateMoveToServer.
    if (!proxy || game::IsShowcase() || !serverCom) return;
    const LevelManager* level = LevelManager::Instance();
    const ServerUnit place = level->InterpreterTo(proxy->GetTransform()->Position());
    const int angle = level->RotationToDivision(proxy->GetTransform());
    if (stop && proxy->debugCommand) {
        LogMgr::LogAlertFormat("main role: stop at {0} {1} {2}", place.coordX, place.coordY, angle);
    }
    serverCom->UpdatePosition(stop, place.coordX, place.coordY, static_cast<uint32_t>(angle));
}

// The server hears of a new heading, of every two metres, and of nothing while the role pushes against a wall. Where others
// see him run only as far as an edge that he goes round, it hears before he gets there, or they would see him wait.
void MainRole::UpdateMoveToServer(engine::Vec3 move) {
    if (!proxy || !serverCom) return;
    const engine::Vec3 place = proxy->GetTransform()->Position();
    const engine::Vec3 moved = place - lastRunPos;
    constexpr float rest = 0.5f;  // metres
    // The next report is due half a metre before the end of the way last sent, but after no less
    // than 0.5 m and no more than maxIgnoreRange. With that at 2, a way of 1.5 m gives 1 m, one of
    // 6 m gives 2 m, and one of 0 gives 0.5 m.
    const bool isFar = glm::length(moved) >= std::clamp(lastRunWay - rest, rest, maxIgnoreRange);
    if (!updateRunDirty && !isFar && engine::Angle(lastRunDir, move) < minMoveAngle) return;
    updateRunDirty = false;
    constexpr float grid = GRID_LENGTH * 0.01f;
    const engine::Vec3 ahead = place + move * grid;
    const auto ground = engine::Navigation::NearestPoint(ahead, grid);  // it may rise or fall
    // Compared on the level only, so that a slope counts as walkable. If the nearest ground lies
    // more than paramOffset to the side, a wall or an edge is ahead.
    const bool isWalkable = ground && engine::HorizontalDistance(*ground, ahead) <= paramOffset;
    // A role that has come far enough is reported even with no ground ahead; a mere change of
    // heading against a wall is not.
    if ((!isFar && !isWalkable) || !game::IsPlaying()) return;
    lastRunPos = place;
    lastRunDir = move;
    const engine::NavigationAgent* agent = proxy->NavAgent();
    // Others see him run there, so it must not lie in a wall.
    const engine::Vec3 dest = agent ? agent->Foresee(move * agent->speed, 1) : place;
    // Kept for the distance test of the next call. Without an agent the destination is the place
    // itself, so the way is 0 and the shortest distance applies.
    lastRunWay = engine::Distance(place, dest);
    const LevelManager* level = LevelManager::Instance();
    const ServerUnit to = level->InterpreterTo(dest), from = level->InterpreterTo(place);
    serverCom->UpdateMove(to.coordX, to.coordY, from.coordX, from.coordY);
}

void MainRole::SendSpellCast(int spellId, uint32_t targetId, int targetX, int targetY,
                             bool releaseAccumulate) {
    if (!proxy || !serverCom) return;
    const ServerUnit place = LevelManager::Instance()->InterpreterTo(proxy->GetTransform()->Position());
    serverCom->SendSpellCast(spellId, targetId, targetX, targetY, releaseAccumulate, place.coordX,
                             place.coordY);
    // Set only when the cast has been handed to the server component; it is where ShowDPSInfo
    // starts the time of a new series.
    lastSpellTime = engine::Time::Now();
}

void MainRole::SendSpellCancel() {
    if (serverCom) serverCom->SendSpellCancel();
}

void MainRole::OperateDoodad(uint32_t doodadId, const STimelineTrack* react) {
    Role::OperateDoodad(doodadId, react);
    if (serverCom) serverCom->SendDoodadOperate(doodadId);
}

void MainRole::DoPickItems(std::span<const uint32_t> idArray) {
    if (serverCom) serverCom->SendPickItems(idArray);
}

void MainRole::ForceStopMove(engine::Vec3 pos, int angle) {
    // A forced stop may leave place and heading almost as last reported, so the next move must be
    // sent without passing those tests.
    updateRunDirty = true;
    Role::ForceStopMove(pos, angle);
}

void MainRole::TeleportTo(engine::Vec3 pos, int angle) {
    Role::TeleportTo(pos, angle);
    // Comes after the base call, so that the camera jumps once the role has been told its new
    // place.
    CameraManager::Instance()->CameraTriggerInstantePosition();
}

uint32_t MainRole::GetProxyFacePosition() const {
    // 0 is returned when there is no proxy to read or nobody to report to, and can also be a real
    // heading.
    if (!proxy || game::IsShowcase()) return 0;
    return static_cast<uint32_t>(LevelManager::Instance()->RotationToDivision(proxy->GetTransform()));
}
