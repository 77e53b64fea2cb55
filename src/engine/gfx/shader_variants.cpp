#include "engine/gfx/shader_variants.h"

namespace engine {

void ShaderVariants::Variant::Describe(TypeBuilder<Variant>& type) {
    type.Name("ShaderVariant").Fields<&Variant::shader, &Variant::keywords>();
}

void ShaderVariants::Describe(TypeBuilder<ShaderVariants>& type) {
    type.Fields<&ShaderVariants::variants>();
}

}  // namespace engine
