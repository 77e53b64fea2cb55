#pragma once
// Shows on the ground where the player is being led: an effect every few metres of the way, one at its end, and an
// arrow at his feet. What he has passed goes out.

#include <vector>

#include "core/i_game_flow.h"
#include "core/singleton.h"
#include "engine/navigation/navigation.h"
#include "resources/pool_asset_manager.h"

class PathManager : public VoskSingleton<PathManager>, public IGameFlow {
    TARN_TYPE(PathManager, VoskSingleton, "PathManager")
  public:
    float UnitLength() const { return unitLength; }  // metres between two effects
    void SetUnitLength(float metres);

    void SetCurrentPath(const engine::NavigationPath* path);  // null: no trail, but the arrow stays
    void SetPreViewPath(engine::Vec3 pos, bool needNavEnable);
    void SethaveSetPreviewPathState(bool state) { haveSetPreviewPath = state; }
    void SetShowPreViewPathState(bool state) { showPreViewPath = state; }
    void ClearWaypoints();

    void OnEnterGame() override {}
    void OnLeaveGame() override {}
    void OnSceneFinished() override {}
    void OnSceneUnloaded() override { ClearWaypoints(); }
    void OnSceneLoaded() override {}
    void Update() override;

  private:
    static constexpr float minDis = 8;  // nearer places need no preview
    struct Waypoint {
        engine::Vec3 position{0};
        PoolAssetLoadStatePtr effect;
    };
    bool FindNextPoint(engine::Vec3 from, engine::Vec3 corner, float& length, engine::Vec3& next) const;
    void UpdateStart(engine::Vec3 player);
    void DropPassed(engine::Vec3 player);
    void DropFirst(size_t count);

    float unitLength = 3;
    std::vector<Waypoint> waypoints;  // towards the end
    PoolAssetLoadStatePtr waystart;
    bool pathShowing = false;
    bool showPreViewPath = false;
    float waitTime = 0;
    bool haveSetPreviewPath = false;
};
