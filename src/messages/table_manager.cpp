/*
 * Fills one map of config tables by index and answers lookups from it. A list table names them in
 * its INDEX, FILE and TYPE columns; LoadConfig reads each from its own file, while LoadFromPack
 * takes list and tables out of one resource pack. Loading doesn't clear the map, so a later table
 * replaces an earlier one of the same index. A table that fails is logged and skipped, so true
 * means that the list was worked through and not that each table is there. The static lookups read
 * the instance from GetMe().
 */
#include "messages/table_manager.h"

#include "core/log.h"
#include "engine/base/folder.h"
#include "engine/base/path_text.h"

namespace {

// A text that names no member gives the value 0, and a member beyond BYTES_TRY_RES is turned into
// UNKNOW.
LOAD_MODE ModeOf(std::string_view type) {
    const engine::EnumInfo::Member* member = DescribeEnum(LOAD_MODE()).Find(type);
    const auto mode = static_cast<LOAD_MODE>(member ? member->value : 0);
    return mode <= LOAD_MODE::BYTES_TRY_RES ? mode : LOAD_MODE::UNKNOW;  // lists name no others
}

// Tables in a pack carry another ending than in the list: "config/item.csv" is looked up as
// "config/item.bytes".
std::string PackedName(const std::string& file) {
    return engine::Format("{0}/{1}.bytes", engine::FolderOf(file), engine::StemOf(file));
}

std::shared_ptr<NiceTable> Restore(DataBuffer& data) {
    auto table = std::make_shared<NiceTable>();
    // loadResource leaves the cursor at the end, so without going back there would be nothing left
    // to read.
    data.seek(0);
    return table->restore(data) ? table : nullptr;
}

}  // namespace

TableManager& TableManager::GetMe() {
    // Made on the first call and never destroyed, so lookups still work while the program's other
    // statics are being torn down.
    static auto* self = new TableManager;
    return *self;
}

// loadMode is used for the list itself and then for its tables, where UNKNOW leaves the choice to
// each record's TYPE.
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
    // No list counts as nothing to do, not as a failure.
    if (!configListTable) return true;
    for (const auto& [key, record] : configListTable->GetAllRecord()) {
        const std::string index = record->get("INDEX"), file = record->get("FILE"),
                          type = record->get("TYPE");
        // Stands inside the loop, so an exception costs one table and the next record is still
        // read.
        try {
            const auto table =
                GameCommon::LoadTable(file, loadMode == LOAD_MODE::UNKNOW ? ModeOf(type) : loadMode);
            if (!table) {
                engine::LogError("Fail load config table >{0}", file);
                continue;
            }
            // insert_or_assign gives false when the index was taken; the new table is then already
            // in place, and whoever holds the old one keeps it through its shared_ptr.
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

bool TableManager::LoadFromPack(const std::string& tablePackFileName, const std::string& configListName) {
    const std::string path = GameCommon::MakeGamePathFileName(tablePackFileName);
    if (!engine::FileExists(path)) {
        LOG::logError("Config table packet is no exist");
        return false;
    }
    ResourcesPack pack;
    if (!pack.load(path)) {
        LOG::logError("Load resources pack file fail >" + path);
        return false;
    }
    return _LoadConfigFromPack(pack, configListName, tablePackFileName);
}

// After a success the pack is closed, so the caller can't read more from it. The list is restored
// before its records are read, and a missing or broken list ends the load before the map is
// touched.
bool TableManager::_LoadConfigFromPack(ResourcesPack& resPack, const std::string& configListName,
                                       const std::string& tablePackFileName) {
    const std::shared_ptr<DataBuffer> listData = resPack.loadResource(configListName);
    if (!listData) {
        LOG::logError(
            engine::Format("Load table list fail >{0}  from pack >{1}", configListName, tablePackFileName));
        return false;
    }
    const std::shared_ptr<NiceTable> list = Restore(*listData);
    if (!list) {
        LOG::logError("Restor list table fail from >" + tablePackFileName);
        return false;
    }
    LOG::log("Start load config from resource packet");
    int count = 0;
    for (const auto& [key, record] : list->GetAllRecord()) {
        const std::string index = record->get("INDEX"), name = PackedName(record->get("FILE"));
        const std::shared_ptr<DataBuffer> data = resPack.loadResource(name);
        if (!data) {
            LOG::logError(engine::Format("No exist table >{0} data from pack >{1}", name, tablePackFileName));
        } else if (const std::shared_ptr<NiceTable> table = Restore(*data)) {
            if (!mConfigMap.insert_or_assign(index, table).second)
                LOG::logWarn("Table already exist>" + index);
            // Counts tables stored, replaced ones included: of three listed with one missing it is
            // 2, and the result is still true.
            ++count;
        } else {
            LOG::logError(name + "> Resotre table fail from packet");
        }
    }
    resPack.close();
    LOG::log(engine::Format("Finish load config from resource packet, count = {0}", count));
    return true;
}

// Asks without a log line, unlike GetTable, so it suits tables that may be absent.
bool TableManager::existTable(std::string_view configIndex) {
    return GetMe().mConfigMap.contains(configIndex);
}

// An unknown index is logged and gives null, which callers have to test for.
std::shared_ptr<NiceTable> TableManager::GetTable(std::string_view configIndex) {
    const auto table = GetMe().mConfigMap.find(configIndex);
    if (table != GetMe().mConfigMap.end()) return table->second;
    engine::Log("没有配置表格>>>{0}", configIndex);
    return nullptr;
}
