#pragma once
// Assets right from their sources, as far as shapes and materials depend on them, for converters that bake
// whole scenes. What they read counts as read by that conversion. Main thread.

#include <map>

#include "engine/asset/asset_loader.h"
#include "pack/conversion.h"

class SourceAssets : public engine::AssetSource {
  public:
    explicit SourceAssets(Conversion& conversion) : conversion_(conversion) {}
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view path) override;

  private:
    const std::vector<Conversion::Asset>& Convert(const std::string& asset);

    Conversion& conversion_;
    std::map<std::string, std::shared_ptr<engine::Asset>> loaded_;
    std::map<std::string, std::unique_ptr<Conversion>> converted_;
};
