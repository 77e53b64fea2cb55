#pragma once
// The main role's reports to the server: each calls a function of the scripts' "RoleNet" controller, which
// encodes and sends it.

#include <span>

#include "engine/base/ref.h"
#include "entity/model/entity_com.h"

class LuaGameController;

class ServerCom : public EntityCom {
  public:
    void UpdatePosition(bool stop, int x, int y, uint32_t angle);
    void UpdateMove(int dest_x, int dest_y, int src_x, int src_y);
    void SendSpellCast(int spellId, uint32_t targetId, int targetX, int targetY, bool releaseAccumulate,
                       int cur_x, int cur_y);
    void SendSpellCancel();
    void SendDoodadOperate(uint32_t doodad_id);
    void SendPickItems(std::span<const uint32_t> idArray);

    EntityComType ComType() const override { return EntityComType::Server; }
    void OnResetImp() override;

  private:
    LuaGameController* Controller() const;
};
