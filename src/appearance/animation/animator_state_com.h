#pragma once
// Calls whoever waits for the body's animator to enter or leave a state, named by the hash of its short name.

#include <unordered_map>
#include <vector>

#include "engine/base/callback.h"
#include "entity/model/entity_com.h"

class AnimatorStateCom : public EntityCom {
  public:
    using OnStateChangeCallback = engine::Callback<void(int)>;

    // The same pair for the same state counts once.
    void RegisterCallback(int hash, OnStateChangeCallback onEnter, OnStateChangeCallback onLeave);
    void OnStateEnter(int hash);
    void OnStateLeave(int hash);

    void OnResetImp() override { stateCallbacks.clear(); }

  private:
    struct StateChangeSlot {
        OnStateChangeCallback onEnter;
        OnStateChangeCallback onLeave;
    };
    void Call(int hash, OnStateChangeCallback StateChangeSlot::*callback);

    std::unordered_map<int, std::vector<StateChangeSlot>> stateCallbacks;
};
