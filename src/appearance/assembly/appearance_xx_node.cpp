#include "appearance/assembly/appearance_xx_node.h"

#include "appearance/assembly/appearance_xx_com.h"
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
#include "start/game_state_manager.h"

namespace {

constexpr int mostPaths = static_cast<int>(AppearanceSubIdentity::Count);

// Effects on its bones stay with the character when the part goes back to its pool.
void MoveStrangersAway(engine::SceneObject& part) {
    const auto* proxy = part.GetComponentInParent<EntityProxy>(true);
    if (!proxy) return;
    std::vector<engine::SceneObject*> strangers;
    part.ForEachComponent<PoolAssetPlus>(
        [&](PoolAssetPlus* plus) {
            if (plus->Owner() != &part && !plus->Owner()->GetComponent<AppearanceSkinGroup>()) {
                strangers.push_back(plus->Owner());
            }
        },
        true);
    for (engine::SceneObject* stranger : strangers) stranger->SetParent(proxy->Owner(), true);
}

}  // namespace

AppearanceXXNode::~AppearanceXXNode() {
    Unload(AppearanceSubIdentity::Skeleton);
}

// --- Loading

void AppearanceXXNode::GiveBack(size_t index) {
    const Load load = loadStates[index];
    loadStates.erase(loadStates.begin() + static_cast<ptrdiff_t>(index));
    if (engine::SceneObject* object = load.state->TheAsset.Get()) {
        for (const CachedRenderer& cached : originalMat) {
            if (cached.renderer && cached.renderer->Owner()->IsBelow(object)) {
                cached.renderer->SetSharedMaterials(cached.materials);
            }
        }
        std::erase_if(originalMat, [&](const CachedRenderer& cached) {
            return !cached.renderer || cached.renderer->Owner()->IsBelow(object);
        });
        MoveStrangersAway(*object);
    }
    if (PoolAssetManager* pools = PoolAssetManager::Instance()) pools->UnloadAsset(load.state);
}

void AppearanceXXNode::Unload(AppearanceSubIdentity subIdentity) {
    for (size_t i = 0; i < loadStates.size();) {
        const bool goes =
            subIdentity == AppearanceSubIdentity::Skeleton || loadStates[i].subIdentity == subIdentity;
        if (!goes) {
            ++i;
            continue;
        }
        GiveBack(i);
        if (subIdentity != AppearanceSubIdentity::Skeleton) return;
    }
}

bool AppearanceXXNode::HasSameSkeleton(std::string_view path) const {
    return std::any_of(loadStates.begin(), loadStates.end(), [&](const Load& load) {
        return load.subIdentity == AppearanceSubIdentity::Skeleton && load.state->TemplateName == path;
    });
}

bool AppearanceXXNode::IsAllLoadComplete() const {
    return std::none_of(loadStates.begin(), loadStates.end(),
                        [](const Load& load) { return load.state->IsLoading; });
}

bool AppearanceXXNode::IsSkeletonLoadComplete() const {
    const auto found = std::find_if(loadStates.begin(), loadStates.end(), [](const Load& load) {
        return load.subIdentity == AppearanceSubIdentity::Skeleton;
    });
    return found != loadStates.end() && !found->state->IsLoading;
}

void AppearanceXXNode::LoadNode(const AppXXNodeInfo& info) {
    AttachSocket = info.targetSocket;
    scale = info.scale;
    const int count = std::min(static_cast<int>(info.assetPaths.size()), mostPaths);
    for (size_t i = loadStates.size(); i-- > 0;) {
        if (static_cast<int>(loadStates[i].subIdentity) >= count) GiveBack(i);
    }
    int last = count - 1;
    while (last >= 0 && info.assetPaths[static_cast<size_t>(last)].empty()) --last;
    if (last < 0) return CheckComplete();
    for (int i = 0; i <= last; ++i) {
        const std::string& path = info.assetPaths[static_cast<size_t>(i)];
        if (!path.empty()) StartLoad(static_cast<AppearanceSubIdentity>(i), path, i == last);
    }
}

void AppearanceXXNode::StartLoad(AppearanceSubIdentity subIdentity, const std::string& path, bool last) {
    for (size_t i = 0; i < loadStates.size(); ++i) {
        if (loadStates[i].subIdentity != subIdentity) continue;
        const PoolAssetLoadStatePtr state = loadStates[i].state;
        // An old skin stays until the new one is there; one that still loads is given up.
        const bool isSame = subIdentity == AppearanceSubIdentity::Skeleton || state->TemplateName == path;
        if (!isSame) {
            if (state->IsLoading) GiveBack(i);
            break;
        }
        if (state->IsLoading) return;
        if (!state->TheAsset) GiveBack(i);
        if (last) CheckComplete();
        return;
    }
    const size_t place = loadStates.size();
    loadStates.push_back({subIdentity, nullptr});
    // The answer may come before LoadAsset returns.
    const PoolAssetLoadStatePtr state = PoolAssetManager::Instance()->LoadAsset(
        PoolType::Character, path,
        [this, alive = PoolRef(com), subIdentity, path](bool, engine::SceneObject* instance) {
            if (alive) OnLoaded(subIdentity, path, instance);
        },
        Corvel::LoaderMode::Async, true);
    if (place < loadStates.size() && !loadStates[place].state) loadStates[place].state = state;
}

void AppearanceXXNode::OnLoaded(AppearanceSubIdentity subIdentity, const std::string& path,
                                engine::SceneObject* instance) {
    const auto isThis = [&](const Load& load) {
        return load.subIdentity == subIdentity && load.state && load.state->TemplateName == path;
    };
    if (!instance) {
        const auto failed = std::find_if(loadStates.begin(), loadStates.end(), isThis);
        if (failed != loadStates.end()) GiveBack(static_cast<size_t>(failed - loadStates.begin()));
        return CheckComplete();
    }
    if (subIdentity == AppearanceSubIdentity::Skeleton) {
        OnSkeletonLoaded(instance);
    } else {
        const auto replaced = std::find_if(loadStates.begin(), loadStates.end(), [&](const Load& load) {
            return load.subIdentity == subIdentity && load.state && load.state->TemplateName != path;
        });
        if (replaced != loadStates.end()) GiveBack(static_cast<size_t>(replaced - loadStates.begin()));
        instance->SetActive(true);
        HangSkin(instance);
    }
    CheckComplete();
}

void AppearanceXXNode::OnSkeletonLoaded(engine::SceneObject* instance) {
    skeletonTransform = instance->GetTransform();
    boneLookupTable = instance->GetComponent<BoneLookupTable>();
    if (!boneLookupTable) boneLookupTable = instance->AddComponent<BoneLookupTable>();
    for (const Load& load : loadStates) {
        if (load.subIdentity != AppearanceSubIdentity::Skeleton && load.state && load.state->TheAsset) {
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

void AppearanceXXNode::CheckComplete() {
    if (!IsAllLoadComplete()) return;
    CacheRenderers();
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
    engine::Transform* bone = parent->FindSocket(AttachSocket);
    if (bone && AttachSocket.find("guadian") != std::string::npos) bone->SetLocalScale(engine::one3);
    if (!bone) bone = parent->SkeletonTransform();
    if (bone) {
        skeletonTransform->Owner()->SetParent(bone->Owner(), false);
    } else {
        parentNode = nullptr;
    }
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

void AppearanceXXNode::CacheRenderers() {
    for (const Load& load : loadStates) {
        if (!load.state || !load.state->TheAsset) continue;
        load.state->TheAsset->ForEachComponent<engine::Renderer>(
            [this](engine::Renderer* renderer) {
                const auto isKnown = [&](const CachedRenderer& cached) {
                    return cached.renderer == renderer;
                };
                if (std::none_of(originalMat.begin(), originalMat.end(), isKnown)) {
                    originalMat.push_back({renderer, renderer->SharedMaterials()});
                }
            },
            true);
    }
}

void AppearanceXXNode::SetAllRendererProp(std::string_view property, float value) {
    const engine::PropertyId id(property);
    ForEachMaterial([&](engine::Material& material) {
        if (material.HasProperty(id)) material.SetFloat(id, value);
    });
}

void AppearanceXXNode::SetAllRendererPropColor(std::string_view property, engine::Color color) {
    const engine::PropertyId id(property);
    ForEachMaterial([&](engine::Material& material) {
        if (material.HasProperty(id)) material.SetColor(id, color);
    });
}

// Each renderer's own copies: others of the same model keep theirs.
template <class Change>
void AppearanceXXNode::ForEachMaterial(Change change) {
    for (const CachedRenderer& cached : originalMat) {
        for (size_t i = 0; cached.renderer && i < cached.renderer->SharedMaterials().size(); ++i) {
            if (const auto material = cached.renderer->OwnMaterial(i)) change(*material);
        }
    }
}

void AppearanceXXNode::SyncRendererLayer(int layer) {
    for (const Load& load : loadStates) {
        if (!load.state || !load.state->TheAsset) continue;
        load.state->TheAsset->ForEachComponent<engine::Renderer>(
            [layer](engine::Renderer* renderer) { renderer->Owner()->SetLayer(layer); });
    }
}

void AppearanceXXNode::StartDrawMesh() {
    EndDrawMesh();
    for (const CachedRenderer& cached : originalMat) {
        const auto* skin = cached.renderer ? cached.renderer->GetComponent<engine::SkinBinding>() : nullptr;
        if (skin) snapshotMeshs.push_back({skin->Bake(), skin->Owner()->Layer()});
    }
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
    for (const CachedRenderer& cached : originalMat) {
        if (!cached.renderer) continue;
        auto materials = cached.renderer->SharedMaterials();
        for (size_t i = 0; i < materials.size(); ++i) {
            const auto& shader = materials[i] ? materials[i]->GetShader() : nullptr;
            const auto found = std::find_if(table.begin(), table.end(), [&](const MaterialLookupUnit& unit) {
                return shader && unit.material && unit.shaderName == shader->name;
            });
            if (found == table.end()) continue;
            materials[i] = found->material->Copy();
            if (i < cached.materials.size() && cached.materials[i]) {
                materials[i]->CopyPropertiesFrom(*cached.materials[i]);
            }
        }
        cached.renderer->SetSharedMaterials(std::move(materials));
    }
}

void AppearanceXXNode::RestoreMaterials() {
    for (const CachedRenderer& cached : originalMat) {
        if (cached.renderer) cached.renderer->SetSharedMaterials(cached.materials);
    }
}
