#pragma once
// What all generated wrappers of column tables share. A missing table, column or row reads as 0, an empty
// text or nothing.

#include <optional>
#include <vector>

#include "data/rawdb/field_based_db.h"

namespace TarnGame {

class FieldWrapper {
  public:
    FieldWrapper(const FieldBasedTable* table, std::string_view name)
        : worker(table ? table->FindField(name) : nullptr) {}
    int Int(int index) const { return worker ? worker->GetIntValue(index) : 0; }
    std::string Text(int index) const { return worker ? worker->GetStringValue(index) : std::string(); }
    Field::AssetPtr Object(int index) const { return worker ? worker->GetObjectValue(index) : nullptr; }
    int Length() const { return worker ? worker->GetArrayLength() : 0; }  // of every row's list
    int IntAt(int index, int i) const { return worker ? worker->GetIntArrayValue(index, i) : 0; }
    std::string TextAt(int index, int i) const {
        return worker ? worker->GetStringArrayValue(index, i) : std::string();
    }

    const Field* worker;
};

// Row is a small value made of the table's wrapper and the row's place, which is -1 for a row that isn't
// there.
template <class Table, class Row>
class TableWrapper {
  public:
    explicit TableWrapper(const FieldBasedTable* t) : target(t) {}
    Row CreateRow(int index) const { return {static_cast<const Table*>(this), index}; }
    template <class Key>
    Row FindRow(const Key& key) const {
        return CreateRow(target ? target->FindIndexByKey(key) : -1);
    }

    engine::Ref<const FieldBasedTable> target;

  protected:
    // None when no row has that value.
    std::optional<std::vector<Row>> FindGroup(const FieldWrapper& field, int k) const {
        const Field::Rows* places = field.worker ? field.worker->GetGroupedIndex(k) : nullptr;
        if (!places) return std::nullopt;
        std::vector<Row> rows;
        for (const int32_t place : *places) rows.push_back(CreateRow(place));
        return rows;
    }
};

}  // namespace TarnGame
