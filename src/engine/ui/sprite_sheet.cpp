/*
 * Looks up a named part of a shared texture and makes a sprite of it.
 */
#include "engine/ui/sprite_sheet.h"

#include "engine/base/text.h"
#include "engine/gfx/texture.h"

namespace engine {

void SpriteSheet::Part::Describe(TypeBuilder<Part>& type) {
    type.Name("SpriteSheet.Part").Fields<&Part::name, &Part::rect, &Part::pivot, &Part::border>();
}

void SpriteSheet::Describe(TypeBuilder<SpriteSheet>& type) {
    type.Fields<&SpriteSheet::texture, &SpriteSheet::sprites>();
}

// The first part with a matching name wins. Each call makes a new sprite, which shares the sheet's
// texture; pixelsPerUnit keeps its default, as a part has none.
std::shared_ptr<Sprite> SpriteSheet::Find(std::string_view spriteName) const {
    for (const Part& part : sprites) {
        if (!EqualsIgnoringCase(part.name, spriteName)) continue;
        auto sprite = std::make_shared<Sprite>();
        sprite->name = part.name;
        sprite->texture = texture;
        sprite->rect = part.rect;
        sprite->pivot = part.pivot;
        sprite->border = part.border;
        return sprite;
    }
    return nullptr;
}

}  // namespace engine
