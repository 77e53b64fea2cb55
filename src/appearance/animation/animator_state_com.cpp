/*
 * Stores pairs of callbacks under the hash of a state and calls the matching half in order of
 * registration.
 */
#include "appearance/animation/animator_state_com.h"

void AnimatorStateCom::RegisterCallback(int hash, OnStateChangeCallback onEnter,
                                        OnStateChangeCallback onLeave) {
    auto& slots = stateCallbacks[hash];
    for (const StateChangeSlot& slot : slots) {
        // Only a full match is a duplicate: the same onEnter with another onLeave makes a second
        // pair, and onEnter is then called twice.
        if (slot.onEnter == onEnter && slot.onLeave == onLeave) return;
    }
    slots.push_back({std::move(onEnter), std::move(onLeave)});
}

void AnimatorStateCom::OnStateEnter(int hash) {
    Call(hash, &StateChangeSlot::onEnter);
}

void AnimatorStateCom::OnStateLeave(int hash) {
    Call(hash, &StateChangeSlot::onLeave);
}

void AnimatorStateCom::Call(int hash, OnStateChangeCallback StateChangeSlot::*callback) {
    const auto found = stateCallbacks.find(hash);
    if (found == stateCallbacks.end()) return;
    // A callback may add others, which wait for the next change, or reset the actor.
    const std::vector<StateChangeSlot> slots = found->second;
    for (const StateChangeSlot& slot : slots) {
        // Either half may be empty when only one change is of interest.
        if (slot.*callback) (slot.*callback)(hash);
    }
}
