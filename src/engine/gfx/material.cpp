/*
 * Holds a surface's values by property id and combines them with a shader and keywords into what
 * the device draws with. A loaded material first has its values by name in the stored lists;
 * FieldsLoaded copies them into properties_, the list that the getters, Set and Bind work on.
 * Program picks the shader's variant for the keywords, and Bind makes it current and fills its
 * uniforms. The keyword mask is kept between draws, so whatever changes shader_ or keywords_ has
 * to reset maskedFor_.
 */
#include "engine/gfx/material.h"

#include <algorithm>

#include "engine/base/console.h"
#include "engine/gfx/shader_globals.h"

namespace engine {

void Material::StoredFloat::Describe(TypeBuilder<StoredFloat>& type) {
    type.Name("MaterialFloat").Fields<&StoredFloat::name, &StoredFloat::value>();
}
void Material::StoredVector::Describe(TypeBuilder<StoredVector>& type) {
    type.Name("MaterialVector").Fields<&StoredVector::name, &StoredVector::value>();
}
void Material::StoredColor::Describe(TypeBuilder<StoredColor>& type) {
    type.Name("MaterialColor").Fields<&StoredColor::name, &StoredColor::value>();
}
void Material::StoredTexture::Describe(TypeBuilder<StoredTexture>& type) {
    type.Name("MaterialTexture").Fields<&StoredTexture::name, &StoredTexture::value>();
}

// properties_ isn't among the fields, since FieldsLoaded builds it from the four stored lists.
// What Set changes later doesn't find its way back into them.
void Material::Describe(TypeBuilder<Material>& type) {
    type.Fields<&Material::shader_>(fieldReadOnly);
    type.Fields<&Material::shaderName_>(fieldReadOnly | fieldAssetIfSet);
    type.Fields<&Material::floats_, &Material::vectors_, &Material::colors_, &Material::textures_,
                &Material::keywords_, &Material::queue_>(fieldReadOnly);
}

Material::Material(std::shared_ptr<Shader> shader) : shader_(std::move(shader)) {}

void Material::FieldsLoaded() {
    // The name counts only without a stored shader. If it isn't found either, shader_ stays null
    // and Bind falls back to its pink material.
    if (!shader_ && !shaderName_.empty()) {
        shader_ = Shader::Find(shaderName_);
        if (!shader_) LogError("A material asks for the shader {0}, which isn't there", shaderName_);
    }
    // Set replaces what it finds, so where two lists have the same name the later list wins: a
    // float 0.5 and a vector of one name leave just the vector.
    for (const StoredFloat& stored : floats_) SetFloat(stored.name, stored.value);
    for (const StoredVector& stored : vectors_) SetVector(stored.name, stored.value);
    for (const StoredColor& stored : colors_) SetColor(stored.name, stored.value);
    for (const StoredTexture& stored : textures_) SetTexture(stored.name, stored.value);
}

const std::shared_ptr<Material>& Material::Default() {
    static const auto* material =
        new std::shared_ptr<Material>(std::make_shared<Material>(Shader::Find("Lit")));
    return *material;
}

// The copy shares the shader and the textures but has a list of values of its own, so a Set on it
// leaves the original alone.
std::shared_ptr<Material> Material::Copy() const {
    auto copy = std::make_shared<Material>(shader_);
    copy->name = name;
    copy->keywords_ = keywords_;
    copy->queue_ = queue_;
    copy->properties_ = properties_;
    return copy;
}

// Values that only this material has stay as they are, and so do shader, keywords and queue.
void Material::CopyPropertiesFrom(const Material& other) {
    for (const Property& property : other.properties_) Set(property.id, property.value);
}

void Material::SetShader(std::shared_ptr<Shader> shader) {
    shader_ = std::move(shader);
    // Program compares shaders by address, and a new one may lie where a freed one was. The reset
    // makes sure that the mask is worked out anew.
    maskedFor_ = nullptr;
}

const Material::Value* Material::Find(PropertyId id) const {
    for (const Property& property : properties_) {
        if (property.id == id) return &property.value;
    }
    return nullptr;
}

void Material::Set(PropertyId id, Value value) {
    if (const Value* known = Find(id)) {
        *const_cast<Value*>(known) = std::move(value);
    } else {
        properties_.push_back({id, std::move(value)});
    }
}

bool Material::HasProperty(PropertyId id) const {
    return Find(id) || (shader_ && shader_->HasProperty(id));
}

// A float fills all four numbers: 0.5 reads as (0.5, 0.5, 0.5, 0.5), and GetFloat takes it back
// from x. A texture is no number, so the shader's default is used instead.
Vec4 Material::VectorOf(PropertyId id, const Value* value) const {
    if (const auto* vector = value ? std::get_if<Vec4>(value) : nullptr) return *vector;
    if (const auto* number = value ? std::get_if<float>(value) : nullptr) return Vec4(*number);
    return shader_ ? shader_->Default(id) : Vec4(0);
}

float Material::GetFloat(PropertyId id) const {
    return VectorOf(id, Find(id)).x;
}

Vec4 Material::GetVector(PropertyId id) const {
    return VectorOf(id, Find(id));
}

Color Material::GetColor(PropertyId id) const {
    const Vec4 vector = GetVector(id);
    return {vector.x, vector.y, vector.z, vector.w};
}

std::shared_ptr<Texture> Material::GetTexture(PropertyId id) const {
    const Value* value = Find(id);
    const auto* texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
    return texture ? *texture : nullptr;
}

void Material::SetKeyword(std::string_view keyword, bool on) {
    if (HasKeyword(keyword) == on) return;
    if (on) {
        keywords_.emplace_back(keyword);
    } else {
        std::erase(keywords_, keyword);
    }
    maskedFor_ = nullptr;
}

bool Material::HasKeyword(std::string_view keyword) const {
    return std::find(keywords_.begin(), keywords_.end(), keyword) != keywords_.end();
}

const RenderState& Material::State() const {
    static const RenderState none;
    return shader_ ? shader_->State() : none;
}

const ShaderProgram* Material::Program(DrawKeywords keywords) const {
    if (!shader_) return nullptr;
    // The mask of the material's own and the global keywords holds until the shader or the count
    // of global changes differs. The keywords of the single draw are added below each time and
    // stay out of it.
    if (maskedFor_ != shader_.get() || globalKeywordChanges_ != ShaderGlobals::KeywordChanges()) {
        keywordMask_ = shader_->KeywordMask(keywords_) | shader_->KeywordMask(ShaderGlobals::Keywords());
        maskedFor_ = shader_.get();
        globalKeywordChanges_ = ShaderGlobals::KeywordChanges();
    }
    return shader_->Program(keywordMask_ | shader_->KeywordMask(keywords));
}

const ShaderProgram* Material::Bind(DrawKeywords keywords, const RenderState* stateInstead) const {
    if (!Device::IsReady()) return nullptr;
    const ShaderProgram* program = Program(keywords);
    if (!program) {
        // Made at the first failure and kept for good. If its own shader gives no program either,
        // the inner Bind finds that it is the broken one and returns null, which ends the
        // recursion.
        static const Material* broken = [] {
            auto* pink = new Material(Shader::Find("Unlit"));
            pink->SetColor("_Color", {1, 0, 1, 1});
            return pink;
        }();
        return this == broken ? nullptr : broken->Bind(keywords, stateInstead);
    }
    program->Use();
    Device::Apply(stateInstead ? *stateInstead : State());
    for (const ShaderProgram::Uniform& uniform : program->Properties()) {
        const Value* value = Find(uniform.id);
        if (uniform.unit >= 0) {
            const auto* texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
            // A texture that was set to null counts as not set: the global one is tried, then
            // plain white.
            if (!texture || !*texture) texture = ShaderGlobals::FindTexture(uniform.id);
            const Texture& seen = texture && *texture ? **texture : *Texture::White();
            seen.Bind(uniform.unit, Texture::Use::Surface);
        } else {
            // Also what isn't set: another material may have left its own value there.
            const Vec4* global = value ? nullptr : ShaderGlobals::FindVector(uniform.id);
            program->Set(uniform, global ? *global : VectorOf(uniform.id, value));
        }
    }
    return program;
}

}  // namespace engine
