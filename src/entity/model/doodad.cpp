/*
 * Carries a doodad from the server's record to a shown model and switches it between alive and
 * dead. OnResetImp prepares the pooled object, SetAppearData stores the record, LoadConfig finds
 * the table row that it names, and ShowAppearance binds a proxy and asks for the look. With the
 * model there, OnAppearanceShow hands over the animators and goes through OnDie or OnRelive, which
 * choose between the row's alive and dead effects. These share operationDirty, by which a death
 * already shown on operation isn't shown twice.
 */
#include "entity/model/doodad.h"

#include <charconv>

#include "appearance/animation/animator_com.h"
#include "appearance/animation/animator_helper.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "combat/quests/quest_manager.h"
#include "combat/skills/skill_strategy.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "data/schema/spells.h"
#include "effects/effect_manager.h"
#include "engine/animation/animator.h"
#include "engine/base/text.h"
#include "entity/components/operation_com.h"
#include "entity/components/sensor_com.h"
#include "entity/manager/doodad_manager.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/doodad_proxy.h"
#include "entity/strategies/component_strategy.h"
#include "entity/strategies/interact_strategy.h"
#include "world/game.h"

namespace {

// Calls `each` for every number of a list such as "3,7"; what is no number counts as 0.
template <class F>
void ForEachNumber(std::string_view list, F&& each) {
    for (const std::string_view part : engine::Split(list, ',')) {
        int number = 0;
        const auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), number);
        // The number must fill its whole part: "3,7x" gives 3 and then 0, and a value too large
        // for an int gives 0 as well.
        each(error == std::errc() && end == part.data() + part.size() ? number : 0);
    }
}

}  // namespace

void Doodad::OnResetImp() {
    Entity::OnResetImp();
    // Components survive a reset, and Attach throws on a second one of the same type, so each is
    // added only while its pointer is null.
    if (!appXXCom) appXXCom = AddCom<AppearanceXXCom>();
    if (!looksCom) looksCom = AddCom<::LooksCom>();
    if (!appModCom) appModCom = AddCom<AppearanceModifyCom>();
    if (!animCom) animCom = AddCom<AnimatorCom>();
    if (!operaCom) operaCom = AddCom<::OperationCom>();
    if (!sensorCom) sensorCom = AddCom<SensorCom>();
    // These come after the base reset, which has just set all three strategies to null.
    skillStrategy = EntityManager::GetSkillStrategyDoodad();
    interactStrategy = EntityManager::GetInteractStrategyDoodad();
    componentStrategy = EntityManager::GetComponentStrategyDoodad();
    customAdditionalLoadedCallback = {};
    appearData.reset();
    proxy = nullptr;
    doodadEle = nullptr;
    operationDirty = false;
}

void Doodad::SetAppearData(const DoodadAppearData& data) {
    appearData = data;
    UID = data.doodad_id;
    // The flag is set without any effects. OnAppearanceShow reads it later and calls OnDie, which
    // then finds the death not new and shows the dead state without taking off alive effects.
    isDead = data.doodad_state == static_cast<int>(DOODAD_STATE::dsDestroyed);
}

DoodadProxy* Doodad::Proxy() const {
    return proxy.Get();
}

void Doodad::SetProxy(DoodadProxy* value) {
    proxy = value;
    if (value) value->SetDoodad(this);
}

EntityProxy* Doodad::EntityProxy() {
    return proxy.Get();
}

void Doodad::LoadConfig() {
    // The row is looked up until it is found and then kept until the next reset, but the strategy
    // is told on each call.
    if (!doodadEle && appearData) {
        doodadEle = game::Row(&VoskStaticDataCenter::doodadTable, appearData->doodad_template_id);
    }
    if (componentStrategy) componentStrategy->OnStaticDataAssigned(this);
}

bool Doodad::HudVisible() const {
    return doodadEle && doodadEle->nameShowMode != HudShowMode::None &&
           doodadEle->nameShowMode != HudShowMode::Invisible;
}

void Doodad::Update() {
    if (game::IsPlaying()) sensorCom->UpdatePerception();
}

void Doodad::ShowAppearance(DoodadProxy* shown) {
    if (!shown) return;
    // The link is made even when there is no record yet; only the position and the look have to
    // wait for one.
    SetProxy(shown);
    if (!appearData) return;
    if (game::IsPlaying()) shown->ResetPosition(appearData->x, appearData->y, appearData->face_direction);
    looksCom->TransformLookToDoodad(appearData->doodad_template_id, false);
}

void Doodad::ClearAppearance(bool) {
    appXXCom->UnloadAllNodes();
    operationDirty = false;  // the next model has shown nothing yet
    if (!doodadEle) return;
    // All three lists are taken off whether the doodad is alive or dead. This needs the proxy,
    // without which OnParseEvents does nothing.
    for (const std::string_view effects :
         {doodadEle->effects, doodadEle->aliveEffects, doodadEle->deadEffects})
        OnParseEvents(effects, false);
}

void Doodad::OnAppearanceShow(engine::SceneObject* root, bool resetAnim) {
    if (!proxy) return;
    if (root && root->Parent()) root->SetLayer(root->Parent()->Layer(), true);
    std::vector<engine::Ref<engine::Animator>> animators;
    proxy->Owner()->ForEachComponent<engine::Animator>(
        [&](engine::Animator* animator) { animators.emplace_back(animator); });
    // The animators have to be in place before OnDie below, which plays on them through animCom.
    animCom->OnInit(std::move(animators), root ? root->GetComponent<AnimatorHelper>() : nullptr);
    if (doodadEle) OnParseEvents(doodadEle->effects, true);
    // Either flag is enough for a dead look. If only the server's flag is set, OnDie sees a new
    // death and also takes off the alive effects.
    isDead || isDeadByServer ? OnDie() : OnRelive();
    if (game::IsPlaying()) proxy->UpdateVisible(true);
    customAdditionalLoadedCallback(root, resetAnim);
}

// Effects live on the proxy, so nothing happens without one. Ids of 0 or less are passed over
// silently, which covers parts that are no number; a positive id without a config is logged and
// the rest of the list still runs.
void Doodad::OnParseEvents(std::string_view effects, bool add) {
    if (!proxy) return;
    ForEachNumber(effects, [&](int id) {
        if (id <= 0) return;
        const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, id);
        const SEffectItem* item = row ? row->effectItem.Get() : nullptr;
        if (!item) {
            LogMgr::LogWarningFormat("doodad cannot find effect {0} config", id);
        } else if (add) {
            proxy->AddEffect(this, item);
        } else {
            proxy->DeleteEffect(item);
        }
    });
}

// --- Life and death

void Doodad::OnDie() {
    // The old value tells whether this death is new. If OnOperationComplete has shown it already,
    // only the flag changes and the fight side is told.
    const bool isNew = !std::exchange(isDead, true);
    if (!operationDirty) ShowDie(isNew);
    game::CallFight("UpdateCanOperationDoodads");
}

// `dirty` means that the doodad was alive until now, so its alive effects go first. The dead
// effects are added in both cases.
void Doodad::ShowDie(bool dirty) {
    animCom->OnDie(dirty);
    if (!doodadEle) return;
    if (dirty) OnParseEvents(doodadEle->aliveEffects, false);
    OnParseEvents(doodadEle->deadEffects, true);
}

// Also runs for a doodad that was never dead, when its model appears; then there are no dead
// effects to take off and the alive ones are simply added.
void Doodad::OnRelive() {
    const bool wasDead = std::exchange(isDead, false);
    SetIsDeadByServer(false);
    operationDirty = false;  // the next death may be another player's
    if (!doodadEle) return;
    if (wasDead) OnParseEvents(doodadEle->deadEffects, false);
    OnParseEvents(doodadEle->aliveEffects, true);
}

// isDead stays false here, as OnDie is what sets it. So an operated doodad shows its death once:
// ShowDie(true) runs now, and the later OnDie skips it because of operationDirty.
void Doodad::OnOperationComplete() {
    operationDirty = true;
    if (!isDead) ShowDie(true);
}

// Animators that were switched off begin anew, with a whole one.
void Doodad::OnVisibleAgain() {
    if (isDead) animCom->OnDie(false);
}

void Doodad::OnDelete(float duration) {
    // The sensor must hear of this before Entity::OnDelete cleans the components. That call also
    // sets `deleted`, so a second delete doesn't tell the sensor again.
    if (!deleted) sensorCom->OnDeleteNew();
    Entity::OnDelete(duration);
}

void Doodad::AddOperationFlag(std::string_view controlFlag, bool isNew) {
    ForEachNumber(controlFlag,
                  [&](int flag) { operaCom->AddCtrlFlag(static_cast<CHAR_CONTROL_FLAG>(flag), isNew); });
}

void Doodad::ReleaseOperationFlag(std::string_view controlFlag) {
    ForEachNumber(controlFlag,
                  [&](int flag) { operaCom->ReleaseCtrlFlag(static_cast<CHAR_CONTROL_FLAG>(flag)); });
}

// --- Who sees it

bool Doodad::IsVisibleAffectByQuest() {
    return doodadEle && !doodadEle->showCondition && doodadEle->showQuests.size() > 0;
}

bool Doodad::IsVisibleUnderQuest() {
    return !doodadEle ||
           QuestManager::Instance()->IsUnderQuest(doodadEle->showCondition, doodadEle->showQuests);
}

// Quests and the once-operated list hide it from everybody. The Invisible flag alone can be
// overcome, by a controlled main role that has DetectInvisible and whose soul level passes
// IsSoulDetectable.
bool Doodad::IsVisible() {
    if (!IsVisibleUnderQuest()) return false;
    if (doodadEle && DoodadManager::Instance()->IsOnceOperatedDoodad(doodadEle->Id)) return false;
    if (!operaCom->CheckOperation(OperationType::Invisible)) return true;
    const auto* player = dynamic_cast<MainRole*>(game::Controlled());
    return player && player->OperationCom()->CheckOperation(OperationType::DetectInvisible) &&
           player->IsSoulDetectable(this);
}

bool Doodad::IsLockable(bool) {
    // The argument is ignored: a dead doodad may still be visible but can't be locked.
    return IsVisible() && !isDead;
}
