#pragma once
// Places of bones, four side by side, so that the processor blends and turns four at once. Everything that
// happens to all bones of all characters in each frame stands here; it allocates nothing.

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/maths.h"

namespace engine {

using Float4 = float __attribute__((vector_size(16)));

// Four bones; a part of the last group may be unused.
struct BoneGroup {
    Float4 place[3];
    Float4 turn[4];  // x, y, z, w; of any length but zero
    Float4 size[3];
};

class Pose {
  public:
    explicit Pose(size_t bones = 0) { Resize(bones); }
    void Resize(size_t bones);

    size_t BoneCount() const { return bones_; }
    std::span<BoneGroup> Groups() { return groups_; }
    std::span<const BoneGroup> Groups() const { return groups_; }

    Vec3 Position(size_t bone) const;
    Quat Rotation(size_t bone) const;
    Vec3 Scale(size_t bone) const;
    void Set(size_t bone, const Vec3& position, const Quat& rotation, const Vec3& scale);

    // Goes a part of the way to the other pose: 1 makes it that one. `shares` may weaken it bone by bone.
    void BlendTo(const Pose& other, float share, const Float4* shares = nullptr);

  private:
    std::vector<BoneGroup> groups_;
    size_t bones_ = 0;
};

// The upper three rows count; kept by columns, as shaders take them.
struct BoneMatrix {
    Float4 columns[4];

    Matrix AsMatrix() const;
    static BoneMatrix From(const Matrix& matrix);
};

inline void Multiply(const BoneMatrix& a, const BoneMatrix& b, BoneMatrix& into) {
    const auto& c = a.columns;
    for (int i = 0; i < 3; ++i) {
        const Float4 column = b.columns[i];
        into.columns[i] = c[0] * column[0] + c[1] * column[1] + c[2] * column[2];
    }
    const Float4 place = b.columns[3];
    into.columns[3] = c[0] * place[0] + c[1] * place[1] + c[2] * place[2] + c[3];
}

// From places against parents to places in the model. Parents stand before their children.
void PlaceBones(const Pose& pose, const int16_t* parents, BoneMatrix* bones);

}  // namespace engine
