/*
 * Holds a set of ids that the sync methods replace or extend and that IsOnceOperatedDoodad answers
 * from. SensorCom asks it so as to pass over doodads that were operated already. There is nothing
 * to load, so Init ends at once and the progress is always 1.
 */
#pragma once
// Which one-time things of the world the player has operated already; they stay hidden.

#include <string_view>
#include <unordered_set>

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/script/handles.h"

class DoodadManager : public VoskSingleton<DoodadManager>, public IModuleInitable {
    TARN_TYPE(DoodadManager, VoskSingleton, "DoodadManager")
  public:
    void SyncOnceOperatedDoodadIds(const engine::script::Table& ids);
    void SyncAddOnceOperatedDoodadId(int id);
    void ClearOnceOperateDoodadIds() { onceOperatedDoodadIds.clear(); }
    bool IsOnceOperatedDoodad(int id) const { return onceOperatedDoodadIds.contains(id); }
    void DebugLog(const std::string& format, const engine::script::Arguments& arguments) {}  // says nothing

    engine::Routine Init() override { co_return; }
    double InitProgress() const override { return 1; }

  private:
    std::unordered_set<int> onceOperatedDoodadIds;
};
