/*
 * Registers the fields of the emoji types with the engine's type builder, finds an emoji group by
 * its tag, and gives scripts the first picture of each group. ImagePool reads the groups straight
 * from the SpriteAsset it shares, so the order of listSpriteGroup is the order a script sees.
 */
#include "ui/text/sprite_asset.h"

#include <algorithm>
#include <stdexcept>

#include "engine/gfx/texture.h"
#include "engine/script/binder.h"

void SpriteInfor::Describe(engine::TypeBuilder<SpriteInfor>& type) {
    using T = SpriteInfor;
    type.Fields<&T::ID, &T::name, &T::pivot, &T::rect, &T::sprite, &T::tag, &T::uv>();
}

void SpriteInforGroup::Describe(engine::TypeBuilder<SpriteInforGroup>& type) {
    using T = SpriteInforGroup;
    type.Fields<&T::tag, &T::listSpriteInfor, &T::width, &T::size>();
}

void SpriteAsset::Describe(engine::TypeBuilder<SpriteAsset>& type) {
    using T = SpriteAsset;
    type.Fields<&T::ID, &T::_IsStatic, &T::texSource, &T::listSpriteGroup>();
}

const SpriteInforGroup* SpriteAsset::Find(std::string_view tag) const {
    const auto found = std::ranges::find(listSpriteGroup, tag, &SpriteInforGroup::tag);
    // The pointer leads into listSpriteGroup, so it holds only until that vector changes.
    return found == listSpriteGroup.end() ? nullptr : &*found;
}

void SpriteGraphic::Describe(engine::TypeBuilder<SpriteGraphic>& type) {
    type.Fields<&SpriteGraphic::m_spriteAsset>();
}

namespace TarnGame {

void ImagePool::Describe(engine::TypeBuilder<ImagePool>& type) {
    type.Fields<&ImagePool::asset, &ImagePool::btn>();
}

std::vector<std::shared_ptr<engine::Sprite>> ImagePool::GetSpriteList() const {
    if (!asset) throw std::logic_error("SpriteAsset is null");
    std::vector<std::shared_ptr<engine::Sprite>> sprites;
    // A group without frames adds a null entry, which keeps index i of the result at group i of
    // the asset: three groups with an empty second one give picture, null, picture.
    for (const SpriteInforGroup& group : asset->listSpriteGroup)
        sprites.push_back(group.listSpriteInfor.empty() ? nullptr : group.listSpriteInfor.front().sprite);
    return sprites;
}

}  // namespace TarnGame

void BindSpriteAssets(engine::script::Binder& binder) {
    binder.Class<TarnGame::ImagePool>().Methods<&TarnGame::ImagePool::GetSpriteList>();
}
