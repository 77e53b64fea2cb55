/*
 * Links up a controller's states, parameters, transitions and clip slots by turning their names
 * into indices, and lets other clips be laid over the slots. FieldsLoaded runs Resolve, which
 * rebuilds the slot and parameter tables, gives the states their hashes and then checks the
 * transitions against both. Lookups by hash or slot name depend on that having happened. An
 * override controller keeps a list of clips parallel to the slots of its base, so it has to be
 * built after the base is resolved.
 */
#include "engine/animation/animator_controller.h"

#include <algorithm>

#include "engine/animation/state_behaviour.h"
#include "engine/base/console.h"

namespace engine {

// FNV-1a over the bytes, in 32 bits that wrap around. The cast to uint8_t keeps bytes above 127
// from being sign-extended where char is signed, so a name gets the same number on every platform.
// The result may be negative: it is no index.
int AnimatorHash(std::string_view name) {
    uint32_t hash = 2166136261u;
    for (const char c : name) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return static_cast<int>(hash);
}

void AnimatorStateInfo::Describe(TypeBuilder<AnimatorStateInfo>& type) {
    type.Name("AnimatorStateInfo")
        .Fields<&AnimatorStateInfo::nameHash, &AnimatorStateInfo::normalizedTime,
                &AnimatorStateInfo::length>();
}

bool AnimatorStateInfo::IsName(std::string_view name) const {
    return nameHash == AnimatorHash(name);
}

void AnimatorParameter::Describe(TypeBuilder<AnimatorParameter>& type) {
    type.Name("AnimatorParameter")
        .Fields<&AnimatorParameter::name, &AnimatorParameter::kind, &AnimatorParameter::value>();
}

void AnimatorCondition::Describe(TypeBuilder<AnimatorCondition>& type) {
    type.Name("AnimatorCondition")
        .Fields<&AnimatorCondition::parameter, &AnimatorCondition::test, &AnimatorCondition::value>();
}

void AnimatorTransition::Describe(TypeBuilder<AnimatorTransition>& type) {
    type.Name("AnimatorTransition")
        .Fields<&AnimatorTransition::to, &AnimatorTransition::when, &AnimatorTransition::exitTime,
                &AnimatorTransition::seconds, &AnimatorTransition::offset, &AnimatorTransition::toItself>();
}

// The hash and slotIndex are not listed as fields, since Resolve derives them from the names.
void AnimatorState::Describe(TypeBuilder<AnimatorState>& type) {
    type.Name("AnimatorState")
        .Fields<&AnimatorState::name, &AnimatorState::slot, &AnimatorState::clip, &AnimatorState::speed,
                &AnimatorState::transitions, &AnimatorState::behaviours>();
}

void AnimatorLayer::Describe(TypeBuilder<AnimatorLayer>& type) {
    type.Name("AnimatorLayer")
        .Fields<&AnimatorLayer::name, &AnimatorLayer::weight, &AnimatorLayer::bones, &AnimatorLayer::first,
                &AnimatorLayer::fromAny, &AnimatorLayer::states>();
}

// Gives the first match, so of two states with the same name the later one can't be reached by
// hash. Resolve uses this to spot duplicates.
int AnimatorLayer::FindState(int hash) const {
    for (size_t i = 0; i < states.size(); ++i) {
        if (states[i].hash == hash) return static_cast<int>(i);
    }
    return -1;
}

void AnimatorController::Describe(TypeBuilder<AnimatorController>& type) {
    type.Fields<&AnimatorController::parameters, &AnimatorController::layers>(fieldReadOnly);
}

int AnimatorController::FindSlot(std::string_view slot) const {
    const auto found = std::find(slots_.begin(), slots_.end(), slot);
    return found == slots_.end() ? -1 : static_cast<int>(found - slots_.begin());
}

int AnimatorController::FindParameter(int hash) const {
    const auto found = parameterIndices_.find(hash);
    return found == parameterIndices_.end() ? -1 : found->second;
}

namespace {

// What is wrong with it; nothing: it knows its target and its parameters from now on.
std::string Resolve(AnimatorTransition& way, const AnimatorController& controller,
                    const AnimatorLayer& layer) {
    // Holds one message at most: a later fault replaces an earlier one.
    std::string fault;
    way.target = layer.FindState(AnimatorHash(way.to));
    if (way.target < 0) fault = Format("there is no state {0}", way.to);
    for (AnimatorCondition& condition : way.when) {
        condition.index = controller.FindParameter(AnimatorHash(condition.parameter));
        if (condition.index < 0) fault = Format("there is no parameter {0}", condition.parameter);
    }
    // Such a way would be open at every moment.
    if (way.when.empty() && way.exitTime < 0) fault = "it has neither a condition nor an exitTime";
    return fault;
}

// Keeps the order of the remaining ways, because the first open one is taken. Messages count by
// the list as it was: if ways[0] is dropped, a fault in the next one is still reported as [1].
void KeepSound(std::vector<AnimatorTransition>& ways, const AnimatorController& controller,
               const AnimatorLayer& layer, const std::string& place, std::vector<std::string>& faults) {
    std::vector<AnimatorTransition> sound;
    for (size_t i = 0; i < ways.size(); ++i) {
        const std::string fault = Resolve(ways[i], controller, layer);
        if (fault.empty()) {
            sound.push_back(std::move(ways[i]));
        } else {
            faults.push_back(Format("{0}[{1}]: {2}", place, i, fault));
        }
    }
    ways = std::move(sound);
}

}  // namespace

void AnimatorController::FieldsLoaded() {
    for (const std::string& fault : Resolve()) {
        LogError("{0}: {1}; it is left out", name.empty() ? "An animator controller" : name, fault);
    }
}

// May run again, as the tables are rebuilt from nothing. Faulty transitions are gone after the
// first run, so a second one doesn't report them anew.
std::vector<std::string> AnimatorController::Resolve() {
    std::vector<std::string> faults;
    slots_.clear();
    clips_.clear();
    parameterIndices_.clear();
    for (size_t i = 0; i < parameters.size(); ++i) {
        // An existing entry is left alone by emplace, so the first parameter of a name keeps its
        // index.
        if (!parameterIndices_.emplace(AnimatorHash(parameters[i].name), static_cast<int>(i)).second) {
            faults.push_back(Format("parameters[{0}]: {1} is there already", i, parameters[i].name));
        }
    }
    for (size_t l = 0; l < layers.size(); ++l) {
        AnimatorLayer& layer = layers[l];
        const std::string place = Format("layers[{0}]", l);
        for (size_t s = 0; s < layer.states.size(); ++s) {
            AnimatorState& state = layer.states[s];
            state.hash = AnimatorHash(state.name);
            // Earlier states have their hashes by now, so a twin is found before this one: with
            // Idle, Walk, Idle the third gives 0 instead of 2.
            if (layer.FindState(state.hash) != static_cast<int>(s)) {
                faults.push_back(Format("{0}.states[{1}]: {2} is there already", place, s, state.name));
            }
            const std::string& slot = state.slot.empty() ? state.name : state.slot;
            // Slots are shared by all layers: a state in another layer that names a known slot
            // gets the same index, and a new slot is added only for an unknown name.
            state.slotIndex = FindSlot(slot);
            if (state.slotIndex < 0) {
                state.slotIndex = static_cast<int>(slots_.size());
                slots_.push_back(slot);
                clips_.push_back(nullptr);
            }
            // When several states share a slot, the last one that brings a clip fills it; one
            // without a clip leaves it as it is.
            if (state.clip) clips_[static_cast<size_t>(state.slotIndex)] = state.clip;
            std::erase(state.behaviours, nullptr);
        }
        layer.firstIndex = layer.first.empty() ? 0 : layer.FindState(AnimatorHash(layer.first));
        if (layer.firstIndex < 0) {
            faults.push_back(Format("{0}.first: there is no state {1}", place, layer.first));
            layer.firstIndex = 0;
        }
        // Has to wait until the loop above has hashed the whole layer, since a way may lead to a
        // state further down the list.
        KeepSound(layer.fromAny, *this, layer, place + ".fromAny", faults);
        for (size_t s = 0; s < layer.states.size(); ++s) {
            KeepSound(layer.states[s].transitions, *this, layer,
                      Format("{0}.states[{1}].transitions", place, s), faults);
        }
    }
    return faults;
}

// The controller must not be null. The clips are sized through the member, as the parameter has
// been moved from; this works because controller_ is declared before clips_.
AnimatorOverrideController::AnimatorOverrideController(
    std::shared_ptr<const RuntimeAnimatorController> controller)
    : controller_(std::move(controller)), clips_(controller_->Base().Slots().size()) {}

// Goes through ClipIn, so a slot without an override gives the clip of the controller below.
std::shared_ptr<AnimationClip> AnimatorOverrideController::Clip(std::string_view slot) const {
    const int index = Base().FindSlot(slot);
    return index < 0 ? nullptr : ClipIn(static_cast<size_t>(index));
}

bool AnimatorOverrideController::SetClip(std::string_view slot, const std::shared_ptr<AnimationClip>& clip) {
    const int index = Base().FindSlot(slot);
    if (index < 0) return false;
    clips_[static_cast<size_t>(index)] = clip;
    return true;
}

// Unlike Clip, this gives null for a slot where nothing was laid, without falling back.
std::vector<AnimatorOverrideController::Override> AnimatorOverrideController::Overrides() const {
    std::vector<Override> all;
    for (size_t i = 0; i < clips_.size(); ++i) all.emplace_back(Base().Slots()[i], clips_[i]);
    return all;
}

// Slots that aren't in the list keep what they have, a null clip clears its slot, and unknown
// names are passed over.
void AnimatorOverrideController::ApplyOverrides(const std::vector<Override>& overrides) {
    for (const auto& [slot, clip] : overrides) SetClip(slot, clip);
}

}  // namespace engine
