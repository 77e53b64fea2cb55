#pragma once
// Makes templates, scenes and data assets from their packed form. An unknown class or field, a value that its
// field can't take, or a reference to nothing ends the load as a whole, with one log line that names asset,
// object and field.

#include "engine/asset/asset_loader.h"
#include "engine/scene/template.h"

namespace engine {

std::shared_ptr<Asset> LoadTemplate(const PackedAsset& packed, AssetSource& others);
std::shared_ptr<Asset> LoadDataAsset(const PackedAsset& packed, AssetSource& others);

}  // namespace engine
