#pragma once
// The bones of a model: a tree of names with the places that they have at rest. A bone stands behind its
// parent, and what hangs below a bone follows it without a gap, so a branch is a range of numbers. Bones have
// no scene objects of their own; an Animator makes them for those that somebody asks for.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/pose.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/object.h"

namespace engine {

class SceneObject;

inline constexpr size_t mostBones = 1024;
inline constexpr size_t mostSkinBones = 256;  // a vertex counts them in a byte

class Skeleton : public Asset {
    TARN_TYPE(Skeleton, Asset, "Skeleton")
  public:
    static void Describe(TypeBuilder<Skeleton>& type);

    size_t BoneCount() const { return names_.size(); }
    const std::string& BoneName(size_t bone) const { return names_[bone]; }
    const std::vector<std::string>& BoneNames() const { return names_; }
    int FindBone(std::string_view name) const;  // -1 when there is none; the first of several alike
    int Parent(size_t bone) const { return parents_[bone]; }
    const int16_t* Parents() const { return parents_.data(); }
    size_t BranchEnd(size_t bone) const;  // one behind the last bone below it

    const Pose& RestPose() const { return rest_; }
    const std::vector<BoneMatrix>& RestBones() const { return restBones_; }  // as they stand in the model

    // What stands below an object, by the names of the objects, for clips that move scenery.
    static std::shared_ptr<Skeleton> FromObjects(const SceneObject& root);

    void FieldsLoaded() override;
    // What keeps these bones from being a skeleton; empty when nothing does.
    std::string FindFault() const;

  private:
    std::vector<std::string> names_;
    std::vector<int16_t> parents_;  // -1: none
    std::vector<Vec3> positions_, scales_;
    std::vector<Quat> rotations_;
    HashMap<std::string, int> byName_;
    Pose rest_;
    std::vector<BoneMatrix> restBones_;
};

// How a mesh hangs on bones: the names of those that its vertices count, and for each the way from the mesh
// to the bone at rest. Any skeleton will do that has bones of these names.
class Skin : public Asset {
    TARN_TYPE(Skin, Asset, "Skin")
  public:
    static void Describe(TypeBuilder<Skin>& type);
    void FieldsLoaded() override;

    std::vector<std::string> bones;
    std::vector<Vec4> rows;  // three for each bone: the upper rows of the matrix

    const std::vector<BoneMatrix>& Binds() const { return binds_; }

  private:
    std::vector<BoneMatrix> binds_;
};

}  // namespace engine
