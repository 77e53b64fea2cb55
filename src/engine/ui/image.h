#pragma once
// Pictures in a window. An Image shows a sprite: plain, sliced (a frame whose border isn't stretched), tiled,
// or filled up to an amount, as bars and cool-downs are. A RawImage shows any texture, a render texture for
// instance.

#include "engine/reflect/enum.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"
#include "engine/ui/sprite.h"

namespace engine {

class Image : public Graphic, public LayoutSource {
    TARN_TYPE(Image, Graphic, "Image")
  public:
    static void Describe(TypeBuilder<Image>& type);

    TARN_CLASS_ENUM(Kind, uint8_t, Simple, Sliced, Tiled, Filled)
    TARN_CLASS_ENUM(FillMethod, uint8_t, Horizontal, Vertical, Radial90, Radial180, Radial360)

    const std::shared_ptr<Sprite>& GetSprite() const { return sprite_; }
    void SetSprite(std::shared_ptr<Sprite> sprite);
    // Shown in place of the sprite for as long as it is set, as a pressed button does.
    void SetOverrideSprite(std::shared_ptr<Sprite> sprite);
    Kind GetKind() const { return kind_; }
    void SetKind(Kind kind);
    void SetPreserveAspect(bool preserve);
    void SetFillCenter(bool fill);

    FillMethod GetFillMethod() const { return fillMethod_; }
    void SetFillMethod(FillMethod method);
    // Where filling begins. Horizontal: left, right. Vertical: bottom, top. Radial90: bottom left, top left,
    // top right, bottom right. Radial180: bottom, left, top, right. Radial360: bottom, right, top, left.
    int FillOrigin() const { return fillOrigin_; }
    void SetFillOrigin(int origin);
    void SetFillClockwise(bool clockwise);
    float FillAmount() const { return fillAmount_; }
    void SetFillAmount(float amount);  // clamped to 0..1

    // Places of the sprite that are more transparent than this don't take the pointer; 0: the whole rectangle
    // does.
    float alphaHitThreshold = 0;

    void SetNativeSize();

    void FillMesh(UiMesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override { return Shown() ? Shown()->texture : nullptr; }
    bool IsHitAt(const Vec2& screenPoint, const Camera* camera) const override;
    float MinSize(int) const override { return 0; }
    float PreferredSize(int axis) const override;

  private:
    const std::shared_ptr<Sprite>& Shown() const { return overrideSprite_ ? overrideSprite_ : sprite_; }
    Rect DrawnRect() const;
    float UnitsPerPixel() const;
    void FillSliced(UiMesh& mesh) const;
    void FillTiled(UiMesh& mesh) const;
    void FillFilled(UiMesh& mesh) const;
    template <class T>
    void Set(T& field, const T& value);

    std::shared_ptr<Sprite> sprite_, overrideSprite_;
    Kind kind_ = Kind::Simple;
    FillMethod fillMethod_ = FillMethod::Radial360;
    int fillOrigin_ = 0;
    float fillAmount_ = 1;
    bool fillClockwise_ = true;
    bool preserveAspect_ = false;
    bool fillCenter_ = true;
};

class RawImage : public Graphic {
    TARN_TYPE(RawImage, Graphic, "RawImage")
  public:
    static void Describe(TypeBuilder<RawImage>& type);

    void SetTexture(std::shared_ptr<Texture> texture);
    void SetUvRect(const Rect& rect);
    void SetNativeSize();

    void FillMesh(UiMesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override { return texture_; }

  private:
    std::shared_ptr<Texture> texture_;
    Rect uvRect_{0, 0, 1, 1};
};

}  // namespace engine
