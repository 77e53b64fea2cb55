/*
 * Loads configuration tables named by a list table and keeps them in a map by index. Each list
 * record gives an index, a file and a type; LoadConfig loads the file and stores the table, which
 * existTable and GetTable then look up in the object of GetMe. An entry that fails is logged and
 * passed over, so a result of true doesn't mean that all tables were loaded.
 */
#include "data/table_manager.h"

#include "core/log.h"

namespace {

LOAD_MODE ModeOf(std::string_view type) {
    constexpr std::pair<std::string_view, LOAD_MODE> modes[] = {
        {"ANIS", LOAD_MODE::ANIS},
        {"UNICODE", LOAD_MODE::UNICODE},
        {"BYTES", LOAD_MODE::BYTES},
        {"BYTES_RES", LOAD_MODE::BYTES_RES},
        {"BYTES_TRY_PATH", LOAD_MODE::BYTES_TRY_PATH},
        {"BYTES_TRY_RES", LOAD_MODE::BYTES_TRY_RES},
    };
    for (const auto& [name, mode] : modes) {
        if (name == type) return mode;
    }
    return LOAD_MODE::UNKNOW;
}

}  // namespace

TableManager& TableManager::GetMe() {
    // Never deleted, so it still stands while other statics are destroyed at exit.
    static auto* self = new TableManager;
    return *self;
}

bool TableManager::LoadConfig(const std::string& configListTableName, LOAD_MODE loadMode) {
    const auto list = GameCommon::LoadTable(configListTableName, loadMode);
    if (!list) {
        LOG::logError("Load config list table fail. No exist >" + configListTableName);
        return false;
    }
    LoadConfig(list, loadMode);
    return true;
}

bool TableManager::LoadConfig(const std::shared_ptr<NiceTable>& configListTable, LOAD_MODE loadMode) {
    if (!configListTable) return true;
    for (const auto& [key, record] : configListTable->GetAllRecord()) {
        const std::string index = record->get("INDEX"), file = record->get("FILE"),
                          type = record->get("TYPE");
        try {
            // The caller's mode overrides the TYPE of each record: with BYTES all files load as
            // BYTES, and only UNKNOW lets ModeOf choose.
            const auto table =
                GameCommon::LoadTable(file, loadMode == LOAD_MODE::UNKNOW ? ModeOf(type) : loadMode);
            if (!table) {
                engine::LogError("Fail load config table >{0}", file);
                continue;
            }
            // A false `second` means that the index was taken and its table replaced; whoever
            // holds the old shared_ptr keeps the old table.
            if (!mConfigMap.insert_or_assign(index, table).second) {
                LOG::logWarn("Table alread exist now resplace >" + index);
            }
            LOG::log(engine::Format("Succeed load {0} : {1} TYPE: {2} Record count {3}", index, file, type,
                                    table->GetRecordCount()));
        } catch (const std::exception& error) {
            LOG::log(engine::Format("Error: load table fail >{0} >>{1}", file, error.what()));
        }
    }
    return true;
}

bool TableManager::existTable(std::string_view configIndex) {
    return GetMe().mConfigMap.contains(configIndex);
}

std::shared_ptr<NiceTable> TableManager::GetTable(std::string_view configIndex) {
    const auto table = GetMe().mConfigMap.find(configIndex);
    if (table != GetMe().mConfigMap.end()) return table->second;
    engine::Log("没有配置表格>>>{0}", configIndex);
    return nullptr;
}
