#pragma once
// The keyed record table of the message framework: a schema and rows found by a 32-bit key, which the key
// column's codec makes of numbers and texts. It loads and saves itself as separated text and in bytes. Two
// rows with the same key can't be in one table: the later replaces the earlier without a word.
//
// Make tables with std::make_shared: their rows refer back to them.

#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/base/text_encoding.h"
#include "messages/records/data_record.h"

class TableIt;

enum TABLE_SAVE_TYPE : uint8_t { eSaveAll = 0, eOnlySaveRecordData = 1, eOnlyUpdateRecordData = 2 };

class NiceTable : public DataObject, public std::enable_shared_from_this<NiceTable> {
  public:
    using RecordMap = engine::OrderedMap<int, std::shared_ptr<DataRecord>>;

    NiceTable() : NiceTable(nullptr) {}
    explicit NiceTable(std::shared_ptr<FieldIndex> schema);

    static inline engine::TextEncoding fileEncoding;  // of text files, for all tables
    static bool SetFileEncoding(int codePage);
    static void SetUnicodeEncoding();  // UTF-16 little-endian

    std::string mTableIndex = "DEFAULT";  // its name

    FIELD_TYPE FieldType() const override { return FIELD_TABLE; }
    std::string_view TypeName() const override { return "NiceTable"; }
    std::string ToString() const override;

    virtual std::shared_ptr<DataRecord> NewRecord();  // bound to this table, not yet in it

    void SetField(std::string_view name, FIELD_TYPE type, int col) { mFieldIndex->SetField(name, type, col); }
    void SetField(std::string_view name, std::string_view typeName, int col) {
        mFieldIndex->SetField(name, typeName, col);
    }
    void ResetField();  // no rows, and a schema of its own without columns
    const std::shared_ptr<FieldIndex>& GetField() const { return mFieldIndex; }
    int GetIndexCol() const { return mIndexCol; }

    // Keys are ints or texts. A table whose key column holds floats, doubles or 64-bit numbers can't be
    // searched.
    template <class Key>
    std::shared_ptr<DataRecord> GetRecord(const Key& key) const {
        const std::shared_ptr<DataRecord>* record = mRecordMap.Find(ConvertIndex(key));
        return record ? *record : nullptr;
    }
    template <class Key>
    std::shared_ptr<DataRecord> Item(const Key& key) const {
        return GetRecord(key);
    }
    template <class Key>
    const Data& GetData(const Key& key, std::string_view fieldName) const {
        const std::shared_ptr<DataRecord> record = GetRecord(key);
        return record ? record->get(fieldName) : Data::Null();
    }
    template <class Key>
    std::shared_ptr<DataRecord> CreateRecord(const Key& key) {
        return CreateRecord(ConvertIndex(key), Data(key));
    }
    template <class Key>
    bool DeleteRecord(const Key& key) {
        return mRecordMap.Remove(ConvertIndex(key));
    }
    bool AppendRecord(std::shared_ptr<DataRecord> record, bool replace);
    void ClearAll() { mRecordMap.Clear(); }
    const RecordMap& GetAllRecord() const { return mRecordMap; }
    int GetRecordCount() const { return static_cast<int>(mRecordMap.Size()); }
    std::shared_ptr<DataRecord> GetFirstRecord() const;
    TableIt GetTableIt();

    // A row tells that its cell is about to change: a new key moves it.
    void OnChanger(DataRecord& record, int col, int value) { Rekey(record, col, ConvertIndex(value)); }
    void OnChanger(DataRecord& record, int col, std::string_view value) {
        Rekey(record, col, ConvertIndex(value));
    }
    void OnChanger(DataRecord& record, int col, const Data& value) {}  // other values leave it where it is

    // Text: a line of types, a line of names, then a line for each row; nothing is quoted. A line with
    // another number of cells ends the loading, and what came before it stays.
    bool LoadTable(const std::string& path, bool bTabDelimited);
    bool LoadTable(const std::string& path, const engine::TextEncoding& encoding, bool bTabDelimited);
    bool LoadTable(std::istream& stream, const engine::TextEncoding& encoding, bool bTabDelimited);
    bool LoadTable(const DataBuffer& buffer, const engine::TextEncoding& encoding, bool bTabDelimited);
    bool SaveTable(const std::string& path, bool bTabDelimited) const;
    bool SaveTable(const std::string& path, const engine::TextEncoding& encoding, bool bTabDelimited) const;
    bool SaveTable(std::ostream& stream, const engine::TextEncoding& encoding, bool bTabDelimited) const;
    // In the framework's code page, whatever `encoding` says.
    bool SaveTable(DataBuffer& buffer, const engine::TextEncoding& encoding, bool bTabDelimited) const;
    // As many cells as the list has; the last takes the rest of the line. A quoted cell may hold commas.
    static bool _SplitCsvLine(std::string_view line, std::vector<std::string>& cells);

    // Bytes: name, schema and rows. Data of rows alone are added to the rows that are there.
    int serialize(DataBuffer& buffer) const;  // bytes written, 0 when it can't be done
    bool restore(DataBuffer& buffer);
    bool restore(const std::shared_ptr<DataBuffer>& buffer);
    bool SaveBinary(const std::string& path) const;
    bool LoadBinary(const std::string& path);
    // As serialize, the rows ordered by the text of column 0.
    bool SortSaveData(DataBuffer& buffer, bool bSaveTableIndex) const;

    static void Log(std::string_view text);

  private:
    int ConvertIndex(int key) const;
    int ConvertIndex(std::string_view key) const;
    std::shared_ptr<DataRecord> CreateRecord(int index, const Data& key);
    void Rekey(DataRecord& record, int col, int index);
    bool LoadText(std::string_view text, char separator);
    bool LoadColumns(std::string_view types, std::string_view names, char separator);
    bool LoadRow(const std::vector<std::string_view>& cells);
    std::string SaveText(char separator, std::string_view lineEnd) const;

    mutable bool isInText_ = false;  // its text is being made; it may hold itself
    RecordMap mRecordMap;
    std::shared_ptr<FieldIndex> mFieldIndex;  // never absent
    int mIndexCol = 0;
};

// Walks the rows of a table, which may gain and lose rows meanwhile.
class TableIt {
  public:
    explicit TableIt(std::shared_ptr<NiceTable> table) : mTable(std::move(table)) {}

    bool MoveNext();
    std::shared_ptr<DataRecord> GetRecord() const;
    void Begin() { isBegun_ = false; }

  private:
    std::shared_ptr<NiceTable> mTable;
    NiceTable::RecordMap::const_iterator mIt;
    bool isBegun_ = false;
};
