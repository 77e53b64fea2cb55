#include "engine/gfx/shader_variants.h"

namespace engine {

void ShaderVariants::Variant::Describe(TypeBuilder<Variant>& type) {
    type.Name("ShaderVariant").Field("shader", &Variant::shader).Field("keywords", &Variant::keywords);
}

void ShaderVariants::Describe(TypeBuilder<ShaderVariants>& type) {
    type.Field("variants", &ShaderVariants::variants);
}

}  // namespace engine
