/*
 * Circulates HUD nodes and fight texts: what is hidden waits in a queue of its kind and is taken
 * from there before anything new is loaded. A node, fresh or waiting, passes through Open, which
 * ties it to an entity and runs its script, and then joins hudList, whose nodes are stepped in
 * CustomLateUpdate. HideHudNode leads it back to the queue. Changes to hudList are noted in toAdd
 * and toRemove and carried out at the start of the next CustomLateUpdate, so scripts may show and
 * hide nodes at any point of a step. Texts wait by template name and are not stepped here.
 */
#include "hud/nodes/hud_node_manager.h"

#include <set>

#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/windows.h"
#include "data/static_data_manager.h"
#include "engine/base/console.h"
#include "engine/base/format.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/pet.h"
#include "entity/proxies/entity_proxy.h"
#include "hud/nodes/hud_node.h"
#include "hud/text/hud_text.h"
#include "resources/pool_asset_manager.h"
#include "resources/pool_asset_plus.h"
#include "ui/ui_manager.h"
#include "world/game.h"

using TarnGame::HudNode;

namespace {

// The empty name that GetHudNameByType gives for an unnamed kind ends here as null, without a
// search of the table.
const VoskStaticDataUIEle* FindRow(std::string_view name) {
    return name.empty() ? nullptr : game::Row(&VoskStaticDataCenter::uiTable, name);
}

engine::SceneObject* RootFor(const VoskStaticDataUIEle& row) {
    const engine::Transform* root = UIManager::Instance()->GetRootTransform(
        std::string(row.canvasRoot.View()), true, GameConst::Layers::Hud);
    return root ? root->Owner() : nullptr;
}

// Texts come with every blow: one without a template is told of once.
void ReportNoTemplate(std::string_view text) {
    static std::set<std::string, std::less<>> reported;
    if (reported.emplace(text).second)
        engine::LogError("The text \"{0}\" has no template with a HudText", text);
}

// The type is widened before the shift, as 32 bits would not hold the result, and the unsigned uid
// cannot spill into the upper half. Type value 2 with uid 7 gives 2 * 4294967296 + 7 = 8589934599,
// and shifting right by 32 gives the 2 back.
int64_t NodeId(HudNodeType type, uint32_t uid) {
    return static_cast<int64_t>(type) << 32 | uid;
}

}  // namespace

std::string_view HudNodeManager::GetHudNameByType(HudNodeType type) {
    switch (type) {
        case HudNodeType::Head:
            return "HudNode";
        case HudNodeType::ToolTip:
            return "HudToolTip";
        case HudNodeType::DoodadHud:
            return "HudNodeDoodad";
        case HudNodeType::NpcHud:
            return "HudNodeNpc";
        case HudNodeType::ItemHud:
            return "HudNodeItem";
        default:
            return {};
    }
}

// --- Start

engine::Routine HudNodeManager::Init() {
    // Started as a routine of its own, so Init ends without waiting for the static data. The field
    // progress reaches 1 only when the set-up is through.
    StartRoutine(InitConfig());
    co_return;
}

engine::Routine HudNodeManager::InitConfig() {
    progress = 0;
    while (StaticDataManager::Instance()->InitProgress() < 1) co_await engine::NextFrame();
    for (int type = 0; type < static_cast<int>(HudNodeType::Total); ++type) {
        // The bare index makes an empty queue for the kind, even for one that has no template to
        // load.
        wastedHudNodeMap[static_cast<HudNodeType>(type)];
        Preinstantiate(static_cast<HudNodeType>(type));
    }
    for (const std::string& name : game::Env().PreLoadHudNames) {
        const auto* row = FindRow(name);
        if (!row) {
            ReportNoTemplate(name);
            continue;
        }
        PoolAssetManager::Instance()->Load(row->prefabPath, {});
        engine::SceneObject* root = RootFor(*row);
        if (root && !root->GetComponent<PoolAssetPlus>()) root->AddComponent<PoolAssetPlus>();
    }
    if (!hudTextRoot) {
        hudTextRoot = engine::SceneObject::Create("HutTextRoot", Owner());
        hudTextRoot->SetLayer(GameConst::Layers::SceneUI, true);
        hudTextRoot->AddComponent<PoolAssetPlus>();
    }
    progress = 1;
}

// The first node of each kind is there before anybody needs it.
void HudNodeManager::Preinstantiate(HudNodeType type) {
    const auto* row = FindRow(GetHudNameByType(type));
    if (!row) return;
    PoolAssetManager::Instance()->LoadAsset(PoolType::UI, row->prefabPath,
                                            {this, [this, row, type](bool, engine::SceneObject* object) {
                                                 HudNode* node = TakeLoaded(object, *row, type);
                                                 if (!node) return;
                                                 // HideHudNode ends in PushToWasted, which compares
                                                 // the kind in this id with hudNodeType, so the id
                                                 // must be set before. Uid 0 stands for nobody.
                                                 node->lastPoolLoaderId = NodeId(type, 0);
                                                 HideHudNode(node);
                                             }});
}

// Gives null both for a failed load and for a prefab without a HudNode, so callers need one test
// only. The kind is set here because Open and PushToWasted both go by it.
HudNode* HudNodeManager::TakeLoaded(engine::SceneObject* object, const VoskStaticDataUIEle& row,
                                    HudNodeType type) {
    if (!object) return nullptr;
    auto* node = object->GetComponent<HudNode>();
    if (!node) {
        LogMgr::LogAlertFormat("hudnode {0} don't have support script", row.prefabPath);
        return nullptr;
    }
    node->hudNodeType = type;
    node->lastFromWaste = false;
    object->SetParent(RootFor(row), false);
    object->GetTransform()->SetLocalScale(engine::Vec3(1));
    return node;
}

// --- Showing and hiding

void HudNodeManager::ShowHudNode(uint32_t uid, HudNodeType nodeType) {
    // For these two kinds a new request replaces the old node. It goes to the waiting queue first,
    // so with nothing else waiting the same node comes straight back below.
    if (nodeType == HudNodeType::ToolTip || nodeType == HudNodeType::Head)
        HideHudNode(FindHudNode(uid, nodeType));
    const std::string_view name = GetHudNameByType(nodeType);
    if (!EntityManager::Instance()->FindProxy(uid)) {
        return LogMgr::LogAlertFormat("hudnode {0} aim target proxy {1} is null", name, uid);
    }
    if (HudNode* node = PopFromWasted(nodeType)) {
        node->GetTransform()->SetLocalScale(engine::Vec3(1));
        return Open(node, uid);
    }
    const auto* row = FindRow(name);
    if (!row) return LogMgr::LogAlertFormat("Show HudNode {0} Error, cannot find config data", name);
    // Only the uid is kept for the callback, not the proxy. Open looks the entity up again, as it
    // may have gone by then.
    PoolAssetManager::Instance()->LoadAsset(
        PoolType::UI, row->prefabPath, {this, [this, row, uid, nodeType](bool, engine::SceneObject* object) {
                                            if (HudNode* node = TakeLoaded(object, *row, nodeType))
                                                Open(node, uid);
                                        }});
}

void HudNodeManager::Open(HudNode* node, uint32_t uid) {
    node->Owner()->name = engine::Format("{0}_{1}", GetHudNameByType(node->hudNodeType), uid);
    node->SetTargetUID(uid);
    // Set before the check below, because a node whose target has gone passes through PushToWasted
    // at once.
    node->lastPoolLoaderId = NodeId(node->hudNodeType, uid);
    if (!node->TargetProxy()) return HideHudNode(node);  // it has gone while the node loaded
    node->OnOpen();
    // The uid is compared too, since the script may have hidden the node and had it opened for
    // somebody else during OnOpen. Adding it here would then act on the wrong use.
    if (!node->TargetProxy() || node->TargetUID() != uid) return;  // its script has hidden it again
    node->PreUpdateVisible();
    AddHud(node);
}

void HudNodeManager::HideHudNode(HudNode* hudNode) {
    if (!hudNode) return;
    // The proxy must be released before OnClose, which clears the node's pointer to it.
    if (EntityProxy* proxy = hudNode->TargetProxy()) proxy->UnOccupyHud(hudNode);
    hudNode->OnClose();
    RemoveHud(hudNode);
    PushToWasted(hudNode);
}

HudNode* HudNodeManager::PopFromWasted(HudNodeType type) {
    auto& waiting = wastedHudNodeMap[type];
    while (!waiting.empty()) {
        HudNode* node = waiting.front().Get();
        waiting.pop_front();
        // The queue holds references only, and a node destroyed while waiting comes out as null.
        // It is dropped and the next one tried.
        if (!node) continue;
        node->HideWindowByTransforming(false);
        return node;
    }
    return nullptr;
}

void HudNodeManager::PushToWasted(HudNode* node) {
    if (node->lastPoolLoaderId >> 32 != static_cast<int64_t>(node->hudNodeType)) {
        LogMgr::ErrorParam(LogMgr::Critical, "Node type compare fail");
    }
    node->HideWindowByTransforming(true);
    node->lastFromWaste = true;
    auto& waiting = wastedHudNodeMap[node->hudNodeType];
    // A node hidden twice must not wait twice, or two entities would be given the same one.
    if (std::find(waiting.begin(), waiting.end(), node) == waiting.end()) waiting.push_back(node);
}

// The last wish of a frame counts.
void HudNodeManager::AddHud(HudNode* node) {
    // A node hidden and shown again within one frame is still in hudList. RemoveHud put it into
    // toRemove, this takes it out again, and CustomLateUpdate skips the addition because the node
    // is already listed.
    std::erase(toRemove, node);
    toAdd.push_back(node);
}

void HudNodeManager::RemoveHud(HudNode* node) {
    std::erase(toAdd, node);
    toRemove.push_back(node);
}

void HudNodeManager::CustomLateUpdate() {
    const auto isIn = [](const auto& list, const auto& node) {
        return std::find(list.begin(), list.end(), node) != list.end();
    };
    if (!toRemove.empty()) {
        std::erase_if(hudList, [&](const auto& node) { return !node || isIn(toRemove, node); });
        toRemove.clear();
    }
    for (const auto& node : toAdd) {
        if (node && !isIn(hudList, node)) hudList.push_back(node);
    }
    toAdd.clear();
    // Stepping a node may hide it or open others, but that touches only toAdd and toRemove, so
    // hudList does not change under the loop. A node hidden here stays listed until the next call,
    // with its target already cleared.
    for (size_t i = 0; i < hudList.size(); ++i) {
        if (HudNode* node = hudList[i].Get()) node->CustomLateUpdate();
    }
}

// --- One of them

HudNode* HudNodeManager::FindHudNode(uint32_t uid, HudNodeType nodeType) const {
    // Asks the proxy and not hudList, which learns of a new node only at the next
    // CustomLateUpdate.
    const EntityProxy* proxy = EntityManager::Instance()->FindEntityProxy(uid);
    return proxy ? proxy->GetHudNode(nodeType) : nullptr;
}

void HudNodeManager::RefreshHudNode(uint32_t uid, int tag, HudNodeType hudNodeType) {
    if (HudNode* node = FindHudNode(uid, hudNodeType)) {
        node->OnRefresh(tag);
    } else {
        LogMgr::LogWarningFormat("Not Find HudNode:{0}- tag -{1}", uid, tag);
    }
}

void HudNodeManager::SetHudNodeVisibleAfterOptimized(uint32_t uid, bool visible) {
    HudNode* node = FindHudNode(uid, HudNodeType::Head);
    if (!node) return LogMgr::LogWarningFormat("setVisible not find HudNode:{0}", uid);
    // From the limit on, the argument no longer counts: with a limit of 20 and 20 visible, the
    // player's own node is shown and anybody else's is hidden, whatever was asked for.
    if (EntityManager::Instance()->VisibleCount() >= game::Env().CanVisiableCount) {
        visible = game::PlayerRole() && game::PlayerRole()->UID == uid;
    }
    node->SetHudNodeVisibleAfterOptimized(visible);
}

// --- Texts of a fight

HudText* HudNodeManager::BattleHudPopFromWaste(std::string_view name) {
    // Uses find and not the index, so a name that never had a text leaves no empty queue behind.
    const auto queue = battleWasteQueueMap.find(name);
    while (queue != battleWasteQueueMap.end() && !queue->second.empty()) {
        HudText* text = queue->second.front().Get();
        queue->second.erase(queue->second.begin());
        if (!text) continue;
        text->HideWindowByTransforming(false);
        return text;
    }
    return nullptr;
}

void HudNodeManager::CreateHudText(std::string_view name, uint32_t uid, std::string_view type,
                                   std::string_view num, engine::Color cl, uint32_t sponsor_id, bool isfly2) {
    const MainRole* player = game::PlayerRole();
    if (!UIManager::Instance()->CanvasRoot() || !player) return;
    const EntityManager* entities = EntityManager::Instance();
    const auto* pet = dynamic_cast<const Pet*>(entities->FindActor(sponsor_id));
    const bool isPet = pet;
    // Only blows that concern the player get a text. With player 5, a blow by 9 on 5 is shown and
    // one by 9 on 8 is not. If the sponsor is a pet, its host alone decides.
    if (isPet ? entities->GetHostId(pet) != player->UID : sponsor_id != player->UID && uid != player->UID)
        return;
    if (HudText* text = BattleHudPopFromWaste(name)) return text->Show(type, uid, num, cl, isfly2, isPet);
    const auto* row = FindRow(name);
    if (!row) return ReportNoTemplate(name);
    engine::SceneObject* root = RootFor(*row);
    if (!root || !hudTextRoot) return;
    // The views are copied into strings because the load may finish after the caller's text has
    // gone.
    const auto arrived = [=, this, root = engine::Ref(root), name = std::string(name),
                          type = std::string(type),
                          num = std::string(num)](bool, engine::SceneObject* object) {
        if (!object) return;
        auto* text = object->GetComponent<HudText>();
        if (!text) {
            ReportNoTemplate(name);
            return PoolAssetManager::Instance()->Unload(row->prefabPath, object);
        }
        text->InstanceHudId = static_cast<int>(object->InstanceId());
        text->HudAssetName = row->prefabPath;
        // RecycleHudText files the text under this name and BattleHudPopFromWaste looks for it
        // there, so it has to be the name that was asked for, not the prefab path.
        text->TypeName = name;
        engine::SceneObject* parent = text->Enable3DText ? hudTextRoot.Get() : root.Get();
        PoolAssetManager::Instance()->AttachToParent(object, parent, false);
        text->Show(type, uid, num, cl, isfly2, isPet);
    };
    PoolAssetManager::Instance()->Load(row->prefabPath, {this, arrived});
}

// Keeps the text for the next blow with the same template. One that already waits is left alone,
// since a second entry would let two blows share it.
void HudNodeManager::RecycleHudText(HudText* text) {
    if (!text) return;
    auto& waiting = battleWasteQueueMap[text->TypeName];
    if (std::find(waiting.begin(), waiting.end(), text) != waiting.end()) return;
    text->HideWindowByTransforming(true);
    waiting.push_back(text);
}
