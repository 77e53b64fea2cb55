/*
 * Hands the stored tables to the centre's fields and builds their indexes in two stages.
 * TakeTables has to run first, since the rest works on the fields it sets. InitPriorTables then
 * prepares the map table, the UI table and fieldDB over several frames, and InitAllTables does the
 * remaining tables in one go. Check and ReportAllAssetPaths walk the list that InitAllTables
 * leaves in allDatas.
 */
#include "data/static_data_center.h"

#include "core/log.h"
#include "data/field_table_wrapper_center.h"
#include "data/schema/maps.h"
#include "data/schema/windows.h"
#include "data/static_data_asset.h"
#include "data/static_data_part.h"
#include "data/tables/trade_category.h"
#include "engine/base/console.h"

namespace {

StaticDataPart* PartOf(const engine::RefBase& field) {
    return engine::As<StaticDataPart>(field.GetObject());
}

void InitPart(const engine::RefBase& field, std::string_view name, bool isExpected) {
    if (StaticDataPart* part = PartOf(field)) {
        part->InitWithTables();
    } else if (isExpected) {
        LogMgr::LogWarningFormat("The static data has no {0}", name);
    }
}

}  // namespace

void VoskStaticDataCenter::Describe(engine::TypeBuilder<VoskStaticDataCenter>& type) {
    DescribeFields(type);
    type.Fields<&VoskStaticDataCenter::tables>();
}

void VoskStaticDataCenter::FieldsLoaded() {
    if (tables) TakeTables(*tables);
}

void VoskStaticDataCenter::TakeTables(const StaticDataAsset& data) {
    for (const engine::FieldInfo* field : Type().AllFields()) {
        const auto* object = data.objects.Find(field->name);
        if (object) field->type->setAsset(field->In(this), *object);
    }
    // A shared field whose own table has no rows takes over the other field's table, so that both
    // point at one object. This has to follow the loop above, which fills both sides. A field that
    // holds no table at all is left as it is.
    for (const Shared& shared : SharedTables()) {
        const engine::FieldInfo* field = Type().FindField(shared.field);
        const engine::FieldInfo* other = Type().FindField(shared.other);
        auto* table = engine::As<voskStaticDataTableBase>(field->type->getObject(field->In(this)));
        if (table && table->AllRows().count == 0) field->type->assign(field->In(this), other->In(this));
    }
    // Joined waits until the fields have their final tables, and it also reaches objects that no
    // field took.
    for (const auto& [name, object] : data.objects) object->Joined(*this);
}

engine::Routine VoskStaticDataCenter::InitPriorTables() {
    priorDatas.emplace();
    if (mapTable) priorDatas->Add(mapTable.get());
    if (uiTable) priorDatas->Add(uiTable.get());
    const StaticDataTables tables = *priorDatas;  // a second load may begin while this one waits
    for (voskStaticDataTableBase* table : tables) {
        co_await engine::NextFrame{};
        table->Init();
    }
    if (!fieldDB) co_return;
    co_await engine::NextFrame{};
    fieldDB->Init();
    co_await engine::NextFrame{};
    FieldTableWrapperCenter::Instance()->Init(*fieldDB);
}

void VoskStaticDataCenter::InitAllTables() {
    allDatas.emplace();
    for (const RequiredTable& required : RequiredTables()) {
        if (!required.table) {
            throw std::runtime_error("BuildError: VoskStaticDataCenter Table Is Null = " +
                                     std::string(required.messageName));
        }
        // Add drops repeats, so a table that two fields share after TakeTables goes through Init
        // once.
        allDatas->Add(required.table);
    }
    for (voskStaticDataTableBase* table : *allDatas) {
        if (!priorDatas || !priorDatas->Contains(table)) table->Init();
    }
    InitPart(behaviorCfg, "behaviorCfg", true);
    InitPart(rawDB, "rawDB", true);
    InitPart(tabooTable, "tabooTable", false);
    if (tradeCategory) tradeCategory->Init();
}

bool VoskStaticDataCenter::Check() const {
    bool good = allDatas.has_value();
    if (!good) return false;
    // The call stands left of && so that a failure in one table doesn't keep the later ones from
    // being checked and logged.
    for (voskStaticDataTableBase* table : *allDatas) good = table->Check(*this) && good;
    return good;
}

AssetPaths VoskStaticDataCenter::ReportAllAssetPaths() const {
    AssetPaths paths;
    LogMgr::AssertParam(LogMgr::General, allDatas.has_value(), "Data Tables not initialized");
    if (!allDatas) return paths;
    engine::Log(" outputZ={0}", allDatas->Size());
    for (const voskStaticDataTableBase* table : *allDatas) {
        table->ReportAllAssetsPath(paths);
        // The set is common to all tables, so its size is a running total of distinct paths: if
        // the first table names 5 and the second names 3, of which 2 are known already, the log
        // shows 5 and then 6.
        engine::Log("{0}({1}) outputA={2}", table->name, table->Type().name, paths.size());
    }
    if (const StaticDataPart* tuning = PartOf(envVar)) tuning->ReportAssetPath(paths);
    engine::Log("outputB={0}", paths.size());
    if (const StaticDataPart* columns = PartOf(fieldDB)) {
        columns->ReportAssetPath(paths);
        engine::Log("outputC={0}", paths.size());
    }
    return paths;
}
