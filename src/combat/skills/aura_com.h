#pragma once
// The buffs, debuffs and states that the server puts on an actor: control flags, effect, timeline, looks,
// form.

#include <functional>
#include <unordered_map>
#include <vector>

#include "entity/model/entity_com.h"

class BaseEffect;
struct RoleClientAppearanceProperty;
class VoskStaticDataAuraEle;

class AuraCom : public EntityCom {
  public:
    using OnAuraLoaded = std::function<void(int auraId, BaseEffect* effect)>;

    void UpdateAura(int auraId, bool isNew, OnAuraLoaded callback = {});
    void DeleteAura(int auraId);
    bool HasAura(int auraId) const;
    const RoleClientAppearanceProperty* GetRoleAppearancePropertyAura() const;
    // The newest of those that give its actor another shape.
    const VoskStaticDataAuraEle* Shape() const { return shapes_.empty() ? nullptr : shapes_.back(); }
    void UpdateNotLoadedAuraEffect();  // those that the quality settings kept back
    void AddEffect(const VoskStaticDataAuraEle* auraEle, std::function<void(BaseEffect*)> callback);
    void DeleteEffect(const VoskStaticDataAuraEle* auraEle);

    EntityComType ComType() const override { return EntityComType::Aura; }
    void OnResetImp() override;

  private:
    void ShowLooks();

    std::unordered_map<int, int> auraMap;  // 1: active
    std::vector<const VoskStaticDataAuraEle*> notLoadedAuraEffectSet;
    std::vector<const RoleClientAppearanceProperty*> roleAppearancePropertyAuraList;
    std::vector<const VoskStaticDataAuraEle*> shapes_;  // as they came
};
