#pragma once
// Answers which appearance somebody has in what it wears, and puts the whole together as an order.

#include <span>
#include <unordered_map>

#include "appearance/looks/appearance_order.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

struct IndexedAppearanceItem;
struct IndexedItemID;

class AppearanceManager : public VoskSingleton<AppearanceManager>, public IModuleInitable {
    TARN_TYPE(AppearanceManager, VoskSingleton, "AppearanceManager")
  public:
    engine::Routine Init() override;
    double InitProgress() const override { return progress; }
    engine::Routine InitConfig();  // waits for the static data

    void LoadAllAppearanceConfig();
    void ClearAppearanceConfig();

    // `directApp` replaces the look of the shape and the class's clothes. 0 or empty: nothing of that.
    AppearanceOrder MakeAppearanceOrder(bool highRes, std::string_view directApp, int shape, int job,
                                        int face, int hair, int wing, int ride,
                                        std::span<const int> equipments);
    const VoskStaticDataAppearanceEle* FindEquipAppForShapeAndJob(bool highRes, int itemId, int shape,
                                                                  int job);
    static const VoskStaticDataAppearanceEle* GetTreasureAppearanceData(int itemId, bool isHighRes);

  private:
    using DefaultItems = std::unordered_map<int, int>;
    // A face or a hair: its kind is what the log calls it.
    void MergeDefaultItem(AppearanceOrder& order, const DefaultItems& items, std::string_view kind, int index,
                          bool highRes, int shape, int job);

    std::unordered_map<int, std::string> shapeBasedLookupTable;  // shape -> appearance
    DefaultItems faceBasedLookupTable;
    DefaultItems hairBasedLookupTable;
    std::unordered_map<int, std::map<std::pair<int, int>, std::string>> itemToShapeToJobMappedAppearance;
    double progress = 0;
};
