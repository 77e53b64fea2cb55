#include "data/static_data_asset.h"

// The kinds of assets that hold design data.
void RegisterDataKinds() {
    engine::RegisterAssetKind({StaticDataAsset::kind, StaticDataAsset::Load,
                               &engine::TypeOf<StaticDataAsset>(), StaticDataAsset::Begin,
                               StaticDataAsset::Fill});
}
