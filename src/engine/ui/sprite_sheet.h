#pragma once
// Many small pictures in one texture, each with a name. In content, as X.sheet.json:
//     { "class": "SpriteSheet", "texture": "Assets/UI/Icons.png",
//       "sprites": [ { "name": "sword", "rect": [0, 0, 64, 64] } ] }

#include <string>
#include <vector>

#include "engine/ui/sprite.h"

namespace engine {

class SpriteSheet : public Asset {
    TARN_TYPE(SpriteSheet, Asset, "SpriteSheet")
  public:
    static void Describe(TypeBuilder<SpriteSheet>& type);

    struct Part {
        static void Describe(TypeBuilder<Part>& type);
        std::string name;
        Rect rect;  // pixels from the texture's lower left
        Vec2 pivot{0.5f, 0.5f};
        Vec4 border{0, 0, 0, 0};
    };
    std::shared_ptr<Texture> texture;
    std::vector<Part> sprites;

    // Case is ignored. None when there is no such part.
    std::shared_ptr<Sprite> Find(std::string_view spriteName) const;
};

}  // namespace engine
