#pragma once
// The schema of a table's rows: an ordered list of named, typed columns, each with its codec. A table and all
// its rows share one. Columns are added in the order of their positions, 0 first and without holes.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"
#include "messages/records/field_info.h"

class FieldIndex {
  public:
    // False, and nothing changes, for a type without codec, for a name or a position that is taken, and for a
    // position that can't travel.
    bool SetField(std::string_view name, FIELD_TYPE type, int col);
    bool SetField(std::string_view name, std::string_view typeName, int col);

    tFieldInfo* GetField(int col) const;  // null past the last column
    tFieldInfo* GetField(std::string_view name) const { return GetField(GetCol(name)); }
    int GetCol(std::string_view name) const;  // -1 when there is none
    bool ContainsCol(std::string_view name) const { return mFieldMap.contains(name); }
    int Count() const { return static_cast<int>(mFieldMap.size()); }
    bool Ready() const { return !mFieldMap.empty() && mFieldMap.size() == mFieldList.size(); }
    const std::vector<std::unique_ptr<tFieldInfo>>& GetFieldList() const { return mFieldList; }
    void Reset();

    // Tells two schemas apart by their types; the peer computes the same number.
    int GetCheckCode() const;
    bool Save(DataBuffer& buffer) const;
    bool Restore(DataBuffer& buffer);  // into an empty schema; what a failure leaves is to be thrown away
    std::string ToString() const;

  private:
    std::string Signature() const;

    std::vector<std::unique_ptr<tFieldInfo>> mFieldList;
    engine::HashMap<std::string, int> mFieldMap;
    mutable int mCheckCode = 0;  // 0: not computed
    mutable bool mbNeedResetCode = false;
};
