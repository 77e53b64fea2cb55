#pragma once
// Moves a model: walks through the states of its controller and poses the bones of its skeleton. Without a
// skeleton it moves the objects below its own, by their names.
//
// In each frame, after all updates, every animator takes a step: time passes, transitions are taken, state
// behaviours and clip events run. They may change anything, the animator included. A pose is worked out only
// when somebody looks: a camera that draws one of its skins, or whoever asks for a bone. The objects that
// stand for bones rest while no camera sees the model.
// On an inactive object or a disabled animator, sets and plays are dropped without a word.
//
// Bones have no scene objects until somebody asks for one (FindBone). While the animator is disabled, bones
// whose objects are moved by others follow them, and the rest of the body follows these: that is a ragdoll.

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/animator_controller.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/state_behaviour.h"
#include "engine/scene/transform.h"

namespace engine {

class LookAtIK;

class Animator : public Component {
    TARN_TYPE(Animator, Component, "Animator")
  public:
    static void Describe(TypeBuilder<Animator>& type);

    float speed = 1;  // 0 holds it as it is
    // The root bone's way over the ground moves the object in place of the bone.
    bool applyRootMotion = false;
    bool logWarnings = true;

    const std::shared_ptr<RuntimeAnimatorController>& Controller() const {
        return nextController_ ? *nextController_ : controller_;
    }
    // States begin anew. Inside a step it counts once the step is over.
    void SetController(std::shared_ptr<RuntimeAnimatorController> controller);
    const std::shared_ptr<Skeleton>& GetSkeleton() const { return skeleton_; }
    void SetSkeleton(std::shared_ptr<Skeleton> skeleton);

    // Parameters, by name or by AnimatorHash of it. Unknown ones are ignored and read as 0.
    bool HasParameter(int hash) const;
    void SetBool(int hash, bool value) { Set(hash, value); }
    void SetInteger(int hash, int value) { Set(hash, value); }
    void SetFloat(int hash, float value) { Set(hash, value); }
    void SetTrigger(int hash) { Set(hash, 1); }  // stays set until a transition takes it
    void ResetTrigger(int hash) { Set(hash, 0); }
    bool GetBool(int hash) const { return Get(hash) != 0; }
    int GetInteger(int hash) const { return static_cast<int>(Get(hash)); }
    float GetFloat(int hash) const { return static_cast<float>(Get(hash)); }

    // From the next step on. The layer -1 is the first one that has the state.
    void Play(int stateHash, int layer = -1, float normalizedTime = 0);
    void CrossFade(int stateHash, float share, int layer = -1, float normalizedTime = 0);  // of its length
    void CrossFadeInFixedTime(int stateHash, float seconds, int layer = -1, float normalizedTime = 0);

    // For whoever is about to change clips that are playing: the cross-fade that begins with the next step begins
    // at the pose of this moment. Concerns the first layer.
    void HoldPose();

    void SetBool(std::string_view name, bool value) { SetBool(AnimatorHash(name), value); }
    void SetInteger(std::string_view name, int value) { SetInteger(AnimatorHash(name), value); }
    void SetFloat(std::string_view name, float value) { SetFloat(AnimatorHash(name), value); }
    void SetTrigger(std::string_view name) { SetTrigger(AnimatorHash(name)); }
    void ResetTrigger(std::string_view name) { ResetTrigger(AnimatorHash(name)); }
    bool GetBool(std::string_view name) const { return GetBool(AnimatorHash(name)); }
    int GetInteger(std::string_view name) const { return GetInteger(AnimatorHash(name)); }
    float GetFloat(std::string_view name) const { return GetFloat(AnimatorHash(name)); }
    void Play(std::string_view state, int layer = -1, float normalizedTime = 0);
    void CrossFade(std::string_view state, float share, int layer = -1, float normalizedTime = 0);
    void CrossFadeInFixedTime(std::string_view state, float seconds, int layer = -1,
                              float normalizedTime = 0);

    int LayerCount() const { return static_cast<int>(layers_.size()); }
    float LayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);
    AnimatorStateInfo CurrentState(int layer = 0) const;
    AnimatorStateInfo NextState(int layer = 0) const;  // that it fades into; hash 0 when there is none
    bool IsInTransition(int layer = 0) const;

    // An extra step of its own; 0 takes over what was asked for, and no time passes.
    void Step(float seconds);

    // The object that stands where the bone is, made on first use; null when there is no such bone. What is
    // hung below it moves along.
    SceneObject* FindBone(std::string_view name);
    // The objects of bones then move also while no camera sees the model: one may hang on them itself. Counts.
    void KeepBonesMoving(bool on) { bonesAreWatched_ += on ? 1 : -1; }
    // All bones as they stand in the model, in the order of the skeleton.
    const std::vector<BoneMatrix>& Bones() const;

    // The bones in this frame, as drawing takes them, for a mesh that hangs on them by this skin.
    uint32_t PaletteFor(const std::shared_ptr<Skin>& skin);
    // From the mesh to the world, for each bone of the skin. One that the skeleton lacks goes along with its
    // root.
    void PlaceSkin(const std::shared_ptr<Skin>& skin, std::span<Matrix> bones);

    static void StepAll();  // the frame's own step

    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

  private:
    friend class BoneSocket;
    friend class LookAtIK;

    struct Playing {
        int state = -1;
        double time = 0;     // in lengths of the clip
        bool isNew = false;  // entered in this step
    };
    struct Wish {  // what Play or a cross-fade asked for
        int state = -1;
        float time = 0, fade = 0;
    };
    struct Layer {
        Playing now, next;
        float faded = 0, fadeSeconds = 0;
        float weight = 1;
        Wish wish;
        bool isLeft = false;    // the state behind `now`, since it was entered again as `next`
        bool isFrozen = false;  // fades from `frozen`, since the last fade was cut short
        bool isHeld = false;    // `frozen` waits for a fade
        Pose frozen;
        std::vector<Float4> shares;             // bone by bone; none: all of them
        std::vector<uint32_t> behaviourStarts;  // for each state, and the end
    };
    struct Socket {
        int bone;
        Ref<Transform> place;
        Vec3 position{0, 0, 0}, scale{1, 1, 1};  // that it was last given
        Quat rotation = noRotation;
        bool isMovedByOthers = false;
    };

    const double* FindParameter(int hash) const;
    void Set(int hash, double value);
    double Get(int hash) const;
    void Want(int stateHash, int layer, float fade, bool isShare, float normalizedTime);
    bool CheckState(std::string_view state, int layer) const;

    void Begin();
    void FindShares(size_t layer);
    void MakeBehaviours();
    bool IsInterrupted() const { return restarts_ || nextController_ || !IsActiveAndEnabled(); }
    const AnimatorLayer& Plan(size_t layer) const { return controller_->Base().layers[layer]; }
    const std::shared_ptr<AnimationClip>& ClipOf(size_t layer, const Playing& playing) const;
    AnimatorStateInfo InfoOf(size_t layer, const Playing& playing) const;
    void StepLayer(size_t layer, float seconds);
    void Advance(size_t layer, Playing& playing, float seconds, bool leads);
    void StartState(size_t layer, const Wish& wish);
    void FinishFade(size_t layer);
    void Freeze(size_t layer);
    void TellLeft(size_t layer, int state);
    const AnimatorTransition* FindTransition(size_t layer, double timeBefore) const;
    bool IsOpen(const AnimatorTransition& transition, size_t layer, double timeBefore) const;
    void TakeTriggers(const AnimatorTransition& transition);
    template <class F>
    void TellBehaviours(size_t layer, int state, F&& call);
    void SendEvents();
    void MoveByRoot(const AnimationClip& clip, double from, double to);

    void PoseChanged();
    void WorkOutPose() const;
    float SampleLayer(size_t layer, Pose& pose) const;
    void AdoptSockets();
    void AddSocket(int bone, SceneObject& object);
    void PlaceSockets();
    bool IsOutOfSight() const;
    void FollowSockets() const;
    void FindObjects();
    void MoveObjects();
    const std::shared_ptr<Skeleton>& Rig() const { return skeleton_ ? skeleton_ : objectRig_; }

    struct BoundSkin {
        std::shared_ptr<Skin> skin;
        std::vector<int16_t> bones;  // its bones among those of the skeleton; -1: it has none of the name
        bool lacksBones = false;
        uint32_t palette = 0, frame = 0;
    };
    BoundSkin& Bind(const std::shared_ptr<Skin>& skin);

    struct Call {  // of a clip event
        std::shared_ptr<const AnimationClip> clip;
        size_t event;
    };

    std::shared_ptr<Skeleton> skeleton_;
    std::shared_ptr<RuntimeAnimatorController> controller_;
    std::optional<std::shared_ptr<RuntimeAnimatorController>> nextController_;  // given inside a step
    std::vector<double> parameters_;
    std::vector<Layer> layers_;
    std::vector<std::shared_ptr<StateBehaviour>> behaviours_;  // state after state, as in the controller
    std::vector<Call> calls_;
    std::vector<BoundSkin> skins_;
    uint32_t seenInFrame_ = 0;  // of the drawing; 0: not yet
    int bonesAreWatched_ = 0;
    std::shared_ptr<Skeleton> objectRig_;  // of the objects that it moves when it has no skeleton
    std::vector<Ref<Transform>> objects_;
    Ref<LookAtIK> lookAt_;
    const AnimatorController* behavioursOf_ = nullptr;
    bool isStepping_ = false;
    bool restarts_ = true;  // its object was switched off since it last began

    mutable Pose pose_;
    mutable std::vector<BoneMatrix> bones_;
    mutable std::vector<Socket> sockets_;
    mutable bool isPoseStale_ = true;
    mutable bool isWorking_ = false;
    mutable uint64_t followedFrame_ = UINT64_MAX;
};

// Marks an object right below an animator's as the place of a bone: one that the model brings along, with a
// body of a ragdoll for instance. Others are made when somebody asks for them.
class BoneSocket : public Component {
    TARN_TYPE(BoneSocket, Component, "BoneSocket")
  public:
    static void Describe(TypeBuilder<BoneSocket>& type);
    std::string bone;  // empty: named like the object
    const std::string& BoneName() const;
    void Created() override;
};

}  // namespace engine
