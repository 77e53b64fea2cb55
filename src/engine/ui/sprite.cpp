/*
 * Makes sprites that cover a whole texture, and converts a sprite's pixel rectangle to texture
 * coordinates.
 */
#include "engine/ui/sprite.h"

#include "engine/gfx/texture.h"

namespace engine {

void Sprite::Describe(TypeBuilder<Sprite>& type) {
    type.Fields<&Sprite::texture, &Sprite::rect, &Sprite::pivot, &Sprite::border, &Sprite::pixelsPerUnit>();
}

std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Texture> texture, const Vec2& pivot) {
    auto sprite = std::make_shared<Sprite>();
    sprite->name = texture->name;
    sprite->rect = {0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    // Moved only after name and size have been read through the pointer, which must not be null.
    sprite->texture = std::move(texture);
    sprite->pivot = pivot;
    return sprite;
}

Rect Sprite::Uv() const {
    if (!texture || texture->Width() <= 0 || texture->Height() <= 0) return {0, 0, 1, 1};
    const auto width = static_cast<float>(texture->Width()), height = static_cast<float>(texture->Height());
    if (rect.width <= 0 || rect.height <= 0) return {0, 0, 1, 1};
    // A rectangle of 64, 0, 64, 64 in a 256 by 128 texture gives 0.25, 0, 0.25, 0.5.
    return {rect.x / width, rect.y / height, rect.width / width, rect.height / height};
}

}  // namespace engine
