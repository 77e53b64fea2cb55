#pragma once
// The scripts' own configuration tables. A list names them, with the file and the kind of each; afterwards
// they are found by the names that the list gives them.

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/ordered_map.h"
#include "messages/game_common.h"
#include "messages/records/data_record.h"
#include "messages/records/nice_table.h"
#include "messages/resources_pack.h"

class TableManager {
  public:
    static TableManager& GetMe();

    // With UNKNOW each table is loaded as the list says, with any other mode all in that way. A table that
    // can't be had is logged, and the others still come.
    bool LoadConfig(const std::string& configListTableName, LOAD_MODE loadMode);
    bool LoadConfig(const std::shared_ptr<NiceTable>& configListTable, LOAD_MODE loadMode);
    // The list and its tables from a resource pack, the first one in the persistent data folder. There a
    // table has its file's name with the ending ".bytes".
    bool LoadFromPack(const std::string& tablePackFileName, const std::string& configListName);
    bool _LoadConfigFromPack(ResourcesPack& resPack, const std::string& configListName,
                             const std::string& tablePackFileName);
    void ClearAll() { mConfigMap.clear(); }

    EasyGenerateResourcesPack mPackTool{false, true};  // for the scripts

    static bool existTable(std::string_view configIndex);
    static std::shared_ptr<NiceTable> GetTable(std::string_view configIndex);  // null, with a log line
    template <class Key>
    static std::shared_ptr<DataRecord> GetRecord(std::string_view tableIndex, const Key& keyIndex) {
        const auto table = GetTable(tableIndex);
        return table ? table->GetRecord(keyIndex) : nullptr;
    }
    template <class Key>
    static Data GetData(std::string_view tableIndex, const Key& keyIndex, std::string_view fieldName) {
        const auto record = GetRecord(tableIndex, keyIndex);
        return record ? record->get(fieldName) : Data::Null();
    }

  private:
    engine::HashMap<std::string, std::shared_ptr<NiceTable>> mConfigMap;
};
