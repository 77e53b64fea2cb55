#pragma once
// A mark in the world where somebody should go, such as the place of a quest: one row of the effect table, shown at a
// place until it is hidden. It is a part of its owner and goes back to the pools with all that it took.

#include <memory>

#include "core/pool.h"
#include "engine/base/maths.h"

class BaseEffect;
struct PoolAssetLoadState;

class PlaceMark {
  public:
    PlaceMark(engine::Component* owner, int effectId) : owner_(owner), effectId_(effectId) {}

    void Show(engine::Vec3 place);  // moves there when it stands already
    void Hide();

  private:
    void OnLoaded(bool isLoaded, engine::SceneObject* object);

    engine::Component* owner_;
    int effectId_;
    engine::Vec3 place_{0};
    std::shared_ptr<PoolAssetLoadState> request_;
    PoolRef<BaseEffect> effect_;
};
