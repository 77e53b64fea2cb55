#include "engine/gfx/builtin_shaders.h"

#include <string>

namespace engine {

namespace {

// For solid things. CUTOUT leaves out what the picture has transparent; RIM lights the edges that turn away,
// which lifts a figure off the ground behind it.
constexpr const char* lit = R"(#pragma use world light fog
#pragma keywords DEPTH_ONLY CUTOUT RIM GLOW SWAY
#pragma default _Color 1 1 1 1
#pragma default _Cutoff 0.5
#pragma default _RimColor 1 1 1 0.5
#pragma default _Sway 0.05
#ifdef VERTEX
in vec3 a_position; in vec3 a_normal; in vec2 a_uv; in vec2 a_uv2; in vec4 a_color;
uniform float _Sway;
out vec3 v_place; out vec3 v_normal; out vec2 v_uv; out vec2 v_lightmapUv; out vec4 v_color;
void main() {
    mat4 toWorld = ToWorld();
    vec4 place = toWorld * vec4(a_position, 1.0);
#ifdef SWAY
    float phase = u_time * 1.3 + dot(toWorld[3].xz, vec2(0.31, 0.23)) + place.x * 0.4;
    float reach = _Sway * max(place.y - toWorld[3].y, 0.0);
    place.xz += vec2(sin(phase), 0.6 * sin(phase * 0.73 + 1.0)) * reach;
#endif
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

// The same for what one can see through.
constexpr const char* seeThrough = R"(#pragma blend alpha
#pragma depth test
#pragma queue 3000
)";

// The air from the horizon, which has the fog's colour, up to the top, with the sun's glow and a few soft
// clouds.
constexpr const char* sky = R"(#pragma use world
#pragma cull front
#pragma depth test
#pragma queue 2450
#pragma default _TopColor 0.36 0.6 0.88 1
#pragma default _CloudColor 1 1 1 0.75
#ifdef VERTEX
in vec3 a_position;
out vec3 v_way;
void main() {
    v_way = a_position;
    gl_Position = u_viewProjection * (ToWorld() * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec3 v_way;
uniform vec4 _TopColor, _CloudColor;
out vec4 o_color;
float Random(vec2 at) { return fract(sin(dot(at, vec2(127.1, 311.7))) * 43758.5453); }
float Noise(vec2 at) {
    vec2 cell = floor(at), in_cell = fract(at);
    in_cell = in_cell * in_cell * (3.0 - 2.0 * in_cell);
    return mix(mix(Random(cell), Random(cell + vec2(1.0, 0.0)), in_cell.x),
               mix(Random(cell + vec2(0.0, 1.0)), Random(cell + vec2(1.0, 1.0)), in_cell.x), in_cell.y);
}
void main() {
    vec3 way = normalize(v_way);
    float height = max(way.y, 0.0);
    vec3 color = mix(u_fogColor.rgb, _TopColor.rgb, 1.0 - pow(1.0 - height, 4.0));
    float sun = max(dot(way, u_sunWay.xyz), 0.0);
    color += u_sunColor.rgb * (0.25 * pow(sun, 6.0) + 0.5 * smoothstep(0.9985, 0.9995, sun));
    if (height > 0.02) {
        vec2 at = way.xz / (way.y + 0.25) * 2.2 + u_time * 0.004;
        float thick = Noise(at) * 0.55 + Noise(at * 2.1 + 7.0) * 0.28 + Noise(at * 4.3 + 3.0) * 0.17;
        float share = smoothstep(0.52, 0.8, thick) * smoothstep(0.02, 0.25, height) * _CloudColor.a;
        color = mix(color, _CloudColor.rgb * (0.88 + 0.12 * sun), share);
    }
    o_color = vec4(color, 1.0);
}
#endif
)";

// Calm water: clear where one looks down, sky where one looks along it, with a light rim at the shore where
// the camera keeps the depth.
constexpr const char* water = R"(#pragma use world light fog
#pragma blend alpha
#pragma cull off
#pragma depth test
#pragma queue 2900
#pragma default _Color 0.2 0.5 0.6 0.75
#pragma default _FoamColor 1 1 1 0.6
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv2;
out vec3 v_place; out vec2 v_lightmapUv;
void main() {
    vec4 place = ToWorld() * vec4(a_position, 1.0);
    v_place = place.xyz;
    v_lightmapUv = LightmapUv(a_uv2);
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec2 v_lightmapUv;
uniform highp sampler2D _DepthTexture;
uniform vec4 _DepthRange, _Color, _FoamColor;
out vec4 o_color;
float FromDepth(float depth) {  // to metres
    if (_DepthRange.w > 0.0) return mix(_DepthRange.x, _DepthRange.y, depth);
    return _DepthRange.x * _DepthRange.y / (_DepthRange.y - depth * (_DepthRange.y - _DepthRange.x));
}
vec2 Slope(vec2 at, float time) {
    return vec2(cos(at.x * 1.1 + at.y * 0.6 + time), cos(at.y * 1.3 - at.x * 0.4 + time * 0.8)) +
           0.6 * vec2(cos(at.x * 2.9 - at.y * 1.7 - time * 1.4), cos(at.y * 3.1 + at.x * 2.3 + time * 1.2));
}
void main() {
    vec3 eye = u_cameraPosition.xyz - v_place;
    float far = length(eye);
    eye /= far;
    vec2 slope = Slope(v_place.xz * 1.6, u_time * 1.2) * 0.045 / (1.0 + far * 0.03);
    vec3 normal = normalize(vec3(slope.x, 1.0, slope.y));
    float along = pow(1.0 - max(dot(normal, eye), 0.0), 3.0);
    vec3 light = LightAt(v_place, normal, v_lightmapUv);
    vec3 color = mix(_Color.rgb * light, u_ambientSky.rgb * 1.5, along * 0.8);
    color += u_sunColor.rgb * 0.7 * pow(max(dot(reflect(-eye, normal), u_sunWay.xyz), 0.0), 180.0);
    float alpha = mix(_Color.a, 1.0, along);
    if (_DepthRange.z > 0.0) {
        float behind = FromDepth(texelFetch(_DepthTexture, ivec2(gl_FragCoord.xy), 0).r);
        float deep = max(behind - FromDepth(gl_FragCoord.z), 0.0);
        float wide = 0.16 + 0.05 * sin(u_time * 0.9 + v_place.x * 0.7 + v_place.z * 0.45);
        float foam = (1.0 - smoothstep(wide * 0.6, wide, deep)) * _FoamColor.a;
        color = mix(color, _FoamColor.rgb * light, foam);
        alpha = max(alpha * smoothstep(0.0, 0.9, deep), foam);
    }
    o_color = vec4(Fogged(color, v_place), alpha);
}
#endif
)";

// Small bright or smoky things: vertices carry the colour. ADD makes them shine.
constexpr const char* particle = R"(#pragma use world fog
#pragma blend premultiplied
#pragma cull off
#pragma depth test
#pragma queue 3000
#pragma keywords ADD
#pragma default _Color 1 1 1 1
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
out vec3 v_place; out vec2 v_uv; out vec4 v_color;
void main() {
    vec4 place = ToWorld() * vec4(a_position, 1.0);
    v_place = place.xyz;
    v_uv = a_uv;
    v_color = a_color;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec2 v_uv; in vec4 v_color;
uniform sampler2D _MainTex;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    vec4 color = texture(_MainTex, v_uv) * _Color * v_color;
#ifdef ADD
    o_color = vec4(color.rgb * (color.a * (1.0 - FogShare(v_place))), 0.0);
#else
    o_color = vec4(Fogged(color.rgb, v_place) * color.a, color.a);
#endif
}
#endif
)";

// Picture times _Color times vertex colour, with neither light nor fog, which is why it uses the
// world block alone. That block has to bring ToWorld and u_viewProjection. Culling is off, so a
// flat thing shows from both sides, and the alpha goes out unmultiplied, as "blend alpha" expects;
// the particle shader multiplies it in instead.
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

// Names are compared exactly, with upper and lower case. The text belongs to this file and stays
// valid while the program runs, so callers must not free it. A new shader needs a branch here
// besides its text.
const char* BuiltinShaderSource(std::string_view name) {
    // With SWAY a vertex moves by its height above the object's origin: at the default _Sway of
    // 0.05, one that is 2 units up swings at most 0.1 along x and 0.06 along z, and the foot
    // stands still. CUTOUT is tested before DEPTH_ONLY writes anything, so holes in the picture
    // are holes in the depth as well. RIM grows with the third power of the edge: halfway, at 0.5,
    // the default strength adds an eighth of the ambient light.
    if (name == "Lit") return lit;
    if (name == "Unlit") return unlit;
    static const std::string litSeeThrough = std::string(seeThrough) + lit;
    // Has the code and keywords of Lit, so a change to that text reaches both. Only here does the
    // surface's alpha, which Lit writes too, meet a blend mode that this text asks for.
    if (name == "LitTransparent") return litSeeThrough.c_str();
    // Front faces are culled because the camera is inside the shape. The colour goes by the height
    // of the direction: 0 and below give the fog's colour, so the horizon meets fogged ground
    // without an edge, and 0.5 is already 1 - 0.5^4, about 94 percent of the way to _TopColor.
    // Clouds begin above 0.02 and fade in up to 0.25, since their coordinates stretch towards the
    // horizon. The three layers of noise weigh 0.55, 0.28 and 0.17, together 1, which the cloud
    // thresholds count on.
    if (name == "Sky") return sky;
    // Foam and the soft shore need the depth texture and are left out unless _DepthRange.z is
    // above 0; the alpha then follows the viewing angle alone. FromDepth makes distances of stored
    // depths, evenly if _DepthRange.w is above 0, otherwise by perspective: with a range from 1 to
    // 100, depth 0.5 is only about 1.98 away. The difference between ground and surface is the
    // depth of water along the view. Foam is full up to 0.6 of its width, which swings between
    // 0.11 and 0.21.
    if (name == "Water") return water;
    // Colours leave already multiplied by alpha, so one blend mode serves both variants. Take
    // colour 0.8 with alpha 0.5 over a background of 0.3, without fog: normally 0.4 + 0.3 * 0.5 =
    // 0.55, with ADD, which writes alpha 0, 0.4 + 0.3 = 0.7. With ADD fog dims the colour instead
    // of mixing in its own, which would make distant sparks add the fog's light.
    if (name == "Particle") return particle;
    // Uses no matrices: positions are doubled straight into clip space, so a mesh from -0.5 to
    // 0.5, such as the built-in quad, covers the whole target. A mesh of another size would not
    // fit it.
    if (name == "Copy") return copy;
    // A texture number outside 0 to 7 leaves the texel white, so the vertex colour shows plain.
    // The slopes of the uv are taken before the switch and passed to textureGrad, because GLSL
    // leaves implicit derivatives undefined inside branches that differ between neighbouring
    // pixels. _ClipRect is compared with positions before u_toWorld, so it must be given in the
    // mesh's own coordinates. _CutTransparent does nothing at 0.
    if (name == "UI") return ui;
    // Reads a single _MainTex and ignores texture numbers, so it can't stand in for UI in a draw
    // call with several textures. A _Blend of 0 keeps the colours and 1 leaves only grey; pure red
    // at 0.5 becomes about (0.65, 0.15, 0.15). It clips as UI does.
    if (name == "UIGrey") return uiGrey;
    // Any other name gives null, which callers have to check before they use the text.
    return nullptr;
}

}  // namespace engine
