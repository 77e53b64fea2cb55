/*
 * Holds the last move or stop from the server until the actor has a body, then replays it. At most
 * one of the two is kept, since caching either drops the other. ApplyCache uses the time of
 * arrival to work out how far a move has come, puts the actor there and lets it walk the rest. The
 * stiff times are kept apart from this, by cast, and go only with a reset.
 */
#include "entity/components/server_cache_com.h"

#include "engine/base/time.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

void ServerCacheCom::OnResetImp() {
    ClearCache();
    latestPlace_.reset();
    stiffMap.clear();
}

void ServerCacheCom::CacheMove(int src_x, int src_y, int dest_x, int dest_y, int move_speed,
                               int move_direction) {
    stopData.reset();
    moveData = {src_x, src_y, dest_x, dest_y, move_speed, move_direction, engine::Time::Real()};
}

void ServerCacheCom::CacheStop(int x, int y, int face_direction) {
    moveData.reset();
    stopData = {x, y, face_direction, engine::Time::Real()};
}

void ServerCacheCom::ClearCache() {
    moveData.reset();
    stopData.reset();
}

void ServerCacheCom::ForgetStopNear(engine::Vec3 place, float metres) {
    if (!stopData) return;
    // The stop is in server units, so it is turned into a world position before it is measured
    // against the place.
    const engine::Vec3 stop =
        LevelManager::Instance()->InterpreterFrom(stopData->stop_x, stopData->stop_y, true);
    if (engine::Distance(stop, place) < metres) stopData.reset();
}

void ServerCacheCom::ApplyCache(Actor* actor) {
    if (!actor->Proxy()) return;  // it waits for a body
    const LevelManager* level = LevelManager::Instance();
    // Taken out as it is read, so a stop is applied once.
    if (const auto stop = moveData ? std::nullopt : std::exchange(stopData, std::nullopt)) {
        actor->Proxy()->ResetPosition(stop->stop_x, stop->stop_y, stop->face_direction);
        return;
    }
    if (!moveData) return;
    // Taken out first: a move that starts no command (it is over, or the player's own) would put the actor back
    // each time that it is shown. One that can't be shown yet is cached again.
    const MoveData move = *std::exchange(moveData, std::nullopt);
    // In centimetres since it came.
    const double gone = (engine::Time::RealExact() - move.time) * move.move_speed * Actor::CONST_SERVER_FPS;
    const auto worldPoint = [&](double x, double y) {
        constexpr double farthest = 1e9;  // a speed may be anything
        // Clamped before the cast, because converting a double that doesn't fit into an int is
        // undefined; 1e9 fits.
        return level->InterpreterFrom(static_cast<int>(std::clamp(x, -farthest, farthest)),
                                      static_cast<int>(std::clamp(y, -farthest, farthest)), true);
    };
    // A destination of 0, 0 with a direction means walking straight on without an end, so there is
    // no length to compare with.
    if (move.dest_x == 0 && move.dest_y == 0 && move.move_direction >= 0) {
        const double angle = game::Env().Div2Radian(move.move_direction);
        // Divided by UNIT_LENGTH because the source is in server units while the distance is in
        // centimetres.
        actor->ForceStopMove(worldPoint(move.src_x + gone * std::cos(angle) / Actor::UNIT_LENGTH,
                                        move.src_y + gone * std::sin(angle) / Actor::UNIT_LENGTH),
                             move.move_direction);
        actor->MoveForwardFromServer(move.move_direction, move.move_speed);
        return;
    }
    const double wayX = double(move.dest_x) - move.src_x, wayY = double(move.dest_y) - move.src_y;
    const double length = std::hypot(wayX, wayY) * Actor::UNIT_LENGTH;
    // The walk would be over by now, so the actor goes straight to its end. A walk of length 0
    // also ends here once gone is 0 or more, which keeps the divisions below from dividing by
    // zero.
    if (gone >= length) {
        actor->TeleportTo(worldPoint(move.dest_x, move.dest_y), 0);
        return;
    }
    // The share of the way that is done moves the start along. From src_x 10 to dest_x 50, with
    // gone at a quarter of length, x is 20.
    const double x = move.src_x + gone * wayX / length, y = move.src_y + gone * wayY / length;
    // Puts the actor at that point first, so that the walk starts where he stands.
    actor->ForceStopMove(worldPoint(x, y), 0);
    actor->MoveToFromServer(static_cast<int>(x), static_cast<int>(y), move.dest_x, move.dest_y,
                            move.move_speed);
}

void ServerCacheCom::CacheStiff(uint32_t series_id, uint32_t remain_frame) {
    // A later value for the same cast replaces the earlier one.
    stiffMap[series_id] = remain_frame;
}

bool ServerCacheCom::CheckIfStiff(uint32_t series_id) const {
    return GetStiffTime(series_id) > 0;
}

float ServerCacheCom::GetStiffTime(uint32_t series_id) const {
    const auto found = stiffMap.find(series_id);
    // Frames become seconds. An unknown cast gives 0, so CheckIfStiff treats it like one whose
    // frames are 0.
    return found == stiffMap.end() ? 0 : static_cast<float>(found->second) / Actor::CONST_SERVER_FPS;
}
