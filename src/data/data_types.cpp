#include "data/data_types.h"

#include "core/env_var.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"

void RegisterDataTypes() {
    engine::RegisterTypes<VoskStaticDataCenter, EnvVar>();
    engine::RegisterAssetKind(
        {StaticDataAsset::kind, StaticDataAsset::Load, &engine::TypeOf<StaticDataAsset>()});
}
