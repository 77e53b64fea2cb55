#pragma once
// Pictures on the graphics processor, and pictures to draw into. A texture that came from a picture file
// keeps the file's bytes (read in place where a bundle holds them): they are decoded on another thread, or by
// whoever needs the picture sooner, and once more when a phone has taken the drawing context away.

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/asset/asset_loader.h"
#include "engine/gfx/device.h"
#include "engine/reflect/object.h"

namespace engine {

class Texture : public Asset {
    TARN_TYPE(Texture, Asset, "Texture")
  public:
    // Alpha8 reads as white with that alpha; Depth is for what is drawn into a RenderTexture.
    enum class Format : uint8_t { Rgba8, Alpha8, Depth };

    // Empty, to be filled with Update.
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
    Vec2 Size() const { return {static_cast<float>(width_), static_cast<float>(height_)}; }

    // Rows from the bottom, without gaps.
    void Update(int x, int y, int width, int height, const uint8_t* pixels);
    // Fills anew what Update had filled, when that went with its drawing context or there was none yet.
    std::function<void(Texture&)> refill;
    // 0 to 1, at shares of width and height; 1 for what is no picture file.
    float AlphaAt(float u, float v) const;

    // A picture ends at its edges; a surface repeats itself and stays calm in the distance; a shadow tells
    // what share of the places around lies behind a depth.
    enum class Use : uint8_t { Picture, Surface, Shadow };
    void Bind(int unit, Use use = Use::Picture) const;

  protected:
    Texture();

    void Make();            // empty
    uint32_t Name() const;  // filled, where that is still to be done
    static uint32_t NameOf(const Texture& texture) { return texture.Name(); }

    int width_ = 1, height_ = 1;
    Format format_ = Format::Rgba8;
    bool hasMipmaps_ = false, mayRepeat_ = true;

  private:
    struct Decoding;

    static std::shared_ptr<Texture> FromFile(std::string_view name, std::span<const uint8_t> bytes,
                                             std::shared_ptr<const void> memory);
    Picture TakePicture();

    GpuName texture_;
    std::span<const uint8_t> file_;  // none for a texture that is filled by Update
    std::shared_ptr<const void> memory_;
    std::shared_ptr<Decoding> decoding_;
    mutable std::vector<uint8_t> alpha_;
};

// A picture that cameras draw into and graphics show. What is drawn into one with several samples for each
// pixel shows after Resolve.
class RenderTexture : public Texture {
    TARN_TYPE(RenderTexture, Texture, "RenderTexture")
  public:
    static void Describe(TypeBuilder<RenderTexture>& type);

    static std::shared_ptr<RenderTexture> Create(int width, int height, bool withDepth = true,
                                                 int samples = 1);
    static std::shared_ptr<RenderTexture> CreateDepthOnly(int width, int height);
    RenderTexture() = default;
    ~RenderTexture() override;

    void Clear(const Color& color);  // whatever the present target is
    int Samples() const { return samples_; }
    void Resolve() const;
    // Which a shader can read while nothing is drawn into it. None without depth, or with several samples.
    const std::shared_ptr<Texture>& Depth() const { return depth_; }
    // As much as the other has room for, from there on; from 0, 0 only with several samples.
    void CopyDepthTo(const RenderTexture& other, int x = 0, int y = 0) const;
    uint32_t FrameBuffer() const;

    void FieldsLoaded() override;

  private:
    void MakeFrameBuffer();
    void MakeSamples();

    GpuName frameBuffer_;  // of the texture
    GpuName sampleBuffer_, sampleColor_, sampleDepth_;
    std::shared_ptr<Texture> depth_;
    int samples_ = 1;
    bool hasDepth_ = true, hasColor_ = true;
};

}  // namespace engine
