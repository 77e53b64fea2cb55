#pragma once
// On the picture of the area map, which shows a whole level. Its window's script has it configured for a level. A tap on
// ground that one can walk on sends off whoever the player steers.
//
// Area positions count in units from the middle of the picture; the level's area lies in the middle of it, uvWidth by
// uvHeight units large.

#include "engine/ui/image.h"
#include "hud/maps/map_picture.h"
#include "ui/input/pointer_methods.h"

class AreaMapController : public engine::Component, public PointerMethods<AreaMapController> {
    TARN_TYPE(AreaMapController, engine::Component, "AreaMapController")
  public:
    static void Describe(engine::TypeBuilder<AreaMapController>& type);
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;

    int imageWidth = 1560, imageHeight = 960;
    int uvWidth = 1280, uvHeight = 720;
    float maxOffset = 5;  // a finger that moves farther doesn't tap
    bool isCanClick = true;

    // The level's area as the map table has it: x and z.
    Vec2 realAreaSize{0};
    Vec3 mapCenterPos{0};
    Vec2 RealMinPox() const { return realMin; }
    void SetRealMinPox(const Vec2& low) { realMin = low; }
    Vec2 RealMaxPox() const { return realMax; }
    void SetRealMaxPox(const Vec2& high) { realMax = high; }

    void ConfigForAreaMap(int mapId);
    void ClearAreaMap() { picture_.Release(); }

    // The ratios are shares: of the picture from its middle, and of the area from its lower left corner.
    Vec2 GetAreaPosFromWorldPos(const Vec3& pos) const;
    Vec2 GetAreaPosFromWorldPosRatio(const Vec3& pos) const;
    Vec3 GetWorldPosFromAreaPos(const Vec2& p) const;  // on height 0; zero outside of the area
    Vec3 GetWorldPosFromAreaPosRatio(const Vec2& p) const;
    bool IsValidArea(const Vec2& vec) const;  // lies in the level's area

    // The first is called for a tap where nobody can walk, the second for every touch that ends on the picture.
    void SetPointCallback(engine::script::Table luaTable, engine::script::Function luaFunc);
    void OnClickScreen(engine::script::Table luaTable, engine::script::Function luaFunc);
    void OnPointerDown(engine::UiEvent& eventData);
    void OnPointerUp(engine::UiEvent& eventData);

    void Started() override { mapImage = GetComponent<engine::RawImage>(); }
    void Destroyed() override { ClearAreaMap(); }

  private:
    void ShowPicture(const struct VoskStaticDataMapEle& row);
    void ShowHalves(const std::string& path) const;  // none for an empty path
    void GoTo(const Vec2& point) const;

    Vec2 realMin{0}, realMax{0};
    Vec2 pressdownPos{0};
    engine::Ref<engine::RawImage> mapImage;
    MapPicture picture_;
    engine::script::Table luaCtrl, luaCtrl1;
    engine::script::Function pointCallback, clickScreen;
};
