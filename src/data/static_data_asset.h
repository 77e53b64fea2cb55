#pragma once
// The tables and their companions as one shared piece of content, each under the name of the centre's field that takes
// it; tables that none takes have the names of their classes. Made on the main thread with an object for every field; a
// worker then fills the rows, since those of a whole game take longer than a frame.

#include "data/static_data_table.h"
#include "engine/asset/asset_loader.h"

class StaticDataAsset : public engine::Asset {
    TARN_TYPE(StaticDataAsset, engine::Asset, "StaticDataAsset")
  public:
    StaticDataAsset();

    static constexpr std::string_view kind = "Tables";  // as bundles name it
    static std::shared_ptr<engine::Asset> Load(const engine::PackedAsset& packed,
                                               engine::AssetSource& others);

    static std::shared_ptr<engine::Asset> Begin();
    static std::string Fill(engine::Asset& asset, std::string_view bytes);

    StaticDataObject* Find(std::string_view name) const;

    std::shared_ptr<engine::PoolMemory> memory = std::make_shared<engine::PoolMemory>();
    engine::OrderedMap<std::string, std::shared_ptr<StaticDataObject>> objects;
};
