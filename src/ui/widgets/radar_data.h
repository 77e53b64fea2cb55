#pragma once
// What a radar chart shows, and how. A value is a share of the chart's radius, normally from 0 to 1.

#include <map>
#include <stdexcept>

#include "engine/reflect/type_info.h"

// A series: one value for each axis, counter-clockwise from the right.
struct RadarData {
    RadarData() = default;
    RadarData(int32_t seriesId, std::vector<float> values) : id(seriesId), keypoints(std::move(values)) {}
    explicit RadarData(std::vector<float> values) : keypoints(std::move(values)) {}
    static void Describe(engine::TypeBuilder<RadarData>& type) {
        type.Fields<&RadarData::id, &RadarData::keypoints>();
    }
    void AddData(float value) { keypoints.push_back(value); }

    int32_t id = 0;
    std::vector<float> keypoints;
};

struct RadarDatas {
    std::map<int32_t, RadarData> datas;  // numbered from 0 in the order of their coming
    void Add(RadarData series) { datas.emplace(static_cast<int32_t>(datas.size()), std::move(series)); }
};

struct RadarBaseData {
    using Color = engine::Color;
    static void Describe(engine::TypeBuilder<RadarBaseData>& type);

    bool Axis = false;         // lines along x and y
    bool ShowArrow = false;    // at their ends
    bool ShowAsixMesh = true;  // spokes from the centre
    float AxisWidth = 2, ArrowSize = 4;
    Color AxisColor{0, 0, 0, 1}, AxisMeshColor{0, 1, 1, 1};

    bool Base = true;  // the outer polygon, and with it the inner rings
    float Radius = 80;
    int32_t ItemCount = 6;  // axes
    bool ShowInternalMesh = true;
    Color MeshColor{0.5f, 0.5f, 0.5f, 1}, InternalMeshColor{1, 1, 0, 1};
    float MeshWidth = 2, InternalMeshWidth = 1;

    bool Colorful = true;  // fills the bands between the rings, where the chart's type does so
    int32_t Layers = 5;    // rings
    float LineWidth = 2;   // of a series
    std::vector<Color> LayerColors, LineColors;

    // Petals: half their width as a share of the way to the next axis, how far their tips and shoulders reach.
    float MumRadianFactor = 0, MumRadiusFactorF = 0, MumRadiusFactorS = 0;
    std::vector<Color> MumLayerColors;

    RadarDatas datas;
    void Adddata(RadarData series) { datas.Add(std::move(series)); }
    void Adddata(const std::vector<RadarData>& series);
    void RemoveAllData() { datas.datas.clear(); }
    const RadarDatas& Getdata() const { return datas; }

    // A missing colour is reported and shows as magenta.
    Color GetLineColor(int i) const;
    Color GetLayerColor(int i) const;
    Color GetMumLayerColor(int i) const;
    float GetMumRadiusF() const { return Radius * MumRadiusFactorF; }
    float GetMumRadiusS() const { return Radius * MumRadiusFactorS; }
};

// Makes a series of described records: their fields "value".
struct RadarDataProxy {
    template <class T>
    static RadarData Convert2RD(const std::vector<T>& list) {
        RadarData series;
        const engine::FieldInfo* field = engine::TypeOf<T>().FindField("value");
        if (!field) return series;
        if (field->type->kind != engine::ValueKind::Float)
            throw std::invalid_argument("the value of a radar chart must be a float");
        for (const T& record : list) series.AddData(*static_cast<const float*>(field->In(&record)));
        return series;
    }
    template <class T>
    static std::vector<RadarData> Convert2RD(const std::vector<std::vector<T>>& lists) {
        std::vector<RadarData> all;
        for (const auto& list : lists) all.push_back(Convert2RD(list));
        return all;
    }
};
