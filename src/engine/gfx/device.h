#pragma once
// The thin layer over the graphics processor (OpenGL ES 3); only this folder knows its interface. Everything
// works without a drawing context as well: resources then keep what the rest of the client asks of them, and
// drawing does nothing. Main thread only. Pictures have their first row at the bottom, as screens and
// textures do here.

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/base/maths.h"

namespace engine {

class Mesh;
class RenderTexture;
class ShaderProgram;
class Texture;

enum class BlendMode : uint8_t { Off, Alpha, Premultiplied, Add, Multiply };
enum class CullMode : uint8_t { Off, Back, Front };
enum class StencilMode : uint8_t { Off, Equal, Increment, Decrement };  // all test for equality first

struct RenderState {
    BlendMode blend = BlendMode::Off;
    CullMode cull = CullMode::Back;
    bool depthTest = true, depthWrite = true;
    bool colorWrite = true;
    StencilMode stencil = StencilMode::Off;
    uint8_t stencilValue = 0;
    friend bool operator==(const RenderState&, const RenderState&) = default;
};

struct FrameStatistics {
    int drawCalls = 0;
    int triangles = 0;
    int batches = 0;  // changes of shader or texture between them
};

// Vertices and indices on the graphics processor. Attributes have fixed places in every shader.
enum class VertexPart : uint8_t { Position, Normal, Uv, Color, Tangent, Joints, Weights, Uv2, Extra, Count };

struct VertexLayout {
    struct Part {
        VertexPart part;
        uint8_t floats;  // 1 to 4; 0: four bytes as shares of 255
        uint16_t offset;
    };
    std::vector<Part> parts;
    uint16_t stride = 0;
    friend bool operator==(const VertexLayout& a, const VertexLayout& b);
};

class GpuMesh {
  public:
    GpuMesh() = default;
    GpuMesh(GpuMesh&& other) noexcept { *this = std::move(other); }
    GpuMesh& operator=(GpuMesh&& other) noexcept;
    ~GpuMesh() { Release(); }

    // `changesOften` for what is sent anew frame after frame. Room that is there is used again.
    void Upload(const VertexLayout& layout, std::span<const std::byte> vertices,
                std::span<const uint32_t> indices, bool changesOften = false);
    void Draw(uint32_t firstIndex, uint32_t indexCount) const;
    void Release();
    bool IsEmpty() const { return vertexArray_ == 0; }

  private:
    uint32_t vertexArray_ = 0, vertexBuffer_ = 0, indexBuffer_ = 0;
    size_t vertexRoom_ = 0, indexRoom_ = 0;
};

class Device {
  public:
    static void Start();  // the context is current
    static void Stop();
    static bool IsReady();
    static uint32_t Generation();  // changes with every context: resources of an earlier one are gone

    static void SetTarget(const RenderTexture* target);  // none: the screen
    static Vec2 TargetSize();
    static void SetViewport(const Rect& pixels);
    static void Clear(const Color* color, bool depth);  // null: the colour stays
    static void Apply(const RenderState& state);
    static std::vector<uint8_t> ReadPixels(int& width, int& height);  // RGBA, of the present target

    static const std::string& Description();  // "OpenGL ES 3.2 ..., llvmpipe"
    static const FrameStatistics& LastFrame();
    static void FrameDone();

  private:
    friend class GpuMesh;
    static void Count(uint32_t indices);
};

}  // namespace engine
