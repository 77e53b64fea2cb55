#pragma once
// The codecs themselves. Who wants one asks FieldInfoManager; these classes are for the schema and its tests.

#include "messages/data_buffer.h"
#include "messages/records/field_info.h"

class FieldIndex;

class BaseFieldInfo : public tFieldInfo {
  public:
    void setName(std::string_view name) override { mName = name; }
    const std::string& getName() const override { return mName; }
    void setPosition(int pos) override { mPosition = pos; }
    int getPosition() const override { return mPosition; }

    bool set(DataList& values, const Data& obj) const override;
    const Data& get(const DataList& values) const override;
    bool get(const DataList& values, int32_t& value) const override;
    bool get(const DataList& values, float& value) const override;
    bool get(const DataList& values, std::string& value) const override;
    bool get(const DataList& values, uint64_t& value) const override;

    bool serialize(const DataList& values, DataBuffer& buffer) const override;
    bool restore(DataList& values, DataBuffer& buffer) const override;
    using tFieldInfo::restore;
    using tFieldInfo::serialize;

    int getIndex(const DataList& values) const override;
    int MakeIndex(int key) const override { return 0; }
    int MakeIndex(std::string_view key) const override { return 0; }

    bool saveParam(DataBuffer& buffer) const override { return true; }
    bool restoreParam(DataBuffer& buffer) override { return true; }
    void setMaxLength(int length) override {}
    int getMaxLength() const override { return 0; }
    std::string getTypeParam() const override { return {}; }

  protected:
    // `obj` is never empty. False when the column takes no value of its kind.
    virtual bool Convert(const Data& obj, Data& cell) const;

    std::string mName;
    int mPosition = 0;
};

// Columns of numbers, texts and bools, whose cells hold a T.
template <class T, FIELD_TYPE fieldType>
class ValueFieldInfo : public BaseFieldInfo {
  public:
    FIELD_TYPE getType() const override { return fieldType; }
    using BaseFieldInfo::get;
    // A text that is no number gives 0 and still true.
    bool get(const DataList& values, int32_t& value) const override;
    bool get(const DataList& values, float& value) const override;
    bool get(const DataList& values, std::string& value) const override;
    using BaseFieldInfo::restore;
    using BaseFieldInfo::serialize;
    bool serialize(const Data& value, DataBuffer& buffer) const override;
    bool restore(Data& value, DataBuffer& buffer) const override;

  protected:
    bool Convert(const Data& obj, Data& cell) const override;
    const T* Cell(const DataList& values) const { return get(values).template Get<T>(); }
};

using BoolFieldInfo = ValueFieldInfo<bool, FIELD_BOOL>;

template <class T, FIELD_TYPE fieldType>
class NumberFieldInfo : public ValueFieldInfo<T, fieldType> {
  public:
    using ValueFieldInfo<T, fieldType>::get;
    bool get(const DataList& values, uint64_t& value) const override;
    int getIndex(const DataList& values) const override;
    int MakeIndex(int key) const override;
    int MakeIndex(std::string_view key) const override;
};

using IntFieldInfo = NumberFieldInfo<int32_t, FIELD_INT>;
using FloatFieldInfo = NumberFieldInfo<float, FIELD_FLOAT>;
using DoubleFieldInfo = NumberFieldInfo<double, FIELD_DOUBLE>;
using ByteFieldInfo = NumberFieldInfo<uint8_t, FIELD_BYTE>;
using ShortFieldInfo = NumberFieldInfo<int16_t, FIELD_SHORT>;
using UINT64FieldInfo = NumberFieldInfo<uint64_t, FIELD_UINT64>;

class StringFieldInfo : public ValueFieldInfo<std::string, FIELD_STRING> {
  public:
    int getIndex(const DataList& values) const override;
    int MakeIndex(int key) const override;
    int MakeIndex(std::string_view key) const override;
    bool saveParam(DataBuffer& buffer) const override;
    bool restoreParam(DataBuffer& buffer) override;
    void setMaxLength(int length) override { mMaxLength = length; }  // told to the peer, not enforced
    int getMaxLength() const override { return mMaxLength; }
    std::string getTypeParam() const override { return std::to_string(mMaxLength); }

  private:
    int32_t mMaxLength = 32;
};

class DataFieldInfo : public BaseFieldInfo {
  public:
    FIELD_TYPE getType() const override { return FIELD_DATA; }
    using BaseFieldInfo::restore;
    using BaseFieldInfo::serialize;
    bool serialize(const Data& value, DataBuffer& buffer) const override;
    bool restore(Data& value, DataBuffer& buffer) const override;
};

class TableFieldInfo : public BaseFieldInfo {
  public:
    std::shared_ptr<FieldIndex> mSubFieldIndex;  // of the tables in its cells; may be absent

    FIELD_TYPE getType() const override { return FIELD_TABLE; }
    using BaseFieldInfo::restore;
    using BaseFieldInfo::serialize;
    bool serialize(const Data& value, DataBuffer& buffer) const override;
    bool restore(Data& value, DataBuffer& buffer) const override;
    bool saveParam(DataBuffer& buffer) const override;
    bool restoreParam(DataBuffer& buffer) override;
};

// Its cells are filled by restore only.
class RecordFieldInfo : public BaseFieldInfo {
  public:
    FIELD_TYPE getType() const override { return FIELD_RECORD; }
    using BaseFieldInfo::restore;
    using BaseFieldInfo::serialize;
    bool serialize(const Data& value, DataBuffer& buffer) const override;
    bool restore(Data& value, DataBuffer& buffer) const override;
};

class NiceDataFieldInfo : public BaseFieldInfo {
  public:
    FIELD_TYPE getType() const override { return FIELD_NICEDATA; }
    using BaseFieldInfo::restore;
    using BaseFieldInfo::serialize;
    bool serialize(const Data& value, DataBuffer& buffer) const override;
    bool restore(Data& value, DataBuffer& buffer) const override;
};

template <class T>
class FieldInfoFactory : public tFieldInfoFactory {
  public:
    FIELD_TYPE getType() const override { return T().getType(); }
    std::unique_ptr<tFieldInfo> NewFieldInfo() const override { return std::make_unique<T>(); }
};
