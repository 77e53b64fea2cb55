#pragma once
// Pictures on the graphics processor, and pictures to draw into.

#include <memory>
#include <span>
#include <vector>

#include "engine/asset/asset_loader.h"
#include "engine/scene/object.h"

namespace engine {

class Texture : public Asset {
    TARN_TYPE(Texture, Asset, "Texture")
  public:
    enum class Format : uint8_t { Rgba8, Alpha8 };  // Alpha8 reads as white with that alpha

    static std::shared_ptr<Texture> Create(int width, int height, Format format = Format::Rgba8);
    // From the bytes of a picture file. None, with a log line, when they are none.
    static std::shared_ptr<Texture> Decode(std::string_view name, std::span<const uint8_t> bytes);
    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);
    // Stands for whatever is missing: one look at the screen tells.
    static const std::shared_ptr<Texture>& Missing();
    static const std::shared_ptr<Texture>& White();

    ~Texture() override;

    int Width() const { return width_; }
    int Height() const { return height_; }

    // Rows from the bottom, without gaps.
    void Update(int x, int y, int width, int height, const uint8_t* pixels);
    void SetFilter(bool smooth, bool mipmaps);
    void SetRepeat(bool repeat);
    // 0 to 1, at shares of width and height. The first call fetches the picture back.
    float AlphaAt(float u, float v) const;

    void Bind(int unit) const;

  protected:
    Texture() = default;
    void Make(int width, int height, Format format);

    int width_ = 0, height_ = 0;
    uint32_t texture_ = 0;
    uint32_t generation_ = 0;  // of the device it was made with
    Format format_ = Format::Rgba8;
    bool hasMipmaps_ = false;

  private:
    mutable std::vector<uint8_t> alpha_;
};

// A picture that cameras draw into and graphics show.
class RenderTexture : public Texture {
    TARN_TYPE(RenderTexture, Texture, "RenderTexture")
  public:
    static std::shared_ptr<RenderTexture> Create(int width, int height, bool withDepth = true);
    ~RenderTexture() override;

    void Clear(const Color& color);  // whatever the present target is
    uint32_t FrameBuffer() const { return frameBuffer_; }

  private:
    RenderTexture() = default;
    uint32_t frameBuffer_ = 0, depth_ = 0;
};

}  // namespace engine
