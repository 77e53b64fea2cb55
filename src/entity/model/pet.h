#pragma once
// A pet that follows its role.

#include "entity/model/actor.h"
#include "entity/records/sync_data.h"

class Pet : public Actor {
  public:
    SyncPetData* DetailData() { return detailData ? &*detailData : nullptr; }
    const SyncPetData* DetailData() const { return detailData ? &*detailData : nullptr; }
    void SetDetailData(const SyncPetData& data);
    void ChangeAppearance(int fashion_id);

    void OnResetImp() override;
    bool IsVisibleAfterOptimized() const override;
    bool ReadyForShow() override { return detailData.has_value(); }
    void LoadConfig() override;
    void ShowRealAppearance() override;
    void OnDie(bool dirty) override;

  private:
    std::optional<SyncPetData> detailData;
};

class Role;

// Whose pet or double it is; null for everybody else, and while the role isn't there.
Role* RoleOf(const Entity* companion);

// A role's pets and its double.
std::vector<PoolRef<Actor>> CompanionsOf(uint32_t roleId);
