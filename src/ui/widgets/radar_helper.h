#pragma once
// Fills a radar chart from a script's table, one series for each of its rows.

#include "engine/script/handles.h"
#include "ui/widgets/radar_map.h"

struct RadarDrawData {
    static void Describe(engine::TypeBuilder<RadarDrawData>& type) { type.Fields<&RadarDrawData::value>(); }
    float value = 0;
};

class RadarHelper : public engine::Component {
    TARN_TYPE(RadarHelper, engine::Component, "RadarHelper")
  public:
    static void Describe(engine::TypeBuilder<RadarHelper>& type) { type.Fields<&RadarHelper::myRadarMap>(); }
    engine::Ref<RadarMap> myRadarMap;

    // {itemCount = 3, layerCount = 1, {0.5, "0.8", 1}}
    void InjectRadarData(const engine::script::Table& obj);
};
