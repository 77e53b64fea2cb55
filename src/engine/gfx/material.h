#pragma once
// How a surface looks: a shader, the values of its properties, and the keywords that are on. Renderers share
// materials; whoever changes one for a single object takes a copy first.

#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/gfx/shader.h"
#include "engine/gfx/texture.h"

namespace engine {

class Material : public Asset {
    TARN_TYPE(Material, Asset, "Material")
  public:
    static void Describe(TypeBuilder<Material>& type);

    Material() = default;
    explicit Material(std::shared_ptr<Shader> shader);
    static const std::shared_ptr<Material>& Default();  // of things without one: the shader "Lit"
    std::shared_ptr<Material> Copy() const;
    void CopyPropertiesFrom(const Material& other);

    const std::shared_ptr<Shader>& GetShader() const { return shader_; }
    void SetShader(std::shared_ptr<Shader> shader);

    bool HasProperty(PropertyId id) const;  // known to the shader or set here
    float GetFloat(PropertyId id) const;    // the shader's default when it isn't set
    Vec4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    std::shared_ptr<Texture> GetTexture(PropertyId id) const;
    void SetFloat(PropertyId id, float value) { Set(id, value); }
    void SetVector(PropertyId id, const Vec4& value) { Set(id, value); }
    void SetColor(PropertyId id, const Color& color) { Set(id, Vec4(color.r, color.g, color.b, color.a)); }
    void SetTexture(PropertyId id, std::shared_ptr<Texture> texture) { Set(id, std::move(texture)); }

    void SetKeyword(std::string_view keyword, bool on);
    bool HasKeyword(std::string_view keyword) const;

    const RenderState& State() const;              // as Bind sets it
    static constexpr int transparentQueue = 2500;  // from here on what is drawn lets the rest shine through
    int Queue() const { return queue_ >= 0 ? queue_ : shader_ ? shader_->Queue() : 2000; }

    // Makes it current: program, state and properties; what isn't set here is taken from ShaderGlobals and
    // then from the shader. A shader that doesn't compile shows in glaring pink. Null when there is nothing
    // to draw with.
    const ShaderProgram* Bind(DrawKeywords keywords = 0, const RenderState* stateInstead = nullptr) const;
    const ShaderProgram* Program(DrawKeywords keywords = 0) const;  // null: it doesn't compile

    void FieldsLoaded() override;

    // As it is stored
    struct StoredFloat {
        static void Describe(TypeBuilder<StoredFloat>& type);
        std::string name;
        float value = 0;
    };
    struct StoredVector {
        static void Describe(TypeBuilder<StoredVector>& type);
        std::string name;
        Vec4 value{0, 0, 0, 0};
    };
    struct StoredColor {
        static void Describe(TypeBuilder<StoredColor>& type);
        std::string name;
        Color value;
    };
    struct StoredTexture {
        static void Describe(TypeBuilder<StoredTexture>& type);
        std::string name;
        std::shared_ptr<Texture> value;
    };

  private:
    using Value = std::variant<float, Vec4, std::shared_ptr<Texture>>;
    struct Property {
        PropertyId id;
        Value value;
    };
    void Set(PropertyId id, Value value);
    const Value* Find(PropertyId id) const;
    Vec4 VectorOf(PropertyId id, const Value* value) const;

    std::shared_ptr<Shader> shader_;
    std::string shaderName_;  // for built-in ones, which are no assets
    std::vector<Property> properties_;
    std::vector<std::string> keywords_;
    int queue_ = -1;
    mutable uint32_t keywordMask_ = 0, globalKeywordChanges_ = 0;
    mutable const Shader* maskedFor_ = nullptr;

    std::vector<StoredFloat> floats_;
    std::vector<StoredVector> vectors_;
    std::vector<StoredColor> colors_;
    std::vector<StoredTexture> textures_;
};

}  // namespace engine
