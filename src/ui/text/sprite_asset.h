#pragma once
// The emoji of the chat: pictures by name, in one asset that all texts share.

#include "engine/scene/component.h"
#include "engine/ui/graphic.h"
#include "engine/ui/sprite.h"

struct SpriteInfor {  // one frame
    static void Describe(engine::TypeBuilder<SpriteInfor>& type);
    int32_t ID = 0;
    std::string name;
    engine::Vec2 pivot{0, 0};
    engine::Rect rect;
    std::shared_ptr<engine::Sprite> sprite;
    std::string tag;
    std::vector<engine::Vec2> uv;
};

struct SpriteInforGroup {  // one emoji
    static void Describe(engine::TypeBuilder<SpriteInforGroup>& type);
    std::string tag;  // its name
    std::vector<SpriteInfor> listSpriteInfor;
    float width = 1, size = 24;
};

// A picture as it stands in a text.
struct SpriteTagInfo {
    int32_t _ID = 0;
    std::string _Tag;
    engine::Vec2 _Size{0, 0};
    std::vector<engine::Vec3> _Pos;
    std::vector<engine::Vec2> _UV;
};

class SpriteAsset : public engine::Asset {
    TARN_TYPE(SpriteAsset, engine::Asset, "SpriteAsset")
  public:
    static void Describe(engine::TypeBuilder<SpriteAsset>& type);
    int32_t ID = 0;
    bool _IsStatic = false;
    std::shared_ptr<engine::Texture> texSource;
    std::vector<SpriteInforGroup> listSpriteGroup;

    const SpriteInforGroup* Find(std::string_view tag) const;  // the first with that name
};

// Names the asset for the text above it and draws nothing by itself.
class SpriteGraphic : public engine::Graphic {
    TARN_TYPE(SpriteGraphic, engine::Graphic, "SpriteGraphic")
  public:
    static void Describe(engine::TypeBuilder<SpriteGraphic>& type);
    std::shared_ptr<SpriteAsset> m_spriteAsset;

    void FillMesh(engine::UiMesh&) override {}
    std::shared_ptr<engine::Texture> MainTexture() const override {
        return m_spriteAsset ? m_spriteAsset->texSource : nullptr;
    }
};

namespace TarnGame {

// Stands on a text or below it, and has the emoji for it.
class ImagePool : public engine::Component {
    TARN_TYPE(ImagePool, engine::Component, "TarnGame.ImagePool")
  public:
    static void Describe(engine::TypeBuilder<ImagePool>& type);
    std::shared_ptr<SpriteAsset> asset;
    engine::Ref<engine::SceneObject> btn;

    // The first picture of each emoji, in order. Raises an error without an asset.
    std::vector<std::shared_ptr<engine::Sprite>> GetSpriteList() const;
};

}  // namespace TarnGame
