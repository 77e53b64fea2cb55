/*
 * Turns the data of an entity into a list of model parts and has them loaded. Each Transform
 * method asks the strategy of its kind for the list; roles hand it straight to LoadAppearance, the
 * other kinds go through Load, which also deals with a missing list. LoadAppearance clears the old
 * appearance, sets the callbacks and starts the loading, and the entity hears of the results
 * through OnAppearanceNodeLoaded and OnAppearanceShow. The appearance configuration is described
 * and looked up here too.
 */
#include "appearance/looks/looks_com.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/assembly/appearance_xx_node.h"
#include "appearance/looks/appearance_cfg.h"
#include "appearance/looks/appearance_strategies.h"
#include "core/log.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/records/sync_data.h"
#include "world/game.h"

void IndexedItemID::Describe(engine::TypeBuilder<IndexedItemID>& type) {
    type.Fields<&IndexedItemID::index, &IndexedItemID::itemId>();
}

void IndexedAppearanceItem::Describe(engine::TypeBuilder<IndexedAppearanceItem>& type) {
    type.Fields<&IndexedAppearanceItem::index, &IndexedAppearanceItem::appearanceID>();
}

void AppearanceCfg::Describe(engine::TypeBuilder<AppearanceCfg>& type) {
    using A = AppearanceCfg;
    type.Fields<&A::shapeBasedAppearance, &A::jobBasicItemId, &A::jobFHDItemId, &A::jobNudeItemId,
                &A::faceBasedAppearance, &A::hairBasedAppearance, &A::faceFHDAppearance,
                &A::hairFHDAppearance>();
}

// Callers get a usable reference in every case: the configuration from the game data, or an empty
// one while there is no data or no asset of this type.
const AppearanceCfg& AppearanceCfg::Get() {
    // Made once and kept for the rest of the run, so references handed out earlier stay valid even
    // during shutdown.
    static const AppearanceCfg& none = *new AppearanceCfg;
    const VoskStaticDataCenter* data = game::Data();
    const auto* cfg = data ? engine::As<AppearanceCfg>(data->appearanceCfg.Get()) : nullptr;
    return cfg ? *cfg : none;
}

// --- Handing the parts on

void LooksCom::LoadAppearance(const std::vector<AppXXNodeInfo>& nodesInfo) {
    ::Entity* entity = Entity;
    // Comes before the visibility test, so an entity that gets no model now is cleared as well.
    entity->ClearAppearance(false);
    AppearanceXXCom* parts = entity->AppXXCom();
    // Null for entities that are not actors; they skip the proxy test here and the animator step
    // at the end.
    auto* actor = dynamic_cast<Actor*>(entity);
    // Such as a pet that scripts hide.
    const bool isAway = actor && actor->Proxy() && !actor->Proxy()->Showed();
    // The proxy test concerns only actors that have a proxy, the second test every entity. Either
    // one is enough to load nothing.
    if (isAway || !entity->IsVisibleAfterOptimized()) {
        parts->UnloadAllNodes();  // the old looks; who is shown again without a model gets the new one
        return entity->OnAppearanceShow(nullptr, true);
    }
    // Both callbacks are set before LoadNodes, so a part reported during that call already finds
    // them. They hold the bare entity pointer, which must still be valid when they run.
    parts->loadNodeCallback = [entity](engine::SceneObject* part, AppearanceIdentity identity) {
        entity->OnAppearanceNodeLoaded(part, identity);
    };
    parts->loadAppearanceCallback = [entity](engine::SceneObject* root, bool hasRoot) {
        entity->OnAppearanceShow(root, hasRoot);
    };
    parts->LoadNodes(nodesInfo);
    // A body that only waits for its new clothes goes on hearing what its actor does.
    const AppearanceXXNode* body = parts->GetNode(AppearanceIdentity::Actor);
    // Goes on only for an actor that has no animator helper at this moment and whose body part
    // already has its skeleton.
    if (!actor || actor->AnimatorHelper() || !body || !body->SkeletonTransform()) return;
    actor->AnimCom()->OnInit(body->SkeletonTransform()->GetComponent<AnimatorHelper>(),
                             AppearanceIdentity::Actor, AppearanceIdentity::None);
}

// An empty optional means that there is no look, while a list without parts still counts as one
// and goes to LoadAppearance. In the failing case ClearAppearance is not reached, so the current
// parts stay.
void LooksCom::Load(const AppearanceAnswer& nodes, std::string_view kind, int template_id, bool isHighRes) {
    if (nodes) {
        LoadAppearance(*nodes);
    } else {
        LogMgr::LogErrorFormat("Error: Transform To {0} {1} high res {2}", kind, template_id, isHighRes);
        Entity->OnAppearanceShow(nullptr, true);  // somebody may wait for it
    }
}

// --- Each kind

void LooksCom::TransformLookToRole(const SyncRoleData& roleData, bool useFHD, bool isHighRes,
                                   bool showAttachments, bool haveMount) {
    const auto& shape = game::Env().pcCollider;
    if (EntityProxy* proxy = Entity->EntityProxy()) {
        // On a mount the capsule is higher and taller: a height of 2.4 around a centre at 1.4
        // reaches from 0.2 to 2.6. The radius is the same in both cases.
        proxy->UpdateCollider(ColliderType::Capsule, haveMount ? engine::Vec3(0, 1.4f, 0) : shape.center,
                              haveMount ? 2.4f : shape.height, shape.radius, "");
    }
    // The role strategy gives a plain list, not an optional one, so there is no failure to report
    // here.
    LoadAppearance(AppearanceRoleStrategy::GetAppXXNodesInfo(roleData, useFHD, isHighRes, showAttachments));
}

// The fashion is text here, but a number for captures and pets.
void LooksCom::TransformLookToNpc(int template_id, bool isHighRes, bool showAttachments,
                                  std::string_view fashionId) {
    Load(AppearanceNpcStrategy::GetAppXXNodesInfo(Entity, template_id, isHighRes, showAttachments, fashionId),
         "Npc", template_id, isHighRes);
}

void LooksCom::TransformLookToCapture(int template_id, bool isHighRes, bool showAttachments, int fashionId) {
    Load(AppearanceCaptureStrategy::GetAppXXNodesInfo(Entity, template_id, isHighRes, showAttachments,
                                                      fashionId),
         "Capture", template_id, isHighRes);
}

// A pet gets the same capsule as a role without a mount, and gets it even if no look is found
// afterwards.
void LooksCom::TransformLookToPet(int template_id, bool isHighRes, bool showAttachments, int fashionId) {
    const auto& shape = game::Env().pcCollider;
    if (EntityProxy* proxy = Entity->EntityProxy()) {
        proxy->UpdateCollider(ColliderType::Capsule, shape.center, shape.height, shape.radius, "");
    }
    Load(AppearancePetStrategy::GetAppXXNodesInfo(Entity, template_id, isHighRes, showAttachments, fashionId),
         "Pet", template_id, isHighRes);
}

void LooksCom::TransformLookToDoodad(int template_id, bool isHighRes) {
    Load(AppearanceDoodadStrategy::GetAppXXNodesInfo(Entity, template_id, isHighRes), "Doodad", template_id,
         isHighRes);
}

void LooksCom::TransformLookToMount(int template_id, bool isHighRes) {
    Load(AppearanceMountStrategy::GetAppXXNodesInfo(Entity, template_id, isHighRes), "Mount", template_id,
         isHighRes);
}

void LooksCom::TransformLookToTreasure(int template_id, bool isHighRes) {
    Load(AppearanceTreasureStrategy::GetAppXXNodesInfo(Entity, template_id, isHighRes), "Treasure",
         template_id, isHighRes);
}

// The level takes part in choosing the look, but the log names only the template id.
void LooksCom::TransformLookToArtifact(int template_id, int template_lv, bool isHighRes) {
    Load(AppearanceArtifactStrategy::GetAppXXNodesInfo(Entity, template_id, template_lv, isHighRes, true),
         "Artifact", template_id, isHighRes);
}

void LooksCom::TransformLookToWings(const SyncWingsData& wingsData, bool isHighRes) {
    Load(AppearanceWingsStrategy::GetAppXXNodesInfo(wingsData, isHighRes), "Wings", wingsData.GetTemplateId(),
         isHighRes);
}

void LooksCom::TransformLooksToShenqi(const SyncShenqiData& shenqiData, bool isHighRes) {
    Load(AppearanceShenqiStrategy::GetAppXXNodesInfo(shenqiData, isHighRes), "Shenqi",
         shenqiData.GetTemplateId(), isHighRes);
}

// Asks the same strategy with the same arguments as TransformLookToRole, so the paths are those of
// the parts it would load. The entity is not changed. Paths keep the order of the parts, and one
// that several parts share appears several times.
std::vector<std::string> LooksCom::ReportPreloadAssets(const SyncRoleData& roleData, bool useFHD,
                                                       bool isHighRes, bool showAttachments) {
    std::vector<std::string> paths;
    for (const AppXXNodeInfo& node :
         AppearanceRoleStrategy::GetAppXXNodesInfo(roleData, useFHD, isHighRes, showAttachments)) {
        paths.insert(paths.end(), node.assetPaths.begin(), node.assetPaths.end());
    }
    return paths;
}
