#pragma once
// Makes templates, scenes and data assets from their packed form. A value that its field can't take ends the
// load as a whole, with one log line that names asset, object and field. So do an unknown class or field and
// a missing asset in data; a template goes without them, each with a log line, and shows a stand-in for a
// picture.

#include "engine/asset/asset_loader.h"
#include "engine/scene/template.h"

namespace engine {

std::shared_ptr<Asset> LoadTemplate(const PackedAsset& packed, AssetSource& others);
std::shared_ptr<Asset> LoadDataAsset(const PackedAsset& packed, AssetSource& others);

}  // namespace engine
