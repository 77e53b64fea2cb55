#include "messages/records/field_index.h"

#include <limits>

#include "core/log.h"
#include "engine/reflect/value_type.h"
#include "messages/data_buffer.h"
#include "messages/records/field_codecs.h"
#include "messages/records/static_define.h"

namespace {

constexpr size_t longestSignature = 10240;

std::string_view MemberName(FIELD_TYPE type) {
    return DescribeEnum(type).NameOf(type);
}

}  // namespace

bool FieldIndex::SetField(std::string_view name, FIELD_TYPE type, int col) {
    std::unique_ptr<tFieldInfo> field = FieldInfoManager::CreateFieldInfo(type);
    if (!field) {
        LOG::Write(ERROR, engine::Format("No register data type>{0}", MemberName(type)));
        return false;
    }
    if (ContainsCol(name)) {
        LOG::Write(ERROR, engine::Format("Field already exist >{0}, at table >, col >{1}", name, col));
        return false;
    }
    const auto position = static_cast<size_t>(col);
    if (col < 0 || col >= std::numeric_limits<uint16_t>::max() || GetField(col)) return false;
    field->setName(name);
    field->setPosition(col);
    if (position >= mFieldList.size()) mFieldList.resize(position + 1);
    mFieldList[position] = std::move(field);
    mFieldMap.emplace(name, col);
    mbNeedResetCode = true;
    return true;
}

bool FieldIndex::SetField(std::string_view name, std::string_view typeName, int col) {
    const FIELD_TYPE type = StaticDefine::ToType(typeName);
    return type != FIELD_NULL && SetField(name, type, col);
}

tFieldInfo* FieldIndex::GetField(int col) const {
    return static_cast<size_t>(col) < mFieldList.size() ? mFieldList[static_cast<size_t>(col)].get()
                                                        : nullptr;
}

int FieldIndex::GetCol(std::string_view name) const {
    const auto found = mFieldMap.find(name);
    return found == mFieldMap.end() ? -1 : found->second;
}

void FieldIndex::Reset() {
    mFieldList.clear();
    mFieldMap.clear();
}

std::string FieldIndex::Signature() const {
    std::string signature;
    for (const auto& field : mFieldList) {
        if (!field) continue;
        signature += std::to_string(field->getType()) + "_";
        const auto* table = dynamic_cast<const TableFieldInfo*>(field.get());
        if (table && table->mSubFieldIndex) {
            signature += std::to_string(table->mSubFieldIndex->GetCheckCode()) + "*";
        }
    }
    return signature;
}

int FieldIndex::GetCheckCode() const {
    if (!mbNeedResetCode && mCheckCode != 0) return mCheckCode;
    const std::string signature = Signature();
    mCheckCode = signature.size() > longestSignature ? 0 : StaticDefine::StringID(signature);
    mbNeedResetCode = false;
    return mCheckCode;
}

bool FieldIndex::Save(DataBuffer& buffer) const {
    const DataBuffer::Nesting nesting(buffer);
    if (!nesting || Count() > std::numeric_limits<uint16_t>::max()) return false;
    buffer.write(static_cast<uint16_t>(Count()));
    for (const auto& field : mFieldList) {
        if (!field) return false;
        buffer.write(static_cast<uint8_t>(field->getType()));
        if (buffer.writeString(field->getName()) && field->saveParam(buffer)) continue;
        LOG::Write(ERROR, "save field param fail>" + field->getName());
        return false;
    }
    return true;
}

bool FieldIndex::Restore(DataBuffer& buffer) {
    const DataBuffer::Nesting nesting(buffer);
    uint16_t count;
    if (!nesting || !buffer.read(count)) return false;
    for (int col = 0; col < count; ++col) {
        uint8_t type;
        std::string name;
        if (!buffer.read(type) || !buffer.readString(name)) return false;
        if (!SetField(name, static_cast<FIELD_TYPE>(type), col)) {
            LOG::Write(ERROR, engine::Format("set field fail>[{0}], type>[{1}]", name,
                                             MemberName(static_cast<FIELD_TYPE>(type))));
            return false;
        }
        if (!GetField(col)->restoreParam(buffer)) {
            LOG::Write(ERROR, "restore field param fail>" + name);
            return false;
        }
    }
    return true;
}

std::string FieldIndex::ToString() const {
    std::string text;
    for (const auto& field : mFieldList) {
        if (!field) return {};
        const std::string param = field->getTypeParam();
        text += engine::Format("{0}:{1}*", field->getName(), StaticDefine::ToStringType(field->getType()));
        if (!param.empty()) text += "{" + param + "}";
    }
    return text;
}
