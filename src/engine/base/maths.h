#pragma once
// Vectors, rotations and curves in the one convention of the game: left-handed, y up, forward +z, right +x.
// Euler angles are degrees, applied z, then x, then y; yaw 90 turns the forward axis to +x. Normalising a
// zero vector gives zero, and vectors closer than 0.00001 count as equal.

#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Matrix = glm::mat4;
using Quat = glm::quat;  // built as Quat(w, x, y, z)

inline constexpr float pi = 3.14159265358979f;
inline constexpr Vec3 zero3{0, 0, 0}, one3{1, 1, 1}, right3{1, 0, 0}, up3{0, 1, 0}, forward3{0, 0, 1};
inline constexpr Quat noRotation{1, 0, 0, 0};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    friend bool operator==(const Color&, const Color&) = default;
};
// "#RRGGBB", "#RRGGBBAA" or a common name such as "red"; none for anything else.
std::optional<Color> ParseColor(std::string_view text);
Color Lerp(const Color& from, const Color& to, float t);

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    float Right() const { return x + width; }
    float Top() const { return y + height; }
    // Left and bottom edges belong to the rectangle, right and top ones don't.
    bool Contains(const Vec2& point) const {
        return point.x >= x && point.x < Right() && point.y >= y && point.y < Top();
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

static_assert(sizeof(Rect) == sizeof(Vec4));  // its description relies on it

struct Ray {
    Vec3 origin{0, 0, 0};
    Vec3 direction{0, 0, 1};
    Vec3 At(float distance) const { return origin + direction * distance; }
};

struct Bounds {
    Vec3 center{0, 0, 0};
    Vec3 extents{0, 0, 0};  // half the size

    static Bounds FromCorners(const Vec3& low, const Vec3& high) {
        return {(low + high) * 0.5f, (high - low) * 0.5f};
    }
    Vec3 Low() const { return center - extents; }
    Vec3 High() const { return center + extents; }
    bool Contains(const Vec3& point) const;
    void Include(const Vec3& point);
    void Include(const Bounds& other);
    std::optional<float> Hit(const Ray& ray) const;  // distance along the ray; 0 from inside
    Bounds Transformed(const Matrix& matrix) const;
};

float Clamp01(float value);
float Lerp(float from, float to, float t);  // t is clamped to 0..1, here and in the other blends
float Repeat(float value, float length);    // into [0, length)
float DeltaAngle(float from, float to);     // the shorter way in degrees
float RoundHalfEven(float value);
bool IsFinite(const Vec3& vector);

float Length(const Vec2& vector);
float Length(const Vec3& vector);
float Distance(const Vec3& a, const Vec3& b);
float HorizontalDistance(const Vec3& a, const Vec3& b);  // x and z only
Vec2 Normalized(const Vec2& vector);
Vec3 Normalized(const Vec3& vector);
bool SameVector(const Vec3& a, const Vec3& b);
float Angle(const Vec3& from, const Vec3& to);  // unsigned degrees; 0 with a zero vector
Vec3 Lerp(const Vec3& from, const Vec3& to, float t);
Vec3 Slerp(const Vec3& from, const Vec3& to, float t);  // direction on the great circle, length linear
Vec3 MoveTowards(const Vec3& from, const Vec3& to, float step);

Quat FromEuler(const Vec3& degrees);
Vec3 ToEuler(const Quat& rotation);  // each angle in [0, 360)
Quat AngleAxis(float degrees, const Vec3& axis);
Quat LookRotation(const Vec3& forward, const Vec3& up = up3);  // no rotation for a zero direction
Quat FromToRotation(const Vec3& from, const Vec3& to);
Quat Slerp(const Quat& from, const Quat& to, float t);
Quat NormalizedLerp(const Quat& from, const Quat& to, float t);
float Angle(const Quat& a, const Quat& b);
Matrix TransformMatrix(const Vec3& position, const Quat& rotation, const Vec3& scale);

// A value over time through keys with tangents; clamped beyond the ends, 0 without keys.
struct CurveKey {
    float time = 0, value = 0, inTangent = 0, outTangent = 0;
    friend bool operator==(const CurveKey&, const CurveKey&) = default;
};
struct Curve {
    std::vector<CurveKey> keys;  // by time

    float Evaluate(float time) const;
    static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
    friend bool operator==(const Curve&, const Curve&) = default;
};

}  // namespace engine
