#pragma once
// Keeps the latest server move or stop of an actor that can't show it yet, and how long hits of a cast
// stiffen it.

#include <optional>
#include <unordered_map>

#include "engine/base/maths.h"
#include "entity/model/entity_com.h"
#include "entity/records/move_data.h"
#include "world/server_unit.h"

class Actor;

class ServerCacheCom : public EntityCom {
  public:
    void CacheMove(int src_x, int src_y, int dest_x, int dest_y, int move_speed, int move_direction);
    void CacheStop(int x, int y, int face_direction);
    void ClearCache();
    void ForgetStopNear(engine::Vec3 place, float metres);
    void ApplyCache(Actor* actor);  // a move goes on from where it would be by now
    // Where the server has last told him to be; none: where he appeared, or straight on.
    void NoteLatestPlace(std::optional<ServerUnit> place) { latestPlace_ = place; }
    const std::optional<ServerUnit>& LatestPlace() const { return latestPlace_; }
    void CacheStiff(uint32_t series_id, uint32_t remain_frame);
    bool CheckIfStiff(uint32_t series_id) const;
    float GetStiffTime(uint32_t series_id) const;  // seconds

    EntityComType ComType() const override { return EntityComType::ServerCache; }
    void OnResetImp() override;

  private:
    std::optional<MoveData> moveData;
    std::optional<StopData> stopData;
    std::optional<ServerUnit> latestPlace_;
    std::unordered_map<uint32_t, uint32_t> stiffMap;
};
