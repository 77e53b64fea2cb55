#pragma once
// Design tables in their raw form: rows of cells that hold a text and the same read as a number, under the
// names of their columns. The static data centre has them indexed once they are loaded.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/static_data_part.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/component.h"

namespace TarnGame {

class RawDBData : public engine::Component, public StaticDataPart {
    TARN_TYPE(RawDBData, engine::Component, "TarnGame.RawDBData")
  public:
    struct HeaderSlotDefine {
        std::string name;
        bool serialize = false;  // the rows have a cell for it
        static void Describe(engine::TypeBuilder<HeaderSlotDefine>& type);
    };
    struct Header {
        std::vector<HeaderSlotDefine> headerConfig;
        void Init();
        int GetFieldIndex(
            std::string_view name) const;  // among the cells; -1, with a log line, when there is none
        static void Describe(engine::TypeBuilder<Header>& type);

      private:
        engine::HashMap<std::string, int> fieldIndexTable;
    };
    struct DataSlot {
        int32_t index = 0;  // of its column; 0: the row's key
        std::string data;
        int32_t intData = 0;
        static void Describe(engine::TypeBuilder<DataSlot>& type);
    };
    // What can't be read gives 0 or an empty text, with a log line.
    struct DataRow {
        std::vector<DataSlot> fields;
        const Header* header = nullptr;  // of its table, once that is indexed
        int GetIntData(std::string_view name) const;
        float GetFloatData(std::string_view name) const;
        std::string GetStringData(std::string_view name) const;
        static void Describe(engine::TypeBuilder<DataRow>& type);

      private:
        const DataSlot* Find(std::string_view name) const;
    };
    struct Table {
        std::string name, excelSheet;
        Header header;
        std::vector<DataRow> rows;
        bool Init();
        const DataRow* FindRow(std::string_view k) const;
        const DataRow* FindRow(int id) const;  // rows whose key is no number other than 0 have no id
        static void Describe(engine::TypeBuilder<Table>& type);

      private:
        engine::HashMap<std::string, const DataRow*> rowMap;
        engine::HashMap<int32_t, const DataRow*> intRowMap;
    };

    static void Describe(engine::TypeBuilder<RawDBData>& type);

    std::string execlPathPattern;
    std::vector<Table> tables;

    bool InitTables();
    const Table* FindTable(std::string_view name) const;
    void InitWithTables() override { InitTables(); }

  private:
    engine::HashMap<std::string, const Table*> tableMap;
};

}  // namespace TarnGame
