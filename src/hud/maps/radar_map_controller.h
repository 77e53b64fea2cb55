#pragma once
// On the picture of the radar, the small map of the main window. The picture moves so that the hero stays in its middle; the
// window's script has it configured for each level and calls UpdateActorCoord while it is seen. The marks on it belong to
// RadarMapManager.
//
// The picture's material gets "_UVScaleOffset": how much of the texture shows, and from where on. The level's area lies
// in the middle of the texture.

#include "core/pool.h"
#include "hud/maps/map_picture.h"

namespace engine {
class Material;
class RectTransform;
class Text;
}  // namespace engine
class Actor;
class ActorProxy;
class RadarMapElement;

class RadarMapController : public engine::Component {
    TARN_TYPE(RadarMapController, engine::Component, "RadarMapController")
  public:
    static void Describe(engine::TypeBuilder<RadarMapController>& type);

    float uvWidth = 1560, uvHeight = 960;    // of the texture, in pixels
    float mapWidth = 1280, mapHeight = 720;  // of the level's area in it
    engine::Ref<engine::Text> controllingActorPosText;
    engine::Ref<engine::Transform> elementsRoot;
    engine::Ref<engine::RectTransform> elementsRootRect;
    engine::Ref<engine::Transform> mainRoleImageTransform;  // the hero's arrow

    void ConfigForRadarMap(int mapId);
    void UpdateActorCoord();
    void RefreshElementPosition(RadarMapElement* element) const;
    void ClearRadarMap();
    float PixelsPreRealMeter() const { return pixelsPreRealMeter; }

    void Created() override;
    void Started() override;
    void Destroyed() override;

  private:
    void SetArea(const engine::Vec2& low, const engine::Vec2& high);
    ActorProxy* FindFollowed();
    void UpdateMainRolePositon(const ActorProxy& proxy);
    void PanTo(const engine::Vec3& place) const;
    void ShowPart(const engine::Vec4& scaleAndOffset) const;

    engine::Vec2 scale_{0};  // of the level's area against the texture
    engine::Vec2 minWorldPos{0}, maxWorldPos{0};
    engine::Ref<engine::RawImage> mapImage;
    std::shared_ptr<engine::Material> material;
    MapPicture picture_;
    float materialScaleXY = 0.2f;                 // how much of the texture shows
    float rectRealWidth = 0, rectRealHeight = 0;  // metres; 0: the level has no map
    float pixelsPreRealMeter = 0;
    PoolRef<Actor> controllingActor;
    bool isLost_ = false;  // nobody is there to be followed, which the log has heard
    int serverCoordX = 0, serverCoordY = 0;
    engine::Quat lastRotation = engine::noRotation;
};
