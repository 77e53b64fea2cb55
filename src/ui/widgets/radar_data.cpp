/*
 * Holds the look of a radar chart and its series, and hands out colours by number. A number
 * without a colour is logged and still gives a visible one, so drawing can go on.
 */
#include "ui/widgets/radar_data.h"

#include "engine/base/console.h"

void RadarBaseData::Describe(engine::TypeBuilder<RadarBaseData>& type) {
    using T = RadarBaseData;
    type.Fields<&T::Axis, &T::ShowArrow, &T::ShowAsixMesh, &T::AxisWidth, &T::ArrowSize, &T::AxisColor,
                &T::AxisMeshColor, &T::Base, &T::Radius, &T::ItemCount, &T::ShowInternalMesh, &T::MeshColor,
                &T::InternalMeshColor, &T::MeshWidth, &T::InternalMeshWidth, &T::Colorful, &T::Layers,
                &T::LineWidth, &T::LayerColors, &T::LineColors, &T::MumRadianFactor, &T::MumRadiusFactorF,
                &T::MumRadiusFactorS, &T::MumLayerColors>();
}

void RadarBaseData::Adddata(const std::vector<RadarData>& series) {
    // Numbers follow on from the series already there: after two, the next gets 2. That number
    // also picks its line colour.
    for (const RadarData& each : series) Adddata(each);
}

namespace {

engine::Color Entry(const std::vector<engine::Color>& colors, int i, std::string_view complaint) {
    // The test for a negative number comes first, since the cast would turn it into a huge one.
    if (i >= 0 && static_cast<size_t>(i) < colors.size()) return colors[static_cast<size_t>(i)];
    engine::LogError("{0}", complaint);
    return {1, 0, 1, 1};
}

}  // namespace

engine::Color RadarBaseData::GetLineColor(int i) const {
    return Entry(LineColors, i, "Can not found lien color ,please set line colors in inspector panel.");
}

// Bands count from 0 at the centre, so 5 layers need 5 entries.
engine::Color RadarBaseData::GetLayerColor(int i) const {
    return Entry(LayerColors, i, "Can not found layer color,please set layer colors in inspector panel.");
}

engine::Color RadarBaseData::GetMumLayerColor(int i) const {
    return Entry(MumLayerColors, i,
                 "Can not found mum layer color ,please set line colors in inspector panel.");
}
