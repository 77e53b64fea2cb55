/*
 * Does the geometry of colliders: makes their forms in world space, finds where a ray enters one
 * and tells whether two touch. Hit chooses a test by the form's kind, and AreTouching treats round
 * forms as thick lines and the rest as boxes. Triangles lie in a tree shared by colliders of the
 * same mesh; it is built in the background, and until it is ready a limited number of queries goes
 * through the plain list instead. The ray tests answer distances, so directions must have length
 * 1.
 */
#include "engine/physics/collider_form.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/base/worker.h"
#include "engine/gfx/mesh.h"
#include "engine/physics/bullet_values.h"

namespace engine {

namespace {

// Real hits are never negative, so callers can test for less than 0.
constexpr float miss = -1;

// The matrix's axes as a rotation, and how much they stretch.
Vec3 TakeAxes(const Matrix& place, glm::mat3& axes) {
    Vec3 size;
    for (int i = 0; i < 3; ++i) {
        // A column of the matrix is where one unit along that axis ends up, so its length is the
        // scale.
        const Vec3 axis(place[i]);
        size[i] = Length(axis);
        axes[i] = size[i] > 1e-12f ? axis / size[i] : zero3;
    }
    // An axis without length follows from the other two.
    for (int i = 0; i < 3; ++i) {
        // For an object pressed flat in y, z cross x gives y back. If two axes are missing this
        // yields nothing, and the check of the volume below catches it.
        if (axes[i] == zero3) axes[i] = Normalized(glm::cross(axes[(i + 1) % 3], axes[(i + 2) % 3]));
    }
    const float volume = glm::determinant(axes);
    if (volume < 0) axes[0] = -axes[0];  // mirrored; the forms look alike from both sides
    // Axes that span no volume are no rotation, so the world's are used. Negated, so that NaN ends
    // here too.
    if (!(std::fabs(volume) > 1e-6f)) axes = glm::mat3(1);
    return size;
}

// --- Rays

float HitBox(const ColliderForm& form, const Ray& ray, float length, Vec3& normal) {
    // Cuts the ray with the three pairs of faces and keeps the stretch that lies between all of
    // them. With half 1 and the start at -5, heading up the axis, that is from 4 to 6, and 4 is
    // the answer.
    const Vec3 from = ray.origin - form.center;
    float enter = 0, leave = length;
    int side = -1;
    bool isUpper = false;
    for (int i = 0; i < 3; ++i) {
        const float at = glm::dot(form.axes[i], from), way = glm::dot(form.axes[i], ray.direction);
        if (std::fabs(way) < 1e-9f) {
            // Runs along this pair of faces: either outside of them for good, or they set no
            // limit.
            if (std::fabs(at) > form.half[i]) return miss;
            continue;
        }
        // Takes the sign of the direction, so that -reach is the face met first, whichever way the
        // ray goes.
        const float inverse = 1 / way, reach = std::copysign(form.half[i], way);
        const float near = (-reach - at) * inverse;
        if (near > enter) {
            enter = near;
            side = i;
            // A ray that goes down the axis comes in through the upper face.
            isUpper = way < 0;
        }
        leave = std::min(leave, (reach - at) * inverse);
        // Since leave starts at length, this also ends rays that are too short.
        if (enter > leave) return miss;
    }
    // No face was crossed, so the ray starts inside, which counts as a miss.
    if (side < 0) return miss;
    normal = isUpper ? form.axes[side] : -form.axes[side];
    return enter;
}

float HitSphere(const Vec3& center, float radius, const Ray& ray, Vec3& normal) {
    const Vec3 from = ray.origin - center;
    // How far along the ray its closest point to the centre lies. With the centre 5 ahead and
    // radius 1, nearest is 5, depth is 1 and the hit is at 4.
    const float nearest = -glm::dot(from, ray.direction);
    // Spheres behind the ray, and those it starts in, are not hit.
    if (nearest <= 0 || glm::dot(from, from) <= radius * radius) return miss;
    const Vec3 beside = from + ray.direction * nearest;
    // Taken from the short vector beside the centre, as the difference of two large squares would
    // lose precision.
    const float depth = radius * radius - glm::dot(beside, beside);
    if (depth < 0) return miss;
    const float distance = nearest - std::sqrt(depth);
    normal = (from + ray.direction * distance) / radius;
    return distance;
}

float HitCapsule(const ColliderForm& form, const Ray& ray, Vec3& normal) {
    const Vec3& axis = form.axes[1];
    const float half = form.half.y, radius = form.radius;
    // From nearby, since the squares of large distances lose what matters here.
    const float skipped =
        std::max(0.0f, glm::dot(form.center - ray.origin, ray.direction) - half - 2 * radius);
    // No part of the capsule is further than half + radius from its centre, so the new start is
    // still at least a radius in front of it. With the centre 100 ahead and both 0.5, it skips
    // 98.5.
    const Ray close{ray.At(skipped), ray.direction};
    const Vec3 from = close.origin - form.center;
    const float height = glm::dot(from, axis), rise = glm::dot(ray.direction, axis);
    // Without their share along the axis, start and direction lie in a plane where the endless
    // cylinder is a circle.
    const Vec3 beside = from - axis * height, way = ray.direction - axis * rise;
    // Measures from the nearest point of the inner line, to rule out a start within the capsule.
    const Vec3 fromLine = from - axis * std::clamp(height, -half, half);
    if (glm::dot(fromLine, fromLine) <= radius * radius) return miss;
    // The terms of a * t * t + 2 * b * t + c = 0, whose smaller root is where the ray enters the
    // cylinder.
    const float a = glm::dot(way, way), b = glm::dot(beside, way),
                c = glm::dot(beside, beside) - radius * radius;
    // The end that a ray along the axis meets first: the lower one if it rises.
    float end = rise > 0 ? -half : half;
    if (a > 1e-8f) {
        const float depth = b * b - a * c;
        // What misses the endless cylinder misses the round ends too, as they are no wider.
        if (depth < 0) return miss;
        const float distance = (-b - std::sqrt(depth)) / a;
        const float at = height + rise * distance;
        // Entered between the ends, so the wall itself is hit. The normal needs no share along the
        // axis.
        if (std::fabs(at) <= half) {
            if (distance < 0) return miss;
            normal = (beside + way * distance) / radius;
            return skipped + distance;
        }
        // Entered the cylinder beyond an end, so only the round end on that side can be met.
        end = at > 0 ? half : -half;
    } else if (c > 0) {
        // Along the axis but outside the cylinder: there is nothing to meet.
        return miss;
    }
    const float distance = HitSphere(form.center + axis * end, radius, close, normal);
    return distance < 0 ? miss : skipped + distance;
}

// Bullet keeps the returned fraction as the new limit and reports only nearer hits from then on,
// so the normal left at the end is the nearest one's.
struct NearestTriangle final : btTriangleRaycastCallback {
    using btTriangleRaycastCallback::btTriangleRaycastCallback;
    btVector3 normal{0, 0, 0};
    btScalar reportHit(const btVector3& hitNormal, btScalar fraction, int, int) override {
        normal = hitNormal;
        return fraction;
    }
};

float HitTriangles(const ColliderForm& form, const Ray& ray, float length, Vec3& normal) {
    // Only the stretch within its box, since a long ray's fractions are too coarse.
    float enter = 0, leave = length;
    // The margin gives the box of a flat mesh some thickness, so that rounding cannot close the
    // stretch.
    const Vec3 low = form.bounds.Low() - Vec3(0.01f), high = form.bounds.High() + Vec3(0.01f);
    for (int i = 0; i < 3; ++i) {
        const float way = ray.direction[i];
        // Sets no limit even if the ray passes beside the box; the triangles decide then.
        if (std::fabs(way) < 1e-9f) continue;
        const float toLow = (low[i] - ray.origin[i]) / way, toHigh = (high[i] - ray.origin[i]) / way;
        enter = std::max(enter, std::min(toLow, toHigh));
        leave = std::min(leave, std::max(toLow, toHigh));
    }
    if (enter > leave) return miss;
    const MeshPlace& mesh = *form.mesh;
    // Fractions along a line stay the same under the matrix, so they hold in the world without
    // conversion: between 4 and 6, a fraction of 0.25 is 4.5.
    const btVector3 from = ToBullet(Vec3(mesh.toMesh * Vec4(ray.At(enter), 1)));
    const btVector3 to = ToBullet(Vec3(mesh.toMesh * Vec4(ray.At(leave), 1)));
    NearestTriangle nearest(from, to);
    mesh.tree->Cast(nearest, from, to);
    // Starts at 1 and stays there if no triangle was hit.
    if (nearest.m_hitFraction >= 1) return miss;
    // Normals need the inverse transpose to stay upright under uneven scale, and toMesh is already
    // the inverse.
    normal = Normalized(glm::transpose(glm::mat3(mesh.toMesh)) * FromBullet(nearest.normal));
    // Triangles count from both sides, so the normal is turned towards where the ray came from.
    if (glm::dot(normal, ray.direction) > 0) normal = -normal;
    return enter + (leave - enter) * nearest.m_hitFraction;
}

// --- What touches

bool IsRound(const ColliderForm& form) {
    return form.kind == ColliderForm::Kind::Sphere || form.kind == ColliderForm::Kind::Capsule;
}

// Between the lines inside of two capsules, squared. A sphere's has no length.
float DistanceOfLines(const ColliderForm& a, const ColliderForm& b) {
    const Vec3 between = a.center - b.center;
    const float along = glm::dot(a.axes[1], b.axes[1]);
    const float toA = glm::dot(a.axes[1], between), toB = glm::dot(b.axes[1], between);
    const float skew = 1 - along * along;
    // The nearest point if both lines were endless. For parallel ones many are equally near, so it
    // starts from the middle.
    float onA = skew > 1e-6f ? (along * toB - toA) / skew : 0;
    onA = std::clamp(onA, -a.half.y, a.half.y);
    // The best point on b for the clamped one on a. The next line then corrects a's, since
    // clamping b may have moved it.
    float onB = std::clamp(toB + along * onA, -b.half.y, b.half.y);
    onA = std::clamp(along * onB - toA, -a.half.y, a.half.y);
    const Vec3 rest = between + a.axes[1] * onA - b.axes[1] * onB;
    return glm::dot(rest, rest);
}

bool BoxTouchesRound(const ColliderForm& box, const ColliderForm& round) {
    // In the box's own axes, clamping a point to the halves gives the nearest point of the box.
    const glm::mat3 toBox = glm::transpose(box.axes);
    const Vec3 middle = toBox * (round.center - box.center), line = toBox * round.axes[1];
    // The way from the box to a point of the line, zero inside the box. Its product with the
    // line's direction has the sign of the slope.
    const auto rest = [&](float at) {
        const Vec3 point = middle + line * at;
        return point - glm::clamp(point, -box.half, box.half);
    };
    // The distance falls, then rises along the line, so its slope is halved in on.
    float low = -round.half.y, high = round.half.y;
    // If the distance already rises at the lower end, that end is nearest; if it still falls at
    // the upper end, that one is. Either closes the range and skips the loop.
    if (glm::dot(rest(low), line) >= 0) high = low;
    if (glm::dot(rest(high), line) <= 0) low = high;
    // Sixteen halvings bring a line of 2 metres down to about 0.00003.
    for (int i = 0; i < 16 && low < high; ++i) {
        const float at = (low + high) / 2;
        (glm::dot(rest(at), line) > 0 ? high : low) = at;
    }
    const Vec3 nearest = rest((low + high) / 2);
    return glm::dot(nearest, nearest) <= round.radius * round.radius;
}

// Two boxes are apart if they are so along a side's axis or across two edges.
bool BoxesTouch(const ColliderForm& a, const ColliderForm& b) {
    const Vec3 between = b.center - a.center;
    const auto isApart = [&](const Vec3& axis) {
        float reach = 0;
        for (int i = 0; i < 3; ++i) {
            // How far both boxes reach along the axis together. They are apart if their centres
            // are further from each other than that.
            reach += a.half[i] * std::fabs(glm::dot(a.axes[i], axis)) +
                     b.half[i] * std::fabs(glm::dot(b.axes[i], axis));
        }
        // Parallel edges have a cross product of about zero, where both sides vanish. The small
        // addition keeps rounding from calling such boxes apart.
        return std::fabs(glm::dot(between, axis)) > reach + 1e-6f;
    };
    for (int i = 0; i < 3; ++i) {
        if (isApart(a.axes[i]) || isApart(b.axes[i])) return false;
    }
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            if (isApart(glm::cross(a.axes[i], b.axes[j]))) return false;
        }
    }
    return true;
}

Vec3 NearestOnLine(const Vec3& point, const Vec3& a, const Vec3& b) {
    const Vec3 way = b - a;
    const float length = glm::dot(way, way);
    // A line without length is just its first point, and nothing is divided by zero.
    return length > 0 ? a + way * std::clamp(glm::dot(point - a, way) / length, 0.0f, 1.0f) : a;
}

float DistanceToTriangle(const Vec3& point, const Vec3 (&corners)[3]) {
    const Vec3 normal = Normalized(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
    // A triangle without area has no inside, so its edges alone decide.
    bool isOver = normal != zero3;
    float nearest = INFINITY;
    for (int i = 0; i < 3; ++i) {
        const Vec3 &from = corners[i], &to = corners[(i + 1) % 3];
        // The point is over the triangle if it lies on the inner side of its three edges. Then the
        // distance to the plane counts, else that to the nearest edge.
        isOver = isOver && glm::dot(glm::cross(to - from, point - from), normal) >= 0;
        nearest = std::min(nearest, Distance(point, NearestOnLine(point, from, to)));
    }
    return isOver ? std::fabs(glm::dot(point - corners[0], normal)) : nearest;
}

struct TouchedTriangle final : btTriangleCallback {
    const MeshPlace* mesh;
    Vec3 center;
    float radius;
    bool isFound = false;
    void processTriangle(btVector3* triangle, int, int) override {
        // Bullet goes on calling after a find, so the remaining triangles are passed over here.
        if (isFound) return;
        Vec3 corners[3];
        // Compared in the world, since under uneven scale the sphere would be no sphere in the
        // mesh's space.
        for (int i = 0; i < 3; ++i) corners[i] = Vec3(mesh->toWorld * Vec4(FromBullet(triangle[i]), 1));
        isFound = DistanceToTriangle(center, corners) <= radius;
    }
};

}  // namespace

// --- Triangles

struct TriangleTree::Triangles {
    // Keeps the vertices and indices alive for the spans and for Bullet, which read them without a
    // copy.
    std::shared_ptr<const void> memory;  // of the mesh, where they are read in place
    std::span<const Vec3> places;
    std::span<const uint32_t> indices;
    btTriangleIndexVertexArray list;
};

// Stands here because Triangles must be complete where its pointer is destroyed.
TriangleTree::~TriangleTree() = default;

btBvhTriangleMeshShape& TriangleTree::Shape() const {
    // The background task and a query may both arrive first. One builds; the other waits and then
    // finds the finished shape.
    std::call_once(isBuilt_, [this] {
        shape_ = std::make_unique<btBvhTriangleMeshShape>(&triangles_->list, true);
        isReady_ = true;
    });
    return *shape_;
}

// About as many take as long as building the tree, so that waiting for it costs less from then on.
bool TriangleTree::IsWorthALook() const {
    constexpr int mostLooks = 100;
    // Counts only while the tree is not ready. Looks 1 to 100 go through the list; the next one
    // waits in Shape().
    return !isReady_ && looks_++ < mostLooks;
}

void TriangleTree::Cast(btTriangleRaycastCallback& ray, const btVector3& from, const btVector3& to) const {
    if (!IsWorthALook()) return Shape().performRaycast(&ray, from, to);
    // The box around the stretch picks the triangles, and the callback then does the exact test,
    // just as it does behind the tree.
    btVector3 low = from, high = from;
    low.setMin(to);
    high.setMax(to);
    LookThrough(ray, low, high);
}

void TriangleTree::Visit(btTriangleCallback& visitor, const btVector3& low, const btVector3& high) const {
    IsWorthALook() ? LookThrough(visitor, low, high) : Shape().processAllTriangles(&visitor, low, high);
}

void TriangleTree::LookThrough(btTriangleCallback& visitor, const btVector3& low,
                               const btVector3& high) const {
    const Vec3 least = FromBullet(low), greatest = FromBullet(high);
    const std::span<const uint32_t> indices = triangles_->indices;
    // One or two indices left over at the end make no triangle and are skipped.
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Vec3 &a = triangles_->places[indices[i]], &b = triangles_->places[indices[i + 1]],
                   &c = triangles_->places[indices[i + 2]];
        const auto isBeside = [&](int axis) {
            return std::min({a[axis], b[axis], c[axis]}) > greatest[axis] ||
                   std::max({a[axis], b[axis], c[axis]}) < least[axis];
        };
        if (isBeside(0) || isBeside(2) || isBeside(1)) continue;
        btVector3 corners[3] = {ToBullet(a), ToBullet(b), ToBullet(c)};
        visitor.processTriangle(corners, 0, static_cast<int>(i / 3));
    }
}

std::shared_ptr<const TriangleTree> TriangleTree::For(const std::shared_ptr<Mesh>& mesh) {
    // Callers must expect null, for no mesh as well as for one without a whole triangle.
    if (!mesh || mesh->Indices().size() < 3) return nullptr;
    // By the place of its vertices: a tree holds them, so nothing else can come to lie there.
    static auto* known = new std::unordered_map<const void*, std::weak_ptr<const TriangleTree>>;
    // Adds an empty entry for new vertices, to be filled below. The map has no lock, so calls must
    // come from one thread at a time.
    std::weak_ptr<const TriangleTree>& place = (*known)[mesh->Positions().data()];
    if (auto tree = place.lock()) return tree;
    const std::shared_ptr<TriangleTree> tree(new TriangleTree);
    tree->triangles_ = std::make_unique<Triangles>();
    Triangles& triangles = *tree->triangles_;
    triangles.memory = mesh->Memory();
    triangles.places = mesh->Positions();
    triangles.indices = mesh->Indices();
    btIndexedMesh part;
    part.m_numTriangles = static_cast<int>(mesh->Indices().size() / 3);
    // Bullet is given the mesh's own arrays, so the strides and the index type must match uint32_t
    // and Vec3.
    part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(mesh->Indices().data());
    part.m_triangleIndexStride = 3 * sizeof(uint32_t);
    part.m_numVertices = static_cast<int>(mesh->VertexCount());
    part.m_vertexBase = reinterpret_cast<const unsigned char*>(mesh->Positions().data());
    part.m_vertexStride = sizeof(Vec3);
    triangles.list.addIndexedMesh(part, PHY_INTEGER);
    // The task's copy keeps the tree alive until it is built, even if its colliders are gone by
    // then.
    RunInBackground([tree] { tree->Shape(); });
    place = tree;
    // Only after place is set, since the new entry would count as expired before that and be
    // erased with the others.
    std::erase_if(*known, [](const auto& entry) { return entry.second.expired(); });
    return tree;
}

// --- Forms

ColliderForm ColliderForm::Box(const Matrix& place, const Vec3& center, const Vec3& size) {
    ColliderForm form;
    form.center = Vec3(place * Vec4(center, 1));
    // Negative sizes count like positive ones. A size of 2 under a scale of 3 has a half of 3.
    form.half = glm::abs(size) * TakeAxes(place, form.axes) * 0.5f;
    form.bounds = Bounds{center, glm::abs(size) * 0.5f}.Transformed(place);
    return form;
}

ColliderForm ColliderForm::Sphere(const Matrix& place, const Vec3& center, float radius) {
    ColliderForm form;
    form.kind = Kind::Sphere;
    form.center = Vec3(place * Vec4(center, 1));
    const Vec3 size = TakeAxes(place, form.axes);
    // A sphere stays round under uneven scale and takes the largest: radius 0.5 under 1, 3, 2
    // becomes 1.5.
    form.radius = std::fabs(radius) * std::max({size.x, size.y, size.z});
    form.bounds = {form.center, Vec3(form.radius)};
    return form;
}

ColliderForm ColliderForm::Capsule(const Matrix& place, const Vec3& center, float radius, float height) {
    ColliderForm form;
    form.kind = Kind::Capsule;
    form.center = Vec3(place * Vec4(center, 1));
    const Vec3 size = TakeAxes(place, form.axes);
    form.radius = std::fabs(radius) * std::max(size.x, size.z);
    // The half of the inner line, without the round ends: height 2 and radius 0.5 leave 0.5. If
    // the height is less than the two ends need, it is 0 and the capsule is a sphere.
    form.half.y = std::max(0.0f, std::fabs(height) * size.y / 2 - form.radius);
    // The inner line's reach along each world axis, and the radius around it.
    form.bounds = {form.center, glm::abs(form.axes[1]) * form.half.y + Vec3(form.radius)};
    return form;
}

float ColliderForm::Hit(const Ray& ray, float length, Vec3& normal) const {
    float distance = miss;
    switch (kind) {
        case Kind::Box:
            return HitBox(*this, ray, length, normal);
        case Kind::Sphere:
            distance = HitSphere(center, radius, ray, normal);
            break;
        case Kind::Capsule:
            distance = HitCapsule(*this, ray, normal);
            break;
        case Kind::Mesh:
            return HitTriangles(*this, ray, length, normal);
    }
    // The sphere and capsule tests know no length, so it is checked here. A miss is negative and
    // passes through unchanged.
    return distance <= length ? distance : miss;
}

bool AreTouching(const ColliderForm& a, const ColliderForm& b) {
    if (IsRound(a) && IsRound(b)) {
        const float reach = a.radius + b.radius;
        // Both sides are squared, which saves a root.
        return DistanceOfLines(a, b) <= reach * reach;
    }
    if (IsRound(a)) return BoxTouchesRound(b, a);
    if (IsRound(b)) return BoxTouchesRound(a, b);
    // A mesh is not round, so it is compared as its box; TouchesTriangles is the exact test for
    // spheres.
    return BoxesTouch(a, b);
}

bool TouchesTriangles(const MeshPlace& mesh, const Vec3& center, float radius) {
    // The sphere's box in the mesh's space, which may be larger than needed. It only picks
    // candidates, which are then measured in the world.
    const Bounds near = Bounds{center, Vec3(radius)}.Transformed(mesh.toMesh);
    TouchedTriangle touched;
    touched.mesh = &mesh;
    touched.center = center;
    touched.radius = radius;
    mesh.tree->Visit(touched, ToBullet(near.Low()), ToBullet(near.High()));
    return touched.isFound;
}

}  // namespace engine
