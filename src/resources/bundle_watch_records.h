#pragma once
// What the bundle centre tells of its loading to whoever watches it (bundle_cost_watch.h). They belong to the one who
// raises the event: a listener copies what it keeps.

#include <string>

#include "core/pool.h"
#include "engine/reflect/enum.h"

TARN_ENUM(BundleWatchType, int32_t, LoadBundle, LoadAsset, Callback)

// One load, or the callbacks that followed it.
struct CostArgs : RenewObject {
    BundleWatchType type = BundleWatchType::LoadBundle;
    std::string name;          // the bundle's, or else the asset's
    float cost = 0;            // milliseconds
    int assetRefCounter = -1;  // how many were called back; -1 for a load

    void Assign(BundleWatchType newType, std::string_view newName, float newCost, int counter) {
        type = newType;
        name = newName;
        cost = newCost;
        assetRefCounter = counter;
    }
    void Null() { Assign(BundleWatchType::LoadBundle, {}, 0, -1); }
    void Reset() override { Null(); }
    void OnDelete() override { Null(); }
};

// How far loading is.
struct BundlerWatcherArgs : RenewObject {
    int loadingTaskCount = 0;  // bundles that still wait
    std::string bundleName;    // the one just loaded
    int depandenceCount = 0;   // bundles that it needs directly
    std::string loadBundleCost, loadAssetCost,
        onLoadCost;  // lately: the average and the peak in milliseconds

    void Assign(int taskCount) { loadingTaskCount = taskCount; }
    void Null() {
        loadingTaskCount = depandenceCount = 0;
        for (std::string* text : {&bundleName, &loadBundleCost, &loadAssetCost, &onLoadCost}) text->clear();
    }
    void Reset() override { Null(); }
    void OnDelete() override { Null(); }
};
