/*
 * Gives a pet its record, look and strategies, and links companions with their role. SetDetailData
 * stores the record before the strategy and the look use it. RoleOf goes from a companion to its
 * owner, CompanionsOf the other way; the pet's optimized visibility relies on the first.
 */
#include "entity/model/pet.h"

#include "appearance/animation/animator_helper_com.h"
#include "appearance/looks/looks_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/dummy_role.h"
#include "entity/strategies/component_strategy.h"
#include "entity/strategies/friend_strategy.h"
#include "entity/strategies/interact_strategy.h"

void Pet::OnResetImp() {
    Actor::OnResetImp();
    detailData.reset();
    interactStrategy = EntityManager::GetInteractStrategyRole();
    componentStrategy = EntityManager::GetComponentStrategyPet();
    friendStrategy = EntityManager::GetFriendStrategyActorDummyRoleAndPet();
}

void Pet::SetDetailData(const SyncPetData& data) {
    detailData = data;
    LoadConfig();
}

bool Pet::IsVisibleAfterOptimized() const {
    const Role* owner = RoleOf(this);
    // A pet follows its owner's visibility and falls back on its own when no owner is found.
    return owner ? owner->IsVisibleAfterOptimized() : Actor::IsVisibleAfterOptimized();
}

void Pet::LoadConfig() {
    if (componentStrategy) componentStrategy->OnStaticDataAssigned(this);
}

void Pet::ShowRealAppearance() {
    BaseActor::ShowRealAppearance();
    if (detailData)
        looksCom->TransformLookToPet(detailData->pet_template_id, false, true, detailData->fashion_id);
}

void Pet::ChangeAppearance(int fashion_id) {
    if (!detailData) return;
    // The record is changed before the refresh because ShowRealAppearance reads the fashion from
    // it.
    detailData->fashion_id = fashion_id;
    RefreshAppearance();
}

void Pet::OnDie(bool dirty) {
    Actor::OnDie(dirty);
    animCom->OnDie(dirty);
}

Role* RoleOf(const Entity* companion) {
    const EntityManager* entities = EntityManager::Instance();
    const auto* pet = dynamic_cast<const Pet*>(companion);
    if (!pet && !dynamic_cast<const DummyRole*>(companion)) return nullptr;
    Actor* owner = entities->FindActor(pet ? entities->GetHostId(pet)
                                           : EntityManager::DummyRoleIdToRoleId(companion->UID));
    // Null for an unknown owner, for one that is no role, and when the lookup leads back to the
    // companion itself.
    return owner != companion ? dynamic_cast<Role*>(owner) : nullptr;
}

std::vector<PoolRef<Actor>> CompanionsOf(uint32_t roleId) {
    const EntityManager* entities = EntityManager::Instance();
    std::vector<PoolRef<Actor>> companions;
    for (const auto& [uid, actor] : entities->Characters()) {
        const auto* pet = dynamic_cast<const Pet*>(actor);
        // Pets are matched by their host, anyone else by the dummy id derived from the role's.
        if (pet ? entities->GetHostId(pet) == roleId : uid == EntityManager::RoleIdToDummyRoleId(roleId))
            companions.emplace_back(actor);
    }
    return companions;
}
