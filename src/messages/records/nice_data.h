#pragma once
// Key-value records: the loose parameters of events, buttons and packets. NiceData keeps values by text key
// in the order in which they were added, ArrayNiceData by slot number; both write themselves into a
// DataBuffer and read themselves back, nested records included.
//
// Which getter? get(key, variable) takes only a value of exactly the variable's type; getInt(key) and its
// like convert. get(key) of a NiceData logs a missing key, getData doesn't. Results by reference last until
// the record changes.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/reflect/type_info.h"
#include "messages/records/data.h"

class DataBuffer;
class NiceData;

enum NICEDATA_TYPE : uint8_t { NULL_NICEDATA = 0, NICEDATA = 1, ARRAY_NICEDATA = 2 };

class tNiceData : public DataObject {
  public:
    FIELD_TYPE FieldType() const override { return FIELD_NICEDATA; }

    virtual NICEDATA_TYPE getType() const = 0;

    // Unlike set, SetItem also stores an empty value.
    virtual const Data& Item(int indexKey) const;
    virtual void SetItem(int indexKey, Data value);
    virtual const Data& Item(std::string_view indexKey) const;
    virtual void SetItem(std::string_view indexKey, Data value);

    virtual void clear() = 0;
    virtual bool Contains(std::string_view key) const = 0;
    virtual bool Contains(int key) const = 0;
    virtual bool remove(std::string_view key) = 0;
    virtual bool remove(int key) = 0;

    virtual void set(int indexKey, Data objVal);
    virtual const Data& get(int index) const;
    virtual void set(std::string_view indexName, Data objVal) = 0;
    virtual const Data& get(std::string_view indexName) const = 0;
    template <class Key>
    const Data& getObject(Key key) const {
        return get(key);
    }

    bool getData(std::string_view indexName, Data& value) const;
    template <class T>
    bool get(std::string_view indexName, T& value) const {
        const Data* stored = Find(indexName);
        const T* exact = stored ? stored->Get<T>() : nullptr;
        value = exact ? *exact : T();
        return exact != nullptr;
    }
    bool get(std::string_view indexName, std::shared_ptr<tNiceData>& value) const;
    bool get(std::string_view indexName, bool& value) const;  // this one converts
    bool get(int index, bool& value) const;

    // A value that can't be written: NiceData throws std::runtime_error, ArrayNiceData gives false. A failed
    // restore leaves what was read so far.
    virtual bool serialize(DataBuffer& resultData) const = 0;
    virtual bool restore(DataBuffer& scrData) = 0;
    virtual void dump(std::string_view info) const = 0;  // into the framework's log

    // The described fields of an object into entries of their names, and back where name and type are the
    // same.
    virtual bool FullData(const engine::TypeInfo& type, const void* scrObject);
    virtual bool RestoreToTarget(const engine::TypeInfo& type, void* targetObject) const;
    template <class T>
    bool FullData(const T& scrObject) {
        return FullData(engine::TypeOf<T>(), &scrObject);
    }
    template <class T>
    bool RestoreToTarget(T& targetObject) const {
        return RestoreToTarget(engine::TypeOf<T>(), &targetObject);
    }

    int getInt(std::string_view indexName) const { return get(indexName).Int(); }
    float getFloat(std::string_view indexName) const { return get(indexName).Float(); }
    std::string getString(std::string_view indexName) const { return get(indexName).ToString(); }
    bool getBool(std::string_view indexName) const { return get(indexName).Bool(); }
    std::shared_ptr<NiceData> getNice(std::string_view indexName) const;

    // Arrays travel as a DataBuffer under the key.
    bool SetStringArray(std::string_view szKey, const std::vector<std::string>& scrArray);
    bool SetIntArray(std::string_view szKey, const std::vector<int32_t>& scrArray);
    bool SetUintArray(std::string_view szKey, const std::vector<uint32_t>& scrArray);
    bool GetStringArray(std::string_view szKey, std::vector<std::string>& resultArray) const;
    bool GetIntArray(std::string_view szKey, std::vector<int32_t>& resultArray) const;
    bool GetUintArray(std::string_view szKey, std::vector<uint32_t>& resultArray) const;

  protected:
    virtual const Data* Find(std::string_view indexName) const = 0;  // null when there is no such place
};

class NiceData : public tNiceData {
  public:
    using tNiceData::FullData;
    using tNiceData::get;
    using tNiceData::Item;
    using tNiceData::RestoreToTarget;
    using tNiceData::set;
    using tNiceData::SetItem;

    engine::OrderedMap<std::string, Data> mDataMap;

    std::string_view TypeName() const override { return "NiceData"; }
    NICEDATA_TYPE getType() const override { return NICEDATA; }
    int Count() const { return static_cast<int>(mDataMap.Size()); }

    const Data& Item(std::string_view indexKey) const override { return get(indexKey); }
    void SetItem(std::string_view indexKey, Data value) override;
    void clear() override { mDataMap.Clear(); }
    bool Contains(std::string_view key) const override { return mDataMap.Contains(key); }
    bool Contains(int key) const override { return Contains(std::to_string(key)); }
    bool remove(std::string_view key) override { return mDataMap.Remove(key); }
    bool remove(int key) override { return remove(std::to_string(key)); }
    void set(std::string_view indexName, Data objVal) override;  // an empty value changes nothing
    const Data& get(std::string_view indexName) const override;

    bool serialize(DataBuffer& resultData) const override;  // at most 255 entries
    bool restore(DataBuffer& scrData) override;             // adds to what is there
    void dump(std::string_view infoParam) const override;
    bool FullData(const engine::TypeInfo& type, const void* scrObject) override;
    bool RestoreToTarget(const engine::TypeInfo& type, void* targetObject) const override;

  protected:
    const Data* Find(std::string_view indexName) const override { return mDataMap.Find(indexName); }

  private:
    static inline int subLayer = -1;  // depth of the dump that runs
};

// What every event gets.
class ExNiceData : public NiceData {
  public:
    std::string_view TypeName() const override { return "ExNiceData"; }
};

// A text key is the decimal number of a slot.
class ArrayNiceData : public tNiceData {
  public:
    using tNiceData::get;
    using tNiceData::Item;
    using tNiceData::SetItem;

    std::vector<Data> mDataArray = std::vector<Data>(8);

    std::string_view TypeName() const override { return "ArrayNiceData"; }
    NICEDATA_TYPE getType() const override { return ARRAY_NICEDATA; }
    int size() const { return static_cast<int>(mDataArray.size()); }

    const Data& Item(int indexKey) const override { return get(indexKey); }
    void SetItem(int indexKey, Data value) override { set(indexKey, std::move(value)); }
    void clear() override;  // empties the slots and keeps them
    bool Contains(std::string_view key) const override;
    bool Contains(int key) const override;
    bool remove(std::string_view key) override;
    bool remove(int key) override;
    void set(int indexKey, Data objVal) override;  // grows up to the slot
    const Data& get(int index) const override;
    void set(std::string_view indexName, Data objVal) override;
    const Data& get(std::string_view indexName) const override;

    bool serialize(DataBuffer& resultData) const override;
    bool restore(DataBuffer& scrData) override;  // replaces the slots
    bool restoreEx(DataBuffer& scrData, std::string_view debugInfo) { return restore(scrData); }
    void dump(std::string_view infoParam) const override;
    bool RestoreToTarget(const engine::TypeInfo& type, void* targetObject) const override { return true; }

  protected:
    const Data* Find(std::string_view indexName) const override;
};
