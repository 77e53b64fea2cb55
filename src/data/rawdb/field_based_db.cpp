/*
 * Joins columns into tables and tables into a database that is searched by name.
 * FieldBasedDBData::Init registers each table, has Complete fill in missing row counts and groups,
 * and then calls the table's Init, which indexes the columns by name and picks the key column.
 * Queries turn a key into a row number through that key column, and the row number is then good
 * for the other columns too. The indexes hold pointers to columns inside the table's vectors, so
 * Init has to run again after those vectors change.
 */
#include "data/rawdb/field_based_db.h"

#include "core/log.h"
#include "engine/script/convert.h"

namespace TarnGame {

void FieldBasedTable::Describe(engine::TypeBuilder<FieldBasedTable>& type) {
    using T = FieldBasedTable;
    // Scripts reach the columns through FindField. Could they take one out, it would be looked up still.
    constexpr auto fixed = engine::fieldReadOnly;
    // fieldTable and keyField hold addresses of elements in these vectors, and adding or removing
    // one could leave them dangling.
    type.Fields<&T::intFields, &T::floatFields, &T::stringFields, &T::intArrayFields, &T::floatArrayFields,
                &T::stringArrayFields, &T::assetFields, &T::assetArrayFields, &T::objetFields>(fixed);
    type.Fields<&T::keyName, &T::dataCount>();
}

void CombinePath::Describe(engine::TypeBuilder<CombinePath>& type) {
    type.Name("TarnGame.RawDBData.CombinePath").Fields<&CombinePath::path>();
}

void FieldBasedTableConfig::Describe(engine::TypeBuilder<FieldBasedTableConfig>& type) {
    using T = FieldBasedTableConfig;
    type.Name("TarnGame.RawDBData.FieldBasedTableConfig")
        .Fields<&T::name, &T::excelSheet, &T::defineSheet, &T::combineExcels, &T::targetTable,
                &T::groupFieldName>();
}

// lookupTable is left out as it is derived: Init rebuilds it from tables.
void FieldBasedDBData::Describe(engine::TypeBuilder<FieldBasedDBData>& type) {
    using T = FieldBasedDBData;
    type.Fields<&T::execlPathPattern, &T::generatedWrapperPath, &T::tables>();
}

// --- A table

std::vector<Field*> FieldBasedTable::GetFieldByType(DataType type) {
    std::vector<Field*> columns;
    // Generic because each list has its own element type. The fields are taken by reference, so
    // the pointers lead to the table's own columns and not to copies.
    const auto add = [&](auto& fields) {
        for (auto& field : fields) columns.push_back(&field);
    };
    switch (type) {
        case DataType::Int:
            add(intFields);
            break;
        case DataType::Float:
            add(floatFields);
            break;
        case DataType::String:
            add(stringFields);
            break;
        case DataType::IntArray:
            add(intArrayFields);
            break;
        case DataType::FloatArray:
            add(floatArrayFields);
            break;
        case DataType::StringArray:
            add(stringArrayFields);
            break;
        case DataType::Asset:
            add(assetFields);
            break;
        case DataType::AssetArray:
            add(assetArrayFields);
            break;
        case DataType::Object:
            add(objetFields);
            break;
        // Count is a bound and no kind, so it gives an empty list. Without a default label, a
        // compiler that checks switches over enums can point out a new kind that is not handled
        // here.
        case DataType::Count:
            break;
    }
    return columns;
}

// Has to run before Init, whose InitGroupTable calls index the groups made here.
void FieldBasedTable::Complete(const std::vector<std::string>& groupedColumns) {
    for (int type = 0; type < static_cast<int>(DataType::Count); ++type) {
        for (Field* column : GetFieldByType(static_cast<DataType>(type))) {
            // A count from the content is kept. While it is 0, the next column is tried, so an
            // empty first column does not settle it.
            if (dataCount == 0) dataCount = column->GetDataCount();
            const bool isGrouped = std::ranges::find(groupedColumns, column->name) != groupedColumns.end();
            // Groups that the content brought are not computed again. An array column has no
            // grouping of its own, so naming one here only logs a line.
            if (isGrouped && !column->HasGroups()) column->FilterGroups();
        }
    }
}

bool FieldBasedTable::Init() {
    fieldTable.Clear();
    keyField = nullptr;
    const Field* last = nullptr;
    for (int type = 0; type < static_cast<int>(DataType::Count); ++type) {
        for (Field* column : GetFieldByType(static_cast<DataType>(type))) {
            // All kinds share one set of names, so an int column and a string column of the same
            // name conflict as well.
            if (!fieldTable.Add(column->name, column)) {
                LogMgr::ErrorParam(LogMgr::General, "field name conflict, name={0}", column->name);
                return false;
            }
            if (column->name == keyName) {
                // Only the key column gets a look-up table. It becomes keyField after its values
                // have proved unique, so a duplicate key leaves keyField null. When no column
                // bears keyName, Init still succeeds and HasKey reports it on use.
                if (!column->InitLookupTable()) return false;
                keyField = column;
            }
            column->InitGroupTable();
            // Comparing neighbours is enough to make all counts equal: with 10, 10 and 9 rows the
            // third column fails against the second. This is what lets one row number serve all
            // columns.
            if (last && last->GetDataCount() != column->GetDataCount()) {
                LogMgr::ErrorParam(LogMgr::General,
                                   "Field count not match, current={0}, name={2}, last={1}, lastName={3}",
                                   column->GetDataCount(), last->GetDataCount(), column->name, last->name);
                return false;
            }
            last = column;
        }
    }
    return true;
}

Field* FieldBasedTable::FindField(std::string_view fieldName) const {
    // Find gives the address of the stored pointer, or null for an unknown name, hence the second
    // dereference.
    Field* const* column = fieldTable.Find(fieldName);
    return column ? *column : nullptr;
}

// Logs on every failed use, so callers need only test the result.
bool FieldBasedTable::HasKey() const {
    if (!keyField) LogMgr::ErrorParam(LogMgr::General, "A table has no key column {0}", keyName);
    return keyField != nullptr;
}

bool FieldBasedTable::HasColumn(const Field* column, const std::string& fieldName) {
    if (!column) LogMgr::ErrorParam(LogMgr::General, "A table has no column {0}", fieldName);
    return column != nullptr;
}

void FieldBasedTable::FillAllKeys(const ScriptTable& targetTable) const {
    if (HasKey()) keyField->FillAllKeys(targetTable);
}

void FieldBasedTable::QueryRow(int key, const ScriptTable& targetTable) const {
    // The row's table is added before the search, and it stays empty when the index is -1.
    const ScriptTable row = targetTable.AddTable(key);
    const int index = FindIndexByKey(key);
    if (index >= 0) FillRow(row, index);
}

void FieldBasedTable::QueryRow(const std::string& key, const ScriptTable& targetTable) const {
    // Here -1 does reach FillRow: columns of one value add nothing for it, while array columns
    // still leave empty tables under their names.
    FillRow(targetTable.AddTable(key), FindIndexByKey(key));
}

void FieldBasedTable::FillRow(const ScriptTable& targetTable, int index) const {
    for (const auto& [name, column] : fieldTable) column->PushDataToLuaTable(targetTable, index);
}

void FieldBasedTable::ReportAllAssetsPath(AssetPaths& paths) const {
    for (const AssetField& field : assetFields) paths.insert(field.data.begin(), field.data.end());
    for (const AssetArrayField& field : assetArrayFields) {
        paths.insert(field.arrayData.begin(), field.arrayData.end());
    }
    for (const ObjectField& field : objetFields) {
        for (const Field::AssetPtr& asset : field.data) {
            // The cast gives null both for an empty slot and for an asset that reports no paths,
            // so the two are skipped alike.
            if (const auto* reporter = dynamic_cast<const AssetReporter*>(asset.get())) {
                // New for each asset, so what one asset records as parents does not affect the
                // next.
                AssetReporter::Parents parents;
                reporter->ReportAssetsPath(paths, parents);
            }
        }
    }
}

// --- The database

bool FieldBasedDBData::Init() {
    lookupTable.Clear();
    for (const FieldBasedTableConfig& config : tables) {
        // The name is entered before the null check, so a config without a table still occupies
        // its name, and FindFieldTable gives null for it.
        if (!lookupTable.Add(config.name, config.targetTable)) {
            LogMgr::ErrorParam(LogMgr::General, "FieldBasedTable name conflict, name={0}", config.name);
            return false;
        }
        if (!config.targetTable) {
            LogMgr::ErrorParam(LogMgr::General, "target table is null, t.name={0}", config.name);
            // A config without a table is logged and passed over; a repeated name or a failed
            // table ends the whole Init.
            continue;
        }
        config.targetTable->Complete(config.groupFieldName);
        if (!config.targetTable->Init()) {
            LogMgr::ErrorParam(LogMgr::General, "FieldBasedTable Init failed, name={0}", config.name);
            return false;
        }
    }
    return true;
}

FieldBasedTable* FieldBasedDBData::FindFieldTable(std::string_view name) const {
    const engine::Ref<FieldBasedTable>* table = lookupTable.Find(name);
    return table ? table->Get() : nullptr;
}

void FieldBasedDBData::BuildLuaTable(const engine::script::Table& targetTable) const {
    // Reads lookupTable, so it offers nothing until Init has run.
    for (const auto& [name, table] : lookupTable) targetTable.Set(name, table.Get());
}

void FieldBasedDBData::ReportAssetPath(AssetPaths& paths) const {
    // Goes through the configs and not lookupTable, so paths can be reported without Init.
    for (const FieldBasedTableConfig& config : tables) {
        if (config.targetTable) config.targetTable->ReportAllAssetsPath(paths);
    }
}

}  // namespace TarnGame
