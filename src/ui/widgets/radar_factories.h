#pragma once
// Build the mesh of a radar chart, one class a type. All of them draw, in this order, the background, the axes and the
// series, around the pivot.

#include <array>
#include <memory>

#include "engine/reflect/enum.h"
#include "engine/text/ui_mesh.h"

struct RadarBaseData;
struct RadarDatas;

// Type1: coloured bands. Type2: open series. Type3: filled series. Type4: a dotted background. Type5: dotted, with
// coloured bands. Type6: petals.
TARN_ENUM(RadarType, uint8_t, Base, Type1, Type2, Type3, Type4, Type5, Type6)

class BaseRadarFactory {
  public:
    static std::unique_ptr<BaseRadarFactory> Create(RadarType type);
    virtual ~BaseRadarFactory() = default;

    float leastLineWidth = 0;  // that of a pixel, since thinner lines look dotted

    virtual void DrawRadar(engine::UiMesh& mesh, const engine::Rect& rect, const RadarBaseData* settings);
    virtual void DrawLine(engine::UiMesh& mesh);
    virtual void DrawAxis(engine::UiMesh& mesh);
    virtual void DrawBase(engine::UiMesh& mesh);

  protected:
    using Vec2 = engine::Vec2;
    using Quad = std::array<Vec2, 4>;

    float AngleOf(int axis) const;
    Vec2 PointAt(int axis, float share) const;  // of the radius

    Quad Segment(const Vec2& a, const Vec2& b, float width) const;
    static void AddQuad(engine::UiMesh& mesh, const Quad& corners, engine::Color32 color);
    // Fills the wedge where one segment ends and the next one begins.
    static void AddJoint(engine::UiMesh& mesh, const Quad& before, const Quad& next, engine::Color32 color);
    void AddOutline(engine::UiMesh& mesh, const std::vector<Vec2>& corners, float width,
                    engine::Color32 color) const;  // closed, with all its joints
    void AddDots(engine::UiMesh& mesh, const Vec2& a, const Vec2& b, float width,
                 engine::Color32 color) const;
    void DrawRing(engine::UiMesh& mesh, float share, float width, engine::Color32 color) const;
    void DrawBands(engine::UiMesh& mesh) const;
    void DrawDottedBase(engine::UiMesh& mesh) const;

    // For each series: its values joined by lines.
    enum class Series { Closed, Open, Filled };
    void DrawSeries(engine::UiMesh& mesh, Series kind) const;

    const RadarBaseData* radarData = nullptr;
    const RadarDatas* radarDatas = nullptr;
    Vec2 size{0, 0};
};

class RadarFactory1 : public BaseRadarFactory {
  public:
    void DrawBase(engine::UiMesh& mesh) override;
};
class RadarFactory2 : public BaseRadarFactory {
  public:
    void DrawLine(engine::UiMesh& mesh) override { DrawSeries(mesh, Series::Open); }
};
class RadarFactory3 : public BaseRadarFactory {
  public:
    void DrawLine(engine::UiMesh& mesh) override { DrawSeries(mesh, Series::Filled); }
};
class RadarFactory4 : public BaseRadarFactory {
  public:
    void DrawBase(engine::UiMesh& mesh) override { DrawDottedBase(mesh); }
};
class RadarFactory5 : public BaseRadarFactory {
  public:
    void DrawBase(engine::UiMesh& mesh) override;
};
class RadarFactory6 : public BaseRadarFactory {
  public:
    void DrawLine(engine::UiMesh& mesh) override;

  private:
    struct Petal {
        Vec2 left, tip, right;
    };
    Petal PetalAt(int axis, float value) const;
};
