/*
 * Holds GLSL functions as text, which FindShaderPart hands out by name and Shader::Use joins in
 * front of a shader. The text goes into both stages, so #ifdef lines choose by VERTEX, FRAGMENT
 * and the keywords what a variant gets. An instance takes four entries of u_instances: for
 * u_firstInstance 2 and gl_InstanceID 3 the first is 20, the matrix has its rows in 20 to 22 and
 * the lightmap its place in 23. Each block fills 16384 bytes, the size that every OpenGL ES 3
 * device must allow, so a larger one may fail on some.
 */
#include "engine/gfx/shader_library.h"

namespace engine {

namespace {

// Where things are. A vertex shader multiplies with ToWorld() and then with u_viewProjection.
constexpr const char* world = R"(
uniform mat4 u_viewProjection;
uniform vec4 u_cameraPosition, u_sunWay, u_sunColor, u_fogColor;
uniform float u_time;
#ifdef VERTEX
layout(std140) uniform Instances { vec4 u_instances[1024]; };
uniform int u_firstInstance;
int InstanceBegin() { return (u_firstInstance + gl_InstanceID) * 4; }
#ifdef SKINNED
in vec4 a_joints; in vec4 a_weights;
layout(std140) uniform Bones { mat4 u_bones[256]; };
mat4 ToWorld() {
    ivec4 bones = min(ivec4(a_joints) + int(u_instances[InstanceBegin()].x), 255);
    return u_bones[bones.x] * a_weights.x + u_bones[bones.y] * a_weights.y +
           u_bones[bones.z] * a_weights.z + u_bones[bones.w] * a_weights.w;
}
#else
mat4 ToWorld() {
    int begin = InstanceBegin();
    return transpose(mat4(u_instances[begin], u_instances[begin + 1], u_instances[begin + 2], vec4(0.0, 0.0, 0.0, 1.0)));
}
#endif
// Upright on the surface also where the object is scaled unevenly or mirrored.
vec3 NormalToWorld(mat4 toWorld, vec3 normal) {
    vec3 x = toWorld[0].xyz, y = toWorld[1].xyz, z = toWorld[2].xyz;
    return mat3(cross(y, z), cross(z, x), cross(x, y)) * normal * sign(dot(x, cross(y, z)));
}
vec2 LightmapUv(vec2 uv) {
    vec4 place = u_instances[InstanceBegin() + 3];
    return uv * place.xy + place.zw;
}
#endif
)";

// Before "light", for what throws no shadow itself: shadows on it begin right at the feet.
constexpr const char* ground = R"(
#define GROUND
)";

// What shines on a surface: the sky, the ground, up to four lights, a lightmap. The light wraps a little
// around, as skin and cloth like it.
constexpr const char* light = R"(
#ifdef FRAGMENT
uniform vec4 u_ambientSky, u_ambient, u_ambientGround;
uniform int u_lightCount, u_mainLight;
uniform vec4 u_lightPlaces[4], u_lightColors[4], u_lightCones[4];
#ifdef SHADOWS
uniform sampler2DShadow u_shadowMap;
uniform mat4 u_toShadow;
uniform vec4 u_shadow;     // strength, size of a texel, begin and inverse length of the fade
uniform vec4 u_shadowEye;    // w: the size of a texel in the world
uniform vec4 u_shadowSlope;  // how the depth changes across the map on level ground
float ShadowAt(vec3 place, vec3 normal, vec3 way) {
    float facing = clamp(dot(normal, way), 0.0, 1.0);
#ifdef GROUND
    vec3 off = vec3(0.0);
#else
    // Off the surface by what a texel may be wrong, so that nothing shades itself.
    vec3 off = (normal * (0.3 + 2.8 * sqrt(1.0 - facing * facing)) + way) * u_shadowEye.w;
#endif
    vec3 at = (u_toShadow * vec4(place + off, 1.0)).xyz;
    // Samples below the foot of a wall meet the ground before it, which doesn't shade the wall. Each takes the texels
    // beside it in, too.
    vec2 slope = u_shadowSlope.xy * (1.5 * clamp(1.0 - normal.y, 0.0, 1.0));
    float seen = 0.0;
    for (int y = -1; y <= 1; ++y) {
        for (int x = -1; x <= 1; ++x) {
            vec2 aside = vec2(x, y) * u_shadow.y * 1.3;
            seen += texture(u_shadowMap, at + vec3(aside, min(dot(aside, slope), 0.0)));
        }
    }
    float left = 1.0 - clamp((distance(place, u_shadowEye.xyz) - u_shadow.z) * u_shadow.w, 0.0, 1.0);
    return 1.0 - (1.0 - seen / 9.0) * u_shadow.x * left;
}
#endif
#if defined(SKINNED) && !defined(SHADOWS) && !defined(LIGHTMAP)
#define GROUND_SHADE
uniform sampler2D u_groundShade;  // what is baked of the main light's shadows, seen from above
uniform vec4 u_groundShadePlace;
#endif
#ifdef LIGHTMAP
uniform sampler2D u_lightmap, u_lightmapDirection, u_shadowMask;
uniform vec4 u_lightmapParts;  // whether there are directions, a shadow mask and colours
#endif
vec3 AmbientAt(vec3 normal) {
    return normal.y > 0.0 ? mix(u_ambient.rgb, u_ambientSky.rgb, normal.y) : mix(u_ambient.rgb, u_ambientGround.rgb, -normal.y);
}
vec3 LightAt(vec3 place, vec3 normal, vec2 lightmapUv) {
    float mainLeft = 1.0;
#ifdef SHADOWS
    if (u_mainLight >= 0) mainLeft = ShadowAt(place, normal, u_lightPlaces[u_mainLight].xyz);
#endif
#ifdef GROUND_SHADE
    mainLeft = texture(u_groundShade, place.xz * u_groundShadePlace.xy + u_groundShadePlace.zw).r;
#endif
    vec3 sum = AmbientAt(normal);
#ifdef LIGHTMAP
    if (u_lightmapParts.z > 0.0) sum = texture(u_lightmap, lightmapUv).rgb;
    if (u_lightmapParts.x > 0.0) {
        vec4 from = texture(u_lightmapDirection, lightmapUv);
        sum *= (dot(normal, from.xyz * 2.0 - 1.0) * 0.5 + 0.5) / max(from.w, 0.001);
    }
    // Without a mask the main light is in the map already; things that move still darken it.
    if (u_lightmapParts.y > 0.0) mainLeft = min(mainLeft, texture(u_shadowMask, lightmapUv).r);
    else sum *= mix(0.55, 1.0, mainLeft);
#endif
    for (int i = 0; i < u_lightCount; ++i) {
#ifdef LIGHTMAP
        if (i == u_mainLight && u_lightmapParts.y == 0.0) continue;
#endif
        vec3 way = u_lightPlaces[i].xyz - place * u_lightPlaces[i].w;
        float squared = max(dot(way, way), 1e-6);
        way *= inversesqrt(squared);
        float left = max(1.0 - squared * u_lightColors[i].a, 0.0);
        float edge = u_lightCones[i].w;
        float inside = smoothstep(edge, edge + (1.0 - edge) * 0.2, dot(-way, u_lightCones[i].xyz));
        float facing = max((dot(normal, way) + 0.25) / 1.25, 0.0);
        sum += u_lightColors[i].rgb * (left * left * inside * facing * (i == u_mainLight ? mainLeft : 1.0));
    }
    return sum;
}
#endif
)";

// Far things fade into the air, which glows around the sun.
constexpr const char* fog = R"(
#ifdef FRAGMENT
#ifdef FOG
uniform vec4 u_fogGlow;
uniform vec4 u_fogRange;  // begin, inverse length, metres more, weight of heights
#endif
float FogShare(vec3 place) {
#ifdef FOG
    vec3 way = (place - u_cameraPosition.xyz) * vec3(1.0, u_fogRange.w, 1.0);
    float share = clamp((length(way) + u_fogRange.z - u_fogRange.x) * u_fogRange.y, 0.0, 1.0);
    return share * share * (3.0 - 2.0 * share);
#else
    return 0.0;
#endif
}
vec3 Fogged(vec3 color, vec3 place) {
#ifdef FOG
    float glow = max(dot(normalize(place - u_cameraPosition.xyz), u_sunWay.xyz), 0.0);
    return mix(color, u_fogColor.rgb + u_fogGlow.rgb * pow(glow, 6.0), FogShare(place));
#else
    return color;
#endif
}
#endif
)";

constexpr ShaderPart parts[] = {
    {"world", "SKINNED", world},
    {"ground", "", ground},
    {"light", "LIGHTMAP SHADOWS", light},
    {"fog", "FOG", fog},
};

}  // namespace

// The result points into the constant table, so it stays valid and nobody frees it. Null means
// that no part has this name; Shader::Use logs that and goes on without the part, so a shader that
// calls its functions then fails to compile.
const ShaderPart* FindShaderPart(std::string_view name) {
    // If two rows had the same name, the first would win and the second would never be reached.
    for (const ShaderPart& part : parts) {
        if (part.name == name) return &part;
    }
    return nullptr;
}

}  // namespace engine
