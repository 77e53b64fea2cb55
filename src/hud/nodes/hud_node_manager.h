#pragma once
// Owns the nodes over the heads of entities and the texts that fly off them in a fight. None is destroyed: what isn't
// shown waits behind the camera.

#include <deque>
#include <map>
#include <vector>

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/base/maths.h"
#include "hud/hud_node_type.h"

class HudText;
namespace TarnGame {
class HudNode;
}
class VoskStaticDataUIEle;

class HudNodeManager : public VoskSingleton<HudNodeManager>, public IModuleInitable {
    TARN_TYPE(HudNodeManager, VoskSingleton, "HudNodeManager")
  public:
    static std::string_view GetHudNameByType(HudNodeType type);  // the window row of its template

    void ShowHudNode(uint32_t uid, HudNodeType nodeType);
    void HideHudNode(TarnGame::HudNode* hudNode);
    void HideHudNode(uint32_t uid, HudNodeType nodeType) {
    }  // scripts may call it; nodes go with their entity
    TarnGame::HudNode* FindHudNode(uint32_t uid, HudNodeType nodeType) const;
    void RefreshHudNode(uint32_t uid, int tag, HudNodeType hudNodeType);
    void SetHudNodeVisibleAfterOptimized(uint32_t uid, bool visible);
    void CustomLateUpdate();  // once a frame, after the camera

    // A number or word that flies off an entity; only what concerns the main role and his pet.
    void CreateHudText(std::string_view name, uint32_t uid, std::string_view type, std::string_view num,
                       engine::Color cl, uint32_t sponsor_id, bool isfly2);
    void RecycleHudText(HudText* text);

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }

  private:
    engine::Routine InitConfig();
    void Preinstantiate(HudNodeType type);
    TarnGame::HudNode* TakeLoaded(engine::SceneObject* object, const VoskStaticDataUIEle& row,
                                  HudNodeType type);
    void Open(TarnGame::HudNode* node, uint32_t uid);
    void AddHud(TarnGame::HudNode* node);
    void RemoveHud(TarnGame::HudNode* node);
    TarnGame::HudNode* PopFromWasted(HudNodeType type);
    void PushToWasted(TarnGame::HudNode* node);
    HudText* BattleHudPopFromWaste(std::string_view name);

    std::vector<engine::Ref<TarnGame::HudNode>> hudList;
    std::vector<engine::Ref<TarnGame::HudNode>> toAdd, toRemove;  // at the next late update
    std::map<HudNodeType, std::deque<engine::Ref<TarnGame::HudNode>>> wastedHudNodeMap;
    std::map<std::string, std::vector<engine::Ref<HudText>>, std::less<>> battleWasteQueueMap;  // by template
    engine::Ref<engine::SceneObject> hudTextRoot;
    double progress = 0;
};
