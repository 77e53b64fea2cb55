#pragma once
// Sits beside a model's animator. The controllers are shared and their states play placeholder clips; this
// swaps the clip of a state (its slot) for one of the model's own, by name, and knows which name a request
// means for this model: a role plays variants for its sex and weapon, a transformed one the common clips.

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/animation/animation_clip.h"
#include "engine/scene/component.h"
#include "engine/scene/spawn_pool.h"

namespace engine {
class Animator;
class AnimatorOverrideController;
class RuntimeAnimatorController;
}  // namespace engine
namespace Corvel {
class AssetFileLoader;
}
class ActorProxy;
class DressActorProxy;
class MainRole;

class AnimatorHelper : public engine::Component, public engine::SpawnListener, public engine::ClipListener {
    TARN_TYPE(AnimatorHelper, engine::Component, "AnimatorHelper")
  public:
    std::vector<std::string> animationPaths;  // the model's clips; their file names are unique
    std::string animationFolderName = "Ani";
    bool enableFootWwiseAudio = false;

    static void Describe(engine::TypeBuilder<AnimatorHelper>& type);

    engine::Animator* Animator() const { return animator.Get(); }
    engine::AnimatorOverrideController* OverrideController() const {
        return animatorOverrideController.get();
    }
    void SetUp();  // once: on creation, or earlier for a model that is attached while it is inactive
    void OverrideRuntimeController();
    std::shared_ptr<engine::AnimationClip> GetAnimationClip(std::string_view name);
    bool HasAnimation(std::string_view name) const;
    bool OverrideAnimation(std::string_view stateName, std::string_view clipName, bool willFallback);
    bool LoadDefaultAnimation(std::string_view stateName, std::string_view clipName);
    void Play(std::string_view stateName);
    void CrossFade(std::string_view stateName, float transitionDuration);  // share of the state's length
    void CrossFadeInFixedTime(std::string_view stateName, float transitionDuration);  // seconds
    void OverrideAndPlay(std::string_view name, const std::shared_ptr<engine::AnimationClip>& clip);
    void OverrideAndCrossFadePlay(std::string_view name, const std::shared_ptr<engine::AnimationClip>& clip,
                                  float fadeTime);
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);
    void Pause();
    void Resume();
    void OnSpawn();
    void OnRagdoll();  // the body falls by physics; OnSpawn undoes it
    void UpdateOverrideMap(std::string_view key, std::string_view value);
    void PostFootWwiseEvent(std::string_view eventName);
    // The clip for a state; good until the next question.
    std::string_view AnimationClass(std::string_view stateName, std::string_view clipName,
                                    const ActorProxy* actorProxy, MainRole* mainRole,
                                    const DressActorProxy* dressProxy);
    static std::string_view GetEquipTypeFunc(std::string_view type);

    void Created() override { SetUp(); }
    void Update() override;
    void Destroyed() override;
    void Despawned() override;
    void ClipCalled(const engine::ClipEvent& event) override;

  private:
    static constexpr float PickFlyTime = 0.5f;

    engine::Ref<engine::Animator> animator;
    std::unordered_map<std::string, std::string> stateMap;  // clip name -> path
    std::unordered_map<std::string, std::shared_ptr<Corvel::AssetFileLoader>> clipAssetLoaders;
    std::shared_ptr<engine::RuntimeAnimatorController> ownController_;  // of the model
    std::shared_ptr<engine::AnimatorOverrideController> animatorOverrideController;
    std::unordered_map<std::string, std::string> overrideMap;  // slot -> clip put into it
    std::string clipName_;                                     // that was put together last
    float pausedSpeed = 1;
    bool IsBePickFly = false;  // a knock-up is in progress
    float PickFlyTimer = 0;
    bool isSetUp_ = false;
    bool hasFootAudio_ = false;  // for everybody who uses the model
};
