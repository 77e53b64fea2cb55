/*
 * Bends the listed bones of a finished pose towards a target. Enabled hands the component to the
 * animator on the same object, and Apply then changes the matrices it is given, in the space of
 * the model. Each bone takes its branch along, so the next one in the list starts from what the
 * earlier ones have reached.
 */
#include "engine/animation/look_at_ik.h"

#include "engine/animation/animator.h"
#include "engine/scene/scene_object.h"

namespace engine {

void LookAtIK::Describe(TypeBuilder<LookAtIK>& type) {
    type.Fields<&LookAtIK::target, &LookAtIK::positionWeight, &LookAtIK::bones, &LookAtIK::limit>();
}

void LookAtIK::Enabled() {
    if (auto* animator = GetComponent<Animator>()) animator->lookAt_ = this;
}

void LookAtIK::Apply(const Animator& animator, std::vector<BoneMatrix>& pose) const {
    const float weight = Clamp01(positionWeight);
    if (!IsActiveAndEnabled() || weight == 0 || !target || !animator.GetSkeleton()) return;
    const Skeleton& skeleton = *animator.GetSkeleton();
    const Vec3 point = GetTransform()->PointToLocal(target->Position());
    for (size_t i = 0; i < bones.size(); ++i) {
        const int found = skeleton.FindBone(bones[i]);
        if (found < 0) continue;
        const auto bone = static_cast<size_t>(found);
        const Matrix place = pose[bone].AsMatrix();
        const glm::mat3 atRest(skeleton.RestBones()[bone].AsMatrix());
        const Vec3 pivot(place[3]);
        // At rest the model looks forward; how far the pose has turned the bone since tells where it looks.
        const Vec3 facing = Normalized(glm::mat3(place) * (glm::inverse(atRest) * forward3));
        Vec3 wanted = Normalized(point - pivot);
        const float off = Angle(forward3, wanted);
        // With a limit of 70, a target 140 degrees off is replaced by the direction halfway to it.
        if (off > limit) wanted = Slerp(forward3, wanted, limit / off);
        const Quat whole = FromToRotation(facing, wanted);
        // Shares are of what is still missing: three bones at full weight take 1/3, 1/2 and all of
        // the rest.
        const float share = weight / static_cast<float>(bones.size() - i);
        const glm::mat3 turn = glm::mat3_cast(Slerp(noRotation, whole, share));
        const size_t end = skeleton.BranchEnd(bone);
        // Children turn about the same pivot, or they would come off the bone.
        for (size_t b = bone; b < end; ++b) {
            Matrix matrix = pose[b].AsMatrix();
            for (int column = 0; column < 3; ++column) matrix[column] = Vec4(turn * Vec3(matrix[column]), 0);
            matrix[3] = Vec4(pivot + turn * (Vec3(matrix[3]) - pivot), 1);
            pose[b] = BoneMatrix::From(matrix);
        }
    }
}

}  // namespace engine
