/*
 * Binds the static data and the language texts for Lua. A lookup in a table answers with an
 * AnyRow, which pairs the row with the row type of its table; the Convert below turns that into a
 * script object of this type, or into nil. Small lambdas stand where a C++ signature doesn't suit
 * scripts: they turn filled sets of paths into lists and answer for a missing centre or id
 * themselves.
 */
#include <charconv>

#include "core/bind_singleton.h"
#include "data/language_manager.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"
#include "data/static_data_manager.h"
#include "engine/script/binder.h"

namespace {

// A row of any table, shown as what it is.
struct AnyRow {
    // Comes from the table, since FindRow only gives the common base of all rows. It is set even
    // when `row` is null.
    const engine::TypeInfo* type;
    const VoskStaticData* row;
};

AnyRow FindRow(voskStaticDataTableBase& table, int32_t id) {
    const VoskStaticData* row = table.FindRow(id);
    // Id 12 thus also finds the row whose key is the text "12".
    if (!row) row = table.FindRow(std::to_string(id));  // numbers count as texts
    return {table.AllRows().type, row};
}

AnyRow FindRowByText(voskStaticDataTableBase& table, std::optional<std::string_view> id) {
    const VoskStaticData* row = id ? table.FindRow(*id) : nullptr;
    int32_t number = 0;
    // The digits must reach the end of the text: "12" looks for row 12, while "12a" isn't taken
    // for a number.
    if (!row && id &&
        std::from_chars(id->data(), id->data() + id->size(), number).ptr == id->data() + id->size()) {
        row = table.FindRow(number);  // an id out of a field of texts
    }
    return {table.AllRows().type, row};
}

engine::script::Value GetAllKeys(voskStaticDataTableBase& table) {
    const voskStaticDataTableBase::Rows rows = table.AllRows();
    // Each row type needs a field named Id, as the result is used without a test.
    const engine::FieldInfo* id = rows.type->FindField("Id");
    const size_t count = table.CountKeys();
    // Scripts get numbers only from a table with whole-number ids; other kinds of id come as
    // texts.
    if (id->type->kind == engine::ValueKind::Int32) {
        std::vector<int32_t> keys(count);
        for (size_t i = 0; i < count; ++i) keys[i] = *static_cast<const int32_t*>(id->In(rows.At(i)));
        return keys;
    }
    std::vector<std::string> keys(count);
    for (size_t i = 0; i < count; ++i) keys[i] = id->type->getText(id->In(rows.At(i)));
    return keys;
}

std::vector<std::string> ToList(const AssetPaths& paths) {
    return {paths.begin(), paths.end()};
}

void BindTexts(engine::script::Binder& binder) {
    using Text = std::optional<std::string>;
    using Language = LanguageManager::LocationType;
    BindSingleton<LanguageManager>(binder)
        .Method("GetContentById",
                [](const LanguageManager& texts, const Text& id) {
                    // A nil id is answered with nil here, so the manager is only asked for real
                    // texts.
                    return id ? Text(texts.GetContentById(*id)) : std::nullopt;
                })
        .Method("GetClientContentByName",
                [](const LanguageManager& texts, const Text& name) {
                    return name ? Text(texts.GetClientContentByName(*name)) : std::nullopt;
                })
        .Fields<&LanguageManager::langugeType>()
        .Enum<Language>("LocationType", {{"cn", Language::cn}, {"twcn", Language::twcn}});
}

}  // namespace

// Has to stand before BindData, which binds functions that return an AnyRow and so needs this
// conversion.
template <>
struct engine::script::Convert<AnyRow> {
    static void Push(lua_State* L, const AnyRow& found) {
        if (found.row) {
            // The binding of the table's own row type, not that of VoskStaticData, gives scripts
            // the fields of that row.
            PushPointer(L, const_cast<VoskStaticData*>(found.row), BindingOf(*found.type), true);
        } else {
            lua_pushnil(L);
        }
    }
};

void BindData(engine::script::Binder& binder) {
    binder.Class<StaticDataObject>().ReadOnly();
    // Check answers false without any details when the script passes no centre.
    binder.Class<VoskStaticData>()
        .ReadOnly()
        .Methods<&VoskStaticData::GetIdentifier>()
        // The problems follow as a second result.
        .Method("Check",
                [](const VoskStaticData& row, const VoskStaticDataCenter* center,
                   std::vector<std::string>& details) { return center && row.Check(details, *center); })
        .Method("ReportAllAssetsPath", [](const VoskStaticData& row) {
            AssetPaths paths;
            row.ReportAllAssetsPath(paths);
            return ToList(paths);
        });

    using Table = voskStaticDataTableBase;
    // findItemWithId is bound twice, for a number and for a text or nil. Either form falls back to
    // the other kind of key.
    binder.Class<Table>()
        .Methods<&Table::Init>()
        .Property<&Table::InitSuccess, &Table::SetInitSuccess>()
        .Method("findItemWithId", FindRow)
        .Method("findItemWithId", FindRowByText)
        .Method("GetAllKeys", GetAllKeys)
        .Method("Check", [](Table& table,
                            const VoskStaticDataCenter* center) { return center && table.Check(*center); })
        .Method("ReportAllAssetsPath", [](const Table& table) {
            AssetPaths paths;
            table.ReportAllAssetsPath(paths);
            return ToList(paths);
        });

    using Center = VoskStaticDataCenter;
    binder.Class<Center>()
        .ReadOnly()
        .Methods<&Center::InitAllTables, &Center::Check>()
        .Method("ReportAllAssetPaths",
                [](const Center& center) { return ToList(center.ReportAllAssetPaths()); })
        // By its class; for the tables that no field takes.
        .Method("FindTable",
                [](const Center& center, std::string_view name) {
                    // A centre without tables, or a name that belongs to something other than a
                    // table, gives nil.
                    return engine::As<Table>(center.tables ? center.tables->Find(name) : nullptr);
                })
        .Property("AllData", [](const Center& center) {
            // Without data this is an empty list rather than nil, so scripts can loop over it
            // untested.
            return center.AllData() ? std::vector<Table*>(center.AllData()->begin(), center.AllData()->end())
                                    : std::vector<Table*>();
        });

    binder.Class<StaticDataManager>()
        .Properties<&StaticDataManager::Instance, &StaticDataManager::DataCenter,
                    &StaticDataManager::AllDataOk, &StaticDataManager::InitProgress>()
        .Methods<&StaticDataManager::InitAllConfig, &StaticDataManager::InitGameStart,
                 &StaticDataManager::InitAllTables, &StaticDataManager::ReleaseAssets>();

    BindTexts(binder);
}
