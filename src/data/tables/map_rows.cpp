/*
 * Row methods for maps and UI effects: one lists the asset paths a map needs, the other checks
 * that an effect has its item.
 */
#include "data/schema/maps.h"
#include "data/schema/windows.h"

namespace {

constexpr std::string_view sceneExtension = ".scene";

void AddIfSet(AssetPaths& paths, engine::PoolText path) {
    if (!path.empty()) paths.emplace(path);
}

}  // namespace

// A map that isn't a game map reports its image and path + ".scene" only. A game map adds its
// dungeon pictures and the exported scene: "maps/town" becomes "maps/townexport.scene".
void VoskStaticDataMapEle::ReportAllAssetsPath(AssetPaths& paths) const {
    AddIfSet(paths, mapImage);
    if (!isGame) {
        paths.insert(path.Str().append(sceneExtension));
        return;
    }
    AddIfSet(paths, dungeonBG);
    AddIfSet(paths, DungeonIconPath);
    // Without a path there is no scene to name, and the mini map is left out as well.
    if (path.empty()) return;
    paths.insert(path.Str().append("export").append(sceneExtension));
    AddIfSet(paths, miniMap);
}

bool VoskStaticDataUIEffectEle::Check(std::vector<std::string>& details,
                                      const VoskStaticDataCenter& center) const {
    // The base check runs first, so its details are added even when the effect item is missing.
    const bool good = voskStaticIDData::Check(details, center);
    if (effectItem.IsSet()) return good;
    details.emplace_back("Timeline没有找到");
    return false;
}
