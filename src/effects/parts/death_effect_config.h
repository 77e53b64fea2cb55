#pragma once
// What may be seen when somebody dies or bursts; one of each is taken at random.

#include "combat/timeline/timeline_assets.h"

class DeathEffectConfig : public engine::Asset {
    TARN_TYPE(DeathEffectConfig, engine::Asset, "TarnGame.DeathEffectConfig")
  public:
    static void Describe(engine::TypeBuilder<DeathEffectConfig>& type);
    std::vector<std::shared_ptr<SEffectItem>> DeathEffect, ExplodeEffect;

    const SEffectItem* GetDeathEffect() const { return Any(DeathEffect); }
    const SEffectItem* GetExplodeEffect() const { return Any(ExplodeEffect); }

  private:
    static const SEffectItem* Any(const std::vector<std::shared_ptr<SEffectItem>>& effects);
};
