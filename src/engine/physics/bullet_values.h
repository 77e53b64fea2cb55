#pragma once
// Bullet has vectors of its own. It takes our left-handed space as it comes.

#include <LinearMath/btTransform.h>

#include "engine/base/maths.h"

namespace engine {

inline btVector3 ToBullet(const Vec3& vector) {
    return {vector.x, vector.y, vector.z};
}
inline btQuaternion ToBullet(const Quat& rotation) {
    return {rotation.x, rotation.y, rotation.z, rotation.w};
}
inline Vec3 FromBullet(const btVector3& vector) {
    return {vector.x(), vector.y(), vector.z()};
}
inline Quat FromBullet(const btQuaternion& rotation) {
    return {rotation.w(), rotation.x(), rotation.y(), rotation.z()};
}

}  // namespace engine
