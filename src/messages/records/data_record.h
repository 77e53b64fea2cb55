#pragma once
// One row of a NiceTable, or a loose record with a schema of its own: one cell a column, read and written by
// position or by name through the column's codec.
//
// Writing the key column with an int or a text moves the row to its new key in the table; any other kind of
// value changes only the cell. _set never tells the table. Reading by name with get logs a missing column or
// an empty cell, getData doesn't.

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "messages/records/field_index.h"

class DataBuffer;
class NiceData;
class NiceTable;

class DataRecord : public DataObject, public std::enable_shared_from_this<DataRecord> {
  public:
    explicit DataRecord(const std::shared_ptr<NiceTable>& table);
    DataRecord(const std::shared_ptr<NiceTable>& table, std::shared_ptr<FieldIndex> schema);

    std::string_view TypeName() const override { return "DataRecord"; }

    std::weak_ptr<NiceTable> mTable;  // a row doesn't keep its table

    // Changes since the last save. Only the rows of an IndexDBTable keep any.
    virtual bool NeedUpdate() const { return false; }
    virtual void FullAllUpdate(bool all) {}
    virtual bool HadChanged(int col) const { return false; }
    virtual bool NotifyChanged(int col) { return false; }

    bool SetFieldIndex(
        std::shared_ptr<FieldIndex> schema);  // drops the old values; false when it isn't ready
    const std::shared_ptr<FieldIndex>& GetFieldIndex() const { return mFieldIndex; }
    const tFieldInfo* GetFieldInfo(int col) const {
        return mFieldIndex ? mFieldIndex->GetField(col) : nullptr;
    }
    int GetFieldCol(std::string_view name) const { return mFieldIndex ? mFieldIndex->GetCol(name) : -1; }
    const DataList& GetDataList() const { return mDataList; }
    bool Contains(std::string_view name) const { return GetFieldCol(name) >= 0; }

    // By column position or name. True when the column took the value.
    template <class Column, class T>
    bool set(const Column& column, const T& value) {
        const int col = ToCol(column);
        const tFieldInfo* field = GetFieldInfo(col);
        if (!field) return false;
        NotifyChanged(col);
        if constexpr (std::is_same_v<T, int32_t> || std::is_convertible_v<const T&, std::string_view>) {
            TellTable(col, value);
        }
        return field->set(mDataList, value);
    }
    bool _set(int col, const Data& value);
    template <class Column>
    void SetItem(const Column& column, const Data& value) {
        set(column, value);
    }

    template <class Column, class T>
    bool get(const Column& column, T& value) const {
        const tFieldInfo* field = GetFieldInfo(ToCol(column));
        value = T();
        return field && field->get(mDataList, value);
    }
    template <class Column>
    const Data& getData(const Column& column) const {
        const tFieldInfo* field = GetFieldInfo(ToCol(column));
        return field ? field->get(mDataList) : Data::Null();
    }
    template <class Column>
    const Data& Item(const Column& column) const {
        return getData(column);
    }
    const Data& get(int col) const;
    const Data& get(std::string_view name) const;
    const Data& getObject(int col) const { return get(col); }
    const Data& getObject(std::string_view name) const { return get(name); }
    int getInt(std::string_view name) const { return get(name).Int(); }
    float getFloat(std::string_view name) const { return get(name).Float(); }
    std::string getString(std::string_view name) const { return get(name).ToString(); }
    std::shared_ptr<NiceData> getNice(std::string_view name) const;
    std::shared_ptr<NiceTable> getTable(std::string_view name) const;
    std::shared_ptr<DataBuffer> getBuffer(std::string_view name) const;

    int getIndex() const;  // the key under which its table keeps it

    // All cells, or only those that the peer marked as changed. A failure keeps the cells read before it.
    bool restore(DataBuffer& buffer);
    bool restoreUpdate(DataBuffer& buffer);

    // Writes all cells, or only those that changed, with the codecs of `schema`. Otherwise tells which one can't be
    // written, and what it threw.
    struct CellError {
        const tFieldInfo* field;
        std::string reason;
    };
    std::optional<CellError> WriteCells(DataBuffer& buffer, const FieldIndex& schema,
                                        bool onlyChanged = false) const;

  private:
    static int ToCol(int col) { return col; }
    int ToCol(std::string_view name) const { return GetFieldCol(name); }
    void TellTable(int col, int32_t value);
    void TellTable(int col, std::string_view value);

    std::shared_ptr<FieldIndex> mFieldIndex;
    DataList mDataList;
};
