/*
 * Puts a character's looks together from its shape, job, face, hair, equipment and ride. Init
 * starts InitConfig, which waits for the static data and then fills the lookup tables that
 * MakeAppearanceOrder reads, so orders should wait until progress is 1. MakeAppearanceOrder begins
 * with a base look and merges further rows into it; items become rows through
 * FindEquipAppForShapeAndJob, which remembers the looks of items it has met. A piece without a
 * look is logged or passed over, and the rest of the order still gets built.
 */
#include "appearance/looks/appearance_manager.h"

#include "appearance/looks/appearance_cfg.h"
#include "core/log.h"
#include "data/item_type.h"
#include "data/schema/item_rules.h"
#include "data/static_data_manager.h"
#include "data/tables/appearance.h"
#include "data/tables/fashion.h"
#include "world/game.h"

namespace {

const VoskStaticDataAppearanceEle* Look(std::string_view id, bool highRes) {
    return game::Row(
        highRes ? &VoskStaticDataCenter::highResAppearanceTable : &VoskStaticDataCenter::appearanceTable, id);
}

template <class... Args>
void Error(std::string_view message, const Args&... args) {
    LogMgr::ErrorParam(LogMgr::Character, message, args...);
}

}  // namespace

engine::Routine AppearanceManager::Init() {
    // Runs on its own, so Init can be done before the tables are filled; only progress tells when
    // they are.
    StartRoutine(InitConfig());
    co_return;
}

engine::Routine AppearanceManager::InitConfig() {
    progress = 0;
    while (StaticDataManager::Instance()->InitProgress() < 1) co_await engine::NextFrame();
    LoadAllAppearanceConfig();
    progress = 1;
}

void AppearanceManager::LoadAllAppearanceConfig() {
    ClearAppearanceConfig();
    // ClearAppearanceConfig leaves the hair table alone. Without this a second load would keep the
    // old hair entries, since emplace never overwrites.
    hairBasedLookupTable.clear();
    const AppearanceCfg& cfg = AppearanceCfg::Get();
    const auto add = [](auto& table, std::string_view kind, int index, const auto& value) {
        // The first entry of an index stays; a later one is only logged.
        if (table.emplace(index, value).second) return;
        LogMgr::WarningParam(LogMgr::Character, "{0} {1} is configured twice", kind, index);
    };
    for (const auto& entry : cfg.shapeBasedAppearance)
        add(shapeBasedLookupTable, "shape", entry.index, entry.appearanceID);
    for (const auto& entry : cfg.faceBasedAppearance)
        add(faceBasedLookupTable, "face", entry.index, entry.itemId);
    for (const auto& entry : cfg.hairBasedAppearance)
        add(hairBasedLookupTable, "hair", entry.index, entry.itemId);
}

void AppearanceManager::ClearAppearanceConfig() {
    shapeBasedLookupTable.clear();
    faceBasedLookupTable.clear();
}

const VoskStaticDataAppearanceEle* AppearanceManager::GetTreasureAppearanceData(int itemId, bool isHighRes) {
    const auto* fashion = game::Row(&VoskStaticDataCenter::fashionTable, itemId);
    return fashion && !fashion->appearance.empty() ? Look(fashion->appearance, isHighRes) : nullptr;
}

const VoskStaticDataAppearanceEle* AppearanceManager::FindEquipAppForShapeAndJob(bool highRes, int itemId,
                                                                                 int shape, int job) {
    auto worn = itemToShapeToJobMappedAppearance.find(itemId);
    if (worn == itemToShapeToJobMappedAppearance.end()) {
        // First request for this item: the looks of all its shapes and jobs are stored at once.
        // Items without such looks go by the fashion table and aren't stored, so they come this
        // way each time.
        const auto* looks = FindEquipLooks(game::Data(), itemId);
        if (!looks) return GetTreasureAppearanceData(itemId, highRes);
        worn = itemToShapeToJobMappedAppearance.try_emplace(itemId).first;
        if (looks->empty()) Error("equip.avatarShapeAndJob is null itemId={0}", itemId);
        for (const auto& entry : *looks) {
            worn->second[{entry.index1, entry.index2}] = entry.appearanceID;
        }
    }
    const auto look = worn->second.find({shape, job});
    // No entry for the pair is left to the caller to report; an entry with an empty id is reported
    // here.
    if (look == worn->second.end()) return nullptr;
    if (!look->second.empty()) return Look(look->second, highRes);
    Error("appearance not found for item {0} and shape {1} and job {2}", itemId, shape, job);
    return nullptr;
}

void AppearanceManager::MergeDefaultItem(AppearanceOrder& order, const DefaultItems& items,
                                         std::string_view kind, int index, bool highRes, int shape, int job) {
    if (index == 0) return;
    const auto found = items.find(index);
    // The kind fills both places: hair 7 gives "hair not found for 7 in hairBasedLookupTable".
    if (found == items.end()) return Error("{0} not found for {1} in {0}BasedLookupTable", kind, index);
    if (found->second == 0) {
        LogMgr::WarningParam(LogMgr::Character, "no default equip found {0} {1}", kind, index);
    } else if (const auto* row = FindEquipAppForShapeAndJob(highRes, found->second, shape, job)) {
        order.Merge(AppearanceOrder(row), false);
    } else {
        Error("appearance not found for item {0} and {1} {2} and job {3}", found->second, kind, index, job);
    }
}

AppearanceOrder AppearanceManager::MakeAppearanceOrder(bool highRes, std::string_view directApp, int shape,
                                                       int job, int face, int hair, int /*wing*/, int ride,
                                                       std::span<const int> equipments) {
    // Comes before the lookups, so shape 0 gets the looks of shape 1 for clothes and equipment
    // too.
    if (shape == 0) shape = 1;
    AppearanceOrder order{std::string()};
    if (!directApp.empty()) {
        const auto* row = Look(directApp, highRes);
        if (row) {
            order = AppearanceOrder(row);
        } else {
            // The order stays empty, but face, hair, equipment and ride are still merged below.
            Error("no appearance found for key {0}", directApp);
        }
    } else {
        const auto base = shapeBasedLookupTable.find(shape);
        if (base != shapeBasedLookupTable.end()) {
            order = AppearanceOrder(Look(base->second, highRes));
        } else {
            Error("shape not found for {0} in shapeBasedLookupTable", shape);
        }
        const int clothes = AppearanceCfg::Get().jobBasicItemId;
        const auto* row = clothes ? FindEquipAppForShapeAndJob(highRes, clothes, shape, job) : nullptr;
        if (row) order.Merge(AppearanceOrder(row), false);
    }
    MergeDefaultItem(order, faceBasedLookupTable, "face", face, highRes, shape, job);
    MergeDefaultItem(order, hairBasedLookupTable, "hair", hair, highRes, shape, job);
    for (size_t i = 0; i < equipments.size(); ++i) {
        if (equipments[i] == 0) continue;
        if (const auto* row = FindEquipAppForShapeAndJob(highRes, equipments[i], shape, job)) {
            // The flag goes by the place in the list, not by what was merged: in {0, 5} item 5 is
            // merged with true though no equipment came before it.
            order.Merge(AppearanceOrder(row), i > 0);
        } else {
            Error("appearance not found for item {0} and shape {1} and job {2}", equipments[i], shape, job);
        }
    }
    if (ride != 0) {
        if (const auto* fashion = game::Row(&VoskStaticDataCenter::fashionTable, ride)) {
            // A ride has one look for everybody: its fashion row names it, without shape or job.
            order.Merge(AppearanceOrder(Look(fashion->appearance, highRes)), false);
        } else {
            Error("mountTable not exist id: {0}", ride);
        }
    }
    return order;
}
