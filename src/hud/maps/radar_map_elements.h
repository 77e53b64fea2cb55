#pragma once
// What the radar shows beside the player: RadarMapManager keeps one of these for each mark, RadarMapController places them.

#include <string>

#include "engine/ui/rect_transform.h"
#include "resources/pool_asset_manager.h"

class EntityProxy;

// A point of the level, such as a way out.
class RadarMapElement {
  public:
    virtual ~RadarMapElement() = default;
    engine::Vec3 pos{0};
    engine::Ref<engine::Transform> targetTransform;  // what shows it; none while that loads
    engine::Ref<engine::RectTransform> rectTransform;

    virtual bool IsInShowArea(const engine::Vec3& max, const engine::Vec3& min) const;
    virtual void InitTargetTransform(engine::Transform* transform);
};

// An area, as large on the radar as it is.
class RadarMapRectElement : public RadarMapElement {
  public:
    engine::Vec3 maxPos{0}, minPos{0};

    void InitSize(const engine::Vec3& max, const engine::Vec3& min);
    bool IsInShowArea(const engine::Vec3& max, const engine::Vec3& min) const override;
    void InitTargetTransform(engine::Transform* transform) override;
};

// Somebody in the player's view. Once he has gone, another one of the same kind gets the mark.
class RadarMapEntityElement : public RadarMapElement {
  public:
    std::string prefabName;         // the row of its template
    PoolAssetLoadStatePtr request;  // gives the instance back

    uint32_t TargetUID() const { return targetUID; }
    void SetTargetUID(uint32_t uid);
    EntityProxy* TargetProxy() const;  // asked for each time, since proxies pass from one to the next
    void HideWindowByTransforming(bool hide);

  private:
    uint32_t targetUID = 0;
};
