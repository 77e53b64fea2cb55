/*
 * Builds the mesh of a radar chart out of coloured quads around the point (0, 0). Create picks the
 * factory for a type, and DrawRadar keeps pointers to the settings and series, then draws
 * background, axes and series in that order, so that later parts lie on top. The derived factories
 * replace single steps and share the geometry helpers. These helpers read radarData, so they work
 * only once DrawRadar has set it.
 */
#include "ui/widgets/radar_factories.h"

#include <cmath>

#include "engine/base/console.h"
#include "ui/widgets/radar_data.h"

using engine::Color32;
using engine::UiMesh;
using engine::Vec2;

// A value outside the enum gives a null pointer.
std::unique_ptr<BaseRadarFactory> BaseRadarFactory::Create(RadarType type) {
    switch (type) {
        case RadarType::Base:
            return std::make_unique<BaseRadarFactory>();
        case RadarType::Type1:
            return std::make_unique<RadarFactory1>();
        case RadarType::Type2:
            return std::make_unique<RadarFactory2>();
        case RadarType::Type3:
            return std::make_unique<RadarFactory3>();
        case RadarType::Type4:
            return std::make_unique<RadarFactory4>();
        case RadarType::Type5:
            return std::make_unique<RadarFactory5>();
        case RadarType::Type6:
            return std::make_unique<RadarFactory6>();
    }
    return nullptr;
}

void BaseRadarFactory::DrawRadar(UiMesh& mesh, const engine::Rect& rect, const RadarBaseData* settings) {
    constexpr int most = 1000;  // axes and rings; scripts can set them
    // Angles are divided by the number of axes, so there must be at least one. Layers may be 0 or
    // less: the loops over rings then do not run.
    if (!settings || settings->ItemCount < 1) return;
    if (settings->ItemCount > most || settings->Layers > most)
        return engine::LogError("A radar chart has {0} axes and {1} rings", settings->ItemCount,
                                settings->Layers);
    radarData = settings;
    radarDatas = &settings->Getdata();
    size = {rect.width, rect.height};
    DrawBase(mesh);
    DrawAxis(mesh);
    DrawLine(mesh);
}

// --- Geometry

float BaseRadarFactory::AngleOf(int axis) const {
    // With 6 axes, axis 1 lies at 60 degrees. Axis 6 comes round to axis 0 again, which the loops
    // that go one step further use to close a ring.
    return static_cast<float>(axis) * 2 * engine::pi / static_cast<float>(radarData->ItemCount);
}

// With a radius of 80 and 6 axes, half the way along axis 1 is about (20, 34.6).
Vec2 BaseRadarFactory::PointAt(int axis, float share) const {
    return Vec2(std::cos(AngleOf(axis)), std::sin(AngleOf(axis))) * radarData->Radius * share;
}

// Gives the corners as start and end on one side, then end and start on the other; AddJoint
// depends on this order. The side vector points upwards for lines to the left and to the right
// alike, so corners 0 and 1 stay on the upper side. Thin lines are widened to leastLineWidth, but
// a width or length of 0 yields a quad without area and avoids dividing by zero.
BaseRadarFactory::Quad BaseRadarFactory::Segment(const Vec2& a, const Vec2& b, float width) const {
    const Vec2 way = b - a;
    const float length = glm::length(way);
    Vec2 aside{0, 0};
    if (length > 0 && width > 0) {
        aside = (way.x > 0 ? Vec2(-way.y, way.x) : Vec2(way.y, -way.x)) *
                (std::max(width, leastLineWidth) / 2 / length);
    }
    return {a + aside, b + aside, b - aside, a - aside};
}

void BaseRadarFactory::AddQuad(UiMesh& mesh, const Quad& corners, Color32 color) {
    engine::UiVertex vertices[4];
    for (size_t i = 0; i < 4; ++i) vertices[i] = {engine::Vec3(corners[i], 0), color};
    mesh.AddQuad(vertices);
}

// Two lines that meet at an angle leave a wedge open between their ends. This covers it with the
// end corners of the first and the start corners of the second.
void BaseRadarFactory::AddJoint(UiMesh& mesh, const Quad& before, const Quad& next, Color32 color) {
    AddQuad(mesh, {before[1], next[0], before[2], next[3]}, color);
}

void BaseRadarFactory::AddOutline(UiMesh& mesh, const std::vector<Vec2>& corners, float width,
                                  Color32 color) const {
    std::vector<Quad> lines;
    for (size_t i = 0; i < corners.size(); ++i) {
        lines.push_back(Segment(corners[i], corners[(i + 1) % corners.size()], width));
        AddQuad(mesh, lines.back(), color);
    }
    // Joints come after all the lines, because the last one needs the first line again.
    for (size_t i = 0; i < lines.size(); ++i) AddJoint(mesh, lines[i], lines[(i + 1) % lines.size()], color);
}

void BaseRadarFactory::AddDots(UiMesh& mesh, const Vec2& a, const Vec2& b, float width, Color32 color) const {
    constexpr float dash = 7, gap = 2;
    const float length = glm::length(b - a);
    if (length <= gap) return;
    const Vec2 way = (b - a) / length;
    // A rest of 2 or less is left empty, and the last dash is cut at the end. A length of 20 gets
    // dashes from 0 to 7 and 9 to 16; a length of 24 gets another from 18 to 24.
    for (float at = 0; length - at > gap; at += dash + gap)
        AddQuad(mesh, Segment(a + way * at, a + way * std::min(at + dash, length), width), color);
}

// --- The background

// Once round and one segment more, so that the seam is joined, too.
void BaseRadarFactory::DrawRing(UiMesh& mesh, float share, float width, Color32 color) const {
    Quad before{};
    for (int k = 0; k <= radarData->ItemCount; ++k) {
        const Quad line = Segment(PointAt(k, share), PointAt(k + 1, share), width);
        AddQuad(mesh, line, color);
        if (k > 0) AddJoint(mesh, before, line, color);
        before = line;
    }
}

void BaseRadarFactory::DrawBase(UiMesh& mesh) {
    if (!radarData->Base) return;
    DrawRing(mesh, 1, radarData->MeshWidth, radarData->MeshColor);
    if (!radarData->ShowInternalMesh) return;
    // The outer ring is already drawn, so 5 layers add rings at 0.2, 0.4, 0.6 and 0.8.
    for (int j = 1; j < radarData->Layers; ++j)
        DrawRing(mesh, static_cast<float>(j) / static_cast<float>(radarData->Layers),
                 radarData->InternalMeshWidth, radarData->InternalMeshColor);
}

void BaseRadarFactory::DrawBands(UiMesh& mesh) const {
    if (!radarData->Colorful) return;
    for (int j = 1; j <= radarData->Layers; ++j) {
        // The innermost band starts at 0, where its two inner corners meet in the centre and the
        // quad becomes a triangle.
        const float inner = static_cast<float>(j - 1) / static_cast<float>(radarData->Layers);
        const float outer = static_cast<float>(j) / static_cast<float>(radarData->Layers);
        const Color32 color = radarData->GetLayerColor(j - 1);
        for (int k = 0; k <= radarData->ItemCount; ++k)
            AddQuad(mesh,
                    {PointAt(k, outer), PointAt(k, inner), PointAt(k + 1, inner), PointAt(k + 1, outer)},
                    color);
    }
}

void BaseRadarFactory::DrawDottedBase(UiMesh& mesh) const {
    if (!radarData->Base) return;
    const auto drawRing = [&](float share, float width, Color32 color) {
        for (int k = 0; k <= radarData->ItemCount; ++k)
            AddDots(mesh, PointAt(k, share), PointAt(k + 1, share), width, color);
    };
    drawRing(1, radarData->MeshWidth, radarData->MeshColor);
    if (!radarData->ShowInternalMesh) return;
    for (int j = 1; j < radarData->Layers; ++j)
        drawRing(static_cast<float>(j) / static_cast<float>(radarData->Layers), radarData->InternalMeshWidth,
                 radarData->InternalMeshColor);
}

void RadarFactory1::DrawBase(UiMesh& mesh) {
    // The bands go first so that the rings stay visible on them. They depend on Colorful, not on
    // Base, and are drawn even without rings.
    DrawBands(mesh);
    BaseRadarFactory::DrawBase(mesh);
}

void RadarFactory5::DrawBase(UiMesh& mesh) {
    // Unlike in RadarFactory1, switching off Base takes the bands away, too.
    if (!radarData->Base) return;
    DrawDottedBase(mesh);
    DrawBands(mesh);
}

// --- The axes

void BaseRadarFactory::DrawAxis(UiMesh& mesh) {
    const RadarBaseData& data = *radarData;
    if (data.Axis) {
        // These lines span the chart's rectangle, whatever the radius is.
        const Vec2 right{size.x / 2, 0}, top{0, size.y / 2};
        AddQuad(mesh, Segment(-right, right, data.AxisWidth), data.AxisColor);
        AddQuad(mesh, Segment(-top, top, data.AxisWidth), data.AxisColor);
        if (data.ShowArrow) {
            // An ArrowSize of 4 makes a head 8 wide and 6.92 long, beyond the end of the line. The
            // fourth corner lies in the middle of its base, so the quad looks like a triangle.
            const float half = data.ArrowSize, length = 1.73f * half;
            AddQuad(mesh, {right + Vec2(0, half), right + Vec2(length, 0), right + Vec2(0, -half), right},
                    data.AxisColor);
            AddQuad(mesh, {top + Vec2(-half, 0), top + Vec2(0, length), top + Vec2(half, 0), top},
                    data.AxisColor);
        }
    }
    if (!data.ShowAsixMesh) return;
    for (int k = 0; k < data.ItemCount; ++k)
        AddQuad(mesh, Segment({0, 0}, PointAt(k, 1), data.AxisWidth), data.AxisMeshColor);
}

// --- The series

void BaseRadarFactory::DrawLine(UiMesh& mesh) {
    DrawSeries(mesh, Series::Closed);
}

void BaseRadarFactory::DrawSeries(UiMesh& mesh, Series kind) const {
    constexpr float fillAlpha = 0.6f;
    for (const auto& [number, series] : radarDatas->datas) {
        const std::vector<float>& values = series.keypoints;
        const engine::Color color = radarData->GetLineColor(number);
        engine::Color fill = color;
        fill.a = fillAlpha;
        // An open series leaves out the line from its last value back to the first. The number of
        // values decides, not that of the axes: three values on 6 axes close from axis 2 straight
        // to axis 0. Without values the loop does not run, so nothing is divided by a count of 0.
        const int count = static_cast<int>(values.size()), lines = kind == Series::Open ? count - 1 : count;
        Quad before{};
        for (int k = 0; k < lines; ++k) {
            const int next = (k + 1) % count;
            const Vec2 from = PointAt(k, values[static_cast<size_t>(k)]);
            const Vec2 to = PointAt(next, values[static_cast<size_t>(next)]);
            // A triangle to the centre, written as a quad with one corner twice. It goes in before
            // its line, which would otherwise be tinted by it.
            if (kind == Series::Filled) AddQuad(mesh, {from, to, Vec2(0, 0), from}, fill);
            const Quad line = Segment(from, to, radarData->LineWidth);
            AddQuad(mesh, line, color);
            if (k > 0) AddJoint(mesh, before, line, color);
            before = line;
        }
    }
}

// Finds the two shoulders and the tip of a petal. With 6 axes, a MumRadianFactor of 0.5 puts the
// shoulders 30 degrees to either side, where they meet those of the neighbours. The value scales
// both lengths, so 0 shrinks the petal to the centre.
RadarFactory6::Petal RadarFactory6::PetalAt(int axis, float value) const {
    const float aside =
        radarData->MumRadianFactor * 2 * engine::pi / static_cast<float>(radarData->ItemCount);
    const auto at = [](float angle, float length) { return Vec2(std::cos(angle), std::sin(angle)) * length; };
    const float angle = AngleOf(axis), shoulder = radarData->GetMumRadiusS() * value;
    return {at(angle - aside, shoulder), at(angle, radarData->GetMumRadiusF() * value),
            at(angle + aside, shoulder)};
}

// The first series are petals, each further one the band around those before it.
void RadarFactory6::DrawLine(UiMesh& mesh) {
    const std::vector<float>* inner = nullptr;
    for (const auto& [number, series] : radarDatas->datas) {
        const Color32 line = radarData->GetLineColor(number), fill = radarData->GetMumLayerColor(number);
        for (size_t k = 0; k < series.keypoints.size(); ++k) {
            const auto [left, tip, right] = PetalAt(static_cast<int>(k), series.keypoints[k]);
            if (!inner) {
                AddQuad(mesh, {left, tip, right, Vec2(0, 0)}, fill);
                AddOutline(mesh, {left, tip, right, {0, 0}}, radarData->LineWidth, line);
                continue;
            }
            // Values are not added up: 0.4 and then 0.7 fill the part from 0.4 to 0.7. Where the
            // series before has no value, 0 stands in and the band reaches to the centre.
            const Petal below = PetalAt(static_cast<int>(k), k < inner->size() ? (*inner)[k] : 0);
            // The band is split at the tips into a left and a right quad, while the outline runs
            // once around both.
            AddQuad(mesh, {left, below.left, below.tip, tip}, fill);
            AddQuad(mesh, {tip, right, below.right, below.tip}, fill);
            AddOutline(mesh, {below.left, left, tip, right, below.right, below.tip}, radarData->LineWidth,
                       line);
        }
        inner = &series.keypoints;
    }
}
