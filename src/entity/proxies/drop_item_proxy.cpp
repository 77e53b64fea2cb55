/*
 * Takes a dropped item from its model load to its pick-up. Reset restores the defaults and calls
 * Show, which runs ShowItem once the item is ready; the loaded model is attached in OnModelLoaded,
 * and after a short wait DelayMove starts Fly, which carries the proxy along an arc to endPos.
 * After landing, another wait puts the object on the Item layer. A touch by the main role, or a
 * timed call for newbie drops, passes the proxy to ItemManager. Hide stops the routines and
 * returns the model.
 */
#include "entity/proxies/drop_item_proxy.h"

#include "appearance/animation/animator_helper.h"
#include "combat/items/item_manager.h"
#include "combat/timeline/timeline_assets.h"
#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/item_rules.h"
#include "data/schema/npcs.h"
#include "data/schema/spells.h"
#include "data/tables/appearance.h"
#include "effects/parts/death_effect_config.h"
#include "engine/animation/animator.h"
#include "engine/base/random.h"
#include "engine/base/time.h"
#include "engine/physics/collider.h"
#include "entity/model/drop_item.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/nodes/hud_node_manager.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

// The name under which the timed pick-up is scheduled, so that Hide can cancel it.
constexpr std::string_view pickUpCall = "DelayToGetDropItem";
constexpr int effectOrange = 25, effectRed = 26, effectRare = 8, effectCommon = 7;

// One for all drops, from the first that asks while the tuning is there.
float detectableDelay = -1;

// Gives null when the table has no such row, which EntityProxy::AddEffect accepts by doing
// nothing.
const SEffectItem* EffectOf(int id) {
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, id);
    return row ? row->effectItem.Get() : nullptr;
}

}  // namespace

DropItem* DropItemProxy::DropItem() const {
    return dropItem.Get();
}

void DropItemProxy::SetDropItem(::DropItem* value) {
    dropItem = value;
}

void DropItemProxy::Started() {
    // UpdateCollider doubles the radius of 0.5 into sides of 1; the height comes from the tuning.
    UpdateCollider(ColliderType::Box, engine::zero3, game::Env().DropItemHudHeight, 0.5f,
                   "DropItem_Collider");
}

Entity* DropItemProxy::GetEntity() {
    return dropItem.Get();
}

void DropItemProxy::Reset() {
    EntityProxy::Reset();
    if (!dropItem) return;
    Getting = showed = false;
    // Set back for each drop because ShowItem adds the model's DelayTime to it; otherwise a reused
    // proxy would pile up the delays of its earlier drops.
    DropItemDelayTime = 500;
    HaveAppearanceID = IsCanAutoPickItem = false;
    IsShowItemName = DropNameHigh = 0;
    DropItemAniSpeed = 0;
    for (std::string* text : {&ItemDropName, &Color, &ID}) text->clear();
    dropItem->LoadConfig();
    SetUnDetectedable(false);
    Show();
}

void DropItemProxy::Show() {
    const DropItemData* data = dropItem ? dropItem->DropItemData() : nullptr;
    const int itemId = data ? data->itemId : 0;
    const bool isReady = dropItem && dropItem->ReadyForShow();
    LogMgr::LogErrorFormatRuvo("DropItem {0} show begin ! showed : {1}, ReadyForShow : {2}", itemId, showed,
                               isReady);
    // showed keeps a second call from starting another load. An item that isn't ready leaves it
    // false, so a later Show can try again.
    if (!game::IsPlaying() || showed) return;
    if (isReady) {
        showed = true;
        RefreshCollider();
        ShowItem();
    }
    LogMgr::LogErrorFormatRuvo("DropItem {0} show end !", itemId);
}

void DropItemProxy::Hide() {
    delayRoutine.Stop();
    StopAllRoutines();
    // The pick-up call has a name to cancel it by. The call that starts the flight has none, and
    // DelayMove checks for itself whether its drop is still the current one.
    CancelCalls(pickUpCall);
    const DropItemData* data = dropItem ? dropItem->DropItemData() : nullptr;
    LogMgr::LogErrorFormatRuvo("DropItem {0} hide !", data ? data->itemId : 0);
    ReleaseAllOccupiedHud();
    starTrans = nullptr;
    dropItemAnimator = nullptr;
    // The member is emptied before the unload, so a repeated Hide doesn't give the same load back
    // twice.
    if (const auto load = std::exchange(loadState, nullptr)) PoolAssetManager::Instance()->UnloadAsset(load);
}

void DropItemProxy::ShowItem() {
    const EnvVar& env = game::Env();
    const DropItemData* data = dropItem->DropItemData();
    if (!data) return;
    speed = env.DropItemCurveSpeed;
    bezierHeight = env.DropItemCurveHeight;
    // These defaults from the tuning stay in use when the item has no data or its model has no
    // row. A row with an empty AppearanceID keeps the default model but still sets the scale,
    // speed and name fields.
    std::string appearanceId = env.DropItemPrefabPath, kind = "Default";
    float scale = env.DropItemScaleValue;
    if (dropItem->ItemData()) {
        kind = dropItem->DropModelId();
        if (const auto* model = game::Row(&VoskStaticDataCenter::itemDropModelsTable, kind)) {
            if (!model->AppearanceID.empty()) appearanceId = model->AppearanceID;
            HaveAppearanceID = true;
            scale = model->ScaleValue;
            DropItemAniSpeed = model->Speed;
            DropItemDelayTime += model->DelayTime;
            IsShowItemName = model->Invalid;
            ItemDropName = model->ShowName;
            ID = model->ID;
            DropNameHigh = model->High;
            Color = model->Color;
            IsCanAutoPickItem = dropItem->ItemType() == ITEM_TYPE::MONEY || dropItem->IsMooneye();
        }
    } else {
        LogMgr::LogErrorFormat("DropItemProxy: itemData is null with item id:{0}!", data->itemId);
    }
    const auto* looks = game::Row(&VoskStaticDataCenter::appearanceTable, appearanceId);
    std::string path = looks ? std::string(looks->skeleton) : std::string();
    // The tuning record may name the default model's asset itself.
    if (!looks && appearanceId == env.DropItemPrefabPath) path = appearanceId;
    if (path.empty()) {
        LogMgr::LogErrorFormat("DropItemProxy: Can't find appearance data with id = {0}, subType = {1}!",
                               appearanceId, kind);
    }
    const engine::Vec3 rest = LevelManager::Instance()->InterpreterFrom(data->x, data->y, true);
    // The callback copies rest, scale and path, because they are locals of ShowItem and the model
    // may arrive after it has returned. The load state is kept so that Hide can unload it.
    loadState = PoolAssetManager::Instance()->LoadAsset(
        PoolType::Character, path,
        {this, [=, this](bool, engine::SceneObject* object) { OnModelLoaded(object, rest, scale, path); }});
}

void DropItemProxy::OnModelLoaded(engine::SceneObject* object, engine::Vec3 rest, float scale,
                                  const std::string& path) {
    if (!object) {
        LogMgr::LogErrorFormat("DropItemProxy: the model {0} can't be had", path);
        return;
    }
    if (!dropItem) return;
    // No pick-up by touch while the item waits at its start; DelayMove switches the collider on
    // again when the flight begins.
    SetCollider(false);
    object->SetParent(Owner(), false);
    engine::Transform* model = object->GetTransform();
    model->SetLocalPosition(engine::zero3);
    model->SetLocalRotation(engine::noRotation);
    model->SetLocalScale(engine::Vec3(scale));
    GetTransform()->SetLocalScale(engine::zero3);  // it grows while it flies
    dropItemAnimator = object->GetComponent<AnimatorHelper>();
    endPos = rest;
    SwitchAnim(false);
    // The wait is between 0.05 and 0.35 seconds, so drops that load together don't all take off at
    // once. The drop is captured for DelayMove to compare with the one the proxy holds by then.
    CallLater(0.05f + engine::Random::Get().Range(0.0f, 0.3f), [this, drop = dropItem] { DelayMove(drop); });
    HudNodeManager::Instance()->ShowHudNode(dropItem->UID, HudNodeType::ItemHud);
    engine::SceneObject* star = object->Find("BaoxiangFx/start_baoxiang");
    starTrans = star ? star->GetTransform() : nullptr;
    ShowStar();
    // Scheduled for whichever drop was loaded, but DelayToGetDropItem acts on newbie drops alone;
    // the others wait to be touched.
    CallLater(
        GetDropItemDelayPickTime(), [this] { DelayToGetDropItem(); }, pickUpCall);
}

float DropItemProxy::GetDropItemDelayPickTime() const {
    return game::Env().DropItemDelayPickTime;
}

// False serves the time from loading through the flight, true the time after landing. A model
// without an animator is left alone.
void DropItemProxy::SwitchAnim(bool idle) {
    engine::Animator* animator = dropItemAnimator ? dropItemAnimator->Animator() : nullptr;
    if (!animator) return;
    if (idle) {
        animator->SetBool("Fighting", false);
        dropItemAnimator->Play("idle");
    } else {
        dropItemAnimator->Play("standby");
        animator->SetBool("Fighting", true);
    }
}

// --- The flight

// By then the proxy may wait for its next drop, or have one.
void DropItemProxy::DelayMove(const PoolRef<::DropItem>& drop) {
    if (Recycled) {
        LogMgr::Log("recycled");
        return;
    }
    if (!drop || !(drop == dropItem)) return;
    SetCollider(true);
    SwitchAnim(false);
    StartRoutine(Fly());
}

engine::Routine DropItemProxy::Fly() {
    const engine::Vec3 start = GetTransform()->Position();
    // The control point of a quadratic curve, straight above the resting place. The curve doesn't
    // reach it: with start and endPos level and bezierHeight 6, the top comes at t = 0.5 and is
    // 0.5 * 6 = 3 high.
    const engine::Vec3 center = endPos + engine::Vec3(0, bezierHeight, 0);
    float distance = glm::distance(start, endPos), time = 0;
    // The test of time lets the flight begin even when the proxy already stands at endPos. t
    // reaches 1 after 1 / speed seconds, so a speed of 3 gives a flight of about a third of a
    // second.
    while (distance > 0 || time == 0) {
        time += engine::Time::Delta();
        const float t = std::min(time * speed, 1.0f);
        const engine::Vec3 place =
            engine::Lerp(engine::Lerp(start, center, t), engine::Lerp(center, endPos, t), t);
        GetTransform()->SetPosition(place);
        GetTransform()->SetLocalScale(engine::Vec3(t));
        // Exactly 0 at the end of the curve, so that a rounding remainder in the position can't
        // keep the loop going.
        distance = t >= 1 ? 0 : glm::distance(place, endPos);
        // The flight ends early once the arc falls below the resting height. The steps after the
        // loop then set the exact place and full scale, whichever way it ended.
        if (place.y < endPos.y) break;
        co_await engine::NextFrame{};
    }
    GetTransform()->SetPosition(endPos);
    SetCollider(true);
    GetTransform()->SetLocalScale(engine::one3);
    // The item becomes detectable only after this further wait. The routine has a handle of its
    // own, which Hide uses to stop it.
    StartRoutine(delayRoutine, SetDetectedableDelay());
    SwitchAnim(true);
}

// --- Detecting and picking up

void DropItemProxy::SetUnDetectedable(bool needResume) {
    // The layer makes the difference here, not the collider, which is switched on. With needResume
    // the delay routine later puts the object back on the Item layer; without it, the caller or
    // the end of the flight has to see to that.
    Owner()->SetLayer(GameConst::Layers::Default);
    SetCollider(true);
    if (needResume) StartRoutine(delayRoutine, SetDetectedableDelay());
}

engine::Routine DropItemProxy::SetDetectedableDelay() {
    // The delay is turned from milliseconds into seconds: 500 plus a model's 300 gives 0.8. While
    // the tuning isn't loaded the value stays negative, the wait is a single frame, and the next
    // routine tries again.
    if (detectableDelay < 0 && game::Data() && game::Data()->envVar)
        detectableDelay = DropItemDelayTime / 1000;
    if (detectableDelay < 0) {
        co_await engine::NextFrame{};
    } else {
        co_await engine::WaitSeconds{detectableDelay};
    }
    SetDetectedable();
}

void DropItemProxy::SetDetectedable() {
    Owner()->SetLayer(GameConst::Layers::Item);
}

bool DropItemProxy::IsMainRoleClose(engine::Collider& other) const {
    const engine::SceneObject* object = other.Owner();
    // Of the main role's colliders, just the one on the object with this name counts. It needn't
    // sit on the object of the ActorProxy, hence the search through the parents below.
    if (!game::IsPlaying() || object->Layer() != GameConst::Layers::Creature ||
        object->name != "eventColliderCom") {
        return false;
    }
    const auto* body = object->GetComponentInParent<ActorProxy>();
    const auto* player = body ? dynamic_cast<MainRole*>(body->Actor()) : nullptr;
    return player && !player->IsDead();
}

void DropItemProxy::TriggerEntered(engine::Collider& other) {
    if (IsMainRoleClose(other)) ItemManager::Instance()->PickItem(this);
}

void DropItemProxy::DelayToGetDropItem() {
    if (IsNewbieDropItem()) ItemManager::Instance()->PickItem(this);
}

bool DropItemProxy::IsNewbieDropItem() const {
    const DropItemData* data = dropItem ? dropItem->DropItemData() : nullptr;
    if (!data) return false;
    // The same npcId is looked up among the npcs and then among the doodads; a positive NewbieDrop
    // in either table is enough.
    const auto* npc = game::Row(&VoskStaticDataCenter::npcTable, data->npcId);
    if (npc && npc->NewbieDrop > 0) return true;
    const auto* doodad = game::Row(&VoskStaticDataCenter::doodadTable, data->npcId);
    return doodad && doodad->NewbieDrop > 0;
}

// --- What it is

int DropItemProxy::GetItemColor() const {
    // -1 means that there is no item data, while 0 stands for a colour that _Color_Type has no
    // entry for.
    if (!dropItem || !dropItem->ItemData()) return -1;
    const auto* color = DescribeEnum(_Color_Type()).Find(dropItem->Color());
    return color ? static_cast<int>(color->value) : 0;
}

int DropItemProxy::GetItemStar() const {
    return dropItem && dropItem->ItemData() ? dropItem->Star() : 0;
}

void DropItemProxy::ShowStar() {
    if (!starTrans) return;
    // Exactly two stars switch the parts on; any other count switches them off. starTrans itself
    // is skipped, so its own active state stays as it was.
    const bool shows = GetItemStar() == 2;
    starTrans->Owner()->ForEachComponent<engine::Transform>(
        [&](engine::Transform* part) {
            if (part != starTrans.Get()) part->Owner()->SetActive(shows);
        },
        true);
}

void DropItemProxy::ShowEffect() {
    const int color = GetItemColor();
    const bool isOrange = color == static_cast<int>(_Color_Type::ictOrange);
    // Colours other than orange and red get no effect, and neither does the -1 of an item without
    // data.
    if (!isOrange && color != static_cast<int>(_Color_Type::ictRed)) return;
    effect = EffectOf(isOrange ? effectOrange : effectRed);
    AddEffect(dropItem.Get(), effect);
}

const SEffectItem* DropItemProxy::GetEffectItem() const {
    const int color = GetItemColor();
    const bool isRare =
        color == static_cast<int>(_Color_Type::ictOrange) || color == static_cast<int>(_Color_Type::ictRed);
    // Unlike ShowEffect, this gives an effect row for the remaining colours too, -1 included, and
    // leaves it to the caller to play it.
    return EffectOf(isRare ? effectRare : effectCommon);
}

std::string DropItemProxy::GetItemServerType() const {
    return dropItem ? dropItem->ServerType() : std::string();
}

int DropItemProxy::GetItemClientType() const {
    return dropItem ? dropItem->ClientType() : -1;
}
