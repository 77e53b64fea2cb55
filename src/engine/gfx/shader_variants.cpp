/*
 * Turns a loaded list of shader names and keywords into shaders that can be compiled early:
 * FieldsLoaded looks the names up, and WarmUp then asks the shader for the program of its keyword
 * set.
 */
#include "engine/gfx/shader_variants.h"

#include "engine/base/console.h"

namespace engine {

void ShaderVariants::Variant::Describe(TypeBuilder<Variant>& type) {
    type.Name("ShaderVariant").Fields<&Variant::shader, &Variant::keywords>();
    type.Fields<&Variant::shaderName>(fieldAssetIfSet);
}

void ShaderVariants::Describe(TypeBuilder<ShaderVariants>& type) {
    type.Fields<&ShaderVariants::variants>();
}

void ShaderVariants::FieldsLoaded() {
    for (Variant& variant : variants) {
        // A shader that is already set wins over the name. An entry without either stays empty,
        // and WarmUp passes over it.
        if (variant.shader || variant.shaderName.empty()) continue;
        variant.shader = Shader::Find(variant.shaderName);
        if (!variant.shader) {
            LogError("A list of shader variants names the shader {0}, which isn't there", variant.shaderName);
        }
    }
}

void ShaderVariants::Variant::WarmUp() const {
    if (shader) shader->Program(shader->KeywordMask(keywords));
}

}  // namespace engine
