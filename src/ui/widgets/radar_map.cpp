/*
 * Draws the chart by handing its data to a factory picked by radarType, and opens the chart and
 * its data to scripts. A factory lives for one FillMesh only, so nothing is kept in it between
 * redraws.
 */
#include "ui/widgets/radar_map.h"

#include "engine/script/binder.h"

void RadarMap::Describe(engine::TypeBuilder<RadarMap>& type) {
    type.Fields<&RadarMap::radarType, &RadarMap::RadarBaseData>();
}

void RadarMap::FillMesh(engine::UiMesh& mesh) {
    const auto factory = BaseRadarFactory::Create(radarType);
    // A type without a factory leaves the mesh as it came.
    if (!factory) return;
    // Must be set before DrawRadar. At 2 pixels a unit, the thinnest line is 0.5 units wide.
    factory->leastLineWidth = 1 / PixelsPerUnit();
    factory->DrawRadar(mesh, Rectangle()->LocalRect(), &RadarBaseData);
}

void BindRadarMap(engine::script::Binder& binder) {
    using T = ::RadarBaseData;
    binder.Class<RadarMap>().Methods<&RadarMap::MarkVerticesDirty>();  // once its data has changed
    using engine::script::Overload;
    binder.Class<RadarData>()
        .Constructor<>()
        .Constructor<int32_t, std::vector<float>>()
        .Constructor<std::vector<float>>()
        .Method("AddData", &RadarData::AddData);
    binder.Class<T>()
        .Method("Adddata", Overload<RadarData>(&T::Adddata))
        .Method("Adddata", Overload<const std::vector<RadarData>&>(&T::Adddata))
        .Methods<&T::RemoveAllData, &T::GetLineColor, &T::GetLayerColor, &T::GetMumLayerColor,
                 &T::GetMumRadiusF, &T::GetMumRadiusS>();
}
