#pragma once
// The thin layer over the graphics processor (OpenGL ES 3); only this folder knows its interface. Everything
// works without a drawing context as well: resources then keep what the rest of the client asks of them, and
// drawing does nothing. Main thread only.
//
// Space is left-handed, the view looks along +z and depths end up between -1 (near) and 1 (far); nothing is
// mirrored on the way, so triangles that face the viewer run counter-clockwise on the screen. The first row
// of pictures, textures and screens is the lowest one, and texture coordinates count from there.

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/base/maths.h"
#include "engine/gfx/picture.h"

namespace engine {

class RenderTexture;

// Owns one thing on the graphics processor, and may be destroyed at any time. A phone may take the drawing
// context away: what was in it is gone, Get gives 0, and its owner makes it anew.
class GpuName {
  public:
    enum class Kind : uint8_t { Texture, Sampler, Buffer, VertexArray, FrameBuffer, RenderBuffer, Program };

    GpuName() = default;
    explicit GpuName(Kind kind);  // stays 0 without a context
    GpuName(GpuName&& other) noexcept { *this = std::move(other); }
    GpuName& operator=(GpuName&& other) noexcept;
    ~GpuName();

    uint32_t Get() const;
    explicit operator bool() const { return Get() != 0; }

  private:
    uint32_t name_ = 0;
    uint32_t context_ = 0;
    Kind kind_ = Kind::Texture;
};

enum class BlendMode : uint8_t { Off, Alpha, Premultiplied, Add, Multiply };
enum class CullMode : uint8_t { Off, Back, Front };
enum class StencilMode : uint8_t { Off, Equal, Increment, Decrement };  // all test for equality first

struct RenderState {
    BlendMode blend = BlendMode::Off;
    CullMode cull = CullMode::Back;
    bool depthTest = true, depthWrite = true;
    bool colorWrite = true;
    bool isMirrored = false;  // an odd number of scales below zero: what faces the viewer runs clockwise
    StencilMode stencil = StencilMode::Off;
    uint8_t stencilValue = 0;
    friend bool operator==(const RenderState&, const RenderState&) = default;
};

struct FrameStatistics {
    int drawCalls = 0;
    int triangles = 0;
    int batches = 0;  // draw calls before which the shader or a texture changed
};

// What a vertex may have. Each has a fixed place in every shader; what a mesh lacks is white or zero there.
enum class VertexPart : uint8_t { Position, Normal, Uv, Color, Tangent, Joints, Weights, Uv2, Extra, Count };

struct VertexLayout {
    enum class Format : uint8_t { Floats, Shares, Bytes };  // a share of 255 counts as 0 to 1
    struct Part {
        VertexPart part;
        Format format;
        uint8_t count;    // 1 to 4
        uint32_t offset;  // of the first vertex's
        uint32_t stride;  // from one vertex to the next
    };
    std::vector<Part> parts;
};

// Vertices and indices on the graphics processor.
class GpuMesh {
  public:
    // `changesOften` for what is sent anew frame after frame: no draw call that is still under way is waited
    // for. The layout stays that of the first time; without indices those from before stay.
    void Upload(const VertexLayout& layout, std::span<const std::byte> vertices,
                std::span<const uint32_t> indices, bool changesOften = false);
    void Draw(uint32_t firstIndex, uint32_t indexCount, uint32_t instances = 1) const;
    bool IsEmpty() const { return !vertexArray_; }  // also when its context is gone
    uint32_t Id() const { return id_; }             // for sorting

  private:
    static inline uint32_t ids_ = 0;
    uint32_t id_ = ++ids_;
    GpuName vertexArray_, vertexBuffer_, indexBuffer_;
    size_t vertexRoom_ = 0, indexRoom_ = 0;
};

// Numbers for many draw calls, which shaders read in blocks: as much as every device shows them at once.
class GpuBlocks {
  public:
    static constexpr size_t blockSize = 16384;
    enum class Slot : uint8_t { Instances, Bones, Count };

    // Any size; the last block is filled up.
    void Upload(std::span<const std::byte> bytes);
    void Bind(Slot slot, size_t block) const;

  private:
    GpuName buffer_;
    size_t room_ = 0;
};

class Device {
  public:
    static void Start();  // a new context is current
    static void Stop();
    // Waits until the frame before this one is drawn. Without a screen nothing else holds frames up, and they would
    // wait in line until one of them has to wait for all.
    static void AwaitEarlierFrame();
    static bool IsReady();
    static int LargestTexture();

    static void SetTarget(const RenderTexture* target);  // none: the screen
    static const RenderTexture* Target();
    static Vec2 TargetSize();
    static void SetViewport(const Rect& pixels);        // clearing stays inside, too
    static void Clear(const Color* color, bool depth);  // null: the colour stays
    static void Apply(const RenderState& state);
    static Picture ReadPicture();  // of the present target

    static const std::string& Description();  // "OpenGL ES 3.2 ..., llvmpipe"
    static const FrameStatistics& LastFrame();
    static void FrameDone();
};

}  // namespace engine
