#pragma once
// A material as plain data: its shader and the values of its properties. A content file "X.mat.json" with the class
// "Material" is what the game itself loads; these are for tools that keep materials apart from their textures.

#include <string>
#include <vector>

#include "engine/reflect/object.h"

struct ZSerializeMaterialProperty {
    static void Describe(engine::TypeBuilder<ZSerializeMaterialProperty>& type);
    TARN_CLASS_ENUM(ShaderType, int32_t, Texture, Color, Range, Vector, RenderTexture)

    ShaderType Type = ShaderType::Texture;
    std::string PropName;
    // By type: a number, the parts of a colour or vector between commas, or the path of a texture.
    std::string PropValue;
};

class ZSerializeMaterial : public engine::Asset {
    TARN_TYPE(ZSerializeMaterial, engine::Asset, "ZSerializeMaterial")
  public:
    static void Describe(engine::TypeBuilder<ZSerializeMaterial>& type);

    std::string MaterialName, ShaderName;
    std::string ShaderPath;  // the asset's
    std::vector<ZSerializeMaterialProperty> Props;
};
