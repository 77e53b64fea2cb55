/*
 * Builds the markers as two families of components. Areas answer questions about their extent
 * through virtual methods, which box and sphere override; groups collect the areas in their part
 * of the scene tree and add numbers to them. Obstacles stand apart from both: NavigationObstacle
 * holds a shape, and MapInfoAttachDynaBlock turns such shapes into a list of covered grid cells.
 * Most types are plain data with defaults, filled through Describe.
 */
#pragma once
// Markers that designers place in a level: areas, groups of them with their numbers, obstacles, sounds. The tools
// that write the server's map read them; the running game uses the sound and the numbers of the layers only.

#include <cstdint>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"
#include "world/events/map_block_event_area.h"
#include "world/records/places.h"

namespace engine {
class Collider;
class Light;
}  // namespace engine

class MapInfoBase : public engine::Component {
    TARN_TYPE(MapInfoBase, engine::Component, "MapInfoBase")
  public:
    // A marker counts as valid unless its type says otherwise; box and sphere do so for negative
    // measures.
    virtual bool IsInvalid() const { return false; }

    // Of its direct children that have one, in their order.
    template <class T>
    std::vector<T*> GetChildrenComponents() const {
        // A child adds one entry at most, and children without a T leave no gap, so positions in
        // the result need not match positions among the children. The components still belong to
        // their scene objects.
        std::vector<T*> found;
        for (engine::SceneObject* child : Owner()->Children()) {
            if (T* component = child->GetComponent<T>()) found.push_back(component);
        }
        return found;
    }
};

TARN_ENUM(MapInfoAttachmentType, int32_t, Patrol)

struct MapInfoAttachment {
    static void Describe(engine::TypeBuilder<MapInfoAttachment>& type);
    MapInfoAttachmentType type = MapInfoAttachmentType::Patrol;
    int param1 = 0;
};

// An area without a shape: its place and direction come from the transform, and its half sizes are
// 0.
class MapInfoArea : public MapInfoBase {
    TARN_TYPE(MapInfoArea, MapInfoBase, "MapInfoArea")
  public:
    static void Describe(engine::TypeBuilder<MapInfoArea>& type);
    uint16_t count = 0;
    uint32_t localID = 0;
    std::vector<MapInfoAttachment> attachments;

    engine::Vec3 GetCenter() const;
    virtual float GetXHalfSize() const { return 0; }
    virtual float GetZHalfSize() const { return 0; }
    // Accepts any point unless a derived type overrides it, as MapInfoSphereArea does.
    virtual bool IsInArea(engine::Vec3 point) const { return true; }
    virtual float GetDir() const;  // radians against the x axis, counter-clockwise seen from above
};

class MapInfoBoxArea : public MapInfoArea {
    TARN_TYPE(MapInfoBoxArea, MapInfoArea, "MapInfoBoxArea")
  public:
    static void Describe(engine::TypeBuilder<MapInfoBoxArea>& type);
    // Full edge lengths, not halves.
    engine::Vec3 size{0};

    // The corners lie along the world axes; the object's rotation does not enter. A centre of (10,
    // 0, 10) and a size of (4, 2, 6) give (8, -1, 7) here and (12, 1, 13) from GetMax.
    engine::Vec3 GetMin() const { return GetCenter() - size * 0.5f; }
    engine::Vec3 GetMax() const { return GetCenter() + size * 0.5f; }
    // One negative edge is enough; a size of 0 is still valid.
    bool IsInvalid() const override { return size.x < 0 || size.y < 0 || size.z < 0; }
    float GetXHalfSize() const override { return size.x / 2; }
    float GetZHalfSize() const override { return size.z / 2; }
};

class MapInfoSphereArea : public MapInfoArea {
    TARN_TYPE(MapInfoSphereArea, MapInfoArea, "MapInfoSphereArea")
  public:
    static void Describe(engine::TypeBuilder<MapInfoSphereArea>& type);
    float radius = 0;

    bool IsInvalid() const override { return radius < 0; }
    float GetXHalfSize() const override { return radius; }
    float GetZHalfSize() const override { return radius; }
    // The squared distance counts against the radius itself, as the server's map does.
    bool IsInArea(engine::Vec3 point) const override;
};

// Plays the sound of its surroundings.
class MapInfoWwiseSound : public MapInfoSphereArea {
    TARN_TYPE(MapInfoWwiseSound, MapInfoSphereArea, "MapInfoWwiseSound")
  public:
    static void Describe(engine::TypeBuilder<MapInfoWwiseSound>& type);
    // If empty, Started only logs a warning and no event is posted.
    std::string bankName;
    std::string eventName;

    void Started() override;
    void Destroyed() override;
};

// Adds nothing to MapInfoArea, so its half sizes stay 0; the type itself tells points from areas
// with a shape.
class MapInfoPointArea : public MapInfoArea {
    TARN_TYPE(MapInfoPointArea, MapInfoArea, "MapInfoPointArea")
};

class MapInfoCustomPoint : public MapInfoPointArea {
    TARN_TYPE(MapInfoCustomPoint, MapInfoPointArea, "MapInfoCustomPoint")
  public:
    TARN_CLASS_ENUM(CustomType, int32_t, ManualSpawnNpc, ManualSpawnDoodad, PlaneEntrance, Misc)
    struct CustomData {
        static void Describe(engine::TypeBuilder<CustomData>& type);
        CustomType type = CustomType::ManualSpawnNpc;
        int templateId = 0;
    };
    static void Describe(engine::TypeBuilder<MapInfoCustomPoint>& type);
    // One point may carry several entries, each with its own type and template id.
    std::vector<CustomData> customData;
};

class MapInfoManualBlockModifier : public MapInfoPointArea {
    TARN_TYPE(MapInfoManualBlockModifier, MapInfoPointArea, "MapInfoManualBlockModifier")
  public:
    static void Describe(engine::TypeBuilder<MapInfoManualBlockModifier>& type);
    bool Obstacle = false;
    bool ObstacleRestrict = false;
};

class MapInfoAreaGroup : public MapInfoBase {
    TARN_TYPE(MapInfoAreaGroup, MapInfoBase, "MapInfoAreaGroup")
  public:
    // Searches the scene tree at each call and keeps nothing, so areas added or removed in the
    // editor show up in the next result.
    std::vector<MapInfoArea*> GetAllAreas() const { return Owner()->GetComponentsInChildren<MapInfoArea>(); }
};

class MapInfoGridLayer : public MapInfoAreaGroup {
    TARN_TYPE(MapInfoGridLayer, MapInfoAreaGroup, "MapInfoGridLayer")
  public:
    using Layer = MapGridLayer;
    static void Describe(engine::TypeBuilder<MapInfoGridLayer>& type);
    Layer layer = Layer::Obstacle;
};

// Base of the groups that are told apart by numbers; lines, spawns and two-index groups add their
// own data to these two.
class MapInfoIndexGroup : public MapInfoAreaGroup {
    TARN_TYPE(MapInfoIndexGroup, MapInfoAreaGroup, "MapInfoIndexGroup")
  public:
    static void Describe(engine::TypeBuilder<MapInfoIndexGroup>& type);
    int index = 0;
    int index1 = 0;
};

TARN_ENUM(POLYLINETYPE, int32_t, pltInvalid, pltOneTurn, pltPingPong, pltLoop)

class MapInfoIndexLineGroup : public MapInfoIndexGroup {
    TARN_TYPE(MapInfoIndexLineGroup, MapInfoIndexGroup, "MapInfoIndexLineGroup")
  public:
    static void Describe(engine::TypeBuilder<MapInfoIndexLineGroup>& type);
    // Starts as pltInvalid, so a group whose line type was never chosen can be told from one that
    // has a type.
    POLYLINETYPE lineType = POLYLINETYPE::pltInvalid;
};

class MapInfoTwoIndexGroup : public MapInfoIndexGroup {
    TARN_TYPE(MapInfoTwoIndexGroup, MapInfoIndexGroup, "MapInfoTwoIndexGroup")
  public:
    static void Describe(engine::TypeBuilder<MapInfoTwoIndexGroup>& type);
    // Comes on top of the inherited index and index1, so this group has three numbers.
    int index2 = 0;
};

class MapInfoSpawnGroup : public MapInfoIndexGroup {
    TARN_TYPE(MapInfoSpawnGroup, MapInfoIndexGroup, "MapInfoSpawnGroup")
  public:
    static void Describe(engine::TypeBuilder<MapInfoSpawnGroup>& type);
    bool needPreload = false;
    uint32_t respawnMsMin = 0;
    uint32_t respawnMsMax = 0;
    uint32_t relateToLocalId = 0;
};

class MapInfoLocalEventAreaGroup : public MapInfoAreaGroup {
    TARN_TYPE(MapInfoLocalEventAreaGroup, MapInfoAreaGroup, "MapInfoLocalEventAreaGroup")
  public:
    static void Describe(engine::TypeBuilder<MapInfoLocalEventAreaGroup>& type);
    EventAreaInfo eventInfo;
    engine::Ref<engine::SceneObject> targetObject;
};

// Derives from Component directly, so attached properties have neither IsInvalid nor the child
// search of MapInfoBase.
class MapInfoAttachProperty : public engine::Component {
    TARN_TYPE(MapInfoAttachProperty, engine::Component, "MapInfoAttachProperty")
};

// Collects the cells of the server's grid that a movable obstacle covers. The map tool calls it cell by cell.
class MapInfoAttachDynaBlock : public MapInfoAttachProperty {
    TARN_TYPE(MapInfoAttachDynaBlock, MapInfoAttachProperty, "MapInfoAttachDynaBlock")
  public:
    static void Describe(engine::TypeBuilder<MapInfoAttachDynaBlock>& type);
    int id = 0;
    engine::Ref<engine::SceneObject> targetObstacle;
    bool initState = false;

    // Comes first, as it makes the colliders that the rays must hit. Then each cell takes
    // BeginGrid, OnTestGrid for each of its rays and EndGrid, in that order. The results may be
    // read once the cells are done; nothing here empties them, so a second pass over the grid
    // would add to the first.
    void OnServerExport(engine::SceneObject* root);
    // Without this reset, a hit in one cell would make the following cells count as covered too.
    // The two numbers are not used.
    void BeginGrid(int, int) { currentHit = false; }
    void OnTestGrid(const engine::Ray& ray);
    void EndGrid(engine::Vec3 center);
    int GetGridCount() const { return static_cast<int>(blockList.size()); }
    // The index must be from 0 to GetGridCount() - 1; it is not checked, and a negative one would
    // become a huge position.
    engine::Vec3 GetGridAtIndex(int i) const { return blockList[static_cast<size_t>(i)]; }

  private:
    // They sit on the obstacle's objects, not on this one, so OnTestGrid tests each reference
    // before using it.
    std::vector<engine::Ref<engine::Collider>> colliderList;
    bool currentHit = false;
    std::vector<engine::Vec3> blockList;
};

// A shape that the server must know as blocked.
class NavigationObstacle : public engine::Component {
    TARN_TYPE(NavigationObstacle, engine::Component, "NavigationObstacle")
  public:
    static void Describe(engine::TypeBuilder<NavigationObstacle>& type);
    // Selects which measures count: a capsule takes radius and height, a box takes size, and both
    // take center.
    bool isCapsule = false;  // else a box
    engine::Vec3 center{0}, size{1};
    float radius = 0.5f, height = 2;
    // OnServerExport switches it off for the obstacles of a movable block.
    bool carving = true;  // cuts its shape out of the ground
};

struct LodUnit {
    static void Describe(engine::TypeBuilder<LodUnit>& type);
    std::string name;
    engine::Ref<engine::SceneObject> go;
    engine::Vec3 position{0};
    // Defaults to 1 rather than 0, so a unit whose scale is not filled in does not shrink to
    // nothing.
    engine::Vec3 localScale{1};
    engine::Vec3 eulerAngles{0};
    bool isStatic = false;
};

// For the art tools.
class LevelArtistConfig : public engine::Component {
    TARN_TYPE(LevelArtistConfig, engine::Component, "LevelArtistConfig")
  public:
    static void Describe(engine::TypeBuilder<LevelArtistConfig>& type);
    // These lists and the ones below hold references and data only; this class does not act on
    // them.
    std::vector<engine::Ref<engine::SceneObject>> needDestroy;
    std::vector<engine::Ref<engine::SceneObject>> persist;
    std::vector<engine::Ref<MapBlockEventArea>> manualBlocks;
    engine::Ref<engine::Light> MainLight;
    engine::Ref<engine::Component> postProcessConfig;
    std::vector<LodUnit> LOD1;
    std::vector<LodUnit> LOD2;
    std::vector<LodUnit> LOD3;
};
