#pragma once
// Programs of the graphics processor. A shader is one text in GLSL ES 3 for both stages, told apart by VERTEX
// and FRAGMENT, without a #version line. Lines at its begin say how it draws:
//     #pragma blend alpha|premultiplied|add|multiply|off      #pragma cull back|front|off
//     #pragma depth on|test|off       (test: is hidden by what is nearer, but hides nothing)
//     #pragma queue 3000              (opaque things first; from 2500 on, far before near)
//     #pragma keywords FOG RIM        (each compiled in where a material has it on)
//     #pragma default _Color 1 1 1 1  (what holds where a material sets nothing; else 0, and white textures)
//     #pragma use world light fog     (functions that most shaders need: shader_library.cpp)
// Attributes are named a_position, a_normal, a_uv, a_color, a_tangent, a_joints, a_weights, a_uv2, a_extra.
// Uniforms that begin with u_ are filled by the renderer (see the built-in shaders); every other one is a
// property of the material. What a material doesn't set is taken from ShaderGlobals.
//
// Things on bones, repeated things and those with a lightmap need "world"; without it a shader takes
// u_toWorld.

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/asset/asset_loader.h"
#include "engine/gfx/device.h"
#include "engine/reflect/object.h"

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

// Keywords that come from what is drawn and into which picture. A shader names those that it has an answer
// to.
enum class DrawKeyword : uint8_t { Skinned, Lightmap, Shadows, Fog, DepthOnly, Count };
using DrawKeywords = uint32_t;  // bit i: DrawKeyword i
constexpr DrawKeywords Bit(DrawKeyword keyword) {
    return 1u << static_cast<uint32_t>(keyword);
}

class ShaderProgram {
  public:
    struct Uniform {
        PropertyId id;
        int location;
        uint32_t kind;
        int count;  // of an array
        int unit;   // of a texture, else -1
    };

    const std::vector<Uniform>& Properties() const { return properties_; }  // those of the material
    const Uniform* Find(PropertyId id) const;
    void Use() const;
    bool IsLost() const { return !program_; }
    bool TakesInstances() const { return firstInstance_ >= 0; }
    void SetFirstInstance(uint32_t instance) const;

    // The program must be in use. Numbers that the uniform has no place for are left out.
    void Set(const Uniform& uniform, const Vec4& value) const;
    void Set(PropertyId id, float value) const { Set(id, Vec4(value)); }
    void Set(PropertyId id, const Vec4& value) const { Set(id, std::span(&value, 1)); }
    void Set(PropertyId id, std::span<const Vec4> values) const;
    void Set(PropertyId id, const Matrix& value) const;

    // Free for the renderer, which remembers here what it has set.
    mutable uint64_t view = 0, lights = 0;

  private:
    friend class Shader;

    void FindUniforms();

    GpuName program_;
    int firstInstance_ = -1;  // where it is set
    mutable uint32_t setInstance_ = 0;
    std::vector<Uniform> properties_, renderers_;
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
    uint32_t KeywordMask(DrawKeywords keywords) const;
    bool Knows(DrawKeyword keyword) const { return drawMasks_[static_cast<size_t>(keyword)] != 0; }
    // Null when it doesn't compile, after one log line.
    const ShaderProgram* Program(uint32_t keywordMask) const;
    bool HasProperty(PropertyId id) const;
    Vec4 Default(PropertyId id) const;
    void WarmUp() const { Program(0); }

  private:
    Shader() = default;
    void ReadPragma(const std::vector<std::string_view>& words);
    void ReadUniforms();
    void Use(std::string_view part);
    std::unique_ptr<ShaderProgram> Compile(uint32_t keywordMask) const;

    struct Variant {
        uint32_t keywords;
        std::unique_ptr<ShaderProgram> program;  // null: doesn't compile
    };
    struct DefaultValue {
        PropertyId id;
        Vec4 value;
    };
    std::string library_, source_;
    std::vector<std::string> keywords_;
    std::array<uint32_t, static_cast<size_t>(DrawKeyword::Count)> drawMasks_{};
    std::vector<PropertyId> properties_;
    std::vector<DefaultValue> defaults_;
    RenderState state_;
    int queue_ = 2000;
    // Shared with all that have the same text: a shader may come again with each level.
    std::shared_ptr<std::vector<Variant>> variants_;
};

}  // namespace engine
