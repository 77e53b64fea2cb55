#pragma once
// The columns of the column database. One holds the values of all rows, in their order, so row i of a table
// is place i in each of its columns. A read of another kind than the column's, or outside of it, gives a
// neutral value; the first kind also logs a line.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/reflect/object.h"
#include "engine/script/handles.h"

namespace TarnGame {

class Field {
  public:
    using Rows = std::vector<int32_t>;
    using AssetPtr = std::shared_ptr<engine::Asset>;

    std::string name;
    std::string foreignKeyOf;  // a note of the authors

    virtual ~Field() = default;
    virtual int GetDataCount() const { return 0; }
    virtual bool InitLookupTable() {
        return false;
    }  // for the key column; false when a value stands there twice
    virtual void InitGroupTable() {}
    // Groups the rows by their values. The look-up goes by the new groups from the next InitGroupTable on.
    virtual void FilterGroups() { Missing("FilterGroups"); }
    virtual bool HasGroups() const { return false; }

    virtual int GetIntValue(int index) const { return Missing("GetIntValue"), 0; }
    virtual float GetFloatValue(int index) const { return Missing("GetFloatValue"), 0.0f; }
    virtual std::string GetStringValue(int index) const { return Missing("GetStringValue"), std::string(); }
    virtual AssetPtr GetObjectValue(int index) const { return Missing("GetObjectValue"), nullptr; }
    // The row with that key, -1 when there is none.
    virtual int FindKeyIndex(int key) const { return Missing("FindKeyIndex by int"), 0; }
    virtual int FindKeyIndex(float key) const { return Missing("FindKeyIndex by float"), 0; }
    virtual int FindKeyIndex(const std::string& key) const { return Missing("FindKeyIndex by string"), 0; }
    // The rows with that value; null when there are none.
    virtual const Rows* GetGroupedIndex(int value) const { return Missing("GetGroupedIndex"), nullptr; }
    virtual const Rows* GetGroupedIndex(float value) const { return Missing("GetGroupedIndex"), nullptr; }
    virtual const Rows* GetGroupedIndex(const std::string& value) const {
        return Missing("GetGroupedIndex"), nullptr;
    }
    // Columns whose rows hold several values, the same number in each.
    virtual int GetArrayLength() const { return Missing("GetArrayLength"), 0; }
    virtual int GetIntArrayValue(int index, int arrayIndex) const { return Missing("GetIntArrayValue"), 0; }
    virtual float GetFloatArrayValue(int index, int arrayIndex) const {
        return Missing("GetFloatArrayValue"), 0.0f;
    }
    virtual std::string GetStringArrayValue(int index, int arrayIndex) const {
        return Missing("GetStringArrayValue"), std::string();
    }

    // Into a script's table: a row's value under the column's name; all values, or those of some rows, under
    // 1, 2 and so on.
    virtual void PushDataToLuaTable(const engine::script::Table& targetTable, int index) const {
        Missing("PushDataToLuaTable");
    }
    virtual void FillAllKeys(const engine::script::Table& targetTable) const { Missing("FillAllKeys"); }
    virtual void FillGroupedIndices(const engine::script::Table& targetTable, const Rows* indices) const {
        Missing("FillGroupedIndices");
    }

    static void Describe(engine::TypeBuilder<Field>& type);

  protected:
    static void Missing(const char* operation);
};

struct GroupedIndices {
    std::vector<int32_t> indices;
    static void Describe(engine::TypeBuilder<GroupedIndices>& type);
};

template <class T>
class TypeField : public Field {
  public:
    std::vector<T> data;
    std::vector<T> groupedKeys;  // the different values, and the rows of each
    std::vector<GroupedIndices> groupedIndices;

    int GetDataCount() const override { return static_cast<int>(data.size()); }
    bool InitLookupTable() override;
    void InitGroupTable() override;
    void FilterGroups() override;
    bool HasGroups() const override { return !groupedKeys.empty(); }
    void PushDataToLuaTable(const engine::script::Table& targetTable, int index) const override;
    void FillAllKeys(const engine::script::Table& targetTable) const override;
    void FillGroupedIndices(const engine::script::Table& targetTable, const Rows* indices) const override;

  protected:
    bool DataInRange(int index) const { return index >= 0 && index < GetDataCount(); }
    T ValueAt(int index) const { return DataInRange(index) ? data[static_cast<size_t>(index)] : T(); }
    int FindInKeyTable(const T& key) const;
    const Rows* GetGroupedValueImp(const T& value) const;

  private:
    engine::HashMap<T, int> keyTable;
    engine::HashMap<T, size_t> groupedIndexTable;  // places in what LookedUpGroups gives
    std::vector<GroupedIndices> olderGroups_;      // those looked up once FilterGroups has made others
    const std::vector<GroupedIndices>& LookedUpGroups() const {
        return olderGroups_.empty() ? groupedIndices : olderGroups_;
    }
    bool hasKeys_ = false;
};

template <class T>
class TypeArrayField : public Field {
  public:
    int32_t arrayCellSize = 0;
    std::vector<T> arrayData;  // one row after the other

    int GetDataCount() const override {
        return arrayCellSize > 0 ? static_cast<int>(arrayData.size()) / arrayCellSize : 0;
    }
    int GetArrayLength() const override { return arrayCellSize; }
    void PushDataToLuaTable(const engine::script::Table& targetTable, int index) const override;

  protected:
    T GetInArray(int index, int arrayIndex) const;
};

class IntField : public TypeField<int32_t> {
  public:
    static void Describe(engine::TypeBuilder<IntField>& type);
    using Field::FindKeyIndex, Field::GetGroupedIndex;
    int GetIntValue(int index) const override { return ValueAt(index); }
    int FindKeyIndex(int key) const override { return FindInKeyTable(key); }
    const Rows* GetGroupedIndex(int value) const override { return GetGroupedValueImp(value); }
};
class FloatField : public TypeField<float> {
  public:
    static void Describe(engine::TypeBuilder<FloatField>& type);
    using Field::FindKeyIndex, Field::GetGroupedIndex;
    float GetFloatValue(int index) const override { return ValueAt(index); }
    int FindKeyIndex(float key) const override { return FindInKeyTable(key); }
    const Rows* GetGroupedIndex(float value) const override { return GetGroupedValueImp(value); }
};
class StringField : public TypeField<std::string> {
  public:
    static void Describe(engine::TypeBuilder<StringField>& type);
    using Field::FindKeyIndex, Field::GetGroupedIndex;
    std::string GetStringValue(int index) const override { return ValueAt(index); }
    int FindKeyIndex(const std::string& key) const override { return FindInKeyTable(key); }
    const Rows* GetGroupedIndex(const std::string& value) const override { return GetGroupedValueImp(value); }
};
class AssetField : public StringField {  // paths
  public:
    static void Describe(engine::TypeBuilder<AssetField>& type);
};
class ObjectField : public TypeField<Field::AssetPtr> {
  public:
    static void Describe(engine::TypeBuilder<ObjectField>& type);
    AssetPtr GetObjectValue(int index) const override { return ValueAt(index); }
};
class IntArrayField : public TypeArrayField<int32_t> {
  public:
    static void Describe(engine::TypeBuilder<IntArrayField>& type);
    int GetIntArrayValue(int index, int arrayIndex) const override { return GetInArray(index, arrayIndex); }
};
class FloatArrayField : public TypeArrayField<float> {
  public:
    static void Describe(engine::TypeBuilder<FloatArrayField>& type);
    float GetFloatArrayValue(int index, int arrayIndex) const override {
        return GetInArray(index, arrayIndex);
    }
};
class StringArrayField : public TypeArrayField<std::string> {
  public:
    static void Describe(engine::TypeBuilder<StringArrayField>& type);
    std::string GetStringArrayValue(int index, int arrayIndex) const override {
        return GetInArray(index, arrayIndex);
    }
};
class AssetArrayField : public StringArrayField {  // paths
  public:
    static void Describe(engine::TypeBuilder<AssetArrayField>& type);
};

}  // namespace TarnGame
