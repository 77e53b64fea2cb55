#include "engine/gfx/builtin_shaders.h"

namespace engine {

namespace {

// Lights and a sky that is brighter above than below. Light wraps a little around, as skin and cloth like it.
constexpr const char* lit = R"(#pragma default _Color 1 1 1 1
#ifdef VERTEX
in vec3 a_position; in vec3 a_normal; in vec2 a_uv; in vec4 a_color;
uniform mat4 u_toWorld, u_viewProjection;
out vec3 v_place; out vec3 v_normal; out vec2 v_uv; out vec4 v_color;
void main() {
    vec4 place = u_toWorld * vec4(a_position, 1.0);
    // Upright on the surface also where the object is scaled unevenly or mirrored.
    vec3 x = u_toWorld[0].xyz, y = u_toWorld[1].xyz, z = u_toWorld[2].xyz;
    v_normal = mat3(cross(y, z), cross(z, x), cross(x, y)) * a_normal * sign(dot(x, cross(y, z)));
    v_place = place.xyz;
    v_uv = a_uv;
    v_color = a_color;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec3 v_normal; in vec2 v_uv; in vec4 v_color;
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform vec4 u_ambient;
uniform int u_lightCount;
uniform vec4 u_lightPlaces[4], u_lightColors[4], u_lightCones[4];
out vec4 o_color;
void main() {
    vec3 normal = normalize(v_normal);
    vec3 light = u_ambient.rgb * (0.75 + 0.25 * normal.y);
    for (int i = 0; i < u_lightCount; ++i) {
        vec3 way = u_lightPlaces[i].xyz - v_place * u_lightPlaces[i].w;
        float squared = max(dot(way, way), 1e-6);
        way *= inversesqrt(squared);
        float left = max(1.0 - squared * u_lightColors[i].a, 0.0);
        float edge = u_lightCones[i].w;
        float inside = smoothstep(edge, edge + (1.0 - edge) * 0.2, dot(-way, u_lightCones[i].xyz));
        light += u_lightColors[i].rgb * left * left * inside * max((dot(normal, way) + 0.25) / 1.25, 0.0);
    }
    vec4 surface = texture(_MainTex, v_uv) * _Color * v_color;
    o_color = vec4(surface.rgb * light, surface.a);
}
#endif
)";

constexpr const char* unlit = R"(#pragma default _Color 1 1 1 1
#pragma blend alpha
#pragma cull off
#pragma depth test
#pragma queue 3000
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
uniform mat4 u_toWorld, u_viewProjection;
out vec2 v_uv; out vec4 v_color;
void main() {
    v_uv = a_uv;
    v_color = a_color;
    gl_Position = u_viewProjection * (u_toWorld * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec2 v_uv; in vec4 v_color;
uniform sampler2D _MainTex;
uniform vec4 _Color;
out vec4 o_color;
void main() { o_color = texture(_MainTex, v_uv) * _Color * v_color; }
#endif
)";

// Up to eight textures in one draw call: each vertex names its own.
constexpr const char* ui = R"(#pragma blend alpha
#pragma cull off
#pragma depth off
#pragma queue 3000
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color; in float a_extra;
uniform mat4 u_toWorld, u_viewProjection;
out vec2 v_uv; out vec4 v_color; out vec2 v_place; flat out int v_texture;
void main() {
    v_uv = a_uv;
    v_color = a_color;
    v_place = a_position.xy;
    v_texture = int(a_extra);
    gl_Position = u_viewProjection * (u_toWorld * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec2 v_uv; in vec4 v_color; in vec2 v_place; flat in int v_texture;
uniform sampler2D _Texture0, _Texture1, _Texture2, _Texture3, _Texture4, _Texture5, _Texture6, _Texture7;
uniform vec4 _ClipRect;
uniform float _CutTransparent;
out vec4 o_color;
void main() {
    if (v_place.x < _ClipRect.x || v_place.y < _ClipRect.y || v_place.x > _ClipRect.z || v_place.y > _ClipRect.w) discard;
    vec2 dx = dFdx(v_uv), dy = dFdy(v_uv);
    vec4 texel = vec4(1.0);
    switch (v_texture) {
        case 0: texel = textureGrad(_Texture0, v_uv, dx, dy); break;
        case 1: texel = textureGrad(_Texture1, v_uv, dx, dy); break;
        case 2: texel = textureGrad(_Texture2, v_uv, dx, dy); break;
        case 3: texel = textureGrad(_Texture3, v_uv, dx, dy); break;
        case 4: texel = textureGrad(_Texture4, v_uv, dx, dy); break;
        case 5: texel = textureGrad(_Texture5, v_uv, dx, dy); break;
        case 6: texel = textureGrad(_Texture6, v_uv, dx, dy); break;
        case 7: texel = textureGrad(_Texture7, v_uv, dx, dy); break;
        default: break;
    }
    o_color = texel * v_color;
    if (_CutTransparent > 0.0 && o_color.a < _CutTransparent) discard;
}
#endif
)";

// Pictures out of use: without colour, as far as the blend says.
constexpr const char* uiGrey = R"(#pragma blend alpha
#pragma cull off
#pragma depth off
#pragma queue 3000
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
uniform mat4 u_toWorld, u_viewProjection;
out vec2 v_uv; out vec4 v_color; out vec2 v_place;
void main() {
    v_uv = a_uv;
    v_color = a_color;
    v_place = a_position.xy;
    gl_Position = u_viewProjection * (u_toWorld * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec2 v_uv; in vec4 v_color; in vec2 v_place;
uniform sampler2D _MainTex;
uniform vec4 _ClipRect;
uniform float _Blend;
out vec4 o_color;
void main() {
    if (v_place.x < _ClipRect.x || v_place.y < _ClipRect.y || v_place.x > _ClipRect.z || v_place.y > _ClipRect.w) discard;
    vec4 texel = texture(_MainTex, v_uv) * v_color;
    float grey = dot(texel.rgb, vec3(0.299, 0.587, 0.114));
    o_color = vec4(mix(texel.rgb, vec3(grey), _Blend), texel.a);
}
#endif
)";

}  // namespace

const char* BuiltinShaderSource(std::string_view name) {
    if (name == "Lit") return lit;
    if (name == "Unlit") return unlit;
    if (name == "UI") return ui;
    if (name == "UIGrey") return uiGrey;
    return nullptr;
}

}  // namespace engine
