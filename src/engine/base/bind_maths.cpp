/*
 * Makes the maths functions callable from scripts under names such as "Vector3.Lerp". BindMaths is
 * the way in: it runs the two helpers for vectors and rotations, then adds colours and the
 * factories of Rect and Bounds. Nothing is computed while binding; functions are only registered
 * with the binder that is passed through.
 */
#include "engine/base/maths.h"
#include "engine/script/binder.h"

namespace engine {

using script::Overload;

namespace {

// Length, Normalized, Angle, Lerp and Slerp exist for several types, so Overload picks one by its
// parameters; a bare address would be ambiguous. Lambdas wrap what has no function of its own
// here.
void BindVectors(script::Binder& binder) {
    binder.Function("Vector2.Length", Overload<const Vec2&>(&Length))
        .Function("Vector2.Normalized", Overload<const Vec2&>(&Normalized))
        .Function("Vector2.Distance", [](const Vec2& a, const Vec2& b) { return Length(b - a); });
    binder.Function("Vector3.Length", Overload<const Vec3&>(&Length))
        .Function("Vector3.Normalized", Overload<const Vec3&>(&Normalized))
        .Function("Vector3.Distance", &Distance)
        .Function("Vector3.HorizontalDistance", &HorizontalDistance)
        .Function("Vector3.Dot", [](const Vec3& a, const Vec3& b) { return glm::dot(a, b); })
        .Function("Vector3.Cross", [](const Vec3& a, const Vec3& b) { return glm::cross(a, b); })
        .Function("Vector3.Angle", Overload<const Vec3&, const Vec3&>(&Angle))
        .Function("Vector3.Lerp", Overload<const Vec3&, const Vec3&, float>(&Lerp))
        .Function("Vector3.Slerp", Overload<const Vec3&, const Vec3&, float>(&Slerp))
        .Function("Vector3.MoveTowards", &MoveTowards);
}

void BindRotations(script::Binder& binder) {
    binder.Function("Quaternion.Euler", &FromEuler)
        .Function("Quaternion.Euler",
                  [](float x, float y, float z) {
                      // The braces build one vector, so three separate numbers give the same
                      // rotation as the form that takes a vector.
                      return FromEuler({x, y, z});
                  })
        .Function("Quaternion.ToEuler", &ToEuler)
        .Function("Quaternion.AngleAxis", &AngleAxis)
        .Function("Quaternion.LookRotation", &LookRotation, up3)
        .Function("Quaternion.FromToRotation", &FromToRotation)
        .Function("Quaternion.Inverse", [](const Quat& rotation) { return glm::inverse(rotation); })
        .Function("Quaternion.Slerp", Overload<const Quat&, const Quat&, float>(&Slerp))
        .Function("Quaternion.Angle", Overload<const Quat&, const Quat&>(&Angle));
}

}  // namespace

void BindMaths(script::Binder& binder) {
    BindVectors(binder);
    BindRotations(binder);
    binder.Function("Color.Parse", &ParseColor)
        .Function("Color.Lerp", Overload<const Color&, const Color&, float>(&Lerp));
    binder.Class<Rect>().Constructor<>().Factory([](float x, float y, float width, float height) {
        return Rect{x, y, width, height};
    });
    // Scripts give the full size, but Bounds is filled with half of it: a size of (2, 4, 6) is
    // handed on as (1, 2, 3).
    binder.Class<Bounds>().Constructor<>().Factory([](const Vec3& center, const Vec3& size) {
        return Bounds{center, size * 0.5f};
    });
}

}  // namespace engine
