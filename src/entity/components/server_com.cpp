/*
 * Forwards movement, spell, doodad and pick-up reports to the script controller registered as
 * "RoleNet" in the global game state. Each report looks the controller up afresh through
 * Controller() and is dropped silently when there is none, so callers need no check of their own
 * and nothing is queued for later. No state is kept between the calls.
 */
#include "entity/components/server_com.h"

#include "script/lua_game_controller.h"
#include "start/game_state_manager.h"

using engine::script::Value;

void ServerCom::OnResetImp() {}

LuaGameController* ServerCom::Controller() const {
    const auto global = GameStateManager::Instance()->GlobalState();
    // The cast gives null as well when the controller under that name is of another class, so both
    // cases end as a skipped report.
    return global ? dynamic_cast<LuaGameController*>(global->GetController("RoleNet").get()) : nullptr;
}

void ServerCom::UpdatePosition(bool stop, int x, int y, uint32_t angle) {
    if (LuaGameController* net = Controller())
        net->CallLuaPatternBIIU("SendPosUpdateProto", stop, x, y, angle);
}

void ServerCom::UpdateMove(int dest_x, int dest_y, int src_x, int src_y) {
    if (LuaGameController* net = Controller())
        net->CallLuaPattern4Int("SendMoveProto", dest_x, dest_y, src_x, src_y);
}

void ServerCom::SendSpellCast(int spellId, uint32_t targetId, int targetX, int targetY,
                              bool releaseAccumulate, int cur_x, int cur_y) {
    LuaGameController* net = Controller();
    if (!net) return;
    net->CallLuaMethod("SendCastSpellProto",
                       {spellId, targetId, targetX, targetY, releaseAccumulate, cur_x, cur_y});
}

void ServerCom::SendSpellCancel() {
    if (LuaGameController* net = Controller()) net->CallLuaMethod("SendCancelSpell", {});
}

void ServerCom::SendDoodadOperate(uint32_t doodad_id) {
    if (LuaGameController* net = Controller()) net->CallLuaMethod("SendDoodadOperate", {doodad_id});
}

void ServerCom::SendPickItems(std::span<const uint32_t> idArray) {
    LuaGameController* net = Controller();
    // The span only borrows the ids, so they are copied into a vector that the argument list owns.
    if (net) net->CallLuaMethod("SendPickItems", {std::vector<uint32_t>(idArray.begin(), idArray.end())});
}
