/*
 * Holds references to animators, and optionally a helper that loads clips for one of them. OnInit
 * fills both and OnResetImp empties them for reuse.
 */
#pragma once
// The animators of a doodad.

#include <string_view>
#include <vector>

#include "engine/base/ref.h"
#include "entity/model/entity_com.h"

namespace engine {
class Animator;
}
class AnimatorHelper;

class AnimatorCom : public EntityCom {
  public:
    const std::vector<engine::Ref<engine::Animator>>& Animator() const { return animator; }
    void OnInit(std::vector<engine::Ref<engine::Animator>> animators, AnimatorHelper* animatorHelper);
    void Play(std::string_view name);
    void SetTrigger(std::string_view name);
    void OnDie(bool dirty);
    void ChangeDie(bool die);

    EntityComType ComType() const override { return EntityComType::Animator; }
    void OnResetImp() override;

  private:
    std::vector<engine::Ref<engine::Animator>> animator;
    // May be null; OnDie then addresses the whole list, and ChangeDie does nothing.
    engine::Ref<AnimatorHelper> helper;
};
