/*
 * Fills the set of operated one-time doodads, either as a whole from a script table or one id at a
 * time. Entries that can't be read as an int are logged and left out, and adding a known id is
 * logged and changes nothing.
 */
#include "entity/manager/doodad_manager.h"

#include <charconv>

#include "core/log.h"

void DoodadManager::SyncOnceOperatedDoodadIds(const engine::script::Table& ids) {
    onceOperatedDoodadIds.clear();
    // Script tables count from 1, so the last index is the length itself.
    for (int i = 1; i <= ids.Length(); ++i) {
        const std::string text = ids.Get(i).Text();
        int id = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), id);
        // The whole text has to be a number: "12a" yields 12 but stops before its end and is
        // refused.
        if (error == std::errc() && end == text.data() + text.size()) {
            onceOperatedDoodadIds.insert(id);
        } else {
            LogMgr::LogErrorFormat("同步已经操作过的一次性doodad出现错误，Id:{0}", text);
        }
    }
}

void DoodadManager::SyncAddOnceOperatedDoodadId(int id) {
    if (!onceOperatedDoodadIds.insert(id).second) {
        LogMgr::LogError("记录一个一次性doodad出错，该doodad已经被记录过了，不应该再记录一次");
    }
}
