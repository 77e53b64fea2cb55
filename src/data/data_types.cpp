#include "data/data_types.h"

#include "data/env_var.h"
#include "data/prefix_trie_table.h"
#include "data/rawdb/field_based_db.h"
#include "data/rawdb/raw_db_data.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"

void RegisterDataTypes() {
    engine::RegisterTypes<VoskStaticDataCenter, EnvVar, TarnGame::RawDBData, TarnGame::FieldBasedTable,
                          TarnGame::FieldBasedDBData, TarnGame::PrefixTrieTable>();
    engine::RegisterAssetKind(
        {StaticDataAsset::kind, StaticDataAsset::Load, &engine::TypeOf<StaticDataAsset>()});
}
