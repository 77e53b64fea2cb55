#pragma once
// Drives a model's animator without an actor: by events in its clips and callbacks of its scene. It loads the
// clips that its states need, follows the mount on which the model sits and passes moves on to it.

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "combat/timeline/timeline_assets.h"
#include "engine/scene/component.h"

namespace engine {
class AnimationClip;
class Animator;
class AnimatorOverrideController;
struct AnimatorStateInfo;
}  // namespace engine
namespace Corvel {
class AssetFileLoader;
}

class AnimatorControl : public engine::Component {
    TARN_TYPE(AnimatorControl, engine::Component, "AnimatorControl")
  public:
    static void Describe(engine::TypeBuilder<AnimatorControl>& type);
    std::vector<std::string> animationPaths;  // the model's clips

    // The slot in which a skill's action of that kind lies.
    static std::string_view AnimationNameForGenre(ActionGenre genre, ActionStage stage);

    void OnInit();
    void Play(std::string_view stateName);
    void CrossFade(std::string_view stateName, float transitionDuration);  // share of the state's length
    void CrossFadeInFixedTime(std::string_view stateName, float transitionDuration);  // seconds
    void LoadDefaultAnimation(std::string_view stateName, std::string_view clipName);
    bool OverrideAnimation(std::string_view stateName, std::string_view clipName);
    bool HasAnimation(std::string_view name) const;
    void OverrideAndPlay(std::string_view name, const std::shared_ptr<engine::AnimationClip>& clip);
    std::shared_ptr<engine::AnimationClip> GetAnimationClip(std::string_view stateName);
    std::shared_ptr<engine::AnimationClip> GetAnimationClipByName(std::string_view clipName) const;
    void SetInitStateName(std::string_view stateName) { initStateName = stateName; }

    void SyncDefaults();
    void ChangeMoveSpeed(float speed);
    void OnRun(float speed);
    void OnStop();
    void ChangeFighting(bool fighting);
    void ChangeCombo(int combo);
    void SetBool(std::string_view name, bool value);
    void ChangeDie(bool die);
    void SetTrigger(std::string_view triggerName);
    void OnDie(bool dirty);
    void OnRelive();
    engine::AnimatorStateInfo GetCurrentAnimatorStateInfo(int layerIndex) const;
    bool IdleShowReady() const { return false; }

    void Mount(engine::Transform* mount);
    void Unmount();
    bool HasMount() const { return static_cast<bool>(mountSocket); }
    engine::SceneObject* GetMountObject() const;

    void Created() override { OnInit(); }
    void LateUpdate() override;
    void Destroyed() override;

  private:
    AnimatorControl* MountControl() const;
    void ChooseAgain();

    std::shared_ptr<engine::AnimatorOverrideController> animatorOverrideController;
    std::unordered_map<std::string, std::shared_ptr<Corvel::AssetFileLoader>> clipAssetLoaders;
    std::unordered_map<std::string, std::string> overrideMap;  // slot -> clip put into it
    engine::Ref<engine::Animator> animator;
    engine::Ref<engine::Transform> mountSocket;
    std::string initStateName;
};
