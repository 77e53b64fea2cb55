#include "engine/gfx/material.h"

#include <algorithm>

#include "engine/base/console.h"
#include "engine/gfx/gl.h"

namespace engine {

void Material::StoredFloat::Describe(TypeBuilder<StoredFloat>& type) {
    type.Name("MaterialFloat").Field("name", &StoredFloat::name).Field("value", &StoredFloat::value);
}
void Material::StoredVector::Describe(TypeBuilder<StoredVector>& type) {
    type.Name("MaterialVector").Field("name", &StoredVector::name).Field("value", &StoredVector::value);
}
void Material::StoredColor::Describe(TypeBuilder<StoredColor>& type) {
    type.Name("MaterialColor").Field("name", &StoredColor::name).Field("value", &StoredColor::value);
}
void Material::StoredTexture::Describe(TypeBuilder<StoredTexture>& type) {
    type.Name("MaterialTexture").Field("name", &StoredTexture::name).Field("value", &StoredTexture::value);
}

void Material::Describe(TypeBuilder<Material>& type) {
    type.Field("shader", &Material::shader_, fieldReadOnly)
        .Field("shaderName", &Material::shaderName_, fieldReadOnly);
    type.Field("floats", &Material::floats_, fieldReadOnly)
        .Field("vectors", &Material::vectors_, fieldReadOnly);
    type.Field("colors", &Material::colors_, fieldReadOnly)
        .Field("textures", &Material::textures_, fieldReadOnly);
    type.Field("keywords", &Material::keywords_, fieldReadOnly)
        .Field("queue", &Material::queue_, fieldReadOnly);
}

Material::Material(std::shared_ptr<Shader> shader) : shader_(std::move(shader)) {}

void Material::FieldsLoaded() {
    if (!shader_ && !shaderName_.empty()) {
        shader_ = Shader::Find(shaderName_);
        if (!shader_) LogError("Material {0}: there is no shader {1}", name, shaderName_);
    }
    for (const StoredFloat& stored : floats_) SetFloat(stored.name, stored.value);
    for (const StoredVector& stored : vectors_) SetVector(stored.name, stored.value);
    for (const StoredColor& stored : colors_) SetColor(stored.name, stored.value);
    for (const StoredTexture& stored : textures_) SetTexture(stored.name, stored.value);
}

std::shared_ptr<Material> Material::Copy() const {
    auto copy = std::make_shared<Material>(shader_);
    copy->name = name;
    copy->keywords_ = keywords_;
    copy->queue_ = queue_;
    copy->properties_ = properties_;
    return copy;
}

void Material::CopyPropertiesFrom(const Material& other) {
    for (const Property& property : other.properties_) Set(property.id, property.value);
}

void Material::SetShader(std::shared_ptr<Shader> shader) {
    shader_ = std::move(shader);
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

float Material::GetFloat(PropertyId id) const {
    const Value* value = Find(id);
    return value && std::holds_alternative<float>(*value) ? std::get<float>(*value) : 0;
}

Vec4 Material::GetVector(PropertyId id) const {
    const Value* value = Find(id);
    return value && std::holds_alternative<Vec4>(*value) ? std::get<Vec4>(*value) : Vec4(0);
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

const ShaderProgram* Material::Bind(const RenderState* stateInstead) const {
    if (!shader_) return nullptr;
    if (maskedFor_ != shader_.get()) {
        keywordMask_ = shader_->KeywordMask(keywords_);
        maskedFor_ = shader_.get();
    }
    const ShaderProgram* program = shader_->Program(keywordMask_);
    if (!program) return nullptr;
    static const PropertyId color = "_Color";
    program->Use();
    Device::Apply(stateInstead ? *stateInstead : shader_->State());
    for (const ShaderProgram::Uniform& uniform : program->uniforms) {
        const Value* value = Find(uniform.id);
        if (uniform.unit >= 0) {
            const auto* texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
            (texture && *texture ? *texture : Texture::White())->Bind(uniform.unit);
        } else if (value && std::holds_alternative<float>(*value)) {
            program->Set(uniform, std::get<float>(*value));
        } else if (value && std::holds_alternative<Vec4>(*value)) {
            program->Set(uniform, std::get<Vec4>(*value));
        } else if (!uniform.isRenderers) {
            // What another material left there must not stay. An unset colour shows the texture as it is.
            program->Set(uniform, Vec4(uniform.id == color ? 1.0f : 0.0f));
        }
    }
    return program;
}

}  // namespace engine
