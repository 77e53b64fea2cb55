#include "messages/records/nice_data.h"

#include <limits>
#include <stdexcept>

#include "core/common_param.h"
#include "core/log.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "messages/data_buffer.h"
#include "messages/records/field_info.h"
#include "messages/records/static_define.h"

namespace {

constexpr size_t mostEntries = std::numeric_limits<uint8_t>::max();
constexpr size_t mostSlots = std::numeric_limits<uint16_t>::max();
constexpr int deepestDump = 64;  // a record may hold itself

// A described field as a value: empty for a kind that records can't write.
Data ValueOfField(const engine::FieldInfo& field, const void* object) {
    const void* value = field.In(object);
    switch (field.type->kind) {
        case engine::ValueKind::Int32:
            return *static_cast<const int32_t*>(value);
        case engine::ValueKind::Int16:
            return *static_cast<const int16_t*>(value);
        case engine::ValueKind::UInt8:
            return *static_cast<const uint8_t*>(value);
        case engine::ValueKind::Bool:
            return *static_cast<const bool*>(value);
        case engine::ValueKind::Float:
            return *static_cast<const float*>(value);
        case engine::ValueKind::Double:
            return *static_cast<const double*>(value);
        case engine::ValueKind::UInt64:
            return *static_cast<const uint64_t*>(value);
        case engine::ValueKind::Text:
            return field.type->getText(value);
        default:
            return nullptr;
    }
}

}  // namespace

// --- what a record answers for the keys that it doesn't know

const Data& tNiceData::Item(int) const {
    LOG::logError("未实现 Data this[int indexKey]");
    return Data::Null();
}

void tNiceData::SetItem(int, Data) {
    LOG::logError("未实现 Data this[int indexKey]");
}

const Data& tNiceData::Item(std::string_view) const {
    LOG::logError("未实现 Data this[string indexKey]");
    return Data::Null();
}

void tNiceData::SetItem(std::string_view, Data) {
    LOG::logError("未实现 Data this[string indexKey]");
}

void tNiceData::set(int indexKey, Data objVal) {
    LOG::logError(engine::Format("Set fail >{0} = {1}", indexKey, objVal.Text()));
}

const Data& tNiceData::get(int) const {
    LOG::logError("No use this");
    return Data::Null();
}

bool tNiceData::FullData(const engine::TypeInfo&, const void*) {
    return false;
}

bool tNiceData::RestoreToTarget(const engine::TypeInfo&, void*) const {
    return false;
}

// --- getters of all records

bool tNiceData::getData(std::string_view indexName, Data& value) const {
    const Data* stored = Find(indexName);
    value = stored ? *stored : Data::Null();
    return stored != nullptr;
}

bool tNiceData::get(std::string_view indexName, std::shared_ptr<tNiceData>& value) const {
    const Data* stored = Find(indexName);
    value = stored ? stored->As<tNiceData>() : nullptr;
    return value != nullptr;
}

bool tNiceData::get(std::string_view indexName, bool& value) const {
    const Data* stored = Find(indexName);
    value = stored && stored->Bool();
    return stored != nullptr;
}

bool tNiceData::get(int index, bool& value) const {
    return get(std::to_string(index), value);
}

std::shared_ptr<NiceData> tNiceData::getNice(std::string_view indexName) const {
    return get(indexName).As<NiceData>();
}

bool tNiceData::SetStringArray(std::string_view szKey, const std::vector<std::string>& scrArray) {
    auto buffer = std::make_shared<DataBuffer>(64);
    if (!buffer->writeStringArray(scrArray)) return false;
    set(szKey, buffer);
    return true;
}

bool tNiceData::SetIntArray(std::string_view szKey, const std::vector<int32_t>& scrArray) {
    auto buffer = std::make_shared<DataBuffer>(64);
    buffer->writeIntArray(scrArray);
    set(szKey, buffer);
    return true;
}

bool tNiceData::SetUintArray(std::string_view szKey, const std::vector<uint32_t>& scrArray) {
    auto buffer = std::make_shared<DataBuffer>(64);
    buffer->writeUintArray(scrArray);
    set(szKey, buffer);
    return true;
}

bool tNiceData::GetStringArray(std::string_view szKey, std::vector<std::string>& resultArray) const {
    resultArray.clear();
    const std::shared_ptr<DataBuffer> buffer = get(szKey).As<DataBuffer>();
    return buffer && buffer->seek(0) && buffer->readStringArray(resultArray);
}

bool tNiceData::GetIntArray(std::string_view szKey, std::vector<int32_t>& resultArray) const {
    resultArray.clear();
    const std::shared_ptr<DataBuffer> buffer = get(szKey).As<DataBuffer>();
    return buffer && buffer->seek(0) && buffer->readIntArray(resultArray);
}

bool tNiceData::GetUintArray(std::string_view szKey, std::vector<uint32_t>& resultArray) const {
    resultArray.clear();
    const std::shared_ptr<DataBuffer> buffer = get(szKey).As<DataBuffer>();
    return buffer && buffer->seek(0) && buffer->readUintArray(resultArray);
}

// --- NiceData

void NiceData::SetItem(std::string_view indexKey, Data value) {
    mDataMap[std::string(indexKey)] = std::move(value);
}

void NiceData::set(std::string_view indexName, Data objVal) {
    if (objVal.Empty()) return;
    if (const auto* number = objVal.Get<uint32_t>()) objVal = static_cast<int32_t>(*number);
    SetItem(indexName, std::move(objVal));
}

const Data& NiceData::get(std::string_view indexName) const {
    if (const Data* stored = Find(indexName)) return *stored;
    LOG::log(engine::Format("XXX WARN: no exist data >>>{0}", indexName));
    return Data::Null();
}

bool NiceData::serialize(DataBuffer& resultData) const {
    if (mDataMap.Size() > mostEntries) {
        LOG::logError(
            engine::Format("{0} entries in a record, {1} can be written", mDataMap.Size(), mostEntries));
        return false;
    }
    resultData.write(static_cast<uint8_t>(mDataMap.Size()));
    for (const auto& [key, value] : mDataMap) {
        if (!resultData.writeString(key)) return false;
        const FIELD_TYPE type = value.Type();
        resultData.write(static_cast<uint8_t>(type));
        const tFieldInfo* codec = FieldInfoManager::GetFieldInfo(type);
        if (!codec) {
            throw std::runtime_error(engine::Format(
                "Error: not find data type field infomation >{0} > unknow type:{1}", key, int(type)));
        }
        if (!codec->serialize(value, resultData)) return false;
    }
    return true;
}

bool NiceData::restore(DataBuffer& scrData) {
    uint8_t count;
    if (!scrData.read(count)) return false;
    for (int i = 0; i < count; ++i) {
        std::string key;
        uint8_t type;
        if (!scrData.readString(key)) return false;
        if (Contains(key)) LOG::Write(WARN, "already add key > " + key);
        if (!scrData.read(type)) return false;
        Data value;
        if (const tFieldInfo* codec = FieldInfoManager::GetFieldInfo(static_cast<FIELD_TYPE>(type))) {
            if (!codec->restore(value, scrData)) return false;
        } else {
            LOG::Write(ERROR, engine::Format("unkown type > {0}", type));
            value = "UNKNOW";
        }
        mDataMap[key] = std::move(value);
    }
    return true;
}

void NiceData::dump(std::string_view infoParam) const {
    if (!CommonParam::LogToFile || subLayer >= deepestDump) return;
    ++subLayer;
    const std::string indent(static_cast<size_t>(subLayer) * 4, ' ');
    const std::string line = indent + std::string(68, '-');
    LOG::log(line);
    if (subLayer == 0 && !infoParam.empty()) LOG::log(infoParam);
    for (const auto& [key, value] : mDataMap) {
        if (value.Empty()) {
            LOG::log("[UNKNOW:" + key + "] = NULL");
            continue;
        }
        const FIELD_TYPE type = value.Type();
        const std::string info =
            engine::Format("{0}[{1}]:[{2}] = {3}", indent, StaticDefine::ToStringType(type), key,
                           type == FIELD_TABLE ? "TABLE" : value.Text());
        LOG::log(info);
        if (const std::shared_ptr<NiceData> nested = value.As<NiceData>()) nested->dump(info);
    }
    LOG::log(line);
    --subLayer;
}

bool NiceData::FullData(const engine::TypeInfo& type, const void* scrObject) {
    for (const engine::FieldInfo* field : type.AllFields()) set(field->name, ValueOfField(*field, scrObject));
    return true;
}

bool NiceData::RestoreToTarget(const engine::TypeInfo& type, void* targetObject) const {
    for (const engine::FieldInfo* field : type.AllFields()) {
        const Data* value = Find(field->name);
        const FIELD_TYPE fieldType = ValueOfField(*field, targetObject).Type();
        if (!value || fieldType == FIELD_NULL || value->Type() != fieldType) continue;
        if (const auto* text = value->Get<std::string>()) {
            if (field->type->setText) field->type->setText(field->In(targetObject), *text);
        } else {
            std::visit([&](const auto& number) { field->type->assign(field->In(targetObject), &number); },
                       value->mObj);
        }
    }
    return true;
}

// --- ArrayNiceData

namespace {

// -1, reported while debugging, for a key that is no number.
int SlotOf(std::string_view key, bool report) {
    const std::optional<int32_t> slot = engine::ParseNumber<int32_t>(key);
    if (!slot && report && StaticDefine::debug) LOG::logError(engine::Format("不支持字符KEY >{0}", key));
    return slot.value_or(-1);
}

}  // namespace

void ArrayNiceData::clear() {
    for (Data& slot : mDataArray) slot = nullptr;
}

bool ArrayNiceData::Contains(int key) const {
    return static_cast<size_t>(key) < mDataArray.size() && !mDataArray[static_cast<size_t>(key)].Empty();
}

bool ArrayNiceData::Contains(std::string_view key) const {
    return Contains(SlotOf(key, false));
}

bool ArrayNiceData::remove(int key) {
    if (static_cast<size_t>(key) >= mDataArray.size()) return false;
    mDataArray[static_cast<size_t>(key)] = nullptr;
    return true;
}

bool ArrayNiceData::remove(std::string_view key) {
    return remove(SlotOf(key, false));
}

void ArrayNiceData::set(int indexKey, Data objVal) {
    if (indexKey < 0) return;
    const auto slot = static_cast<size_t>(indexKey);
    if (slot >= mDataArray.size()) mDataArray.resize(slot + 1);
    mDataArray[slot] = std::move(objVal);
}

void ArrayNiceData::set(std::string_view indexName, Data objVal) {
    set(SlotOf(indexName, true), std::move(objVal));
}

const Data& ArrayNiceData::get(int index) const {
    return static_cast<size_t>(index) < mDataArray.size() ? mDataArray[static_cast<size_t>(index)]
                                                          : Data::Null();
}

const Data& ArrayNiceData::get(std::string_view indexName) const {
    return get(SlotOf(indexName, true));
}

const Data* ArrayNiceData::Find(std::string_view indexName) const {
    const auto slot = static_cast<size_t>(SlotOf(indexName, false));
    return slot < mDataArray.size() ? &mDataArray[slot] : nullptr;
}

bool ArrayNiceData::serialize(DataBuffer& resultData) const {
    if (mDataArray.size() > mostSlots) {
        LOG::logError("数组下标超过 65535");
        return false;
    }
    resultData.write(static_cast<uint16_t>(mDataArray.size()));
    for (const Data& value : mDataArray) {
        const FIELD_TYPE type = value.Type();
        resultData.write(static_cast<uint8_t>(type));
        if (value.Empty()) continue;
        const tFieldInfo* codec = FieldInfoManager::GetFieldInfo(type);
        if (!codec) {
            LOG::logError(
                engine::Format("Error: not find data type field infomation > unknow type:{0}, obj >{1}",
                               int(type), value.Text()));
            return false;
        }
        if (!codec->serialize(value, resultData)) return false;
    }
    return true;
}

bool ArrayNiceData::restore(DataBuffer& scrData) {
    uint16_t count;
    if (!scrData.read(count) || count > scrData.Left()) return false;
    mDataArray.assign(count, Data());
    for (Data& slot : mDataArray) {
        uint8_t type;
        if (!scrData.read(type)) return false;
        if (type == FIELD_NULL) continue;
        const tFieldInfo* codec = FieldInfoManager::GetFieldInfo(static_cast<FIELD_TYPE>(type));
        if (!codec) {
            LOG::logError(
                engine::Format("Error: not find data type field infomation > unknow type:{0}", type));
            return false;
        }
        if (!codec->restore(slot, scrData)) return false;
    }
    return true;
}

void ArrayNiceData::dump(std::string_view) const {
    if (!CommonParam::LogToFile) return;
    std::string text = engine::Format("{0}{1}\r\n", mDataArray.size(), std::string(19, '-'));
    for (size_t slot = 0; slot < mDataArray.size(); ++slot) {
        const Data& value = mDataArray[slot];
        text += value.Empty() ? engine::Format("{0} = [NONE] null\r\n", slot)
                              : engine::Format("{0} = [{1}] {2}\r\n", slot,
                                               StaticDefine::ToStringType(value.Type()), value.Text());
    }
    LOG::log(text + std::string(29, '-'));
}
