#pragma once
// Programs of the graphics processor. A shader is one text in GLSL ES 3 for both stages, told apart by VERTEX
// and FRAGMENT, without a #version line. Lines at its begin say how it draws:
//     #pragma blend alpha|premultiplied|add|multiply|off      #pragma cull back|front|off
//     #pragma depth on|test|off       (test: is hidden by what is nearer, but hides nothing)
//     #pragma queue 3000              (opaque things first; from 2500 on, far before near)
//     #pragma keywords FOG RIM        (each compiled in where a material has it on)
// Attributes are named a_position, a_normal, a_uv, a_color, a_tangent, a_joints, a_weights, a_uv2, a_extra.
// The renderer fills u_toWorld, u_viewProjection, u_cameraPosition, u_lightDirection, u_lightColor,
// u_ambient, u_time; every other uniform is a property of the material.

#include <memory>
#include <string>
#include <vector>

#include "engine/asset/asset_loader.h"
#include "engine/gfx/device.h"
#include "engine/scene/object.h"

namespace engine {

// Names of properties as numbers, so that drawing compares no texts.
class PropertyId {
  public:
    PropertyId() = default;
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}
    const std::string& Name() const;
    friend bool operator==(PropertyId, PropertyId) = default;

  private:
    uint32_t id_ = 0;
};

class ShaderProgram {
  public:
    struct Uniform {
        PropertyId id;
        int location;
        uint32_t kind;
        int unit;          // of a texture, else -1
        bool isRenderers;  // "u_...": filled by the renderer, not by materials
    };
    uint32_t program = 0;
    std::vector<Uniform> uniforms;

    const Uniform* Find(PropertyId id) const;
    void Use() const;
    void Set(const Uniform& uniform, float value) const;
    void Set(const Uniform& uniform, const Vec4& value) const;
    void Set(const Uniform& uniform, const Matrix& value) const;
    template <class T>
    void Set(PropertyId id, const T& value) const {
        if (const Uniform* uniform = Find(id)) Set(*uniform, value);
    }
};

class Shader : public Asset {
    TARN_TYPE(Shader, Asset, "Shader")
  public:
    static std::shared_ptr<Shader> Create(std::string_view name, std::string_view source);
    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);
    // A loaded or built-in one by name: "UI", "Lit", "Unlit". Null when there is none.
    static std::shared_ptr<Shader> Find(std::string_view name);
    static bool IsSupported() { return Device::IsReady(); }

    const RenderState& State() const { return state_; }
    int Queue() const { return queue_; }
    // Bit i stands for the i-th keyword of the source.
    uint32_t KeywordMask(const std::vector<std::string>& keywords) const;
    // Null when it doesn't compile, after one log line.
    const ShaderProgram* Program(uint32_t keywordMask) const;
    bool HasProperty(PropertyId id) const;
    void WarmUp() const { Program(0); }

    ~Shader() override;

  private:
    Shader() = default;
    void ReadPragmas(std::string_view source);
    std::unique_ptr<ShaderProgram> Compile(uint32_t keywordMask) const;

    struct Variant {
        uint32_t keywords;
        uint32_t generation;
        std::unique_ptr<ShaderProgram> program;  // null: doesn't compile
    };
    std::string source_;
    std::vector<std::string> keywords_;
    RenderState state_;
    int queue_ = 2000;
    mutable std::vector<Variant> variants_;
};

}  // namespace engine
