#pragma once
// What the two windows with an area map have in common: markers on its picture that scripts ask for, the hero's arrow, and a
// flag where he was sent by a tap, until he gets there. Markers are copies of patterns, which the window's template has.

#include <optional>

#include "engine/scene/component.h"
#include "engine/script/handles.h"

namespace engine {
class Button;
class Image;
class RectTransform;
}  // namespace engine
class AreaMapController;

class MapMarkers : public engine::Component {
    TARN_TYPE(MapMarkers, engine::Component, "MapMarkers")
  public:
    static void Describe(engine::TypeBuilder<MapMarkers>& type);
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;
    using Places = std::optional<std::vector<Vec3>>;

    engine::Ref<AreaMapController> areaMapCtrl;
    engine::Ref<engine::SceneObject> areaMap;  // where most markers lie: its middle is that of the picture
    engine::Ref<engine::Button> redPoint, bluePoint, greenPoint;
    engine::Ref<engine::Image> departurePoint;      // carries a button
    engine::Ref<engine::Image> pointPoint;          // the flag; a text below it shows the place
    engine::Ref<engine::SceneObject> mainRoleFlag;  // the hero's arrow

    // Entries of `positions`: {pointType = "redPoint", "bluePoint" or "greenPoint", position = Vector3}.
    void ShowPositions(const engine::script::Table& positions, engine::Transform* imgMap,
                       const std::string& type);
    void ShowDeparturePoint(const Places& positions);
    void ClearPointPoint();                               // the flag, until the next tap on the map
    bool IsStartUpdate() const { return isStartUpdate; }  // whether arrow, flag and team are kept up to date
    void SetIsStartUpdate(bool isOn) { isStartUpdate = isOn; }

    void Enabled() override;
    void Disabled() override;

  protected:
    using Markers = std::vector<engine::Ref<engine::RectTransform>>;
    explicit MapMarkers(float refreshSeconds) : refreshTime(refreshSeconds) {}

    // Both null without a pattern, a parent or a map.
    engine::RectTransform* InstantiateUI(const engine::SceneObject* pattern, engine::SceneObject* parent,
                                         const Vec2& pos) const;
    engine::RectTransform* MarkPlace(const engine::SceneObject* pattern, engine::SceneObject* parent,
                                     const Vec3& place, Markers& markers) const;
    void ListenTo(engine::Button* button, bool removesFlag);
    static void Clear(Markers& markers);
    void ClearPoints();  // positions, ways out and the flag

    bool IsDue();  // switched on, and long enough since the last time
    // Where the hero is now, if he has moved since.
    std::optional<Vec3> UpdateMainRole();
    void UpdatePointPosition();

  private:
    void UpdateActorPositionAndRotation(uint32_t uid, const Vec3& position, const engine::Quat& rotation);
    void ShowPointPosition();
    void ForgetDestination();  // he is there, or goes elsewhere
    Vec3 AutoFind(const Vec3& pos) const;

    Markers positionPointList, departureList;
    std::unordered_map<uint32_t, engine::Ref<engine::RectTransform>> actorFlagContainerMap;  // by unique id
    bool isStartUpdate = false;
    float refreshTime;  // seconds
    float lastUpdateTime = 0;
    std::optional<Vec3> lastMainRolePosition;
    Vec2 curPointPosition{0};
    engine::Ref<engine::RectTransform> imgCurPoint;
};
