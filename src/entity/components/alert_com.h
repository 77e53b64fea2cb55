#pragma once
// Warning markers of enemy skills on the actor that they aim at. Casters with the same marker share one
// effect.

#include <unordered_map>

#include "engine/base/maths.h"
#include "entity/model/entity_com.h"

class AlertCom : public EntityCom {
  public:
    static constexpr int Effect_Circle = 169;
    static constexpr int Effect_Rectangle = 170;
    static constexpr int Effect_Sector_1 = 171;  // sectors of growing angle
    static constexpr int Effect_Sector_2 = 172;
    static constexpr int Effect_Sector_3 = 173;
    static constexpr int Effect_Sector_4 = 174;
    static constexpr int Effect_Sector_5 = 175;
    static constexpr int Effect_Sector_6 = 176;
    static constexpr int Effect_Lock = 183;  // a single target

    void AddAlert(uint32_t caster, int effectId, engine::Vec3 scale, float time);
    void RemoveAlert(uint32_t caster);

    EntityComType ComType() const override { return EntityComType::Alert; }
    void OnResetImp() override;

  private:
    std::unordered_map<uint32_t, int> alertMap;  // caster -> effect
    std::unordered_map<int, int> alertCountMap;  // effect -> casters
};
