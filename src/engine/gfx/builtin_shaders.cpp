#include "engine/gfx/builtin_shaders.h"

namespace engine {

namespace {

// For solid things. CUTOUT leaves out what the picture has transparent; RIM lights the edges that turn away,
// which lifts a figure off the ground behind it.
constexpr const char* lit = R"(#pragma use world light fog
#pragma keywords DEPTH_ONLY CUTOUT RIM GLOW
#pragma default _Color 1 1 1 1
#pragma default _Cutoff 0.5
#pragma default _RimColor 1 1 1 0.5
#ifdef VERTEX
in vec3 a_position; in vec3 a_normal; in vec2 a_uv; in vec2 a_uv2; in vec4 a_color;
out vec3 v_place; out vec3 v_normal; out vec2 v_uv; out vec2 v_lightmapUv; out vec4 v_color;
void main() {
    mat4 toWorld = ToWorld();
    vec4 place = toWorld * vec4(a_position, 1.0);
    v_normal = NormalToWorld(toWorld, a_normal);
    v_place = place.xyz;
    v_uv = a_uv;
    v_lightmapUv = LightmapUv(a_uv2);
    v_color = a_color;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec3 v_normal; in vec2 v_uv; in vec2 v_lightmapUv; in vec4 v_color;
uniform sampler2D _MainTex, _GlowTex;
uniform vec4 _Color, _RimColor, _GlowColor;
uniform float _Cutoff;
out vec4 o_color;
void main() {
    vec4 surface = texture(_MainTex, v_uv) * _Color * v_color;
#ifdef CUTOUT
    if (surface.a < _Cutoff) discard;
#endif
#ifdef DEPTH_ONLY
    o_color = vec4(1.0);
#else
    vec3 normal = normalize(v_normal);
    vec3 light = LightAt(v_place, normal, v_lightmapUv);
#ifdef RIM
    float edge = 1.0 - abs(dot(normal, normalize(u_cameraPosition.xyz - v_place)));
    light += AmbientAt(normal) * _RimColor.rgb * (_RimColor.a * 2.0 * edge * edge * edge);
#endif
    vec3 color = surface.rgb * light;
#ifdef GLOW
    color += texture(_GlowTex, v_uv).rgb * _GlowColor.rgb;
#endif
    o_color = vec4(Fogged(color, v_place), surface.a);
#endif
}
#endif
)";

constexpr const char* unlit = R"(#pragma use world
#pragma default _Color 1 1 1 1
#pragma blend alpha
#pragma cull off
#pragma depth test
#pragma queue 3000
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
out vec2 v_uv; out vec4 v_color;
void main() {
    v_uv = a_uv;
    v_color = a_color;
    gl_Position = u_viewProjection * (ToWorld() * vec4(a_position, 1.0));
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

// From one picture to another of the same shape.
constexpr const char* copy = R"(#pragma cull off
#pragma depth off
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv;
out vec2 v_uv;
void main() {
    v_uv = a_uv;
    gl_Position = vec4(a_position.xy * 2.0, 0.0, 1.0);
}
#endif
#ifdef FRAGMENT
in vec2 v_uv;
uniform sampler2D _MainTex;
out vec4 o_color;
void main() { o_color = texture(_MainTex, v_uv); }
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
    if (name == "Copy") return copy;
    if (name == "UI") return ui;
    if (name == "UIGrey") return uiGrey;
    return nullptr;
}

}  // namespace engine
