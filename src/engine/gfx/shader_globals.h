#pragma once
// Values and keywords that hold for every material which sets none of its own: wind, the colour of the sky,
// what the quality level allows.

#include <string_view>
#include <vector>

#include "engine/gfx/shader.h"

namespace engine {

class Texture;

class ShaderGlobals {
  public:
    static void SetFloat(PropertyId id, float value) { SetVector(id, Vec4(value)); }
    static void SetVector(PropertyId id, const Vec4& value);
    static void SetColor(PropertyId id, const Color& color) {
        SetVector(id, {color.r, color.g, color.b, color.a});
    }
    static void SetTexture(PropertyId id, std::shared_ptr<Texture> texture);  // none: forgets it
    static void SetKeyword(std::string_view keyword, bool on);

    static float GetFloat(PropertyId id) { return GetVector(id).x; }
    static Vec4 GetVector(PropertyId id);  // zero when nobody has set it
    static Color GetColor(PropertyId id);
    static bool HasKeyword(std::string_view keyword);

    static const Vec4* FindVector(PropertyId id);
    static const std::shared_ptr<Texture>* FindTexture(PropertyId id);
    static const std::vector<std::string>& Keywords();
    static uint32_t KeywordChanges();  // counts them
};

}  // namespace engine
