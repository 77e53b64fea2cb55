/*
 * Draws a ribbon along the path an object has taken. Each step ages the points, drops old ones
 * from the front and lays or moves the newest at the object, then refits the bounds. Collect turns
 * the remaining points into quads that face the eye. Enabled trails stand in one shared list,
 * which UpdateAll walks.
 */
#include "engine/particles/trail_renderer.h"

#include <algorithm>

#include "engine/particles/particle_system.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr std::ptrdiff_t mostPoints = 1000;  // of one that keeps them for long; the oldest go

// Allocated once and never freed, so the list outlives static destruction.
std::vector<TrailRenderer*>& LiveTrails() {
    static auto* live = new std::vector<TrailRenderer*>;
    return *live;
}

}  // namespace

void TrailRenderer::Describe(TypeBuilder<TrailRenderer>& type) {
    type.Fields<&TrailRenderer::time, &TrailRenderer::minVertexDistance, &TrailRenderer::width,
                &TrailRenderer::widthOverLength, &TrailRenderer::color, &TrailRenderer::emitting>();
}

TrailRenderer::TrailRenderer() {
    castsShadows = receivesShadows = false;
}

void TrailRenderer::Enabled() {
    bounds_ = {GetTransform()->Position(), zero3};
    Renderer::Enabled();
    LiveTrails().push_back(this);
}

// Dropping the points keeps a later Enabled from drawing a strip from the old place to the new
// one.
void TrailRenderer::Disabled() {
    Renderer::Disabled();
    std::erase(LiveTrails(), this);
    points_.clear();
}

void TrailRenderer::Clear() {
    points_.clear();
}

// Simulate must not enable or disable trails, as changing the list would invalidate this loop.
void TrailRenderer::UpdateAll(float seconds) {
    for (TrailRenderer* trail : LiveTrails()) trail->Simulate(seconds);
}

void TrailRenderer::Simulate(float seconds) {
    const bool hadAny = !points_.empty();
    for (Point& point : points_) point.age += seconds;
    // Points lie oldest first, so everything before the first young one has expired.
    const auto young =
        std::find_if(points_.begin(), points_.end(), [this](const Point& point) { return point.age < time; });
    // The later of the two iterators satisfies both limits: with 1200 points of which 150 expired,
    // 200 go.
    const auto room = points_.end() - std::min<std::ptrdiff_t>(std::ssize(points_), mostPoints);
    points_.erase(points_.begin(), std::max(young, room));
    if (emitting) {
        const Vec3 at = GetTransform()->Position();
        // The last point goes with the object until it is far enough from the one before.
        const bool isFar =
            points_.size() < 2 || Distance(points_[points_.size() - 2].position, at) >= minVertexDistance;
        if (isFar) {
            points_.push_back({at, 0});
        } else {
            points_.back() = {at, 0};
        }
    }
    // The step that loses the last point still passes, so the bounds shrink back to the object.
    if (!hadAny && points_.empty()) return;
    bounds_ = {points_.empty() ? GetTransform()->Position() : points_[0].position, zero3};
    for (const Point& point : points_) bounds_.Include(point.position);
    bounds_.extents += Vec3(width / 2);
    BoundsChanged();
}

void TrailRenderer::Collect(DrawList& list) {
    if (points_.size() < 2) return;
    Prepare(entry_, 0);
    // The points are already in world space, so no matrix may apply; the old pointer serves for
    // sorting instead.
    entry_.sortedBy = std::exchange(entry_.toWorld, nullptr);
    if (!entry_.material) entry_.material = DefaultParticleMaterial();
    const size_t pieces = points_.size() - 1;
    const std::span<QuadVertex> corners = list.AddQuads(entry_, pieces);
    const auto edge = [&](size_t point, QuadVertex& low, QuadVertex& high) {
        const Vec3& at = points_[point].position;
        const Vec3 along =
            points_[std::min(point + 1, pieces)].position - points_[point > 0 ? point - 1 : 0].position;
        // Runs from 1 at the oldest point to 0 at the newest: of five points, the second gets
        // 0.75.
        const float back = 1 - static_cast<float>(point) / static_cast<float>(pieces);
        const float share = widthOverLength.keys.empty() ? 1 : widthOverLength.Evaluate(back);
        // Perpendicular to both the path and the line from the eye, which turns the ribbon's flat
        // side to the viewer.
        const Vec3 side = Normalized(glm::cross(along, at - list.View().eye)) * (width / 2 * share);
        const uint32_t tint = PackColor(color.Evaluate(back));
        low = {at - side, tint, {back, 0}};
        high = {at + side, tint, {back, 1}};
    };
    // Each edge is computed once and carried over, so neighbouring quads share it without a gap.
    // Corners go round the quad: low, next low, next high, high.
    QuadVertex low, high;
    edge(0, low, high);
    for (size_t i = 0; i < pieces; ++i) {
        corners[i * 4] = low;
        corners[i * 4 + 3] = high;
        edge(i + 1, low, high);
        corners[i * 4 + 1] = low;
        corners[i * 4 + 2] = high;
    }
}

}  // namespace engine
