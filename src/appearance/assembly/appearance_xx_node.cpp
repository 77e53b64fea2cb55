/*
 * Keeps the assets of one part, a skeleton and up to four skins, and brings them from the pools
 * and back. LoadNode compares the wanted paths with loadStates and StartLoad fetches what is new;
 * OnLoaded hangs each arrival in place, and CheckComplete reports to com when no load is pending.
 * Skins may arrive before their skeleton and wait in loadStates until it is there. What is taken
 * from a pool passes through AsItCame, and GiveBack restores it before it returns. The rest places
 * the skeleton on a parent's bone and changes the renderers of the part's own assets.
 */
#include "appearance/assembly/appearance_xx_node.h"

#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/assembly/as_it_came.h"
#include "appearance/assembly/bone_binding.h"
#include "appearance/weapons/weapon_control.h"
#include "core/log.h"
#include "data/env_var.h"
#include "engine/animation/animator.h"
#include "engine/animation/skin_binding.h"
#include "engine/gfx/skinned_renderer.h"
#include "entity/proxies/entity_proxy.h"
#include "resources/pool_asset_manager.h"
#include "resources/pool_asset_plus.h"

namespace {

// One path for the skeleton and four for skins, so 5; LoadNode ignores paths beyond that.
constexpr int mostPaths = static_cast<int>(AppearanceSubIdentity::Count);

}  // namespace

AppearanceXXNode::~AppearanceXXNode() {
    Unload(AppearanceSubIdentity::Skeleton);
}

// --- Loading

// What hangs on its bones stays with the character when the part goes back to its pool.
void AppearanceXXNode::MoveStrangersAway(const AsItCame& part) {
    engine::SceneObject* object = part.Owner();
    // The search starts at the parent, so that a proxy on the part itself isn't taken for the
    // character's. If the part hangs nowhere there is no heir, and TakeStranger disposes of the
    // objects.
    const auto* proxy =
        object->Parent() ? object->Parent()->GetComponentInParent<EntityProxy>(true) : nullptr;
    auto* marker = object->GetComponent<PoolAssetPlus>();
    for (engine::SceneObject* stranger : part.Strangers()) {
        // Pooled effects below the stranger are struck off the part's own marker, as they no
        // longer go with the part.
        stranger->ForEachComponent<PoolAssetPlus>(
            [marker](PoolAssetPlus* below) {
                if (marker) marker->RemoveChild(below);
            },
            true);
        com->TakeStranger(stranger, proxy ? proxy->Owner() : nullptr);
    }
}

// Needs a skeleton; GiveBack checks for it. The weapon is told first, because it is found through
// the pointer that the next line clears.
void AppearanceXXNode::LeaveSkeleton() {
    if (auto* weapon = skeletonTransform->GetComponent<WeaponControl>()) weapon->SetTheNode(nullptr);
    skeletonTransform = nullptr;
    boneLookupTable = nullptr;
    hasWeaponControl = false;
}

void AppearanceXXNode::GiveBack(size_t index) {
    // The entry is copied and erased before anything else happens, so that code called from here
    // no longer finds the load in the list. Later entries move up by one, which is why callers
    // that loop go backwards.
    const Load load = loadStates[index];
    loadStates.erase(loadStates.begin() + static_cast<ptrdiff_t>(index));
    if (engine::SceneObject* object = load.state->TheAsset.Get()) {
        AsItCame& part = AsItCame::Of(*object);
        // Strangers leave before Restore and before the object returns to the pool, or they would
        // go with it. A load without an object skips this and is just handed back.
        MoveStrangersAway(part);
        part.Restore();
        if (skeletonTransform && skeletonTransform->Owner() == object) LeaveSkeleton();
    }
    if (PoolAssetManager* pools = PoolAssetManager::Instance()) pools->UnloadAsset(load.state);
}

void AppearanceXXNode::Unload(AppearanceSubIdentity subIdentity) {
    const bool isAll = subIdentity == AppearanceSubIdentity::Skeleton;
    // The skins before the skeleton on which they hang.
    for (const bool isSkeletonsTurn : {false, true}) {
        for (size_t i = loadStates.size(); i-- > 0;) {
            const AppearanceSubIdentity each = loadStates[i].subIdentity;
            const bool isSkeleton = each == AppearanceSubIdentity::Skeleton;
            if (isSkeleton == isSkeletonsTurn && (isAll || each == subIdentity)) GiveBack(i);
        }
    }
}

// A skeleton that is still loading counts too, so that asking twice for the same model doesn't
// start it afresh.
bool AppearanceXXNode::HasSameSkeleton(std::string_view path) const {
    return std::any_of(loadStates.begin(), loadStates.end(), [&](const Load& load) {
        return load.subIdentity == AppearanceSubIdentity::Skeleton && load.state->TemplateName == path;
    });
}

bool AppearanceXXNode::IsAllLoadComplete() const {
    return std::none_of(loadStates.begin(), loadStates.end(),
                        [](const Load& load) { return load.state->IsLoading; });
}

// Unlike IsAllLoadComplete, this is false when there is no load at all.
bool AppearanceXXNode::IsSkeletonLoadComplete() const {
    const auto found = std::find_if(loadStates.begin(), loadStates.end(), [](const Load& load) {
        return load.subIdentity == AppearanceSubIdentity::Skeleton;
    });
    return found != loadStates.end() && !found->state->IsLoading;
}

void AppearanceXXNode::LoadNode(const AppXXNodeInfo& info) {
    // Socket and scale are stored before any load starts, since they are read when the skeleton
    // arrives and when the part is hung up.
    AttachSocket = info.targetSocket;
    scale = info.scale;
    const int count = std::min(static_cast<int>(info.assetPaths.size()), mostPaths);
    // Finds the last path that isn't empty. For "a", "", "c", "" count is 4 and last is 2: slots 0
    // and 2 are loaded, and slot 2 is the one that triggers the check in StartLoad.
    int last = count - 1;
    while (last >= 0 && info.assetPaths[static_cast<size_t>(last)].empty()) --last;
    // A skin that the new look lacks goes. Without any path the part keeps what it shows.
    for (size_t i = loadStates.size(); i-- > 0;) {
        const auto place = static_cast<size_t>(loadStates[i].subIdentity);
        if (static_cast<int>(place) >= count || (last >= 0 && info.assetPaths[place].empty())) GiveBack(i);
    }
    // With nothing to load no answer will come, so the part reports by itself; otherwise it would
    // stay dirty and the model would never be complete.
    if (last < 0) return CheckComplete();
    for (int i = 0; i <= last; ++i) {
        const std::string& path = info.assetPaths[static_cast<size_t>(i)];
        if (!path.empty()) StartLoad(static_cast<AppearanceSubIdentity>(i), path, i == last);
    }
}

void AppearanceXXNode::StartLoad(AppearanceSubIdentity subIdentity, const std::string& path, bool last) {
    const bool isSkeleton = subIdentity == AppearanceSubIdentity::Skeleton;
    // An old skin stays until the new one is there; one that still loads is given up.
    for (size_t i = loadStates.size(); i-- > 0;) {
        const Load& load = loadStates[i];
        const bool isOther = load.subIdentity == subIdentity && load.state->TemplateName != path;
        if (isOther && !isSkeleton && load.state->IsLoading) GiveBack(i);
    }
    // A skeleton is matched by its slot alone, because AppearanceXXCom replaces the whole node
    // when the skeleton's path changes. A skin must match by path as well.
    const auto known = std::find_if(loadStates.begin(), loadStates.end(), [&](const Load& load) {
        return load.subIdentity == subIdentity && (isSkeleton || load.state->TemplateName == path);
    });
    if (known == loadStates.end()) {
        // The answer may come long after this call, so the path is captured by value, and the
        // answer is ignored once the reference to com is empty.
        const auto loaded = [this, alive = PoolRef(com), subIdentity, path](bool, engine::SceneObject* part) {
            if (alive) OnLoaded(subIdentity, path, part);
        };
        loadStates.push_back(
            {subIdentity, PoolAssetManager::Instance()->LoadAsset(PoolType::Character, path, loaded,
                                                                  Corvel::LoaderMode::Async, true)});
        return;
    }
    // The answer to the running load will report the part; there is nothing to do now.
    if (known->state->IsLoading) return;
    if (!known->state->TheAsset) {
        GiveBack(static_cast<size_t>(known - loadStates.begin()));
    } else if (isSkeleton && skeletonTransform) {
        // The kept skeleton doesn't pass through OnSkeletonLoaded again, so a new scale has to be
        // set here.
        skeletonTransform->SetLocalScale(engine::Vec3(scale));
    }
    // Only the last path asks, so that a part with several kept assets reports once. If an earlier
    // skin still loads, CheckComplete returns and that skin's answer reports later.
    if (last) CheckComplete();
}

void AppearanceXXNode::OnLoaded(AppearanceSubIdentity subIdentity, const std::string& path,
                                engine::SceneObject* instance) {
    const auto isThis = [&](const Load& load) {
        return load.subIdentity == subIdentity && load.state->TemplateName == path;
    };
    // The failed load is removed, so that nobody waits for it. An old skin in the same slot stays
    // visible, as it is given back only when its successor has arrived.
    if (!instance) {
        const auto failed = std::find_if(loadStates.begin(), loadStates.end(), isThis);
        if (failed != loadStates.end()) GiveBack(static_cast<size_t>(failed - loadStates.begin()));
        return CheckComplete();
    }
    // Called for its effect, before the object is changed; GiveBack later restores the object
    // through the same AsItCame.
    AsItCame::Of(*instance);
    if (subIdentity == AppearanceSubIdentity::Skeleton) {
        OnSkeletonLoaded(instance);
    } else {
        const auto replaced = std::find_if(loadStates.begin(), loadStates.end(), [&](const Load& load) {
            return load.subIdentity == subIdentity && load.state->TemplateName != path;
        });
        if (replaced != loadStates.end()) GiveBack(static_cast<size_t>(replaced - loadStates.begin()));
        instance->SetActive(true);
        HangSkin(instance);
    }
    CheckComplete();
}

void AppearanceXXNode::OnSkeletonLoaded(engine::SceneObject* instance) {
    // Transform and bone table come first, since HangSkin needs both. The loop then catches up on
    // skins that arrived earlier, for which HangSkin had returned at once.
    skeletonTransform = instance->GetTransform();
    boneLookupTable = instance->GetComponent<BoneLookupTable>();
    if (!boneLookupTable) boneLookupTable = instance->AddComponent<BoneLookupTable>();
    for (const Load& load : loadStates) {
        if (load.subIdentity != AppearanceSubIdentity::Skeleton && load.state->TheAsset) {
            HangSkin(load.state->TheAsset.Get());
        }
    }
    skeletonTransform->SetLocalScale(engine::Vec3(scale));
    auto* weapon =
        WeaponControl::IsWeaponIdentity(identity) ? instance->GetComponent<WeaponControl>() : nullptr;
    if (weapon) weapon->SetTheNode(this);
    hasWeaponControl = weapon != nullptr;
    SetActive(false);  // until the whole model is there
}

void AppearanceXXNode::HangSkin(engine::SceneObject* skin) {
    if (!skeletonTransform) return;
    skin->SetParent(skeletonTransform->Owner(), false);
    auto* group = skin->GetComponent<AppearanceSkinGroup>();
    if (group && boneLookupTable) group->BindToBones(boneLookupTable.Get());
}

// The flag is cleared before the report, because com checks it there: the last part would
// otherwise keep its own model incomplete. The report comes last, since its callbacks may unload
// this very part.
void AppearanceXXNode::CheckComplete() {
    if (!IsAllLoadComplete()) return;
    dirty = false;
    com->OnNodeLoaded(this);
}

// --- Its place

engine::Transform* AppearanceXXNode::FindSocket(std::string_view name) const {
    return boneLookupTable ? boneLookupTable->FindBone(name) : nullptr;
}

void AppearanceXXNode::AttachToParentNode(AppearanceXXNode* parent) {
    if (!skeletonTransform || !parent) return;
    parentNode = parent;
    // Without the named bone the part hangs on the parent's skeleton itself. If that is missing
    // too, the link is dropped and the part stays where it was.
    engine::Transform* bone = parent->FindSocket(AttachSocket);
    // A bone passes its scale on to what hangs on it; setting it to one leaves the part with its
    // own.
    if (bone && AttachSocket.find("guadian") != std::string::npos) bone->SetLocalScale(engine::one3);
    if (!bone) bone = parent->SkeletonTransform();
    if (bone) {
        skeletonTransform->Owner()->SetParent(bone->Owner(), false);
    } else {
        parentNode = nullptr;
    }
}

void AppearanceXXNode::HangAtRoot(engine::SceneObject* root) {
    // Without a parent a later SwitchSocket merely stores the name, and the next attachment uses
    // it.
    parentNode = nullptr;
    if (skeletonTransform) skeletonTransform->Owner()->SetParent(root, false);
}

void AppearanceXXNode::SwitchSocket(std::string_view name) {
    AttachSocket = name;
    AttachToParentNode(parentNode);
}

void AppearanceXXNode::SetActive(bool active) {
    activeSelf = active;
    if (skeletonTransform) skeletonTransform->Owner()->SetActive(active);
}

// --- Its renderers

// Its own ones only: what hangs on its bones belongs to other parts and to effects.
template <class Call>
void AppearanceXXNode::ForEachRenderer(Call call) const {
    // Goes by the recorded renderers of the loaded assets, not by the scene below them. Callers
    // also get the recorded materials, and a renderer that is gone by now is skipped.
    for (const Load& load : loadStates) {
        if (!load.state->TheAsset) continue;
        for (const AsItCame::Drawn& drawn : AsItCame::Of(*load.state->TheAsset).Renderers()) {
            if (drawn.renderer) call(*drawn.renderer, drawn.materials);
        }
    }
}

void AppearanceXXNode::SetAllRendererProp(std::string_view property, float value) {
    ForEachMaterial(property, [value](engine::Material& material, engine::PropertyId id) {
        material.SetFloat(id, value);
    });
}

void AppearanceXXNode::SetAllRendererPropColor(std::string_view property, engine::Color color) {
    ForEachMaterial(property, [color](engine::Material& material, engine::PropertyId id) {
        material.SetColor(id, color);
    });
}

// Each renderer's own copies: others of the same model keep theirs. Materials that lack the property stay shared.
template <class Change>
void AppearanceXXNode::ForEachMaterial(std::string_view property, Change change) {
    const engine::PropertyId id(property);
    ForEachRenderer([&](engine::Renderer& renderer, const Materials&) {
        for (size_t i = 0; i < renderer.SharedMaterials().size(); ++i) {
            const auto& shared = renderer.SharedMaterials()[i];
            // The shared material is tested first, because asking for OwnMaterial is what gives
            // the renderer its own copy.
            if (shared && shared->HasProperty(id)) change(*renderer.OwnMaterial(i), id);
        }
    });
}

// Also of what is hidden now, such as a weapon that is put away.
void AppearanceXXNode::SyncRendererLayer(int layer) {
    // Walks the objects below each asset, and not the recorded renderers as ForEachRenderer does.
    for (const Load& load : loadStates) {
        if (!load.state->TheAsset) continue;
        load.state->TheAsset->ForEachComponent<engine::Renderer>(
            [layer](engine::Renderer* renderer) { renderer->Owner()->SetLayer(layer); }, true);
    }
}

void AppearanceXXNode::StartDrawMesh() {
    // A second start replaces the frozen meshes; without this they would pile up and be drawn
    // twice. The layer is noted at the same moment as the pose.
    EndDrawMesh();
    ForEachRenderer([this](const engine::Renderer& renderer, const Materials&) {
        if (const auto* skin = renderer.GetComponent<engine::SkinBinding>())
            snapshotMeshs.push_back({skin->Bake(), skin->Owner()->Layer()});
    });
}

void AppearanceXXNode::EndDrawMesh() {
    snapshotMeshs.clear();
}

void AppearanceXXNode::DrawMesh(const engine::Matrix& matrix,
                                const std::shared_ptr<engine::Material>& material) {
    for (const FrozenMesh& frozen : snapshotMeshs)
        engine::DrawMesh(frozen.mesh, matrix, material, frozen.layer);
}

void AppearanceXXNode::ReplaceMaterialsWithMaterialMap(const std::vector<MaterialLookupUnit>& table) {
    ForEachRenderer([&](engine::Renderer& renderer, const Materials& own) {
        auto materials = renderer.SharedMaterials();
        for (size_t i = 0; i < materials.size(); ++i) {
            // Matched by the shader that the slot has now, so after one replacement a second table
            // must name the new shader. With an entry for the first of two slots, the second keeps
            // its material.
            const auto& shader = materials[i] ? materials[i]->GetShader() : nullptr;
            const auto found = std::find_if(table.begin(), table.end(), [&](const MaterialLookupUnit& unit) {
                return shader && unit.material && unit.shaderName == shader->name;
            });
            if (found == table.end()) continue;
            // A copy, so that the properties written next don't change the table's material for
            // other renderers. They come from the recorded material of the same slot; a slot
            // without one keeps the table's values.
            materials[i] = found->material->Copy();
            if (i < own.size() && own[i]) materials[i]->CopyPropertiesFrom(*own[i]);
        }
        renderer.SetSharedMaterials(std::move(materials));
    });
}

void AppearanceXXNode::RestoreMaterials() {
    for (const Load& load : loadStates) {
        if (load.state->TheAsset) AsItCame::Of(*load.state->TheAsset).RestoreMaterials();
    }
}
