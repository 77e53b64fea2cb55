/*
 * Checks skeletons and skins once their fields are there and works out what posing needs from
 * them. A skeleton gets a lookup by name, its rest pose and the matrices of that pose; a skin gets
 * its bind matrices. Data that fails the check is reported and emptied, so that later code meets
 * no bones instead of broken ones. FromObjects builds a skeleton from a tree of objects and sends
 * it through the same check.
 */
#include "engine/animation/skeleton.h"

#include "engine/base/console.h"
#include "engine/scene/scene_object.h"

namespace engine {

void Skeleton::Describe(TypeBuilder<Skeleton>& type) {
    type.Field("bones", &Skeleton::names_, fieldReadOnly)
        .Fields<&Skeleton::parents_, &Skeleton::positions_, &Skeleton::rotations_, &Skeleton::scales_>(
            fieldReadOnly);
}

std::string Skeleton::FindFault() const {
    const size_t count = names_.size();
    if (count > mostBones) return Format("it has {0} bones, {1} are possible", count, mostBones);
    if (parents_.size() != count || positions_.size() != count || rotations_.size() != count ||
        scales_.size() != count) {
        return "its lists have different lengths";
    }
    for (size_t bone = 0; bone < count; ++bone) {
        // The parent must be on the way from the bone before up to its root.
        int above = static_cast<int>(bone) - 1;
        while (above >= 0 && above != parents_[bone]) above = parents_[static_cast<size_t>(above)];
        // This allows only lists where each branch stands in one piece. With parents -1, 0, 1, 0 a
        // fifth bone may hang on 3, on 0 or on none, but not on 2, whose branch has ended.
        // BranchEnd relies on it, and PlaceBones on parents coming first.
        if (above != parents_[bone]) return Format("{0} stands in the wrong place of the list", names_[bone]);
        const Quat& turn = rotations_[bone];
        // Written as negations so that a rotation with NaN in it fails as well: each comparison
        // with NaN is false.
        if (!IsFinite(positions_[bone]) || !IsFinite(scales_[bone]) || !(glm::dot(turn, turn) > 1e-6f) ||
            !(glm::dot(turn, turn) < 1e6f)) {
            return Format("{0} has no sound place", names_[bone]);
        }
    }
    return {};
}

void Skeleton::FieldsLoaded() {
    const std::string fault = FindFault();
    if (!fault.empty()) {
        LogError("The skeleton {0} can't be used: {1}", name, fault);
        names_.clear();
        parents_.clear();
    }
    byName_.clear();
    rest_.Resize(names_.size());
    for (size_t bone = 0; bone < names_.size(); ++bone) {
        // Of several bones with the same name the first is found, since emplace leaves an existing
        // entry alone.
        byName_.emplace(names_[bone], static_cast<int>(bone));
        rest_.Set(bone, positions_[bone], glm::normalize(rotations_[bone]), scales_[bone]);
    }
    restBones_.resize(names_.size());
    // Needs the complete rest pose, so it follows the loop.
    PlaceBones(rest_, parents_.data(), restBones_.data());
}

int Skeleton::FindBone(std::string_view name) const {
    const auto found = byName_.find(name);
    return found == byName_.end() ? -1 : found->second;
}

size_t Skeleton::BranchEnd(size_t bone) const {
    // The first bone whose parent stands before this one ends the branch. With parents -1, 0, 1, 0
    // the branch of bone 1 ends at 3.
    size_t end = bone + 1;
    while (end < parents_.size() && parents_[end] >= static_cast<int>(bone)) ++end;
    return end;
}

std::shared_ptr<Skeleton> Skeleton::FromObjects(const SceneObject& root) {
    auto skeleton = std::make_shared<Skeleton>();
    const auto add = [&skeleton](const auto& self, const SceneObject& object, int16_t parent) -> void {
        for (const SceneObject* child : object.Children()) {
            // Stopping here keeps a large tree within the limit; otherwise FindFault would refuse
            // the whole skeleton.
            if (skeleton->names_.size() == mostBones) return;
            // The number is taken before the name is added, so it is the index of this child, and
            // its own children get it as their parent. The root object itself is no bone.
            const auto bone = static_cast<int16_t>(skeleton->names_.size());
            const Transform& place = *child->GetTransform();
            skeleton->names_.push_back(child->name);
            skeleton->parents_.push_back(parent);
            skeleton->positions_.push_back(place.LocalPosition());
            skeleton->rotations_.push_back(place.LocalRotation());
            skeleton->scales_.push_back(place.LocalScale());
            self(self, *child, bone);
        }
    };
    add(add, root, -1);
    skeleton->FieldsLoaded();
    return skeleton;
}

void Skin::Describe(TypeBuilder<Skin>& type) {
    type.Fields<&Skin::bones, &Skin::rows>(fieldReadOnly);
}

void Skin::FieldsLoaded() {
    if (bones.size() > mostSkinBones) {
        LogError("The skin {0} has {1} bones, {2} are possible", name, bones.size(), mostSkinBones);
        // Both lists are emptied, so the check below finds 0 rows for 0 bones and doesn't report a
        // second time.
        bones.clear();
        rows.clear();
    }
    if (rows.size() != bones.size() * 3) {
        LogError("The skin {0} has {1} bones, but {2} rows for them", name, bones.size(), rows.size());
        bones.clear();
        rows.clear();
    }
    binds_.resize(bones.size());
    for (size_t bone = 0; bone < bones.size(); ++bone) {
        for (int column = 0; column < 4; ++column) {
            // Three rows belong to a bone, those of bone 2 being 6 to 8. They are turned into
            // columns here, with 0, 0, 0, 1 as the row that isn't stored.
            const Vec4* row = &rows[bone * 3];
            binds_[bone].columns[column] =
                Float4{row[0][column], row[1][column], row[2][column], column == 3 ? 1.f : 0.f};
        }
    }
}

}  // namespace engine
