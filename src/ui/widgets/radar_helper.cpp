/*
 * Fills a chart from a script's table. The old series go first, then each row becomes one list of
 * records that the chart adds by Inject, which also marks the mesh for redrawing.
 */
#include "ui/widgets/radar_helper.h"

#include "core/log.h"
#include "engine/base/text.h"
#include "engine/script/binder.h"

using engine::script::Table;

void RadarHelper::InjectRadarData(const Table& obj) {
    if (!myRadarMap) return LogMgr::LogErrorFormat("{0} has no chart to fill", DisplayText());
    myRadarMap->RadarBaseData.RemoveAllData();
    myRadarMap->MarkVerticesDirty();
    const int itemCount = obj.Get<int>("itemCount"), layerCount = obj.Get<int>("layerCount");
    // Script rows count from 1, and the smaller number wins: layerCount = 3 with two rows reads
    // two.
    for (int layer = 1; layer <= std::min(layerCount, obj.Length()); ++layer) {
        const auto values = obj.Get<Table>(layer);
        std::vector<RadarDrawData> series;
        for (int i = 1; i <= std::min(itemCount, values.Length()); ++i) {
            // Text that is no number becomes 0 instead of being skipped, so later values keep
            // their axis.
            series.push_back({engine::ParseNumber<float>(values.Get<std::string>(i)).value_or(0)});
        }
        myRadarMap->Inject(series);
    }
}

void BindRadarHelper(engine::script::Binder& binder) {
    binder.Class<RadarDrawData>().Constructor<>().Factory([](float value) { return RadarDrawData{value}; });
    binder.Class<RadarHelper>().Methods<&RadarHelper::InjectRadarData>();
}
