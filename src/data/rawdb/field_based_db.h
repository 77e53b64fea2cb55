#pragma once
// Design tables stored column by column. Tables go by name, columns by name, rows by the value in the key
// column. The scripts read whole rows as tables of their own.

#include <array>

#include "data/rawdb/field.h"
#include "data/static_data_part.h"
#include "engine/scene/component.h"

namespace TarnGame {

enum class DataType {
    Int,
    Float,
    String,
    IntArray,
    FloatArray,
    StringArray,
    Asset,
    AssetArray,
    Object,
    Count
};

class FieldBasedTable : public engine::Component {
    TARN_TYPE(FieldBasedTable, engine::Component, "TarnGame.RawDBData.FieldBasedTable")
  public:
    static void Describe(engine::TypeBuilder<FieldBasedTable>& type);

    std::vector<IntField> intFields;
    std::vector<FloatField> floatFields;
    std::vector<StringField> stringFields;
    std::vector<IntArrayField> intArrayFields;
    std::vector<FloatArrayField> floatArrayFields;
    std::vector<StringArrayField> stringArrayFields;
    std::vector<AssetField> assetFields;
    std::vector<AssetArrayField> assetArrayFields;
    std::vector<ObjectField> objetFields;
    std::string keyName;
    int32_t dataCount = 0;

    bool Init();
    // What the content leaves out: the number of rows, and the groups of these columns.
    void Complete(const std::vector<std::string>& groupedColumns);
    std::vector<Field*> GetFieldByType(DataType type);
    Field* FindField(std::string_view fieldName) const;
    template <class Key>
    int FindIndexByKey(const Key& key) const {  // -1 when no row has it
        return HasKey() ? keyField->FindKeyIndex(key) : -1;
    }
    int GetDataCount() const { return dataCount; }

    using ScriptTable = engine::script::Table;
    void FillAllKeys(const ScriptTable& targetTable) const;
    // The row under its key. A number that no row has leaves an empty table there.
    void QueryRow(int key, const ScriptTable& targetTable) const;
    void QueryRow(const std::string& key, const ScriptTable& targetTable) const;
    // The keys of the rows with that value in the column.
    template <class Key>
    void GroupedKeyBy(const std::string& fieldName, const Key& key, const ScriptTable& targetTable) const {
        const Field* column = FindField(fieldName);
        if (HasKey() && HasColumn(column, fieldName)) {
            keyField->FillGroupedIndices(targetTable, column->GetGroupedIndex(key));
        }
    }
    void ReportAllAssetsPath(AssetPaths& paths) const;

  private:
    bool HasKey() const;
    static bool HasColumn(const Field* column, const std::string& fieldName);
    void FillRow(const ScriptTable& targetTable, int index) const;

    engine::OrderedMap<std::string, Field*> fieldTable;
    Field* keyField = nullptr;
};

// Another source workbook of a table.
struct CombinePath {
    std::string path;
    static void Describe(engine::TypeBuilder<CombinePath>& type);
};

struct FieldBasedTableConfig {
    std::string name;
    engine::Ref<FieldBasedTable> targetTable;
    std::string excelSheet, defineSheet;  // notes of the authors, as the next
    std::vector<CombinePath> combineExcels;
    std::vector<std::string> groupFieldName;  // columns whose rows can be asked for by their value
    static void Describe(engine::TypeBuilder<FieldBasedTableConfig>& type);
};

class FieldBasedDBData : public engine::Component, public StaticDataPart {
    TARN_TYPE(FieldBasedDBData, engine::Component, "TarnGame.RawDBData.FieldBasedDBData")
  public:
    static void Describe(engine::TypeBuilder<FieldBasedDBData>& type);

    std::string execlPathPattern, generatedWrapperPath;  // notes of the authors
    std::vector<FieldBasedTableConfig> tables;

    bool Init();
    FieldBasedTable* FindFieldTable(std::string_view name) const;
    void BuildLuaTable(const engine::script::Table& targetTable) const;  // all tables by their names

    void ReportAssetPath(AssetPaths& paths) const override;

  private:
    engine::OrderedMap<std::string, engine::Ref<FieldBasedTable>> lookupTable;
};

}  // namespace TarnGame
