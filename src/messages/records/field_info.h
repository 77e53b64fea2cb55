#pragma once
// Field codecs: how one column of a table keeps, converts, writes and reads its values, one class a
// FIELD_TYPE. A schema (FieldIndex) owns one codec for each column. FieldInfoManager makes them and keeps one
// more for each type, with which key-value records write and read their loose values.
//
// A cell is empty or holds a value of the codec's own type, whatever was given to `set`.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "messages/records/data.h"

class DataBuffer;

using DataList = std::vector<Data>;  // the cells of a row, by column position

class tFieldInfo {
  public:
    virtual ~tFieldInfo() = default;

    virtual void setName(std::string_view name) = 0;
    virtual const std::string& getName() const = 0;
    virtual FIELD_TYPE getType() const = 0;
    virtual void setPosition(int pos) = 0;
    virtual int getPosition() const = 0;

    // False, and the cell stays, for a value of a kind that the column doesn't take.
    virtual bool set(DataList& values, const Data& obj) const = 0;
    virtual const Data& get(const DataList& values) const = 0;
    virtual bool get(const DataList& values, int32_t& value) const = 0;
    virtual bool get(const DataList& values, float& value) const = 0;
    virtual bool get(const DataList& values, std::string& value) const = 0;
    virtual bool get(const DataList& values, uint64_t& value) const = 0;

    // The column's cell.
    virtual bool serialize(const DataList& values, DataBuffer& buffer) const = 0;
    virtual bool restore(DataList& values, DataBuffer& buffer) const = 0;
    // One loose value. A restore that fails leaves the type's empty value.
    virtual bool serialize(const Data& value, DataBuffer& buffer) const = 0;
    virtual bool restore(Data& value, DataBuffer& buffer) const = 0;

    // The 32-bit key by which a table finds a row: from its cell, and from a key given from outside.
    virtual int getIndex(const DataList& values) const = 0;
    virtual int MakeIndex(int key) const = 0;
    virtual int MakeIndex(std::string_view key) const = 0;

    // What a schema keeps of the column beside name and type.
    virtual bool saveParam(DataBuffer& buffer) const = 0;
    virtual bool restoreParam(DataBuffer& buffer) = 0;
    virtual void setMaxLength(int length) = 0;
    virtual int getMaxLength() const = 0;
    virtual std::string getTypeParam() const = 0;
};

class tFieldInfoFactory {
  public:
    virtual ~tFieldInfoFactory() = default;
    virtual FIELD_TYPE getType() const = 0;
    virtual std::unique_ptr<tFieldInfo> NewFieldInfo() const = 0;
};

class FieldInfoManager {
  public:
    // None for a type without codec.
    static std::unique_ptr<tFieldInfo> CreateFieldInfo(FIELD_TYPE type);
    static std::unique_ptr<tFieldInfo> CreateFieldInfo(std::string_view typeName);
    static const tFieldInfo* GetFieldInfo(FIELD_TYPE type);  // the shared one, nameless
    static const tFieldInfo* GetFieldInfo(std::string_view typeName);

    // For new columns only, not for loose values. A type can't be registered twice.
    static void RegisterFieldInfo(std::unique_ptr<tFieldInfoFactory> factory);

  private:
    FieldInfoManager();
    static FieldInfoManager& sFieldInfoMgr();
    void AddFactory(std::unique_ptr<tFieldInfoFactory> factory);
    void _RegisterFieldInfo(std::unique_ptr<tFieldInfoFactory> factory);

    std::array<std::unique_ptr<tFieldInfoFactory>, FIELD_TYPE_MAX> mFieldInfoMap;
    std::array<std::unique_ptr<tFieldInfo>, FIELD_TYPE_MAX> mFieldMap;
};
