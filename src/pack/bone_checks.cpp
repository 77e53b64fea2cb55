/*
 * Groups the references of all bundles by the source they stand in, picks out the sources that
 * lead to exactly one skeleton, and compares the bones of the skins and clips there with its
 * bones. The constructor fills two indexes, by asset and by source; Run walks the second, and the
 * checks look assets up in the first. Indexes and faults point into the given records, which must
 * outlive the result.
 */
#include "pack/bone_checks.h"

#include <algorithm>
#include <map>

#include "engine/animation/animator_controller.h"
#include "engine/animation/skeleton.h"
#include "engine/base/format.h"
#include "engine/base/text.h"

namespace {

using References = std::vector<const PackedReference*>;

// Of the object, in "Wolf/Body: SkinBinding.skin".
std::string_view ObjectOf(const PackedReference& reference) {
    // Without ": " the search gives npos, and the whole place is the object.
    return std::string_view(reference.place).substr(0, reference.place.find(": "));
}

class BoneChecks {
  public:
    explicit BoneChecks(const std::vector<const PackedBundleRecord*>& bundles) {
        for (const PackedBundleRecord* bundle : bundles) {
            for (const PackedAssetRecord& asset : bundle->assets)
                assets_.emplace(engine::ToLower(asset.path), &asset);
            for (const PackedReference& reference : bundle->references)
                bySource_[engine::ToLower(reference.source)].push_back(&reference);
        }
    }

    std::vector<ReferenceFault> Run() {
        for (const auto& [source, references] : bySource_) {
            if (const PackedReference* skeleton = OnlySkeleton(references)) Check(references, *skeleton);
        }
        return std::move(faults_);
    }

  private:
    const PackedAssetRecord* Find(const PackedReference& reference) const {
        const auto found = assets_.find(engine::ToLower(reference.path));
        return found == assets_.end() ? nullptr : found->second;
    }
    template <class T>
    bool IsA(const PackedReference& reference) const {
        const PackedAssetRecord* asset = Find(reference);
        return asset && asset->type == engine::TypeOf<T>().name;
    }

    // With several, nothing tells which one is meant.
    const PackedReference* OnlySkeleton(const References& references) const {
        const PackedReference* only = nullptr;
        for (const PackedReference* reference : references) {
            // A skeleton without recorded bones would make every skin with bones look wrong, so it
            // doesn't count.
            if (!IsA<engine::Skeleton>(*reference) || Find(*reference)->bones.empty()) continue;
            // Assets are compared, not paths: one skeleton named twice, or in another case, is
            // still one.
            if (only && Find(*only) != Find(*reference)) return nullptr;
            only = reference;
        }
        return only;
    }

    void Check(const References& references, const PackedReference& skeleton) {
        for (const PackedReference* reference : references) {
            if (IsA<engine::Skin>(*reference)) CheckSkin(*reference, skeleton);
            // Beside the skeleton's animator, since others may move scenery.
            if (ObjectOf(*reference) != ObjectOf(skeleton)) continue;
            CheckClip(*reference, *reference, skeleton);
            if (!IsA<engine::AnimatorController>(*reference)) continue;
            // A controller's clips are the references in its own source, which is its path with
            // ".json": for "Wolf.controller" that is "wolf.controller.json".
            const auto controller = bySource_.find(engine::ToLower(reference->path) + ".json");
            if (controller == bySource_.end()) continue;
            // The fault goes to the template's reference to the controller, while its text names
            // the clip.
            for (const PackedReference* clip : controller->second) CheckClip(*reference, *clip, skeleton);
        }
    }

    void CheckSkin(const PackedReference& skin, const PackedReference& skeleton) {
        // Neither Find here gives null: OnlySkeleton and IsA have already found both assets.
        const std::vector<std::string>& there = Find(skeleton)->bones;
        for (const std::string& bone : Find(skin)->bones) {
            if (std::ranges::find(there, bone) != there.end()) continue;
            faults_.push_back({&skin, engine::Format("{0} has no bone {1}", skeleton.path, bone)});
            // The first missing bone is enough; a wrong skeleton would otherwise bring a fault for
            // each.
            return;
        }
    }

    void CheckClip(const PackedReference& place, const PackedReference& clip,
                   const PackedReference& skeleton) {
        const PackedAssetRecord* asset = Find(clip);
        // Check passes references of any kind, so those that aren't clips end here, as do clips
        // that list no bones.
        if (!asset || asset->kind != "Clip" || asset->bones.empty()) return;
        const std::vector<std::string>& there = Find(skeleton)->bones;
        // A clip for Hips and Tail passes on a skeleton that has only Hips; one for Door alone is
        // a fault.
        if (std::ranges::find_first_of(there, asset->bones) != there.end()) return;
        faults_.push_back({&place, engine::Format("{0} moves no bone of {1}", clip.path, skeleton.path)});
    }

    std::map<std::string, const PackedAssetRecord*> assets_;  // by lower-case path
    std::map<std::string, References> bySource_;              // by lower-case path, too
    std::vector<ReferenceFault> faults_;
};

}  // namespace

std::vector<ReferenceFault> FindBoneFaults(const std::vector<const PackedBundleRecord*>& bundles) {
    return BoneChecks(bundles).Run();
}
