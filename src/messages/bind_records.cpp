/*
 * Carries Data values between Lua and C++, and registers records, tables, resource packs and the
 * table manager with the script binder. Convert<Data>::Get chooses a C++ type for a Lua value, and
 * Push turns the held type back into a Lua value. Before the bindings call the typed methods, they
 * narrow such a Data to a key with ByKey, to a column with ColOf or to a cell's value with
 * ForColumn. BindRecords sets up the records, the tables and their manager; BindPacks is separate
 * and needs a call of its own.
 */
#include "engine/base/format.h"
#include "engine/script/binder.h"
#include "engine/script/calls.h"
#include "messages/data_buffer.h"
#include "messages/records/bind_data.h"
#include "messages/records/nice_data.h"
#include "messages/records/nice_table.h"
#include "messages/table_manager.h"

namespace engine::script {

namespace {

// A table, function or foreign object that a script keeps in a record. It can't be written.
struct ScriptValue final : DataObject {
    // Wrapping the value as a DataObject lets it travel inside a Data like any other object. Push
    // recognises the wrapper and hands the script its own value back.
    ScriptValue(lua_State* L, int index) : value(Value::At(L, index)) {}
    std::string_view TypeName() const override { return "script value"; }
    const Value value;
};

::Data FromNumber(double number) {
    // A Lua number is a double, so whole ones are sorted into integer types by range: 5 becomes an
    // int32_t and 3000000000 a uint64_t, while 2.5 and -3000000000 stay doubles.
    const double whole = std::floor(number);
    // NaN differs from itself and so leaves here as a double; the infinities fail the range tests.
    // The bound of 2^64 also keeps the cast to uint64_t below defined, since a double outside the
    // target's range has no defined conversion.
    if (whole != number || number < INT32_MIN || number >= 0x1p64) return number;
    if (number <= INT32_MAX) return static_cast<int32_t>(number);
    return static_cast<uint64_t>(number);
}

}  // namespace

void Convert<::Data>::Push(lua_State* L, const ::Data& value) {
    // The branches are chosen at compile time for each type that mObj can hold, so a new type in
    // Data needs either a Convert of its own or a branch here.
    std::visit(
        [L](const auto& held) {
            using T = std::decay_t<decltype(held)>;
            if constexpr (std::is_same_v<T, std::monostate>) {
                lua_pushnil(L);
            } else if constexpr (std::is_same_v<T, std::shared_ptr<DataObject>>) {
                // A null pointer comes through the dynamic_cast as null and takes the ordinary way
                // for objects, as do objects of other classes.
                const auto* kept = dynamic_cast<const ScriptValue*>(held.get());
                kept ? kept->value.Push(L) : Convert<T>::Push(L, held);
            } else {
                Convert<T>::Push(L, held);
            }
        },
        value.mObj);
}

::Data Convert<::Data>::Get(lua_State* L, int index) {
    switch (lua_type(L, index)) {
        // An argument that wasn't given at all is treated like nil.
        case LUA_TNONE:
        case LUA_TNIL:
            return nullptr;
        case LUA_TBOOLEAN:
            return lua_toboolean(L, index) != 0;
        case LUA_TNUMBER:
            return FromNumber(lua_tonumber(L, index));
        case LUA_TSTRING:
            return GetText(L, index);
        // Whole numbers of 64 bits have a Lua type of their own here, because a double holds them
        // exactly only up to 2^53.
        case wholeNumberType: {
            uint64_t bits;
            bool isUnsigned;
            // A value of this type that can't be read as a number isn't lost: it is kept as a
            // ScriptValue below.
            if (!GetWholeNumber(L, index, bits, isUnsigned)) break;
            const auto whole = static_cast<int64_t>(bits);
            // Unsigned and non-negative numbers keep all their bits as uint64_t. A negative one
            // becomes a double, so -5 gives -5.0, and one beyond -2^53 may be rounded.
            return isUnsigned || whole >= 0 ? ::Data(bits) : ::Data(static_cast<double>(whole));
        }
        case LUA_TUSERDATA:
            // Data objects are tried first and come as shared pointers, so a record that stores
            // one becomes a co-owner. Engine objects are the second choice; userdata that fits
            // neither is wrapped below.
            if (Convert<DataObject*>::Fits(L, index) != Fit::No) {
                return Convert<std::shared_ptr<DataObject>>::Get(L, index);
            }
            if (Convert<Object*>::Fits(L, index) != Fit::No) return Convert<Object*>::Get(L, index);
            break;
        default:
            break;
    }
    // Tables, functions and whatever left the switch without a result end up here.
    return std::make_shared<ScriptValue>(L, index);
}

}  // namespace engine::script

using engine::script::Binder;

namespace {

// Keys and columns are given by number or by text. A number has 32 bits, with or without sign.
template <class Use>
auto ByKey(const Data& key, Use use) {
    // `use` is compiled for a text and for a number. It must accept both and return the same type
    // for both, since the return type is deduced; hence the callers' generic lambdas, some of
    // which wrap their result in Data.
    if (const auto* text = key.Get<std::string>()) return use(std::string_view(*text));
    const auto* large = key.Get<uint64_t>();
    const auto* real = key.Get<double>();
    // Squeezed into 32 bits, a larger key could meet the record of another one, so it is refused.
    // 3000000000 arrives as a uint64_t and passes, while 5000000000 throws.
    if ((large && *large > UINT32_MAX) || (real && std::abs(*real) > UINT32_MAX)) {
        throw std::runtime_error(engine::Format("the key {0} has more than 32 bits", key.Text()));
    }
    return use(key.Int());
}

// get gives the value itself, in its own type; getInt and its like convert.
void BindNiceData(Binder& binder) {
    const auto get = [](const tNiceData& record, const Data& key) {
        // Data(...) makes a value of its own, so the script doesn't get a reference into the
        // record, and both kinds of key yield the same type.
        return ByKey(key, [&](auto k) { return Data(record.get(k)); });
    };
    const auto set = [](tNiceData& record, const Data& key, const Data& value) {
        ByKey(key, [&](auto k) { record.set(k, value); });
    };
    // getObject is another name for get. FullData fills the record from an object and
    // RestoreToTarget goes the other way; both pass the object's own Type(), so one binding serves
    // objects of different classes. The scripts' getData takes a text key only.
    binder.Class<tNiceData>("tNiceData")
        .Base<DataObject>()
        .Methods<&tNiceData::getType, &tNiceData::clear>()
        .Method("Contains",
                [](const tNiceData& record, const Data& key) {
                    return ByKey(key, [&](auto k) { return record.Contains(k); });
                })
        .Method("remove",
                [](tNiceData& record, const Data& key) {
                    return ByKey(key, [&](auto k) { return record.remove(k); });
                })
        .Method("set", set)
        .Method("get", get)
        .Method("getObject", get)
        .Method("Item",
                [](const tNiceData& record, const Data& key) {
                    return ByKey(key, [&](auto k) { return Data(record.Item(k)); });
                })
        .Method("SetItem", [](tNiceData& record, const Data& key,
                              const Data& value) { ByKey(key, [&](auto k) { record.SetItem(k, value); }); })
        .Method("getData",
                [](const tNiceData& record, std::string_view key) {
                    Data value;
                    // The output parameter becomes a second result, so a script can tell a missing
                    // key from an empty value.
                    const bool isThere = record.getData(key, value);
                    return std::tuple(isThere, value);
                })
        .Methods<&tNiceData::serialize, &tNiceData::restore, &tNiceData::dump>()
        .Method("FullData",
                [](tNiceData& record, const engine::Object& object) {
                    return record.FullData(object.Type(), &object);
                })
        .Method("RestoreToTarget",
                [](const tNiceData& record, engine::Object& object) {
                    return record.RestoreToTarget(object.Type(), &object);
                })
        .Methods<&tNiceData::getInt, &tNiceData::getFloat, &tNiceData::getString, &tNiceData::getBool,
                 &tNiceData::getNice, &tNiceData::SetStringArray, &tNiceData::SetIntArray,
                 &tNiceData::SetUintArray, &tNiceData::GetStringArray, &tNiceData::GetIntArray,
                 &tNiceData::GetUintArray>();
    // Scripts create records as NiceData; the base tNiceData is bound without a factory.
    binder.Class<NiceData>("NiceData")
        .Base<tNiceData>()
        .Factory([] { return std::make_shared<NiceData>(); })
        .Methods<&NiceData::Count>()
        .Fields<&NiceData::mDataMap>();
}

int ColOf(const DataRecord& record, const Data& column) {
    const auto* name = column.Get<std::string>();
    // A name is looked up among the record's fields. A number is passed on as it is, and checking
    // its range is left to the method that receives it.
    return name ? record.GetFieldCol(*name) : column.Int();
}

// A script has one kind of number, the columns have several.
Data ForColumn(const DataRecord& record, int col, const Data& value) {
    const tFieldInfo* field = record.GetFieldInfo(col);
    // A column without a field counts as FIELD_NULL. It is not a double column, so a real number
    // for it becomes a float.
    const FIELD_TYPE type = field ? field->getType() : FIELD_NULL;
    const auto* real = value.Get<double>();
    const auto* large = value.Get<uint64_t>();
    // Real numbers reach this point as doubles, and only a double column takes them unchanged. For
    // any other column the value is narrowed to a float, which keeps about seven digits.
    if (real && type != FIELD_DOUBLE) return static_cast<float>(*real);
    // The large whole numbers follow the column: 5000000000 becomes 5000000000.0 in a double
    // column, the nearest float in a float column and "5000000000" in a string column. Other
    // columns get the uint64_t itself.
    if (large && type == FIELD_DOUBLE) return static_cast<double>(*large);
    if (large && type == FIELD_FLOAT) return static_cast<float>(*large);
    if (large && type == FIELD_STRING) return std::to_string(*large);
    return value;
}

bool SetCell(DataRecord& record, const Data& column, const Data& value) {
    const int col = ColOf(record, column);
    // Small whole numbers and texts go straight to the record's own overloads for them, whatever
    // the column's type. The remaining kinds are fitted to the column by ForColumn first.
    if (const auto* whole = value.Get<int32_t>()) return record.set(col, *whole);
    if (const auto* text = value.Get<std::string>()) return record.set(col, *text);
    return record.set(col, ForColumn(record, col, value));
}

void BindDataRecord(Binder& binder) {
    // getData turns a name into a column number here. get below leaves that to the record, which
    // has an overload for names.
    const auto getData = [](const DataRecord& record, const Data& column) {
        return Data(record.getData(ColOf(record, column)));
    };
    const auto get = [](const DataRecord& record, const Data& column) {
        return ByKey(column, [&](auto c) { return Data(record.get(c)); });
    };
    // The record holds its table weakly: reading mTable gives null once the table is gone, and
    // assigning it doesn't keep the table alive. set and SetItem both go through SetCell and take
    // a name or a number, whereas _set takes a column number only and sends each value through
    // ForColumn.
    binder.Class<DataRecord>("DataRecord")
        .Base<DataObject>()
        .Factory([](const std::shared_ptr<NiceTable>& table) { return std::make_shared<DataRecord>(table); })
        .Factory([](const std::shared_ptr<NiceTable>& table, const std::shared_ptr<FieldIndex>& schema) {
            return std::make_shared<DataRecord>(table, schema);
        })
        .TakesNil()
        .Property(
            "mTable", [](const DataRecord& record) { return record.mTable.lock(); },
            [](DataRecord& record, const std::shared_ptr<NiceTable>& table) { record.mTable = table; })
        .Methods<&DataRecord::NeedUpdate, &DataRecord::FullAllUpdate, &DataRecord::HadChanged,
                 &DataRecord::NotifyChanged, &DataRecord::SetFieldIndex>()
        .Method("GetFieldIndex", [](const DataRecord& record) { return record.GetFieldIndex(); })
        .Method("GetDataList", [](const DataRecord& record) { return record.GetDataList(); })
        .Methods<&DataRecord::Contains>()
        .Method("set", SetCell)
        .Method("_set", [](DataRecord& record, int col,
                           const Data& value) { return record._set(col, ForColumn(record, col, value)); })
        .Method("SetItem", SetCell)
        .Method("Item", getData)
        .Method("getData", getData)
        .Method("get", get)
        .Method("getObject", get)
        .Methods<&DataRecord::getInt, &DataRecord::getFloat, &DataRecord::getString, &DataRecord::getNice,
                 &DataRecord::getTable, &DataRecord::getBuffer, &DataRecord::getIndex, &DataRecord::restore,
                 &DataRecord::restoreUpdate>();
}

void BindTables(Binder& binder) {
    // Shared by GetRecord and Item, so both accept a number or a text as the key.
    const auto getRecord = [](const NiceTable& table, const Data& key) {
        return ByKey(key, [&](auto k) { return table.GetRecord(k); });
    };
    using engine::TextEncoding;
    using engine::script::Overload;
    // A table can be made empty or with a ready schema. Overloads have to be named by their
    // parameter types, since &NiceTable::LoadTable alone would be ambiguous. GetData copies the
    // cell into a Data of its own, as the records' get does.
    binder.Class<NiceTable>("NiceTable")
        .Base<DataObject>()
        .Factory([] { return std::make_shared<NiceTable>(); })
        .Factory(
            [](const std::shared_ptr<FieldIndex>& schema) { return std::make_shared<NiceTable>(schema); })
        .Methods<Overload<const std::shared_ptr<DataBuffer>&>(&NiceTable::restore)>()
        .TakesNil()
        .Fields<&NiceTable::fileEncoding>()
        .Methods<&NiceTable::SetFileEncoding, &NiceTable::SetUnicodeEncoding>()
        .Fields<&NiceTable::mTableIndex>()
        .Methods<&NiceTable::NewRecord, Overload<std::string_view, FIELD_TYPE, int>(&NiceTable::SetField),
                 Overload<std::string_view, std::string_view, int>(&NiceTable::SetField),
                 &NiceTable::ResetField>()
        .Method("GetField", [](const NiceTable& table) { return table.GetField(); })
        .Methods<&NiceTable::GetIndexCol>()
        .Method("GetRecord", getRecord)
        .Method("Item", getRecord)
        .Method("GetData",
                [](const NiceTable& table, const Data& key, std::string_view fieldName) {
                    return ByKey(key, [&](auto k) { return Data(table.GetData(k, fieldName)); });
                })
        .Method("CreateRecord",
                [](NiceTable& table, const Data& key) {
                    return ByKey(key, [&](auto k) { return table.CreateRecord(k); });
                })
        .Method("DeleteRecord",
                [](NiceTable& table, const Data& key) {
                    return ByKey(key, [&](auto k) { return table.DeleteRecord(k); });
                })
        .Methods<&NiceTable::AppendRecord, &NiceTable::ClearAll, &NiceTable::GetAllRecord,
                 &NiceTable::GetRecordCount, &NiceTable::GetFirstRecord, &NiceTable::GetTableIt>()
        .Method("OnChanger",
                [](NiceTable& table, DataRecord& record, int col, const Data& value) {
                    // Only 32-bit whole numbers and texts are passed on. With another kind of
                    // value, such as 2.5, neither line applies and the call does nothing.
                    if (const auto* whole = value.Get<int32_t>()) table.OnChanger(record, col, *whole);
                    if (const auto* text = value.Get<std::string>())
                        table.OnChanger(record, col, std::string_view(*text));
                })
        .Methods<Overload<const std::string&, bool>(&NiceTable::LoadTable),
                 Overload<const std::string&, const TextEncoding&, bool>(&NiceTable::LoadTable),
                 Overload<const DataBuffer&, const TextEncoding&, bool>(&NiceTable::LoadTable),
                 Overload<const std::string&, bool>(&NiceTable::SaveTable),
                 Overload<const std::string&, const TextEncoding&, bool>(&NiceTable::SaveTable),
                 Overload<DataBuffer&, const TextEncoding&, bool>(&NiceTable::SaveTable)>()
        .StaticMethod("_SplitCsvLine",
                      [](std::string_view line, std::vector<std::string> cells) {
                          // `cells` is the function's own copy of the script's list, so filling it
                          // doesn't change that list. The cells are returned as a second result
                          // after the success flag.
                          const bool isWhole = NiceTable::_SplitCsvLine(line, cells);
                          return std::tuple(isWhole, cells);
                      })
        .Methods<&NiceTable::serialize, &NiceTable::SaveBinary, &NiceTable::LoadBinary,
                 &NiceTable::SortSaveData, &NiceTable::ToString>();
    binder.Class<TableIt>("TableIt").Methods<&TableIt::MoveNext, &TableIt::GetRecord, &TableIt::Begin>();
}

}  // namespace

void BindPacks(Binder& binder) {
    using Writer = EasyGenerateResourcesPack;
    // The writer is bound with its constructors, one of them taking two bools. The reader is made
    // by a factory as a shared pointer, so its lifetime can be shared between scripts and C++.
    binder.Class<Writer>("EasyGenerateResourcesPack")
        .Constructor<>()
        .Constructor<bool, bool>()
        .Methods<&Writer::InitReset, &Writer::AppendResourceData>()
        .Method("GeneratePack", [](Writer& writer, const std::string& path, bool isDebug) {
            std::string error;
            std::shared_ptr<DataBuffer> data;
            // The two output parameters become results, so a script receives the success flag, the
            // error text and the data. The latter two stay empty unless GeneratePack fills them.
            const bool isWritten = writer.GeneratePack(path, error, data, isDebug);
            return std::tuple(isWritten, error, data);
        });
    binder.Class<ResourcesPack>("ResourcesPack")
        .Factory([] { return std::make_shared<ResourcesPack>(); })
        .Method("load", engine::script::Overload<const std::string&>(&ResourcesPack::load))
        .Methods<&ResourcesPack::loadResource, &ResourcesPack::Export, &ResourcesPack::close>();
}

void BindRecords(Binder& binder) {
    // GetMe and Self hand out the address of the one manager, and mPackTool is read from it anew
    // at each access. Scripts therefore need no instance for these, nor for the static GetRecord
    // and GetData, which find the table by its name.
    binder.Class<TableManager>("TableManager")
        .StaticMethod("GetMe", [] { return &TableManager::GetMe(); })
        .StaticProperty("Self", [] { return &TableManager::GetMe(); })
        .Method("LoadConfig",
                engine::script::Overload<const std::string&, LOAD_MODE>(&TableManager::LoadConfig))
        .Method("LoadConfig", engine::script::Overload<const std::shared_ptr<NiceTable>&, LOAD_MODE>(
                                  &TableManager::LoadConfig))
        .Methods<&TableManager::LoadFromPack, &TableManager::_LoadConfigFromPack, &TableManager::ClearAll>()
        .StaticProperty("mPackTool", [] { return &TableManager::GetMe().mPackTool; })
        .Methods<&TableManager::existTable, &TableManager::GetTable>()
        .StaticMethod("GetRecord",
                      [](std::string_view table, const Data& key) {
                          // The key is narrowed as for a table's own GetRecord, so a number of
                          // more than 32 bits throws here too.
                          return ByKey(key, [&](const auto& k) { return TableManager::GetRecord(table, k); });
                      })
        .StaticMethod("GetData", [](std::string_view table, const Data& key, std::string_view column) {
            return ByKey(key, [&](const auto& k) { return TableManager::GetData(table, k, column); });
        });
    // Scripts only pass these on.
    binder.Class<DataBuffer>("DataBuffer").Base<DataObject>();
    binder.Class<FieldIndex>("FieldIndex");
    BindNiceData(binder);
    BindDataRecord(binder);
    BindTables(binder);
    // Gives scripts the values for the SetField overload that takes a FIELD_TYPE.
    binder.Enum<FIELD_TYPE>();
}
