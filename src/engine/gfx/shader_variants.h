#pragma once
// Shaders with the keywords that they will be used with, so that they can be compiled before the first
// picture that needs them.

#include <memory>
#include <string>
#include <vector>

#include "engine/gfx/shader.h"

namespace engine {

class ShaderVariants : public Asset {
    TARN_TYPE(ShaderVariants, Asset, "ShaderVariants")
  public:
    static void Describe(TypeBuilder<ShaderVariants>& type);

    struct Variant {
        static void Describe(TypeBuilder<Variant>& type);
        std::shared_ptr<Shader> shader;
        std::string shaderName;  // in its place: a built-in one
        std::vector<std::string> keywords;
        void WarmUp() const;  // takes as long as a frame or two
    };
    std::vector<Variant> variants;

    void FieldsLoaded() override;
};

}  // namespace engine
