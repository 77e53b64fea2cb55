/*
 * Holds the parts of the tables that don't depend on the row class. ReportAssetFields and
 * ReportValue call each other to walk a record by its reflected fields and collect asset paths.
 * RowIndex is the hash look-up that a table's OnInit resets and then fills row by row. The detail
 * functions log faulty rows.
 */
#include "data/static_data_table.h"

#include "core/log.h"

namespace {

// `flags` belong to the enclosing field and pass through lists to the elements. A nested record
// starts over with the flags of its own fields, so these count even when the field holding the
// record has no mark. With fieldAsset an empty text is added too; fieldAssetIfSet alone leaves it
// out.
void ReportValue(const engine::ValueType& type, void* value, uint8_t flags, AssetPaths& paths) {
    switch (type.kind) {
        case engine::ValueKind::Text: {
            const std::string_view path = type.getText(value);
            if (flags & engine::fieldAsset || (flags & engine::fieldAssetIfSet && !path.empty())) {
                paths.emplace(path);
            }
            break;
        }
        case engine::ValueKind::Asset:
            if (!flags) break;
            if (auto* asset = dynamic_cast<const AssetReporter*>(type.getObject(value))) {
                AssetReporter::Parents parents;
                asset->ReportAssetsPath(paths, parents);
            }
            break;
        case engine::ValueKind::List:
            for (size_t i = 0; i < type.count(value); ++i) {
                ReportValue(*type.element(), type.at(value, i), flags, paths);
            }
            break;
        case engine::ValueKind::Record:
            ReportAssetFields(*type.type(), value, paths);
            break;
        default:
            break;
    }
}

}  // namespace

void ReportAssetFields(const engine::TypeInfo& type, const void* record, AssetPaths& paths) {
    for (const engine::FieldInfo* field : type.AllFields()) {
        const uint8_t flags = field->flags & (engine::fieldAsset | engine::fieldAssetIfSet);
        ReportValue(*field->type, field->In(const_cast<void*>(record)), flags, paths);
    }
}

void VoskStaticData::Describe(engine::TypeBuilder<VoskStaticData>& type) {
    type.Name("VoskStaticData");
}

bool VoskStaticData::Check(std::vector<std::string>&, const VoskStaticDataCenter&) const {
    return true;
}

void voskStaticIDData<int32_t>::Describe(engine::TypeBuilder<voskStaticIDData>& type) {
    type.Name("voskStaticIDData.int").Base<VoskStaticData>().Fields<&voskStaticIDData::Id>();
}

std::string voskStaticIDData<int32_t>::GetIdentifier() const {
    return std::to_string(Id);
}

void voskStaticIDData<std::string>::Describe(engine::TypeBuilder<voskStaticIDData>& type) {
    type.Name("voskStaticIDData.string").Base<VoskStaticData>().Fields<&voskStaticIDData::Id>();
}

std::string voskStaticIDData<std::string>::GetIdentifier() const {
    return Id.Str();
}

void TableDataPath::Describe(engine::TypeBuilder<TableDataPath>& type) {
    type.Name("TableDataPath");
    type.Fields<&TableDataPath::dataPath, &TableDataPath::tableName>();
}

void voskStaticDataTableBase::Describe(engine::TypeBuilder<voskStaticDataTableBase>& type) {
    type.Fields<&voskStaticDataTableBase::tablePathList, &voskStaticDataTableBase::dataPath,
                &voskStaticDataTableBase::tableName, &voskStaticDataTableBase::generateTxt>()
        .Fields<&voskStaticDataTableBase::initSuccess>(engine::fieldRuntime);
}

// Folds the upper half of the hash into the lower: 0x0000000100000003 becomes 3 ^ 1 = 2. Different
// texts can share a tag, which is why a search compares the ids as well.
uint32_t RowIndex::Tag(std::string_view id) {
    uint64_t hash = std::hash<std::string_view>()(id);
    return static_cast<uint32_t>(hash ^ (hash >> 32));
}

// Takes the smallest power of two that is at least twice the capacity, but no less than 2: 100
// rows give 256 slots and mask 255, 0 rows give 2. Add and the search for an absent id stop only
// at an empty slot, so no more than `capacity` rows may follow before the next Reset.
void RowIndex::Reset(size_t capacity) {
    bits_ = 1;
    while ((size_t{1} << bits_) < capacity * 2) ++bits_;
    slots_.assign(size_t{1} << bits_, Slot());
    mask_ = static_cast<uint32_t>(slots_.size() - 1);
    count_ = 0;
}

// A taken slot sends the row on to the next free one, wrapping at the end. With 4 slots, tags 2
// and 5 both have home 2, so the second lands in slot 3; Find walks the same way.
void RowIndex::Add(uint32_t tag, uint32_t row) {
    uint32_t at = Home(tag);
    while (slots_[at].row != none) at = (at + 1) & mask_;
    slots_[at] = {tag, row};
    ++count_;
}

namespace detail {

void FailOnRepeatedId(const voskStaticDataTableBase& table, const std::string& id) {
    const std::invalid_argument failure("An id stands twice in a table: " + id);
    engine::LogError("{0}\n{1}", failure.what(), engine::console::StackTrace(1));
    engine::LogError("配表重复！！ {1}conflict with id: {0}", id, table.name);
    throw failure;
}

// Returns, unlike FailOnRepeatedId, so that Check can go on and log further repeats.
void ReportRepeatedId(const voskStaticDataTableBase& table, const std::string& id) {
    LogMgr::ErrorParam(LogMgr::General, "{0}配置表ID重复, Id={1}", table.name, id);
}

void ReportBadRow(const voskStaticDataTableBase& table, const VoskStaticData& row,
                  const std::vector<std::string>& details) {
    LogMgr::ErrorParam(LogMgr::General, "{0}配置表错误, Id={1}", table.name, row.GetIdentifier());
    for (const std::string& detail : details) LogMgr::ErrorParam(LogMgr::General, "错误详情:{0}", detail);
}

}  // namespace detail
