#pragma once
// What an animator may do: layers of states, the ways between them and the parameters that open these ways.
// Each state plays what lies in its slot. A controller is shared; an AnimatorOverrideController lays other
// clips into the slots for one model. People write controllers as JSON (docs/content.md).

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/animation/animation_clip.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/enum.h"

namespace engine {

class AnimatorController;
class StateBehaviour;

// The number of a state's or parameter's name, the same for both and in every run.
int AnimatorHash(std::string_view name);

struct AnimatorParameter {
    TARN_CLASS_ENUM(Kind, uint8_t, Float, Int, Bool, Trigger)
    static void Describe(TypeBuilder<AnimatorParameter>& type);

    std::string name;
    Kind kind = Kind::Float;
    float value = 0;  // that an animator begins with
};

struct AnimatorCondition {
    TARN_CLASS_ENUM(Test, uint8_t, Set, NotSet, Greater, Less, Equals, NotEqual)
    static void Describe(TypeBuilder<AnimatorCondition>& type);

    std::string parameter;
    Test test = Test::Set;
    float value = 0;

    int index = -1;  // of the parameter
};

// Taken once all conditions hold and the state has played up to `exitTime`.
struct AnimatorTransition {
    static void Describe(TypeBuilder<AnimatorTransition>& type);

    std::string to;
    std::vector<AnimatorCondition> when;
    float exitTime = -1;    // in lengths of the clip; below 0: at any time. Below 1: once in every round
    float seconds = 0.15f;  // that the cross-fade lasts
    float offset = 0;       // where the next state begins, in its lengths
    bool toItself = false;  // from any state: also from the one that it leads to

    int target = -1;  // index of the state
};

struct AnimatorState {
    static void Describe(TypeBuilder<AnimatorState>& type);

    std::string name;
    std::string slot;                     // empty: named like the state
    std::shared_ptr<AnimationClip> clip;  // in the slot unless another is laid there
    float speed = 1;
    std::vector<AnimatorTransition> transitions;  // the first open one is taken
    std::vector<std::shared_ptr<StateBehaviour>> behaviours;

    int hash = 0;
    int slotIndex = 0;
};

struct AnimatorLayer {
    static void Describe(TypeBuilder<AnimatorLayer>& type);

    std::string name;
    float weight = 1;
    std::vector<std::string> bones;           // it moves these and what hangs below them; none: all
    std::string first;                        // state to begin with; empty: the first in the list
    std::vector<AnimatorTransition> fromAny;  // looked at before the state's own
    std::vector<AnimatorState> states;

    int firstIndex = 0;
    int FindState(int hash) const;  // -1 when there is none
};

class RuntimeAnimatorController : public Asset {
    TARN_TYPE(RuntimeAnimatorController, Asset, "RuntimeAnimatorController")
  public:
    virtual const AnimatorController& Base() const = 0;
    virtual const std::shared_ptr<AnimationClip>& ClipIn(size_t slot) const = 0;
};

class AnimatorController final : public RuntimeAnimatorController {
    TARN_TYPE(AnimatorController, RuntimeAnimatorController, "AnimatorController")
  public:
    static void Describe(TypeBuilder<AnimatorController>& type);

    std::vector<AnimatorParameter> parameters;
    std::vector<AnimatorLayer> layers;

    const std::vector<std::string>& Slots() const { return slots_; }
    int FindSlot(std::string_view slot) const;  // -1 when there is none
    int FindParameter(int hash) const;          // likewise
    const AnimatorController& Base() const override { return *this; }
    const std::shared_ptr<AnimationClip>& ClipIn(size_t slot) const override { return clips_[slot]; }

    // Resolves all names. What leads nowhere is logged and left out; nothing else suffers.
    void FieldsLoaded() override;
    // The same for whoever writes controllers: "layers[0].states[2].transitions[1]: there is no state Fly".
    std::vector<std::string> Resolve();

  private:
    std::vector<std::string> slots_;
    std::vector<std::shared_ptr<AnimationClip>> clips_;
    HashMap<int, int> parameterIndices_;
};

// Other clips for the slots of a controller.
class AnimatorOverrideController final : public RuntimeAnimatorController {
    TARN_TYPE(AnimatorOverrideController, RuntimeAnimatorController, "AnimatorOverrideController")
  public:
    using Override = std::pair<std::string, std::shared_ptr<AnimationClip>>;

    explicit AnimatorOverrideController(std::shared_ptr<const RuntimeAnimatorController> controller);

    bool HasSlot(std::string_view slot) const { return Base().FindSlot(slot) >= 0; }
    // None: the slot is empty, or there is none.
    std::shared_ptr<AnimationClip> Clip(std::string_view slot) const;
    // None brings back the controller's own clip. False when there is no such slot.
    bool SetClip(std::string_view slot, const std::shared_ptr<AnimationClip>& clip);
    std::vector<Override> Overrides() const;  // all slots, in order, with what was laid there
    void ApplyOverrides(const std::vector<Override>& overrides);

    const AnimatorController& Base() const override { return controller_->Base(); }
    const std::shared_ptr<AnimationClip>& ClipIn(size_t slot) const override {
        return clips_[slot] ? clips_[slot] : controller_->ClipIn(slot);
    }

  private:
    std::shared_ptr<const RuntimeAnimatorController> controller_;
    std::vector<std::shared_ptr<AnimationClip>> clips_;
};

}  // namespace engine
