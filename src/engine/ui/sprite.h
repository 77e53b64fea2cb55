#pragma once

#include <memory>

#include "engine/reflect/object.h"

namespace engine {

class Texture;

// A part of a texture to be shown as a picture. Rectangle and border are in pixels, from the lower left.
class Sprite : public Asset {
    TARN_TYPE(Sprite, Asset, "Sprite")
  public:
    static void Describe(TypeBuilder<Sprite>& type);

    // The whole texture without a border.
    static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture, const Vec2& pivot = {0.5f, 0.5f});

    Vec2 Size() const { return {rect.width, rect.height}; }
    Rect Uv() const;  // the rectangle as shares of the texture

    std::shared_ptr<Texture> texture;
    Rect rect;
    Vec2 pivot{0.5f, 0.5f};
    Vec4 border{0, 0, 0, 0};  // left, bottom, right, top: what a sliced image doesn't stretch
    float pixelsPerUnit = 100;
};

}  // namespace engine
