/*
 * Declares a role as an actor built around an optional server record. Until SetDetailData fills
 * it, the role isn't ready to show and most changes to its looks are ignored. Derived roles share
 * the protected state and adjust the behaviour through the virtual methods.
 */
#pragma once
// A player's character.

#include "entity/model/actor.h"
#include "entity/records/sync_data.h"

class Role : public Actor {
  public:
    // Points into the role's own storage: a new record overwrites it in place, and OnResetImp ends
    // it. Don't keep the pointer across a reset.
    SyncRoleData* DetailData() { return detailData ? &*detailData : nullptr; }
    const SyncRoleData* DetailData() const { return detailData ? &*detailData : nullptr; }
    void SetDetailData(const SyncRoleData& data);

    // Declaring this name would hide BaseActor's overloads, so the using line below brings them
    // back; the .cpp calls the one with an id and a switch.
    void UpdateFashionEffect();
    using BaseActor::UpdateFashionEffect;
    // Rebuilds the model unless only the effect has changed.
    void UpdateFashion(int clothes_id, int wings_id, int effect_id, int artifact_ex_id, int weapon_id,
                       int horcruxes_id, int guard_id, int halo_id, int inscriptions_id);
    void ChangeAppearance(int equip_slot, int item_id);
    void UpdateRoleGuild(uint32_t guild_id, std::string_view guild_name);
    void HidXXAppearance(bool flag);

    void OnResetImp() override;
    bool ReadyForShow() override { return detailData.has_value(); }
    void SetVisibleAfterOptimized(bool visible) override;  // with its pets and its dummy role
    void LoadConfig() override;
    bool CanLeaveFighting() override { return !IsTransforming(); }
    void OnDelete(float duration) override;
    void SetBankName(std::string_view configBankName) override;
    void ShowRealAppearance() override;
    void OnAppearanceShow(engine::SceneObject* root, bool resetAnim) override;
    Bati_Highlight_Type GetBatiHighlightType() override { return Bati_Highlight_Type::Normal; }
    void Mount(int templateId) override;
    void SyncTreasureShow(int treasureId) override;
    bool HasMount() override;
    void OnDie(bool dirty) override;
    void OnEnterCaptureTransform(const VoskStaticDataAuraEle* auraEle, bool dirty) override;
    void OnSpEmptyEffect(uint32_t sponsor_id) override;
    // ShowRealAppearance passes the answer on when it dresses the role.
    virtual bool UseHighResAppearance() { return false; }

  protected:
    engine::Routine ShowSpEmptyEffect(uint32_t sponsor_id);

    std::optional<SyncRoleData> detailData;
    // 0 while none is on.
    int loadedFashionEffectId = 0;
    bool isVisibleAfterOptimized_dirty = true;
};
