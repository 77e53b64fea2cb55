#pragma once
// A chart of several values around a centre, such as a character's attributes.

#include "engine/ui/graphic.h"
#include "ui/widgets/radar_data.h"
#include "ui/widgets/radar_factories.h"

class RadarMap : public engine::Graphic {
    TARN_TYPE(RadarMap, engine::Graphic, "RadarMap")
  public:
    static void Describe(engine::TypeBuilder<RadarMap>& type);

    RadarType radarType = RadarType::Base;
    struct ::RadarBaseData RadarBaseData;

    // One more series from records with a "value", or one from each list of them.
    template <class T>
    void Inject(const std::vector<T>& datas) {
        RadarBaseData.Adddata(RadarDataProxy::Convert2RD(datas));
        MarkVerticesDirty();
    }

    void FillMesh(engine::UiMesh& mesh) override;
};
