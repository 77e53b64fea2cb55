/*
 * Turns a list of requested parts into one hierarchy of scene objects below an entity. LoadNodes
 * drops the parts that don't fit the request and starts the loads of the others; a part calls
 * OnNodeLoaded when its loads have ended, which hangs it on its carrier and, once no part is
 * pending, runs Complete. The slots of nodesLoaded stand in the order mount, body, attachments,
 * and the choice of the root, the search for sockets and the unloading rely on it. request_ counts
 * the requests, so that code which has run a callback can tell whether its model is still wanted.
 */
#include "appearance/assembly/appearance_xx_com.h"

#include "appearance/assembly/appearance_xx_node.h"
#include "appearance/dress/dress_actor.h"
#include "core/log.h"
#include "data/env_var.h"
#include "effects/performance_manager.h"
#include "engine/animation/skin_binding.h"
#include "engine/base/guard.h"
#include "engine/gfx/lod_group.h"
#include "engine/gfx/skinned_renderer.h"
#include "engine/scene/scene_object.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/treasure.h"
#include "entity/proxies/entity_proxy.h"
#include "entity/proxies/treasure_proxy.h"
#include "resources/pool_asset_plus.h"

using Identity = AppearanceIdentity;

namespace {

// None is 0, Ride 1 and Actor 2, so this is 3 and count is 16: the loops over attachments run from
// 3 to 15. Whatever is added behind Actor is treated as carried by the body.
constexpr int firstAttachment = static_cast<int>(Identity::guadian_L_hand);
constexpr int count = static_cast<int>(Identity::Count);

}  // namespace

// Defaulted here and not in the header, because destroying the unique_ptrs needs the full type
// AppearanceXXNode, which the header only declares.
AppearanceXXCom::AppearanceXXCom() = default;
AppearanceXXCom::~AppearanceXXCom() = default;

// The callbacks go first, so that nothing that ends during the unloading can be reported to the
// former listeners.
void AppearanceXXCom::OnResetImp() {
    loadAppearanceCallback = {};
    loadNodeCallback = {};
    UnloadAllNodes();
    makeupColor = {0, 0, 0, 1};
}

void AppearanceXXCom::OnDeleteImp() {
    UnloadAllNodes();
}

bool AppearanceXXCom::IsAttachment(Identity identity) {
    return static_cast<int>(identity) >= firstAttachment && identity != Identity::Count;
}

bool AppearanceXXCom::IsTreasure(Identity identity) {
    return identity == Identity::Treasure_L || identity == Identity::Treasure_R ||
           identity == Identity::Treasure_L2;
}

// The cast to an unsigned type turns a negative identity into a huge number, so one comparison
// catches both ends. Slot 0 stays empty, since Load drops requests for None; Show and Hide count
// on the null they get for it while there is no root.
AppearanceXXNode* AppearanceXXCom::GetNode(Identity identity) const {
    const auto place = static_cast<size_t>(identity);
    return place < nodesLoaded.size() ? nodesLoaded[place].get() : nullptr;
}

template <class Call>
void AppearanceXXCom::ForEachNode(Call call) const {
    for (const auto& node : nodesLoaded) {
        if (node) call(*node);
    }
}

// --- A new model

void AppearanceXXCom::LoadNodes(const std::vector<AppXXNodeInfo>& request) {
    // Dropped parts are destroyed at the start of an outermost call. In a nested one such a part
    // may still be running further up the stack, and clearing the list would free it under its own
    // method.
    if (loading_ == 0) unloaded_.clear();
    ++loading_;
    Load(request);
    --loading_;
}

// Takes the list by value because it erases entries from it, and because the loop at the end still
// reads it after callbacks may have changed the caller's own list.
void AppearanceXXCom::Load(std::vector<AppXXNodeInfo> nodes) {
    const uint32_t request = ++request_;
    for (int i = 1; i < count; ++i) {
        const auto identity = static_cast<Identity>(i);
        const AppearanceXXNode* node = GetNode(identity);
        if (!node) continue;
        const auto isThis = [&](const AppXXNodeInfo& info) { return info.identity == identity; };
        const auto first = std::find_if(nodes.begin(), nodes.end(), isThis);
        // The node stays if the request gives no paths or names the skeleton it already has, even
        // one that is still loading. The test for an empty list must come first, since
        // assetPaths[0] needs an element.
        const bool keeps = first != nodes.end() &&
                           (first->assetPaths.empty() || node->HasSameSkeleton(first->assetPaths[0]));
        if (first != nodes.end()) {
            // For a part that exists already the first entry wins; the search starts behind it, so
            // that it survives the erasing.
            const auto rest = std::remove_if(first + 1, nodes.end(), isThis);
            if (rest != nodes.end()) LogMgr::LogAlertFormat("同一个部位不允许同时加载多个: {0}", identity);
            nodes.erase(rest, nodes.end());
        }
        // When the body goes, UnloadNode empties slots 3 to 15 as well and the loop then skips
        // them. A weapon that the request names again gets a new node below, even if its path is
        // the same.
        if (!keeps) UnloadNode(identity, AppearanceSubIdentity::Skeleton);
    }
    // All are marked first, so that the model isn't complete before the last one is.
    std::erase_if(nodes, [](const AppXXNodeInfo& info) {
        return info.identity <= Identity::None || info.identity >= Identity::Count;
    });
    for (const AppXXNodeInfo& info : nodes) {
        auto& node = nodesLoaded[static_cast<size_t>(info.identity)];
        if (!node) node = std::make_unique<AppearanceXXNode>(this, info.identity);
        node->dirty = true;
    }
    for (const AppXXNodeInfo& info : nodes) {
        // The node is looked up anew in each round, because the LoadNode before it may have run a
        // callback that unloaded parts. If this call is request 7 and request_ is 8 by now, the
        // rest of the list is obsolete.
        AppearanceXXNode* node = GetNode(info.identity);
        if (request != request_ || !node) return;  // an answer has asked for another model
        node->LoadNode(info);
    }
}

// With Skeleton the whole part goes, with another value just that skin, and the node remains. The
// node is moved to unloaded_ and not destroyed, since this may run inside one of its own methods.
void AppearanceXXCom::UnloadNode(Identity identity, AppearanceSubIdentity subIdentity) {
    auto& node = nodesLoaded[static_cast<size_t>(identity)];
    if (!node) return;
    if (subIdentity != AppearanceSubIdentity::Skeleton) return node->Unload(subIdentity);
    // The attachments hang on the body's bones and must go before the body's object returns to its
    // pool.
    if (identity == Identity::Actor) {
        for (int i = firstAttachment; i < count; ++i) UnloadNode(static_cast<Identity>(i), subIdentity);
    }
    // The body outlives its mount: it is hung at the entity's root before the mount is unloaded.
    // Without a body the call does nothing.
    if (identity == Identity::Ride) AttachAppearanceNode(GetNode(Identity::Actor), Identity::None);
    // Must precede Unload, because HideTreasures recognises the treasure by the part's
    // SkeletonTransform, which Unload clears.
    if (IsTreasure(identity)) HideTreasures(node.get());
    node->Unload(subIdentity);
    unloaded_.push_back(std::move(node));
    SettleRoot();
}

void AppearanceXXCom::UnloadAllNodes() {
    // Makes a Load that is still on the stack stop at its next part, and keeps OnNodeLoaded from
    // completing a model that is gone.
    ++request_;
    HideTreasures();
    // From the tips to the root.
    for (size_t i = nodesLoaded.size(); i-- > 0;) {
        if (!nodesLoaded[i]) continue;
        nodesLoaded[i]->Unload(AppearanceSubIdentity::Skeleton);
        unloaded_.push_back(std::move(nodesLoaded[i]));
    }
    SettleRoot();
    DropStrangers();
}

// --- What others have hung on a part

void AppearanceXXCom::TakeStranger(engine::SceneObject* stranger, engine::SceneObject* heir) {
    // With an heir, the object moves there and is remembered for DropStrangers unless it is an
    // effect. Without one, a spawned effect goes back to its pool and anything else is destroyed.
    const auto* effect = stranger->GetComponent<PoolAssetPlus>();
    if (heir) {
        stranger->SetParent(heir, true);
        if (!effect) strangers_.emplace_back(stranger);  // effects end by themselves
    } else if (effect && effect->Spawned()) {
        PoolAssetManager::Instance()->Unload(std::string(effect->URL()), stranger);
    } else {
        stranger->Destroy();
    }
}

// The predicate also acts. A stranger below a shown entity stays in the list; one below a hidden
// entity is destroyed; one that is gone, or that now hangs on something other than an entity, is
// merely forgotten.
void AppearanceXXCom::DropStrangers() {
    std::erase_if(strangers_, [](const engine::Ref<engine::SceneObject>& stranger) {
        const auto* proxy =
            stranger && stranger->Parent() ? stranger->Parent()->GetComponent<EntityProxy>() : nullptr;
        if (stranger && proxy && proxy->Showed()) return false;
        if (stranger && proxy) stranger->Destroy();
        return true;
    });
}

// --- Parts that have arrived

// A window may close while the one whom it shows still loads.
bool AppearanceXXCom::HasLostItsPlace() const {
    const auto* display = dynamic_cast<const DressActor*>(Entity);
    return !Entity || Entity->Deleted() || (display && display->HasLostItsPlace());
}

// Parts arrive in any order. A weapon that comes before the body hangs at the root for the time
// being, and the body collects it on arrival; likewise a mount that comes late takes the body over
// from the root.
void AppearanceXXCom::OnNodeLoaded(AppearanceXXNode* node) {
    const Identity identity = node->Identity();
    if (identity == Identity::Actor) {
        if (!AttachAppearanceNode(node, Identity::Ride)) AttachAppearanceNode(node, Identity::None);
        for (int i = firstAttachment; i < count; ++i) {
            AttachAppearanceNode(GetNode(static_cast<Identity>(i)), Identity::Actor);
        }
    } else if (identity == Identity::Ride) {
        AttachAppearanceNode(node, Identity::None);
        AttachAppearanceNode(GetNode(Identity::Actor), Identity::Ride);
    } else if (!AttachAppearanceNode(node, Identity::Actor)) {
        AttachAppearanceNode(node, Identity::None);
    }
    SettleRoot();
    // The callback may ask for another model, so the number is noted before it and compared after
    // it. The callback is copied into the lambda, because it may also replace loadNodeCallback
    // while it runs.
    const uint32_t request = request_;
    if (loadNodeCallback && node->SkeletonTransform()) {
        engine::CallGuarded("A part of a model", [&, call = loadNodeCallback] {
            call(node->SkeletonTransform()->Owner(), identity);
        });
    }
    if (request == request_ && loadAppearanceCallback && IsComplete()) Complete();
}

// Returns false if the part or its carrier has no skeleton, or if the entity has lost its place;
// OnNodeLoaded then falls back to the root. An entity without a proxy uses the transform of its
// DressActor, and with neither the part is hung below null.
bool AppearanceXXCom::AttachAppearanceNode(AppearanceXXNode* node, Identity parent) {
    if (!node || !node->SkeletonTransform()) return false;
    if (parent != Identity::None) {
        AppearanceXXNode* carrier = GetNode(parent);
        if (!carrier || !carrier->SkeletonTransform()) return false;
        node->AttachToParentNode(carrier);
        return true;
    }
    if (HasLostItsPlace()) return false;
    const EntityProxy* proxy = Entity->EntityProxy();
    const auto* display = dynamic_cast<const DressActor*>(Entity);
    engine::Transform* root = proxy ? proxy->GetTransform() : display ? display->Transform() : nullptr;
    node->HangAtRoot(root ? root->Owner() : nullptr);
    return true;
}

// The root is the mount, else the body, else the first attachment that has a skeleton.
void AppearanceXXCom::SettleRoot() {
    // The first slot with a skeleton wins, which makes the order of AppearanceIdentity matter. On
    // a mounted character the "root" object and the head bone are therefore the mount's; once the
    // mount is unloaded, they become the body's.
    const auto found = std::find_if(nodesLoaded.begin(), nodesLoaded.end(),
                                    [](const auto& node) { return node && node->SkeletonTransform(); });
    const AppearanceXXNode* root = found == nodesLoaded.end() ? nullptr : found->get();
    const engine::SceneObject* base = root ? root->SkeletonTransform()->Owner()->Find("root") : nullptr;
    rootIdentity = root ? root->Identity() : Identity::None;
    rootTransform = base ? base->GetTransform() : nullptr;
    cachedHeadNubTransform = root ? root->FindSocket("Bip001 HeadNub") : nullptr;
}

// Empty slots count as done, and so do parts whose loads failed, since a failed load is taken off
// the node's list. One missing asset thus doesn't hold up the rest of the model.
bool AppearanceXXCom::IsComplete() const {
    return std::all_of(nodesLoaded.begin(), nodesLoaded.end(),
                       [](const auto& node) { return !node || (!node->dirty && node->IsAllLoadComplete()); });
}

// If the place was lost during loading, the parts are unloaded and nobody is told. If no part got
// a skeleton, the callback receives null and false.
void AppearanceXXCom::Complete() {
    if (HasLostItsPlace()) return UnloadAllNodes();
    SettleRoot();
    if (rootIdentity == Identity::Ride || rootIdentity == Identity::Actor) ShowTreasures();
    ForEachNode([](AppearanceXXNode& node) { node.UpdateActive(); });
    const AppearanceXXNode* root = GetNode(rootIdentity);
    engine::CallGuarded("A model", [&, call = loadAppearanceCallback] {
        call(root ? root->SkeletonTransform()->Owner() : nullptr, root != nullptr);
    });
}

// --- Treasures are entities of their own

void AppearanceXXCom::HideTreasures(const AppearanceXXNode* of) {
    EntityManager* entities = EntityManager::Instance();
    // The member list is emptied before the loop, so that treasures of other parts can be pushed
    // back onto it while the old list is walked. A treasure without a proxy is recycled even if
    // `of` names a single part.
    for (const PoolRef<Treasure>& treasure : std::exchange(treasures_, {})) {
        TreasureProxy* proxy = treasure ? treasure->Proxy() : nullptr;
        if (of && proxy && proxy->GetTransform() != of->SkeletonTransform()) {
            treasures_.push_back(treasure);
            continue;
        }
        if (proxy) proxy->SetTreasure(nullptr);
        if (treasure && entities) entities->RecycleEntity(treasure.Get());
    }
}

void AppearanceXXCom::ShowTreasures() {
    // A model may complete again with parts it has kept, so the old treasures go first; otherwise
    // a part would get a second one.
    HideTreasures();
    for (const Identity identity : {Identity::Treasure_L, Identity::Treasure_R, Identity::Treasure_L2}) {
        const AppearanceXXNode* node = GetNode(identity);
        if (!node || !node->SkeletonTransform()) continue;
        engine::SceneObject* object = node->SkeletonTransform()->Owner();
        auto* proxy = object->GetComponent<TreasureProxy>();
        if (!proxy) proxy = object->AddComponent<TreasureProxy>();
        Treasure* treasure = EntityManager::Instance()->SpawnEntity<Treasure>();
        treasures_.emplace_back(treasure);
        treasure->SetTemplateId(0);
        treasure->ShowAppearance(proxy, identity);
    }
}

// Missing treasures are left out, so a position in the result doesn't tell which part it belongs
// to: with the right one alone, it stands at 0.
std::vector<engine::Ref<TreasureProxy>> AppearanceXXCom::GetTreasureProxies() const {
    std::vector<engine::Ref<TreasureProxy>> proxies;
    for (const Identity identity : {Identity::Treasure_L, Identity::Treasure_R, Identity::Treasure_L2}) {
        const AppearanceXXNode* node = GetNode(identity);
        auto* proxy = node && node->SkeletonTransform()
                          ? node->SkeletonTransform()->GetComponent<TreasureProxy>()
                          : nullptr;
        if (proxy) proxies.emplace_back(proxy);
    }
    return proxies;
}

// --- Sockets

void AppearanceXXCom::ChangeNodeSocket(AppearanceXXNode* node, std::string_view socketName) {
    if (node) node->SwitchSocket(socketName);
}

engine::Transform* AppearanceXXCom::FindNodeSocket(Identity identity, std::string_view socketName) const {
    const AppearanceXXNode* node = GetNode(identity);
    return node ? node->FindSocket(socketName) : nullptr;
}

// The first match wins. Where mount and body have bones of the same name, the body's is reached
// through FindNodeSocket.
engine::Transform* AppearanceXXCom::FindSocket(std::string_view socketName) const {
    for (const auto& node : nodesLoaded) {
        if (engine::Transform* socket = node ? node->FindSocket(socketName) : nullptr) return socket;
    }
    return nullptr;
}

// --- Showing

void AppearanceXXCom::Show() {
    if (AppearanceXXNode* root = GetNode(rootIdentity)) root->SetActive(true);
}

void AppearanceXXCom::Hide() {
    if (AppearanceXXNode* root = GetNode(rootIdentity)) root->SetActive(false);
}

// `active` is passed on as it is: false hides the two parts, true shows them.
void AppearanceXXCom::HidXXAppearance(bool active) {
    for (const Identity identity : {Identity::Treasure_L2, Identity::Wing}) {
        if (AppearanceXXNode* node = GetNode(identity)) node->SetActive(active);
    }
}

// --- All renderers

void AppearanceXXCom::SetAllRendererProp(std::string_view property, float value) {
    ForEachNode([&](AppearanceXXNode& node) { node.SetAllRendererProp(property, value); });
}

void AppearanceXXCom::SetAllRendererPropColor(std::string_view property, engine::Color color) {
    ForEachNode([&](AppearanceXXNode& node) { node.SetAllRendererPropColor(property, color); });
}

void AppearanceXXCom::SyncRendererLayer(int layer) {
    ForEachNode([&](AppearanceXXNode& node) { node.SyncRendererLayer(layer); });
}

void AppearanceXXCom::StartDrawMesh() {
    ForEachNode([](AppearanceXXNode& node) { node.StartDrawMesh(); });
}

void AppearanceXXCom::EndDrawMesh() {
    ForEachNode([](AppearanceXXNode& node) { node.EndDrawMesh(); });
}

void AppearanceXXCom::DrawMesh(const engine::Matrix& matrix,
                               const std::shared_ptr<engine::Material>& material) {
    ForEachNode([&](AppearanceXXNode& node) { node.DrawMesh(matrix, material); });
}

// The replacements take their properties from the original materials, not from the copies that
// were tinted later, so the make-up colour has to be written again.
void AppearanceXXCom::ReplaceMaterialsWithLookupTable(const std::vector<MaterialLookupUnit>& table) {
    ForEachNode([&](AppearanceXXNode& node) { node.ReplaceMaterialsWithMaterialMap(table); });
    ApplyMakeupLight();
}

// Another material changes nothing; without one the model gets its own back.
void AppearanceXXCom::ReplaceMaterials(const std::shared_ptr<engine::Material>& material, bool) {
    if (!material) ForEachNode([](AppearanceXXNode& node) { node.RestoreMaterials(); });
}

void AppearanceXXCom::SetupMakeupLight(engine::Vec3, engine::Color color) {
    makeupColor = color;
    ApplyMakeupLight();
}

void AppearanceXXCom::ApplyMakeupLight() {
    // At quality 1 or below the colour is kept in makeupColor but not written to the materials.
    if (PerformanceManager::Instance()->CurrentQuality() > 1)
        SetAllRendererPropColor("_MakeupLightColor", makeupColor);
}

std::vector<SnapShotData> AppearanceXXCom::SnapShot() const {
    const AppearanceXXNode* root = GetNode(rootIdentity);
    if (!root || !root->SkeletonTransform()) return {};
    const engine::SceneObject* skeleton = root->SkeletonTransform()->Owner();
    std::vector<SnapShotData> snaps;
    // Skins without a SkinBinding have no pose to bake and are passed over. Of several materials
    // the first one is kept.
    const auto bake = [&](const engine::SkinnedRenderer* skin) {
        if (!skin || !skin->GetComponent<engine::SkinBinding>()) return;
        const engine::Transform* place = skin->GetTransform();
        const auto& materials = skin->SharedMaterials();
        snaps.push_back({skin->GetComponent<engine::SkinBinding>()->Bake(), place->Position(),
                         place->Rotation(), place->LossyScale(), materials.empty() ? nullptr : materials[0]});
    };
    // The coarsest level will do, where there are several.
    bool hasLevels = false;
    // As soon as one group has a renderer in its last level, the skins outside such levels are
    // left out. The fallback below is for models without groups, or whose last levels are empty.
    skeleton->ForEachComponent<engine::LodGroup>([&](const engine::LodGroup* group) {
        if (group->levels.empty()) return;
        for (const auto& renderer : group->levels.back().renderers) {
            hasLevels = true;
            bake(engine::As<engine::SkinnedRenderer>(renderer.Get()));
        }
    });
    if (!hasLevels) skeleton->ForEachComponent<engine::SkinnedRenderer>(bake);
    return snaps;
}
