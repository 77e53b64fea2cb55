/*
 * Parses colours and supplies the arithmetic for boxes, angles, vectors, rotations and keyed
 * curves. Nothing here keeps changing state, so the functions need no order of calls. The larger
 * ones build on a few guarded helpers: Normalized turns a vector too short to have a direction
 * into exact zero, which the rotation code then tests for, and Clamp01 holds blend factors within
 * 0 to 1.
 */
#include "engine/base/maths.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <iterator>
#include <limits>

#include "engine/base/text.h"

namespace engine {

namespace {

constexpr float degrees = 180 / pi;
constexpr float sameVectorDistance = 0.00001f;

struct NamedColor {
    std::string_view name;
    uint32_t rgba;
};

constexpr NamedColor namedColors[] = {
    {"aqua", 0x00ffffff},   {"black", 0x000000ff},     {"blue", 0x0000ffff},    {"brown", 0xa52a2aff},
    {"cyan", 0x00ffffff},   {"darkblue", 0x0000a0ff},  {"fuchsia", 0xff00ffff}, {"green", 0x008000ff},
    {"grey", 0x808080ff},   {"lightblue", 0xadd8e6ff}, {"lime", 0x00ff00ff},    {"magenta", 0xff00ffff},
    {"maroon", 0x800000ff}, {"navy", 0x000080ff},      {"olive", 0x808000ff},   {"orange", 0xffa500ff},
    {"purple", 0x800080ff}, {"red", 0xff0000ff},       {"silver", 0xc0c0c0ff},  {"teal", 0x008080ff},
    {"white", 0xffffffff},  {"yellow", 0xffff00ff},
};

// Red sits in the highest byte and alpha in the lowest, so 0xffa500ff gives a green of 165 / 255,
// about 0.65.
Color FromBytes(uint32_t rgba) {
    return {static_cast<float>(rgba >> 24) / 255, static_cast<float>(rgba >> 16 & 255) / 255,
            static_cast<float>(rgba >> 8 & 255) / 255, static_cast<float>(rgba & 255) / 255};
}

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    // Setting this bit turns ASCII capitals into small letters, so one range check covers both.
    c = static_cast<char>(c | 0x20);
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

}  // namespace

std::optional<Color> ParseColor(std::string_view text) {
    if (!text.empty() && text[0] == '#') {
        if (text.size() != 7 && text.size() != 9) return {};
        uint32_t rgba = 0;
        for (char c : text.substr(1)) {
            const int digit = HexDigit(c);
            if (digit < 0) return {};
            rgba = rgba << 4 | static_cast<uint32_t>(digit);
        }
        // Six digits fill only the lower three bytes, so they move up and get full alpha:
        // "#ff0000" becomes 0xff0000ff.
        return FromBytes(text.size() == 7 ? rgba << 8 | 255 : rgba);
    }
    for (const NamedColor& named : namedColors) {
        if (EqualsIgnoringCase(text, named.name)) return FromBytes(named.rgba);
    }
    return {};
}

Color Lerp(const Color& from, const Color& to, float t) {
    return {Lerp(from.r, to.r, t), Lerp(from.g, to.g, t), Lerp(from.b, to.b, t), Lerp(from.a, to.a, t)};
}

bool Bounds::Contains(const Vec3& point) const {
    const Vec3 offset = glm::abs(point - center);
    return offset.x <= extents.x && offset.y <= extents.y && offset.z <= extents.z;
}

void Bounds::Include(const Vec3& point) {
    *this = FromCorners(glm::min(Low(), point), glm::max(High(), point));
}

void Bounds::Include(const Bounds& other) {
    *this = FromCorners(glm::min(Low(), other.Low()), glm::max(High(), other.High()));
}

// Narrows the stretch of the ray that lies between both faces of each axis in turn; once it is
// empty, the ray misses. With faces at -1 and 1, an origin at -5 and a direction of 1, the axis
// gives 4 to 6. Starting at 0 rules out boxes behind the origin. The result counts in lengths of
// the direction vector.
std::optional<float> Bounds::Hit(const Ray& ray) const {
    float enter = 0, leave = std::numeric_limits<float>::infinity();
    const Vec3 low = Low(), high = High();
    for (int axis = 0; axis < 3; ++axis) {
        // A ray parallel to these faces never crosses them, and dividing would give 0 / 0 for an
        // origin on a face.
        if (ray.direction[axis] == 0) {
            if (ray.origin[axis] < low[axis] || ray.origin[axis] > high[axis]) return {};
            continue;
        }
        float near = (low[axis] - ray.origin[axis]) / ray.direction[axis];
        float far = (high[axis] - ray.origin[axis]) / ray.direction[axis];
        if (near > far) std::swap(near, far);
        enter = std::max(enter, near);
        leave = std::min(leave, far);
        if (enter > leave) return {};
    }
    return enter;
}

Bounds Bounds::Transformed(const Matrix& matrix) const {
    const Vec3 newCenter = matrix * Vec4(center, 1);
    Vec3 newExtents(0);
    // Absolute values add up how far each half axis reaches, so the new box encloses the turned
    // one. Extents of 1 turned by 45 degrees about y reach 1.41 along x and z.
    for (int column = 0; column < 3; ++column) newExtents += glm::abs(Vec3(matrix[column]) * extents[column]);
    return {newCenter, newExtents};
}

float Clamp01(float value) {
    // NaN fails the first comparison and gives 0.
    return value > 0 ? (value < 1 ? value : 1) : 0;
}
float Lerp(float from, float to, float t) {
    return from + (to - from) * Clamp01(t);
}

// The remainder of fmod keeps the sign of the value, so a negative one is lifted by one length:
// -30 with length 360 gives 330.
float Repeat(float value, float length) {
    if (!(length > 0) || !std::isfinite(value)) return 0;
    const float rest = std::fmod(value, length);
    const float wrapped = rest < 0 ? rest + length : rest;
    // A tiny negative remainder plus the length can round to the length itself, which lies outside
    // the range.
    return wrapped < length ? wrapped : 0;
}

// From 350 to 10 the wrapped difference is 20; from 10 to 350 it is 340, which becomes -20. A half
// turn comes out as 180, never -180.
float DeltaAngle(float from, float to) {
    const float delta = Repeat(to - from, 360);
    return delta > 180 ? delta - 360 : delta;
}

float RoundHalfEven(float value) {
    // Follows the current rounding mode; in the default one 2.5 gives 2 and 3.5 gives 4.
    return std::nearbyint(value);
}

bool IsFinite(const Vec3& vector) {
    return std::isfinite(vector.x) && std::isfinite(vector.y) && std::isfinite(vector.z);
}

float Length(const Vec2& vector) {
    return glm::length(vector);
}
float Length(const Vec3& vector) {
    return glm::length(vector);
}
float Distance(const Vec3& a, const Vec3& b) {
    return glm::length(a - b);
}
float HorizontalDistance(const Vec3& a, const Vec3& b) {
    return std::hypot(a.x - b.x, a.z - b.z);
}

Vec2 Normalized(const Vec2& vector) {
    const float length = glm::length(vector);
    return length > sameVectorDistance ? vector / length : Vec2(0);
}

Vec3 Normalized(const Vec3& vector) {
    const float length = glm::length(vector);
    return length > sameVectorDistance ? vector / length : Vec3(0);
}

bool SameVector(const Vec3& a, const Vec3& b) {
    const Vec3 offset = a - b;
    return glm::dot(offset, offset) < sameVectorDistance * sameVectorDistance;
}

float Angle(const Vec3& from, const Vec3& to) {
    const Vec3 a = Normalized(from), b = Normalized(to);
    if (a == zero3 || b == zero3) return 0;
    // The arc tangent stays accurate for nearly parallel vectors, where an arc cosine loses its
    // digits.
    return std::atan2(glm::length(glm::cross(a, b)), glm::dot(a, b)) * degrees;
}

Vec3 Lerp(const Vec3& from, const Vec3& to, float t) {
    return from + (to - from) * Clamp01(t);
}

Vec3 Slerp(const Vec3& from, const Vec3& to, float t) {
    const Vec3 a = Normalized(from), b = Normalized(to);
    if (a == zero3 || b == zero3) return Lerp(from, to, t);
    const float length = Lerp(Length(from), Length(to), t);
    // Turns the starting direction by a share of the whole rotation and scales it by the blended
    // length.
    return Slerp(noRotation, FromToRotation(a, b), t) * a * length;
}

Vec3 MoveTowards(const Vec3& from, const Vec3& to, float step) {
    const float distance = Distance(from, to);
    // Testing for zero distance matters with a negative step, which moves away from the target and
    // would otherwise divide by zero.
    return distance <= step || distance == 0 ? to : from + (to - from) * (step / distance);
}

Quat FromEuler(const Vec3& angles) {
    return AngleAxis(angles.y, up3) * AngleAxis(angles.x, right3) * AngleAxis(angles.z, forward3);
}

Vec3 ToEuler(const Quat& rotation) {
    const glm::mat3 m = glm::mat3_cast(rotation);  // columns: right, up, forward
    // The forward column's y is minus the sine of the pitch, since a positive pitch tips forward
    // downwards.
    const float sinPitch = -m[2].y;
    Vec3 radians;
    if (std::fabs(sinPitch) > 0.999999f) {
        // Looking straight up or down, yaw and roll turn about the same axis: all of it counts as yaw.
        radians = {std::copysign(pi / 2, sinPitch), std::atan2(-m[0].z, m[0].x), 0};
    } else {
        radians = {std::asin(sinPitch), std::atan2(m[2].x, m[2].z), std::atan2(m[0].y, m[1].y)};
    }
    return {Repeat(radians.x * degrees, 360), Repeat(radians.y * degrees, 360),
            Repeat(radians.z * degrees, 360)};
}

Quat AngleAxis(float angle, const Vec3& axis) {
    const Vec3 unit = Normalized(axis);
    // The constant is degrees per radian, so dividing by it gives the radians glm expects.
    return unit == zero3 ? noRotation : glm::angleAxis(angle / degrees, unit);
}

Quat LookRotation(const Vec3& forward, const Vec3& up) {
    const Vec3 z = Normalized(forward);
    if (z == zero3) return noRotation;
    Vec3 x = Normalized(glm::cross(up, z));
    // An up vector that is zero or parallel to the direction leaves no sideways axis, so the
    // direct turn from the forward axis is used.
    if (x == zero3) return FromToRotation(forward3, z);
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

Quat FromToRotation(const Vec3& from, const Vec3& to) {
    const Vec3 a = Normalized(from), b = Normalized(to);
    if (a == zero3 || b == zero3) return noRotation;
    const float cosine = glm::dot(a, b);
    // For opposite vectors the cross product vanishes and gives no axis. Any perpendicular one
    // serves for a half turn; it is built from a base axis that is clearly not parallel to the
    // vector.
    if (cosine < -0.999999f) {
        const Vec3 side = Normalized(glm::cross(std::fabs(a.x) < 0.9f ? right3 : up3, a));
        return AngleAxis(180, side);
    }
    const Vec3 axis = glm::cross(a, b);
    // One plus the cosine beside the cross product is a multiple of the half-angle quaternion, so
    // normalising suffices. At 90 degrees, w and the axis part both go from length 1 to 0.707.
    return glm::normalize(Quat(1 + cosine, axis.x, axis.y, axis.z));
}

Quat Slerp(const Quat& from, const Quat& to, float t) {
    return glm::slerp(from, to, Clamp01(t));
}

Quat NormalizedLerp(const Quat& from, const Quat& to, float t) {
    const float share = Clamp01(t);
    // A quaternion and its negative are the same rotation; flipping the sign blends along the
    // shorter way.
    const float sign = glm::dot(from, to) < 0 ? -1.0f : 1.0f;
    return glm::normalize(from * (1 - share) + to * (sign * share));
}

float Angle(const Quat& a, const Quat& b) {
    // The dot product is the cosine of half the angle, hence the doubling below. The limit of 1
    // keeps rounding from making the arc cosine NaN, and angles under about 0.16 degrees count as
    // 0.
    const float cosine = std::min(std::fabs(glm::dot(a, b)), 1.0f);
    return cosine > 0.999999f ? 0 : std::acos(cosine) * 2 * degrees;
}

Matrix TransformMatrix(const Vec3& position, const Quat& rotation, const Vec3& scale) {
    const glm::mat3 turn = glm::mat3_cast(rotation);
    // Scaling the columns means that points are scaled first, then turned, then moved.
    return {Vec4(turn[0] * scale.x, 0), Vec4(turn[1] * scale.y, 0), Vec4(turn[2] * scale.z, 0),
            Vec4(position, 1)};
}

float Curve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    // Written as a negation so that a NaN time also ends here.
    if (!(time > keys.front().time)) return keys.front().value;
    if (time >= keys.back().time) return keys.back().value;
    // Finds the first key later than the time. The key before it exists, as the time is past the
    // first key, and the span between them is above zero even where keys share a time.
    const auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                       [](float at, const CurveKey& key) { return at < key.time; });
    if (next == keys.end()) return keys.back().value;  // its time is no number
    const CurveKey& a = *std::prev(next);
    const CurveKey& b = *next;
    const float span = b.time - a.time;
    if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;  // a step
    const float t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    // Cubic Hermite blend; tangents are value per time, so the span scales them. For Linear(0, 0,
    // 2, 4) at time 1, the terms 0 + 0.5 + 2 - 0.5 give 2.
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outTangent +
           (3 * t2 - 2 * t3) * b.value + (t3 - t2) * span * b.inTangent;
}

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
    // Equal times get a flat slope instead of a division by zero; Evaluate then jumps from the
    // first value to the second just after that time.
    const float slope = toTime != fromTime ? (toValue - fromValue) / (toTime - fromTime) : 0;
    return {{{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}}};
}

}  // namespace engine
