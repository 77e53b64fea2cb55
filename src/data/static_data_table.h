#pragma once
// What every design table is made of. A table holds its rows in the order of their authoring and finds them
// by id; the look-up is built by Init, or by the first search. Rows are filled once, by the static data
// asset, and shared from then on: nobody changes or copies them, and they live as long as their table.
//
// The plain tables and all rows are written by the generator in data/schema. A table with indexes of its own
// stands in data/tables; it overrides OnInit and calls the inherited one first.

#include <set>
#include <stdexcept>
#include <unordered_map>

#include "engine/reflect/pool_types.h"

class VoskStaticDataCenter;

using AssetPaths = std::set<std::string, std::less<>>;

// An asset that rows refer to (a timeline, an effect record) and that names further assets itself. `parents`
// holds those being reported already, so that a circle ends.
class AssetReporter {
  public:
    using Parents = std::set<const AssetReporter*>;

    virtual bool ReportAssetsPath(AssetPaths& paths, Parents& parents) const = 0;
    virtual bool ReportPreloads(AssetPaths& paths, Parents& parents) const = 0;  // needed before it plays

  protected:
    ~AssetReporter() = default;
};

// Fields that hold ids of another table, with the centre's field for that table.
using FieldLinks = std::unordered_map<const engine::FieldInfo*, std::string_view>;

// Adds what the fields marked as assets name.
void ReportAssetFields(const engine::TypeInfo& type, const void* record, AssetPaths& paths);

class VoskStaticData {
  public:
    static void Describe(engine::TypeBuilder<VoskStaticData>& type);

    virtual void ReportAllAssetsPath(AssetPaths& paths) const {}
    // Against the other tables; adds a text to `details` for each problem.
    virtual bool Check(std::vector<std::string>& details, const VoskStaticDataCenter& center) const;
    virtual std::string GetIdentifier() const { return {}; }

  protected:
    ~VoskStaticData() = default;
};

template <class T>
class voskStaticIDData;

template <>
class voskStaticIDData<int32_t> : public VoskStaticData {
  public:
    using Key = int32_t;        // as a look-up takes it
    using StoredKey = int32_t;  // as a row holds it
    static void Describe(engine::TypeBuilder<voskStaticIDData>& type);

    std::string GetIdentifier() const override;

    int32_t Id = 0;
};

template <>
class voskStaticIDData<std::string> : public VoskStaticData {
  public:
    using Key = std::string_view;
    using StoredKey = engine::PoolText;
    static void Describe(engine::TypeBuilder<voskStaticIDData>& type);

    std::string GetIdentifier() const override;

    engine::PoolText Id;
};

// A row that belongs to a group.
template <class TK2>
class HasKey2 {
  public:
    virtual TK2 GetKey2() const = 0;

  protected:
    ~HasKey2() = default;
};

// Where the rows of a table were authored.
struct TableDataPath {
    static void Describe(engine::TypeBuilder<TableDataPath>& type);

    std::string dataPath, tableName;
};

// Whatever the static data asset holds for its centre: tables, and a few objects beside them. Scripts read
// them and all that hangs on them, but change nothing, since indexes and rows point into each other.
class StaticDataObject : public engine::Asset {
    TARN_TYPE(StaticDataObject, engine::Asset, "StaticDataObject")
  public:
    // The centre has all its fields now.
    virtual void Joined(VoskStaticDataCenter& center) {}
    // Fills what follows from the tables' rows. Runs when content is packed.
    virtual void BuildGroups(const VoskStaticDataCenter& center) {}
};

class voskStaticDataTableBase : public StaticDataObject {
    TARN_TYPE(voskStaticDataTableBase, StaticDataObject, "voskStaticDataTableBase")
  public:
    static void Describe(engine::TypeBuilder<voskStaticDataTableBase>& type);

    virtual void OnInit() {}
    virtual void ReportAllAssetsPath(AssetPaths& paths) const {}
    virtual bool Check(const VoskStaticDataCenter& center) { return true; }

    void Init() { OnInit(); }
    bool InitSuccess() const { return initSuccess; }
    void SetInitSuccess(bool success) { initSuccess = success; }

    std::vector<TableDataPath> tablePathList;
    std::string dataPath, tableName;
    bool generateTxt = false;

    // For whoever doesn't know the class of the rows: loading, packing, scripts.
    struct Rows {
        const engine::TypeInfo* type = nullptr;
        char* first = nullptr;
        size_t count = 0;
        void* At(size_t index) const { return first + index * type->size; }
    };
    virtual Rows AllRows() const { return {}; }
    // Fresh rows in place of the present ones; the table keeps `memory` alive.
    virtual Rows MakeRows(std::shared_ptr<engine::PoolMemory> memory, size_t count) { return {}; }
    virtual size_t CountKeys() { return 0; }  // those are the ids of the first rows
    virtual const VoskStaticData* FindRow(std::string_view id) { return nullptr; }
    virtual const VoskStaticData* FindRow(int32_t id) { return nullptr; }

  protected:
    bool initSuccess = false;
    std::shared_ptr<engine::PoolMemory> memory_;
};

// Tables in the order in which they were added, each once.
class StaticDataTables {
  public:
    void Add(voskStaticDataTableBase* table) {
        if (!Contains(table)) tables_.push_back(table);
    }
    bool Contains(const voskStaticDataTableBase* table) const {
        return std::find(tables_.begin(), tables_.end(), table) != tables_.end();
    }
    size_t Size() const { return tables_.size(); }
    auto begin() const { return tables_.begin(); }
    auto end() const { return tables_.end(); }

  private:
    std::vector<voskStaticDataTableBase*> tables_;
};

template <class T>
class VoskStaticDataTable : public voskStaticDataTableBase {
    static_assert(std::is_base_of_v<VoskStaticData, T>);

  public:
    template <class Table>
    static void Describe(engine::TypeBuilder<Table>& type) {
        type.Field("datalist", &VoskStaticDataTable::datalist, engine::fieldRuntime | engine::fieldReadOnly);
    }
    ~VoskStaticDataTable() override { EndRows(); }

    void ReportAllAssetsPath(AssetPaths& paths) const override {
        voskStaticDataTableBase::ReportAllAssetsPath(paths);
        for (const T& row : datalist) row.ReportAllAssetsPath(paths);
    }
    bool Check(const VoskStaticDataCenter& center) override;

    Rows AllRows() const override {
        return {&engine::TypeOf<T>(), reinterpret_cast<char*>(const_cast<T*>(datalist.begin())),
                datalist.size()};
    }
    Rows MakeRows(std::shared_ptr<engine::PoolMemory> memory, size_t count) override {
        EndRows();
        memory_ = std::move(memory);
        T* rows = static_cast<T*>(memory_->Allocate(sizeof(T) * count, alignof(T)));
        std::uninitialized_value_construct_n(rows, count);
        datalist = {rows, count};
        return AllRows();
    }

    engine::PoolList<T> datalist;
    // Aids of the authoring tools: a filtered copy of the rows and the text that was searched for.
    engine::PoolList<T> AfterSearchDatalist;
    std::string searchid;

  private:
    void EndRows() {
        if constexpr (!std::is_trivially_destructible_v<T>) {
            std::destroy_n(const_cast<T*>(datalist.begin()), datalist.size());
        }
        datalist = {};
    }
};

// Maps ids to places in a row list. Open addressing over small slots, so that finding an int costs one step
// into memory. For texts a slot holds the hash, and the caller compares the rows' own ids.
class RowIndex {
  public:
    static constexpr uint32_t none = UINT32_MAX;

    static uint32_t Tag(int32_t id) { return static_cast<uint32_t>(id); }
    static uint32_t Tag(std::string_view id);

    void Reset(size_t capacity);
    size_t Count() const { return count_; }

    template <class Same>
    uint32_t Find(uint32_t tag, Same&& same) const {
        for (uint32_t at = Home(tag);; at = (at + 1) & mask_) {
            const Slot slot = slots_[at];
            if (slot.row == none) return none;
            if (slot.tag == tag && same(slot.row)) return slot.row;
        }
    }
    void Add(uint32_t tag, uint32_t row);  // of an id that isn't in it yet

  private:
    struct Slot {
        uint32_t tag = 0;
        uint32_t row = none;
    };
    // Neighbouring ids stay neighbours, since tables are mostly read along their ids; ids in large even steps
    // are spread by their upper bits.
    uint32_t Home(uint32_t tag) const { return (tag + (tag >> bits_) * 0x9E3779B1) & mask_; }

    std::vector<Slot> slots_;
    uint32_t mask_ = 0;
    int bits_ = 0;
    size_t count_ = 0;
};

namespace detail {
// Logs the repeated id and throws.
[[noreturn]] void FailOnRepeatedId(const voskStaticDataTableBase& table, const std::string& id);
void ReportRepeatedId(const voskStaticDataTableBase& table, const std::string& id);
void ReportBadRow(const voskStaticDataTableBase& table, const VoskStaticData& row,
                  const std::vector<std::string>& details);
}  // namespace detail

template <class T, class TK>
class voskStaticIDDataTable : public VoskStaticDataTable<T> {
    static_assert(std::is_base_of_v<voskStaticIDData<TK>, T>);

  public:
    using Key = typename voskStaticIDData<TK>::Key;
    using StoredKey = typename voskStaticIDData<TK>::StoredKey;

    // Throws when an id repeats; the rows before it can be found all the same.
    void OnInit() override {
        voskStaticDataTableBase::OnInit();
        RowIndex& lookup = lookupTable.emplace();
        lookup.Reset(this->datalist.size());
        for (uint32_t row = 0; row < this->datalist.size(); ++row) {
            const Key id = this->datalist[row].Id;
            if (Place(id) != RowIndex::none) {
                detail::FailOnRepeatedId(*this, this->datalist[row].GetIdentifier());
            }
            lookup.Add(RowIndex::Tag(id), row);
        }
        this->initSuccess = true;
    }

    // Null when there is none. The table's other indexes are built by the first search, too.
    const T* findItemWithId(Key id) {
        if (!lookupTable) this->OnInit();
        const uint32_t row = Place(id);
        return row == RowIndex::none ? nullptr : this->datalist.begin() + row;
    }

    // In the order of the rows.
    std::vector<StoredKey> GetAllKeys() {
        std::vector<StoredKey> keys(CountKeys());
        for (size_t row = 0; row < keys.size(); ++row) keys[row] = this->datalist[row].Id;
        return keys;
    }

    bool Check(const VoskStaticDataCenter& center) override {
        std::set<Key> seen;
        bool unique = true;
        for (const T& row : this->datalist) {
            if (seen.insert(row.Id).second) continue;
            detail::ReportRepeatedId(*this, row.GetIdentifier());
            unique = false;
        }
        this->initSuccess = unique;
        return VoskStaticDataTable<T>::Check(center) && unique;
    }

    size_t CountKeys() override {
        if (!lookupTable) this->OnInit();
        return lookupTable->Count();
    }
    const VoskStaticData* FindRow(std::string_view id) override {
        if constexpr (std::is_same_v<TK, std::string>) return findItemWithId(id);
        return nullptr;
    }
    const VoskStaticData* FindRow(int32_t id) override {
        if constexpr (std::is_same_v<TK, int32_t>) return findItemWithId(id);
        return nullptr;
    }

    std::optional<RowIndex> lookupTable;  // none until the table is built

  private:
    uint32_t Place(Key id) const {
        return lookupTable->Find(RowIndex::Tag(id), [&](uint32_t row) {
            if constexpr (std::is_same_v<TK, int32_t>) return true;
            return this->datalist.begin()[row].Id == id;
        });
    }
};

template <class T>
bool VoskStaticDataTable<T>::Check(const VoskStaticDataCenter& center) {
    bool good = initSuccess;
    for (const T& row : datalist) {
        std::vector<std::string> details;
        if (row.Check(details, center)) continue;
        detail::ReportBadRow(*this, row, details);
        good = false;
    }
    return voskStaticDataTableBase::Check(center) && good;
}
