#pragma once
// Picks up what lies around the main role. What kind of item an id stands for: data/item_type.h.

#include "core/i_game_flow.h"
#include "core/singleton.h"

class DropItemProxy;

class ItemManager : public VoskSingleton<ItemManager>, public IGameFlow {
    TARN_TYPE(ItemManager, VoskSingleton, "ItemManager")
  public:
    bool isAutoPick = false;  // both are kept for the scripts
    float detectRadius = 0;
    static inline int m_DropType = 0;  // of the current level

    void PickItem(DropItemProxy* dropItemProxy);
    static void AddDropItemToQueue(uint32_t) {}  // drops are found by looking around
    static void SetDropType();
    static bool CheckIsGift(int) { return true; }

    void OnEnterGame() override {}
    void OnLeaveGame() override {}
    void OnSceneFinished() override {}
    void OnSceneUnloaded() override {}
    void OnSceneLoaded() override {}
    void Update() override;

  private:
    void Detect();
    float timer = 0;  // since it has looked around
};
