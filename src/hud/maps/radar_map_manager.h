#pragma once
// The marks on the radar: ways out and safe areas of the level, and those in the player's view whom the scripts ask for. The
// marks of those who have gone are used again, and until then wait out of sight.

#include <deque>

#include "core/singleton.h"
#include "engine/base/ordered_map.h"
#include "hud/maps/radar_map_elements.h"

class Actor;
class RadarMapController;

class RadarMapManager : public VoskSingleton<RadarMapManager> {
    TARN_TYPE(RadarMapManager, VoskSingleton, "RadarMapManager")
  public:
    RadarMapController* RadarMapCtrl() const { return radarMapCtrl.Get(); }
    void BindRadarMapCtrl(RadarMapController* ctrl);
    void UnbindRadarMapCtrl() { radarMapCtrl = nullptr; }

    // --- Of the level, once it is there
    void ShowDeparturePointElements();
    void ShowSafeAreaPointElements();
    void CreateRadarMapStaticElement(const std::shared_ptr<RadarMapElement>& element,
                                     const std::string& templateName);
    void ClearMapStaticElements();

    // --- Of somebody, by his unique id
    void ShowRadarMapTeamMemberElement(uint32_t roleUid);
    void ShowRadarMapElement(uint32_t uid, Actor* actor);  // as what he is to the player
    void CreateRadarMapElement(uint32_t uid, const std::string& templateName);
    void HideRadarMapElement(uint32_t uid);
    void RefreshRadarMapElementPos(RadarMapEntityElement* element) const;

    void ClearRadarMapElements();  // all of them
    void CustomLateUpdate();       // once a frame, after the camera

  private:
    using EntityElement = std::shared_ptr<RadarMapEntityElement>;
    void CancelLoad(uint32_t uid);
    void OnElementLoaded(uint32_t uid, const std::string& templateName, const std::string& canvasRoot,
                         engine::SceneObject* object);
    void Register(const EntityElement& element, uint32_t uid);

    engine::Ref<RadarMapController> radarMapCtrl;
    std::vector<std::shared_ptr<RadarMapElement>> mapStaticElements;
    std::vector<PoolAssetLoadStatePtr> loadRadarMapStaticElementMap;
    engine::OrderedMap<uint32_t, PoolAssetLoadStatePtr> radarElementLoaderList;  // on their way
    engine::OrderedMap<uint32_t, EntityElement> radarMapEntityElementMap;
    engine::HashMap<std::string, std::deque<EntityElement>> wastedElementQueue;  // by template
    float refreshCD = 0.05f;                                                     // seconds
    float lastRefreshTime = 0;
};
