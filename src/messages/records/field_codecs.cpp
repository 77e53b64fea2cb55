/*
 * Holds the codecs of the columns, one class for each field type, and the registry that creates
 * them. A codec turns a value into the column's own type when it is set, gives it back as int,
 * float, text or uint64, and writes and reads it in a DataBuffer. It also makes the int keys by
 * which rows are found: getIndex from a cell, MakeIndex from a key given by a caller. Each
 * serialize and its restore, and each saveParam and its restoreParam, must keep to the same order
 * of bytes. FieldInfoManager keeps a factory for each type, and for the built-in ones also a
 * shared codec.
 */
#include "messages/records/field_codecs.h"

#include "core/log.h"
#include "engine/base/text.h"
#include "messages/records/nice_data.h"
#include "messages/records/nice_table.h"
#include "messages/records/static_define.h"
#include "messages/records/truncate.h"

bool BaseFieldInfo::set(DataList& values, const Data& obj) const {
    // A negative position becomes a huge size_t and so fails the same check. An empty value is
    // refused, so set can't clear a cell.
    if (static_cast<size_t>(mPosition) >= values.size() || obj.Empty()) return false;
    return Convert(obj, values[static_cast<size_t>(mPosition)]);
}

// The columns that hold objects take exactly their own class.
bool BaseFieldInfo::Convert(const Data& obj, Data& cell) const {
    const std::type_info* own = StaticDefine::ToObjectType(getType());
    // A type for which ToObjectType gives null takes nothing.
    if (!own || *own != obj.ObjectType()) return false;
    // Copies the shared pointer, so the cell and the caller hold the same object.
    cell = obj;
    return true;
}

const Data& BaseFieldInfo::get(const DataList& values) const {
    return static_cast<size_t>(mPosition) < values.size() ? values[static_cast<size_t>(mPosition)]
                                                          : Data::Null();
}

// The typed getters of the base serve columns without such a value: they reset the output and
// return false.
bool BaseFieldInfo::get(const DataList& values, int32_t& value) const {
    value = 0;
    return false;
}
bool BaseFieldInfo::get(const DataList& values, float& value) const {
    value = 0;
    return false;
}
bool BaseFieldInfo::get(const DataList& values, std::string& value) const {
    value.clear();
    return false;
}
bool BaseFieldInfo::get(const DataList& values, uint64_t& value) const {
    value = 0;
    return false;
}

bool BaseFieldInfo::serialize(const DataList& values, DataBuffer& buffer) const {
    // A position outside the list is written like an empty cell, since get gives Data::Null for
    // it.
    return serialize(get(values), buffer);
}

bool BaseFieldInfo::restore(DataList& values, DataBuffer& buffer) const {
    return static_cast<size_t>(mPosition) < values.size() &&
           restore(values[static_cast<size_t>(mPosition)], buffer);
}

// For columns that can't be a key. Their rows would all get key 0.
int BaseFieldInfo::getIndex(const DataList& values) const {
    LOG::Write(ERROR, engine::Format("No Support this index support > {0} at {1}",
                                     StaticDefine::ToStringType(getType()), mName));
    return 0;
}

// --- numbers, texts and bools

namespace {

// Text that doesn't parse gives 0, and a uint64 keeps its low 32 bits.
template <class T>
int32_t ToInt32(const T& value) {
    if constexpr (std::is_same_v<T, std::string>) {
        return engine::ParseNumber<int32_t>(value).value_or(0);
    } else if constexpr (std::is_floating_point_v<T>) {
        return Truncate<int32_t>(value);
    } else {
        return static_cast<int32_t>(value);
    }
}

template <class T>
float ToFloat(const T& value) {
    if constexpr (std::is_same_v<T, std::string>) {
        return engine::ParseNumber<float>(value).value_or(0);
    } else {
        return static_cast<float>(value);
    }
}

// The cast wraps or widens: 300 becomes 44 in a byte column, and -1 becomes the largest uint64.
// For bool any nonzero number is true.
template <class T>
T FromInt32(int32_t number) {
    if constexpr (std::is_same_v<T, std::string>) {
        return std::to_string(number);
    } else {
        return static_cast<T>(number);
    }
}

template <class T>
T FromFloat(float number) {
    if constexpr (std::is_same_v<T, std::string>) {
        return engine::Format("{0}", number);
    } else if constexpr (std::is_floating_point_v<T>) {
        return number;
    } else if constexpr (std::is_same_v<T, uint64_t>) {
        // Taken straight from the float, because the int32 step below can't hold larger numbers.
        return TruncateToUInt64(number);
    } else {
        // Small integers go through int32 and are then narrowed, as FromInt32 does: an int32 of
        // 300 ends as 44 in a byte.
        return static_cast<T>(Truncate<int32_t>(number));
    }
}

template <class T>
T FromText(std::string_view text) {
    using Parsed =
        std::conditional_t<std::is_same_v<T, double>, float, T>;  // double columns parse as float ones
    // Text that doesn't parse gives 0. For a double column "0.1" is first rounded to a float, so
    // the cell holds about 0.100000001.
    return engine::ParseNumber<Parsed>(text).value_or(Parsed());
}

// The threshold is smaller than that of Data::Bool: 0.000005f is true for a bool column but false
// there. Like the specializations below, it must stand before Convert, which would otherwise
// instantiate the general template.
template <>
bool FromFloat<bool>(float number) {
    return std::abs(static_cast<double>(number)) > 0.0000001;
}

template <>
std::string FromText<std::string>(std::string_view text) {
    return std::string(text);
}

template <>
bool FromText<bool>(std::string_view text) {
    // Only these exact spellings are true. "Yes" and "2" give false here, though Data::Bool takes
    // both as true.
    static constexpr std::string_view yes[] = {"True", "TRUE", "yes", "1", "YES", "true"};
    return std::find(std::begin(yes), std::end(yes), text) != std::end(yes);
}

// Whether rows can be found by a key of this type given from outside.
template <class T>
constexpr bool isKey = std::is_integral_v<T> && sizeof(T) <= 4;

}  // namespace

// Whatever branch is taken, the cell ends up holding a T. A value that already is one is copied;
// otherwise only an int32, a float or a text is converted, and a bool for uint64 columns. The rest
// is refused and the cell keeps its value: an int16 doesn't go into an int column, nor a double
// into a float column.
template <class T, FIELD_TYPE fieldType>
bool ValueFieldInfo<T, fieldType>::Convert(const Data& obj, Data& cell) const {
    if (obj.Get<T>()) {
        cell = obj;
    } else if (const auto* whole = obj.Get<int32_t>()) {
        cell = FromInt32<T>(*whole);
    } else if (const auto* real = obj.Get<float>()) {
        cell = FromFloat<T>(*real);
    } else if (const auto* text = obj.Get<std::string>()) {
        cell = FromText<T>(*text);
    } else if (const auto* flag = obj.Get<bool>(); flag && std::is_same_v<T, uint64_t>) {
        cell = static_cast<uint64_t>(*flag);
    } else {
        return false;
    }
    return true;
}

// False means that there is no cell of type T, which the 0 alone can't tell.
template <class T, FIELD_TYPE fieldType>
bool ValueFieldInfo<T, fieldType>::get(const DataList& values, int32_t& value) const {
    const T* cell = Cell(values);
    value = cell ? ToInt32(*cell) : 0;
    return cell != nullptr;
}

template <class T, FIELD_TYPE fieldType>
bool ValueFieldInfo<T, fieldType>::get(const DataList& values, float& value) const {
    const T* cell = Cell(values);
    value = cell ? ToFloat(*cell) : 0;
    return cell != nullptr;
}

template <class T, FIELD_TYPE fieldType>
bool ValueFieldInfo<T, fieldType>::get(const DataList& values, std::string& value) const {
    const T* cell = Cell(values);
    if constexpr (std::is_same_v<T, bool>) {
        // FromText<bool> accepts the "true" given here, so the text can be set again.
        value = !cell ? "" : *cell ? "true" : "false";
    } else {
        value = cell ? engine::Format("{0}", *cell) : std::string();
    }
    return cell != nullptr;
}

template <class T, FIELD_TYPE fieldType>
bool ValueFieldInfo<T, fieldType>::serialize(const Data& value, DataBuffer& buffer) const {
    const T* cell = value.Get<T>();
    // Only a uint64 column refuses a value of another type. The other columns write such a value,
    // like an empty cell, as 0, false or empty text, so the reader can't tell an empty cell from a
    // default.
    if (!cell && !value.Empty() && std::is_same_v<T, uint64_t>) {
        LOG::logError(value.Text() + " > type is not UInt64");
        return false;
    }
    if constexpr (std::is_same_v<T, std::string>) {
        return buffer.writeString(cell ? std::string_view(*cell) : std::string_view());
    } else {
        buffer.write(cell ? *cell : T());
        return true;
    }
}

// The cell is overwritten even when the read fails, so it holds a T either way and the result
// alone tells of the failure.
template <class T, FIELD_TYPE fieldType>
bool ValueFieldInfo<T, fieldType>::restore(Data& value, DataBuffer& buffer) const {
    T read{};
    bool there;
    if constexpr (std::is_same_v<T, std::string>) {
        there = buffer.readString(read);
    } else {
        there = buffer.read(read);
    }
    value = std::move(read);
    return there;
}

// Only uint64 columns answer; an int column gives 0 and false. The cast is there because the body
// must compile for each T.
template <class T, FIELD_TYPE fieldType>
bool NumberFieldInfo<T, fieldType>::get(const DataList& values, uint64_t& value) const {
    const T* number = std::is_same_v<T, uint64_t> ? this->Cell(values) : nullptr;
    value = number ? static_cast<uint64_t>(*number) : 0;
    return number != nullptr;
}

// The key is the cell as an int32, 0 when there is none. A uint64 cell gives only its low 32 bits,
// so 1 and 4294967297 share key 1.
template <class T, FIELD_TYPE fieldType>
int NumberFieldInfo<T, fieldType>::getIndex(const DataList& values) const {
    if (std::is_same_v<T, float>) LOG::Write(WARN, "Use float type index");
    if (std::is_same_v<T, double>) LOG::Write(WARN, "Use double type index");
    int32_t key;
    get(values, key);
    return key;
}

template <class T, FIELD_TYPE fieldType>
int NumberFieldInfo<T, fieldType>::MakeIndex(int key) const {
    // Float, double and uint64 columns give 0 for whatever key is asked, although getIndex does
    // make keys from their cells.
    return isKey<T> ? key : 0;
}

template <class T, FIELD_TYPE fieldType>
int NumberFieldInfo<T, fieldType>::MakeIndex(std::string_view key) const {
    // "12" gives 12. Text that isn't a number gives 0, the same as "0".
    return isKey<T> ? engine::ParseNumber<int32_t>(key).value_or(0) : 0;
}

// The member templates are defined in this source file, so each type used elsewhere must be
// instantiated here, or linking fails. A new value type needs its own line.
template class ValueFieldInfo<bool, FIELD_BOOL>;
template class ValueFieldInfo<std::string, FIELD_STRING>;
template class NumberFieldInfo<int32_t, FIELD_INT>;
template class NumberFieldInfo<float, FIELD_FLOAT>;
template class NumberFieldInfo<double, FIELD_DOUBLE>;
template class NumberFieldInfo<uint8_t, FIELD_BYTE>;
template class NumberFieldInfo<int16_t, FIELD_SHORT>;
template class NumberFieldInfo<uint64_t, FIELD_UINT64>;

// Text keys go through StaticDefine::StringID here and in both MakeIndex overloads. They must
// agree, or lookups miss the rows.
int StringFieldInfo::getIndex(const DataList& values) const {
    const auto* text = get(values).Get<std::string>();
    return text ? StaticDefine::StringID(*text) : 0;
}

int StringFieldInfo::MakeIndex(int key) const {
    // The number is looked up as its text: key 7 finds the row whose cell is "7".
    return StaticDefine::StringID(std::to_string(key));
}

int StringFieldInfo::MakeIndex(std::string_view key) const {
    return StaticDefine::StringID(key);
}

bool StringFieldInfo::saveParam(DataBuffer& buffer) const {
    buffer.write(mMaxLength);
    return true;
}

bool StringFieldInfo::restoreParam(DataBuffer& buffer) {
    const bool there = buffer.read(mMaxLength);
    // A failed read may have touched the length, so it is set to a fixed value.
    if (!there) mMaxLength = 32;
    return there;
}

// --- objects

// The whole storage goes, not only what was written into it.
bool DataFieldInfo::serialize(const Data& value, DataBuffer& buffer) const {
    const std::shared_ptr<DataBuffer> data = value.As<DataBuffer>();
    // The size goes first, as restore needs it to know how many bytes to take. No buffer is
    // written as size 0 and so reads back as an empty buffer, not as an empty cell.
    buffer.write(data ? static_cast<uint32_t>(data->size()) : 0u);
    if (data) buffer.write(data->getData());
    return true;
}

bool DataFieldInfo::restore(Data& value, DataBuffer& buffer) const {
    // Emptied first, so that a failure below doesn't leave the old buffer in the cell.
    value = nullptr;
    uint32_t size;
    if (!buffer.read(size)) return false;
    std::optional<std::vector<uint8_t>> bytes = buffer.readBytes(size);
    if (!bytes) return false;
    auto data = std::make_shared<DataBuffer>();
    data->_setData(std::move(*bytes));
    // The buffer is handed over with its position at its end, not at its start.
    data->seek(data->size());
    value = std::move(data);
    return true;
}

bool NiceDataFieldInfo::serialize(const Data& value, DataBuffer& buffer) const {
    const std::shared_ptr<tNiceData> record = value.As<tNiceData>();
    // Must stay alive until the content is written, because records can hold further records. When
    // the buffer refuses another level, nothing is written.
    const DataBuffer::Nesting nesting(buffer);
    if (!nesting) return false;
    // The kind tells restore which class to create. Without a record this byte is all that is
    // written.
    buffer.write(static_cast<uint8_t>(record ? record->getType() : NULL_NICEDATA));
    return !record || record->serialize(buffer);
}

bool NiceDataFieldInfo::restore(Data& value, DataBuffer& buffer) const {
    value = nullptr;
    const DataBuffer::Nesting nesting(buffer);
    uint8_t kind;
    if (!nesting || !buffer.read(kind)) return false;
    std::shared_ptr<tNiceData> record;
    if (kind == ARRAY_NICEDATA) {
        record = std::make_shared<ArrayNiceData>();
    } else {
        // Kinds other than ARRAY_NICEDATA become an ExNiceData, and only the two known kinds have
        // content to read. So an empty cell, written as NULL_NICEDATA, comes back as a record
        // without content.
        record = std::make_shared<ExNiceData>();
    }
    if ((kind == NICEDATA || kind == ARRAY_NICEDATA) && !record->restore(buffer)) return false;
    // Set only after the content was read, so a failure leaves the cell empty.
    value = std::move(record);
    return true;
}

// Writes a presence byte, then an int32 check code and the table. A missing table and one without
// columns both write just the byte 0.
bool TableFieldInfo::serialize(const Data& value, DataBuffer& buffer) const {
    const std::shared_ptr<NiceTable> table = value.As<NiceTable>();
    const DataBuffer::Nesting nesting(buffer);
    if (!nesting) return false;
    const bool isThere = table && table->GetField()->Count() > 0;  // without columns it reads back as it is
    buffer.write(uint8_t(isThere));
    if (!isThere) return true;
    buffer.write(int32_t(0));
    return table->serialize(buffer) > 0;  // whole, also where a buffer saves only the changes of a row
}

bool TableFieldInfo::restore(Data& value, DataBuffer& buffer) const {
    // The cell gets an empty table first, so it holds one even if reading fails or the presence
    // byte is 0.
    value = std::make_shared<NiceTable>();
    const DataBuffer::Nesting nesting(buffer);
    uint8_t isThere;
    if (!nesting || !buffer.read(isThere)) return false;
    if (isThere == 0) return true;
    // The table starts with the sub schema of this column, which may be null if none was restored.
    auto table = std::make_shared<NiceTable>(mSubFieldIndex);
    int32_t checkCode;
    if (!buffer.read(checkCode)) {
        LOG::Write(ERROR, "read table check code fail");
        value = std::move(table);
        return false;
    }
    // On failure the half-read table is dropped and the empty one stays.
    if (!table->restore(buffer)) return false;
    value = std::move(table);
    return true;
}

bool TableFieldInfo::saveParam(DataBuffer& buffer) const {
    buffer.write(uint8_t(mSubFieldIndex != nullptr));
    return !mSubFieldIndex || mSubFieldIndex->Save(buffer);
}

bool TableFieldInfo::restoreParam(DataBuffer& buffer) {
    uint8_t isThere;
    if (!buffer.read(isThere)) {
        LOG::logError("严重错误 : XXX Sub field restore fail");
        return false;
    }
    // No schema in the data leaves one that the column already has in place.
    if (isThere == 0) return true;
    if (!mSubFieldIndex) mSubFieldIndex = std::make_shared<FieldIndex>();
    // Restored into the existing object, so whoever shares this FieldIndex sees the change.
    return mSubFieldIndex->Restore(buffer);
}

// The column knows no schema for its records, so each record carries its own: a presence byte, the
// schema, then the cells. A record without a schema is written as absent.
bool RecordFieldInfo::serialize(const Data& value, DataBuffer& buffer) const {
    const std::shared_ptr<DataRecord> record = value.As<DataRecord>();
    const DataBuffer::Nesting nesting(buffer);
    if (!nesting) return false;
    const std::shared_ptr<FieldIndex> schema = record ? record->GetFieldIndex() : nullptr;
    buffer.write(uint8_t(schema != nullptr));
    if (!schema) return true;
    if (!schema->Save(buffer)) return false;
    // The cells must be written with the schema just saved, because restore reads them by it.
    const auto error = record->WriteCells(buffer, *schema);
    if (!error) return true;
    LOG::Write(ERROR,
               "failed to serialize record data" + (error->reason.empty() ? "" : " : " + error->reason));
    return false;
}

bool RecordFieldInfo::restore(Data& value, DataBuffer& buffer) const {
    // A record without a schema stands in the cell until the real one is complete, and stays there
    // on failure.
    value = std::make_shared<DataRecord>(nullptr);
    const DataBuffer::Nesting nesting(buffer);
    uint8_t isThere;
    if (!nesting || !buffer.read(isThere)) return false;
    if (isThere == 0) return true;
    auto schema = std::make_shared<FieldIndex>();
    if (!schema->Restore(buffer)) return false;
    // The constructor drops a schema that isn't Ready. The record then has none, and its restore
    // succeeds without reading cells.
    auto record = std::make_shared<DataRecord>(nullptr, std::move(schema));
    if (!record->restore(buffer)) return false;
    value = std::move(record);
    return true;
}

// --- the registry

FieldInfoManager::FieldInfoManager() {
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<IntFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<FloatFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<DoubleFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<StringFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<BoolFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<NiceDataFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<TableFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<DataFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<ByteFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<UINT64FieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<ShortFieldInfo>>());
    _RegisterFieldInfo(std::make_unique<FieldInfoFactory<RecordFieldInfo>>());
}

// Built on first use, so registrations made while other static objects are initialized already
// find the built-in types.
FieldInfoManager& FieldInfoManager::sFieldInfoMgr() {
    static FieldInfoManager manager;
    return manager;
}

void FieldInfoManager::AddFactory(std::unique_ptr<tFieldInfoFactory> factory) {
    std::unique_ptr<tFieldInfoFactory>& place = mFieldInfoMap.at(factory->getType());
    // A type can be registered only once; a second factory throws and leaves the first in place. A
    // type beyond the map throws from at.
    if (place) throw std::logic_error("field type registered twice");
    place = std::move(factory);
}

void FieldInfoManager::_RegisterFieldInfo(std::unique_ptr<tFieldInfoFactory> factory) {
    // The shared codec must be made before the factory is moved away in the next line.
    mFieldMap.at(factory->getType()) = factory->NewFieldInfo();
    AddFactory(std::move(factory));
}

// Adds only the factory. CreateFieldInfo then works for the type, but GetFieldInfo gives null
// because no shared codec is made.
void FieldInfoManager::RegisterFieldInfo(std::unique_ptr<tFieldInfoFactory> factory) {
    sFieldInfoMgr().AddFactory(std::move(factory));
}

// Makes a new codec at each call, which the caller owns; null for a type without a factory.
std::unique_ptr<tFieldInfo> FieldInfoManager::CreateFieldInfo(FIELD_TYPE type) {
    const auto& factories = sFieldInfoMgr().mFieldInfoMap;
    return type < factories.size() && factories[type] ? factories[type]->NewFieldInfo() : nullptr;
}

std::unique_ptr<tFieldInfo> FieldInfoManager::CreateFieldInfo(std::string_view typeName) {
    return CreateFieldInfo(StaticDefine::ToType(typeName));
}

// Gives the shared codec, which the manager keeps, so the caller must not delete it. Null when the
// type has none.
const tFieldInfo* FieldInfoManager::GetFieldInfo(FIELD_TYPE type) {
    const auto& codecs = sFieldInfoMgr().mFieldMap;
    return type < codecs.size() ? codecs[type].get() : nullptr;
}

const tFieldInfo* FieldInfoManager::GetFieldInfo(std::string_view typeName) {
    return GetFieldInfo(StaticDefine::ToType(typeName));
}
