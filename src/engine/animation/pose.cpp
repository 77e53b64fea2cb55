/*
 * Stores, blends and resolves poses in groups of four bones, one bone to each lane of a vector.
 * Set and the three getters reach single bones, while BlendTo and PlaceBones work on whole groups.
 * Blending may leave rotations shorter than one; they are not corrected there but where they are
 * read, in Rotation and PlaceBones. PlaceBones then turns places against parents into matrices in
 * the model.
 */
#include "engine/animation/pose.h"

#include <cmath>
#include <cstring>

namespace engine {

namespace {

Float4 All(float value) {
    return Float4{value, value, value, value};
}

// Lane i of the answer is the dot product for bone i of the group.
Float4 Dot(const Float4* a, const Float4* b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2] + a[3] * b[3];
}

}  // namespace

void Pose::Resize(size_t bones) {
    bones_ = bones;
    const Float4 none = All(0), one = All(1);
    // Five bones take two groups, with three lanes unused. These are filled too, with no turn and
    // size 1, so that arithmetic on whole groups meets no rotation of length zero.
    groups_.assign((bones + 3) / 4, {{none, none, none}, {none, none, none, one}, {one, one, one}});
}

Vec3 Pose::Position(size_t bone) const {
    const Float4* place = groups_[bone / 4].place;
    return {place[0][bone % 4], place[1][bone % 4], place[2][bone % 4]};
}

Quat Pose::Rotation(size_t bone) const {
    const Float4* turn = groups_[bone / 4].turn;
    const size_t i = bone % 4;
    // The constructor takes w first, while the group keeps it last.
    const Quat rotation(turn[3][i], turn[0][i], turn[1][i], turn[2][i]);
    const float squared = glm::dot(rotation, rotation);
    // A rotation of length zero has no direction to keep and counts as no turn.
    return squared > 0 ? rotation / std::sqrt(squared) : noRotation;
}

Vec3 Pose::Scale(size_t bone) const {
    const Float4* size = groups_[bone / 4].size;
    return {size[0][bone % 4], size[1][bone % 4], size[2][bone % 4]};
}

void Pose::Set(size_t bone, const Vec3& position, const Quat& rotation, const Vec3& scale) {
    BoneGroup& group = groups_[bone / 4];
    const size_t i = bone % 4;
    for (int axis = 0; axis < 3; ++axis) {
        group.place[axis][i] = position[axis];
        group.size[axis][i] = scale[axis];
    }
    group.turn[0][i] = rotation.x;
    group.turn[1][i] = rotation.y;
    group.turn[2][i] = rotation.z;
    group.turn[3][i] = rotation.w;
}

void Pose::BlendTo(const Pose& other, float share, const Float4* shares) {
    // The other pose may be a scratch pose with more groups than this one.
    const size_t count = std::min(groups_.size(), other.groups_.size());
    for (size_t g = 0; g < count; ++g) {
        BoneGroup& group = groups_[g];
        const BoneGroup& to = other.groups_[g];
        // Each bone has its own part: a share of 0.5 for the layer and 0.5 for the bone make 0.25.
        const Float4 part = shares ? shares[g] * share : All(share), rest = 1 - part;
        for (int i = 0; i < 3; ++i) {
            group.place[i] += (to.place[i] - group.place[i]) * part;
            group.size[i] += (to.size[i] - group.size[i]) * part;
        }
        // A rotation and its opposite are the same; the way between the nearer two is the short one.
        const Float4 way = Dot(group.turn, to.turn) < 0 ? -part : part;
        // The sign is chosen for each lane. Halfway between two rotations that are 180 degrees
        // apart the result is only about 0.71 long.
        for (int i = 0; i < 4; ++i) group.turn[i] = group.turn[i] * rest + to.turn[i] * way;
    }
}

Matrix BoneMatrix::AsMatrix() const {
    Matrix matrix(1);
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 3; ++row) matrix[column][row] = columns[column][row];
    }
    return matrix;
}

BoneMatrix BoneMatrix::From(const Matrix& matrix) {
    BoneMatrix made;
    // Copies the fourth row as well, whereas AsMatrix sets it anew to 0, 0, 0, 1.
    std::memcpy(&made, &matrix, sizeof made);
    return made;
}

void PlaceBones(const Pose& pose, const int16_t* parents, BoneMatrix* bones) {
    // One pass is enough because parents stand before their children: the matrix of a parent is
    // complete when it is read.
    const std::span<const BoneGroup> groups = pose.Groups();
    const size_t count = pose.BoneCount();
    for (size_t g = 0; g < groups.size(); ++g) {
        const BoneGroup& group = groups[g];
        const Float4 x = group.turn[0], y = group.turn[1], z = group.turn[2], w = group.turn[3];
        // Blending leaves them shorter than one; dividing by the square makes up for it.
        const Float4 two = 2 / (Dot(group.turn, group.turn) + 1e-30f);
        const Float4 x2 = x * two, y2 = y * two, z2 = z * two;
        const Float4 xx = x * x2, yy = y * y2, zz = z * z2, xy = x * y2, xz = x * z2, yz = y * z2;
        const Float4 wx = w * x2, wy = w * y2, wz = w * z2;
        // Indexed by column, then row. Each column is multiplied by the size along its own axis,
        // so a bone is scaled first and turned afterwards.
        const Float4 local[3][3] = {
            {(1 - (yy + zz)) * group.size[0], (xy + wz) * group.size[0], (xz - wy) * group.size[0]},
            {(xy - wz) * group.size[1], (1 - (xx + zz)) * group.size[1], (yz + wx) * group.size[1]},
            {(xz + wy) * group.size[2], (yz - wx) * group.size[2], (1 - (xx + yy)) * group.size[2]}};
        // Unused lanes have neither a parent nor a matrix to write to. With five bones the second
        // group goes round once.
        const size_t end = std::min<size_t>(4, count - g * 4);
        for (size_t i = 0; i < end; ++i) {
            const size_t bone = g * 4 + i;
            BoneMatrix& into = bones[bone];
            if (parents[bone] < 0) {
                for (int column = 0; column < 3; ++column) {
                    into.columns[column] =
                        Float4{local[column][0][i], local[column][1][i], local[column][2][i], 0};
                }
                // The 1 in the last lane is handed down: a child adds the fourth column of its
                // parent, while the other three bring 0.
                into.columns[3] = Float4{group.place[0][i], group.place[1][i], group.place[2][i], 1};
                continue;
            }
            const Float4* parent = bones[parents[bone]].columns;
            for (int column = 0; column < 3; ++column) {
                into.columns[column] = parent[0] * local[column][0][i] + parent[1] * local[column][1][i] +
                                       parent[2] * local[column][2][i];
            }
            into.columns[3] = parent[0] * group.place[0][i] + parent[1] * group.place[1][i] +
                              parent[2] * group.place[2][i] + parent[3];
        }
    }
}

}  // namespace engine
