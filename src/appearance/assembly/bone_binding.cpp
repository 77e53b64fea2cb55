/*
 * Matches skins to skeletons by the names of bones. BindToBones goes through the skins of a group,
 * lets a BoneMapper, where there is one, put its names into the binding, and then binds to the
 * table's animator; the names have to be in place before the bind. FindBone looks up single bones
 * for other code and remembers what it finds.
 */
#include "appearance/assembly/bone_binding.h"

#include "core/log.h"
#include "engine/animation/animator.h"
#include "engine/animation/skin_binding.h"
#include "engine/gfx/skinned_renderer.h"
#include "engine/scene/scene_object.h"
#include "resources/pool_asset_plus.h"

namespace {

// Not below what hangs on it: a rider, a weapon, an effect may have bones of the same names.
engine::SceneObject* FindOwn(engine::SceneObject* at, std::string_view name) {
    // A parent is tested before its children, and each child's branch is searched to its end
    // before the next, so the first match in that order wins. The starting object is never
    // skipped, even if it has a PoolAssetPlus itself.
    if (at->name == name) return at;
    for (engine::SceneObject* child : at->Children()) {
        if (child->GetComponent<PoolAssetPlus>()) continue;
        if (engine::SceneObject* found = FindOwn(child, name)) return found;
    }
    return nullptr;
}

}  // namespace

void BoneMapper::Describe(engine::TypeBuilder<BoneMapper>& type) {
    type.Fields<&BoneMapper::boneNames, &BoneMapper::rootName>();
}

// Others share the skin, so this one gets its own.
void BoneMapper::NameBones(engine::SkinBinding& binding) const {
    const auto& shared = binding.GetSkin();
    if (!shared) return;
    std::vector<std::string> bones = shared->bones;
    // The shorter list sets the limit: 3 names for 5 bones replace the first 3 and leave the
    // mesh's last 2, while 7 names for 5 bones lose their last 2.
    std::copy_n(boneNames.begin(), std::min(boneNames.size(), bones.size()), bones.begin());
    // Nothing was renamed, so the binding can go on sharing the skin.
    if (bones == shared->bones) return;
    auto named = std::make_shared<engine::Skin>();
    named->bones = std::move(bones);
    named->rows = shared->rows;
    named->FieldsLoaded();
    binding.SetSkin(std::move(named));
}

void AppearanceSkinGroup::Describe(engine::TypeBuilder<AppearanceSkinGroup>& type) {
    type.Fields<&AppearanceSkinGroup::allSkins>();
}

// Objects of the model come before the animator's bones, which get one on demand.
engine::Transform* BoneLookupTable::FindBone(std::string_view name) {
    if (name.empty()) return nullptr;
    // A failed search leaves an empty entry, which counts as unknown, so the next call searches
    // again. A bone that appears later is still found.
    auto& known = boneLookupTable[std::string(name)];
    if (known) return known.Get();
    engine::SceneObject* bone = FindOwn(Owner(), name);
    if (!bone && Animator()) bone = Animator()->FindBone(name);
    known = bone ? bone->GetTransform() : nullptr;
    return known.Get();
}

std::vector<engine::Ref<engine::Transform>> BoneLookupTable::GetAllBones() const {
    std::vector<engine::Ref<engine::Transform>> bones;
    Owner()->ForEachComponent<engine::Transform>([&](engine::Transform* bone) { bones.emplace_back(bone); },
                                                 true);
    return bones;
}

std::vector<engine::SkinnedRenderer*> AppearanceSkinGroup::GetAllNonNullSkins() const {
    std::vector<engine::SkinnedRenderer*> skins;
    for (const auto& skin : allSkins) {
        if (skin) {
            skins.push_back(skin.Get());
        } else {
            LogMgr::WarningParam(LogMgr::Character, "Skin miss for group:{0}", Owner()->name);
        }
    }
    return skins;
}

// Bones go by name; the animator of the skeleton finds them.
void AppearanceSkinGroup::BindToBones(BoneLookupTable* table) {
    for (engine::SkinnedRenderer* skin : GetAllNonNullSkins()) {
        if (auto* binding = skin->GetComponent<engine::SkinBinding>()) {
            if (const auto* mapper = skin->GetComponent<BoneMapper>()) mapper->NameBones(*binding);
            binding->BindTo(table->Animator());
        } else {
            LogMgr::ErrorParam(LogMgr::Character, "No Bone Mapper for {0}", skin->Owner()->name);
        }
    }
}
