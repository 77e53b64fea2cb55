// "X.map.json" names a level of the map table. Its scene, seen from above, becomes the picture "X.map", which shows the
// level's area in the middle and some of what lies around it.

#include <map>

#include "core/game_const.h"
#include "data/csv_tables.h"
#include "data/schema/maps.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"
#include "engine/base/format.h"
#include "engine/gfx/map_painter.h"
#include "engine/gfx/texture.h"
#include "engine/reflect/json.h"
#include "pack/conversion.h"
#include "pack/level_trees.h"

namespace {

// JPEG quality, used for the one picture that ConvertMap adds.
constexpr int mapQuality = 88;

// Sizes in pixels, as the map's window has them in units.
struct MapSource {
    int level = 0;
    // With these sizes the picture is 1560 / 1280 = 1.22 times as wide and 960 / 720 = 1.33 times
    // as high as its middle part, which shows the level's area.
    int imageWidth = 1560, imageHeight = 960;
    int uvWidth = 1280, uvHeight = 720;
    static void Describe(engine::TypeBuilder<MapSource>& type) {
        using S = MapSource;
        type.Name("MapSource")
            .Fields<&S::level, &S::imageWidth, &S::imageHeight, &S::uvWidth, &S::uvHeight>();
    }
};

// Here the pictures count, too.
class ColoredAssets : public SourceAssets {
  public:
    explicit ColoredAssets(Conversion& conversion) : SourceAssets(conversion), conversion_(conversion) {}

    // A ".png" that can be read is decoded and kept under the address of a one-pixel texture,
    // which takes its place in the scene. Everything else, unreadable pictures too, is left to the
    // base class.
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view path) override {
        const SourceFile* file = path.ends_with(".png") ? conversion_.FindSource(path) : nullptr;
        const auto bytes = file ? conversion_.Read(*file) : nullptr;
        if (!bytes) return SourceAssets::LoadAsset(path);
        conversion_.others.push_back(file->path);
        auto texture = engine::Texture::Create(1, 1);
        // The key is a bare address and doesn't keep the texture alive, so the entry has a meaning
        // only as long as somebody holds the returned texture.
        pictures_[texture.get()] = engine::DecodePicture(bytes->Bytes());
        return texture;
    }
    // Null for a texture that wasn't made here and for a picture that was decoded to no pixels.
    // The pointer stays good while more pictures are loaded, as a std::map doesn't move its
    // entries.
    const engine::Picture* Find(const engine::Texture& texture) const {
        const auto found = pictures_.find(&texture);
        return found == pictures_.end() || found->second.pixels.empty() ? nullptr : &found->second;
    }

  private:
    Conversion& conversion_;
    std::map<const engine::Texture*, engine::Picture> pictures_;
};

// The area that the level's row gives, as far as the picture shows it. Empty, with the mistake noted, when there is none.
engine::Rect FindArea(Conversion& conversion, const MapSource& source, std::string& scene) {
    StaticDataAsset data;
    VoskStaticDataCenter center;
    for (const SourceFile& file : conversion.AllSources().Files()) {
        // The slash makes the whole file name count: "oldmapTable.csv" doesn't match.
        if (!file.path.ends_with("/mapTable.csv")) continue;
        conversion.others.push_back(file.path);
        const auto text = conversion.Read(file);
        if (text && ReadCsvTables({{"mapTable.csv", std::string(text->Text())}}, data).empty())
            center.TakeTables(data);
    }
    // A missing table and a missing row both lead to size 0, so that one check covers them
    // together with corners that are equal or swapped.
    const auto* row = center.mapTable ? center.mapTable->findItemWithId(source.level) : nullptr;
    const engine::Vec2 size = row ? row->maxUVPos - row->minUVPos : engine::Vec2(0);
    if (size.x <= 0 || size.y <= 0) {
        conversion.Fail(
            conversion.files[0],
            engine::Format("level {0} has no area: see minUVPos and maxUVPos in mapTable.csv", source.level));
        return {};
    }
    scene = engine::Format("{0}{1}", row->path, GameConst::mapExpFileExt);
    // An area of 128 by 72 becomes 128 * 1560 / 1280 = 156 by 72 * 960 / 720 = 96.
    const engine::Vec2 shown = size * engine::Vec2(source.imageWidth, source.imageHeight) /
                               engine::Vec2(source.uvWidth, source.uvHeight);
    // Keeps the middle of the area in the middle of the picture: from (0, 0) to (128, 72), with
    // 156 by 96 shown, the corner is (-14, -12).
    const engine::Vec2 corner = (row->minUVPos + row->maxUVPos - shown) / 2.0f;
    return {corner.x, corner.y, shown.x, shown.y};
}

}  // namespace

void ConvertMap(Conversion& conversion) {
    const SourceFile& file = conversion.files[0];
    const auto text = conversion.Read(file);
    if (!text) return;
    MapSource source;
    std::string error, scene;
    if (!engine::FromJson(text->Text(), source, error)) return conversion.Fail(file, error);
    // Must come before FindArea, which divides by the uv sizes.
    for (const int side : {source.imageWidth, source.imageHeight, source.uvWidth, source.uvHeight}) {
        if (side < 1 || side > engine::largestPictureSide)
            return conversion.Fail(file,
                                   engine::Format("its sizes must be 1 to {0}", engine::largestPictureSide));
    }
    const engine::Rect area = FindArea(conversion, source, scene);
    // FindArea has noted the mistake already.
    if (area.width <= 0) return;
    ColoredAssets assets(conversion);
    const engine::Vec2 image(source.imageWidth, source.imageHeight), content(source.uvWidth, source.uvHeight);
    // The second argument is the margin on each side as a share of the picture: (1560 - 1280) /
    // 1560 / 2 = 0.09 across and (960 - 720) / 960 / 2 = 0.125 down. The painter asks `assets` for
    // pixels, so that must outlive it.
    engine::MapPainter painter(area, (image - content) / image / 2.0f, source.imageWidth, source.imageHeight,
                               [&](const engine::Texture& texture) { return assets.Find(texture); });
    if (!AddLevel(scene, assets, painter))
        return conversion.Fail(file, engine::Format("{0}: there is no such scene", scene));
    conversion.Add(conversion.path, "Texture", engine::EncodeJpeg(painter.Paint(), mapQuality));
}
