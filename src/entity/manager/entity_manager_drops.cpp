// What is shown around dropped items, and the one actor that windows show beside the world.

#include "appearance/animation/animator_helper_com.h"
#include "appearance/dress/dress_actor.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "core/game_const.h"
#include "core/log.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "effects/parts/small_effects.h"
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/drop_item.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/drop_item_proxy.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"

namespace {

// The effect that flies from an item to the player, by the item's colour.
int FlightEffect(int color) {
    // The raw int is cast without a range check, so a colour outside the four named cases lands in
    // the default and flies as effect 388. A purple item gives 390.
    switch (static_cast<_Color_Type>(color)) {
        case _Color_Type::ictPurple:
            return 390;
        case _Color_Type::ictOrange:
            return 389;
        case _Color_Type::ictRed:
            return 391;
        case _Color_Type::ictPink:
            return 692;
        default:
            return 388;
    }
}

}  // namespace

// Does nothing until the asset is there, so the caller has to check that before it gives up the
// entry. An object that already carries the component has it set up anew for this flight, since
// adding a second one would leave two of them moving the same object.
void DropItemAniData::AddDropItemData() {
    engine::SceneObject* object = LoadState ? LoadState->TheAsset.Get() : nullptr;
    if (!object) return;
    auto* flight = object->GetComponent<ItemDropAni>();
    if (!flight) flight = object->AddComponent<ItemDropAni>();
    flight->SetDropItemSpeed(Speed);
    flight->SetTargetTrans(TargetTrans.Get());
    // The component gets the load state as well, because ShowDropItemAni erases the list entry
    // right after this call.
    flight->LoadState = LoadState;
}

// The state that comes back may not hold its asset yet, which is why ShowDropItemAni keeps asking
// for it. The callback does nothing when the effect arrives without an object.
std::shared_ptr<PoolAssetLoadState> EntityManager::InitDropItemEffectAni(engine::Vec3 position,
                                                                         int colorInt) {
    return EffectManager::Instance()->CreateEffectAtWorldEx(
        FlightEffect(colorInt), position, [](BaseEffect* effect) {
            engine::SceneObject* object = effect ? effect->gameObject() : nullptr;
            if (!object) return;
            object->SetActive(true);
            if (auto* trail = object->GetComponentInChildren<engine::TrailRenderer>()) {
                // Old points go before the trail is drawn again, else a streak could run from the
                // object's earlier place to this one.
                trail->Clear();
                trail->SetEnabled(true);
            }
        });
}

// Only queues the flight; ShowDropItemAni starts it. The item needs a body to start from and the
// main role one to fly to, so without either nothing is queued and no effect is created.
void EntityManager::StartDropItemAni(DropItem& drop) {
    const DropItemProxy* proxy = drop.Proxy();
    if (!proxy || !proxy->HaveAppearanceID || !proxy->IsNewbieDropItem()) return;
    if (!mainRole || !mainRole->Proxy()) return;
    DropItemAniDataList.push_back(
        {proxy->DropItemAniSpeed,
         InitDropItemEffectAni(proxy->GetTransform()->Position(), proxy->GetItemColor()),
         mainRole->Proxy()->GetTransform()});
}

void EntityManager::ShowDropItemAni() {
    // Runs from the back so that erasing doesn't move entries still to come: with three entries,
    // erasing 1 shifts 2 into its place, and the loop goes on to 0. On an empty list the test
    // fails at once, before the unsigned index could wrap.
    for (size_t i = DropItemAniDataList.size(); i-- > 0;) {
        DropItemAniData& flight = DropItemAniDataList[i];
        // What hasn't loaded stays in the list for a later call.
        if (!flight.LoadState || !flight.LoadState->TheAsset.Get()) continue;
        flight.AddDropItemData();
        DropItemAniDataList.erase(DropItemAniDataList.begin() + static_cast<ptrdiff_t>(i));
    }
}

void EntityManager::UnloadEffectAssets(const std::shared_ptr<PoolAssetLoadState>& loadState) {
    if (!loadState) {
        LogMgr::Log("NUll");
        return;
    }
    PoolAssetManager::Instance()->UnloadAsset(loadState);
}

void EntityManager::ShowGetDropEffect() {
    if (mainRole) mainRole->OnShowItemDropEffect();
}

// --- What the scripts show of one item

void EntityManager::GetDropItem(uint32_t uid) {
    // Picks the item that the getters without a uid answer for. An unknown uid leaves the earlier
    // choice in place.
    if (DropItem* const* drop = dropItems.Find(uid)) currentDropItem = *drop;
}

// Looks the item up by its own uid and leaves the current choice alone. The result is 0 both for
// an unknown item and for one without data.
int EntityManager::GetDropItemId(uint32_t uid) const {
    DropItem* const* drop = dropItems.Find(uid);
    return drop && (*drop)->DropItemData() ? (*drop)->DropItemData()->itemId : 0;
}

// Null when nothing was picked and also when the picked item has no body; each getter turns that
// into a default of its own.
const DropItemProxy* EntityManager::CurrentDrop() const {
    return currentDropItem ? currentDropItem->Proxy() : nullptr;
}

std::optional<std::string> EntityManager::GetDropItemName() const {
    if (!CurrentDrop()) return std::nullopt;
    return CurrentDrop()->ItemDropName;
}

// Without a current item the answer is true, unlike the getters around it, which give no value or
// 0.
bool EntityManager::IsShowDropItemName() const {
    return !CurrentDrop() || CurrentDrop()->IsShowItemName != 0;
}

std::optional<std::string> EntityManager::DropItemColor() const {
    if (!CurrentDrop()) return std::nullopt;
    return CurrentDrop()->Color;
}

int EntityManager::DropItemHight() const {
    return CurrentDrop() ? CurrentDrop()->DropNameHigh : 0;
}

void EntityManager::UpdateDropItemOwnerId(int uid, int ownerId) {
    // A negative uid is turned away before the cast, since -1 would otherwise be looked up as
    // 4294967295.
    DropItem* const* drop = uid < 0 ? nullptr : dropItems.Find(static_cast<uint32_t>(uid));
    if (drop && (*drop)->ItemData()) (*drop)->UpdateOwnerId(ownerId);
}

void EntityManager::ClearAllDropItems() {
    // The uids are copied first because HandleEntityDisappear may change the registry, which would
    // break a loop that is still walking it.
    std::vector<uint32_t> uids;
    for (const auto& [uid, drop] : dropItems) uids.push_back(uid);
    for (const uint32_t uid : uids) HandleEntityDisappear(uid, 0);
}

void EntityManager::AddRawDropItemDataToActor(uint32_t uid, int x, int y, uint32_t dropId, int itemCount,
                                              int itemId, int npcId) {
    // The uid serves twice: it finds the actor that receives the item and is stored in the data as
    // srcId.
    AddDropItemDataToActor(uid, {.srcId = uid,
                                 .x = x,
                                 .y = y,
                                 .dropId = dropId,
                                 .itemCount = itemCount,
                                 .itemId = itemId,
                                 .npcId = npcId});
}

void EntityManager::AddDropItemDataToActor(uint32_t uid, const DropItemData& data) {
    // An unknown uid passes through as null and fails both casts, so it is ignored just like an
    // actor that is neither an Npc nor the main role.
    Actor* actor = FindActor(uid);
    if (auto* npc = dynamic_cast<Npc*>(actor)) {
        npc->AddDropItemDataToDropList(data);
    } else if (auto* player = dynamic_cast<::MainRole*>(actor)) {
        player->AddDropItemDataToDropList(data);
    }
}

engine::Routine EntityManager::delayActiveObj(engine::Ref<engine::SceneObject> object) {
    co_await engine::WaitSeconds{0.1f};
    // The object is tested after the wait and not before, as it may be destroyed during that tenth
    // of a second.
    auto* trail = object ? object->GetComponentInChildren<engine::TrailRenderer>() : nullptr;
    if (trail) trail->SetEnabled(true);
}

// --- The actor beside the world

void EntityManager::CreateFakeActor(const SyncEntityData* data, bool showAttachments,
                                    engine::Callback<void(engine::SceneObject*, bool)> customCallback,
                                    engine::Callback<void(Entity*)>, engine::Vec3 targetPos,
                                    engine::Quat targetRotation, const std::string& overrloadActionName,
                                    int) {
    // An actor that exists already only loses its look and details here, and the call ends. A new
    // one is built only after DelFakeActor has emptied dressActor.
    UnloadDressActorAppearance();
    if (dressActor) return;
    const auto* role = dynamic_cast<const ::SyncRoleData*>(data);
    if (!role) {
        LogMgr::ErrorParam(LogMgr::Character, "CreateActor == 》角色数据错误！！！");
        return;
    }
    DressRole* actor = SpawnEntity<DressRole>();
    dressActor = actor;
    if (showAttachments) actor->AnimCom()->OverrideAction("attack-begin", "standby", true);
    // Both overrides aim at the same state, so the caller's action is set second to take
    // precedence over standby.
    if (!overrloadActionName.empty())
        actor->AnimCom()->OverrideAction("attack-begin", overrloadActionName, true);
    // Details, flag and callback are all in place before Show at the end, so whatever loading it
    // starts finds them ready.
    actor->SetDetailData(*role);
    actor->showAttachments = showAttachments;
    actor->customAdditionalLoadedCallback = std::move(customCallback);

    engine::SceneObject* object = engine::SceneObject::Create("FakeActor");
    object->SetLayer(GameConst::Layers::Creature);
    auto* proxy = object->AddComponent<DressActorProxy>();
    object->SetParent(PoolAssetManager::Instance()->SpawnedWorld(), false);
    object->GetTransform()->SetLocalRotation(targetRotation);
    object->GetTransform()->SetLocalPosition(targetPos);
    actor->SetProxy(proxy);
    // The manager takes a layer mask where SetLayer takes an index: layer 3 would be passed here
    // as 8.
    DressActorManager::Instance()->RegisterProxy(1 << GameConst::Layers::Creature, proxy,
                                                 DressActorManager::DressActorUseType::TeleStudio);
    proxy->Show();
}

void EntityManager::UnloadDressActorAppearance() {
    if (!dressActor) return;
    dressActor->ClearAppearance(true);
    dressActor->ClearDetailData();
}

void EntityManager::DelFakeActor() {
    // Unloading needs the UID, so it comes before the reference is emptied.
    if (dressActor) DressActorManager::Instance()->UnloadEntity(dressActor->UID);
    dressActor = {};
}
