#pragma use world ground light fog
#pragma keywords DEPTH_ONLY
#pragma queue 1900
#pragma default _Color 1 1 1 1
// A level's ground: its colours from above, with a grain that repeats and frays the edges of ways. It throws no shadow.
#ifdef VERTEX
in vec3 a_position; in vec3 a_normal; in vec2 a_uv; in vec2 a_uv2;
out vec3 v_place; out vec3 v_normal; out vec2 v_uv; out vec2 v_lightmapUv;
void main() {
    mat4 toWorld = ToWorld();
    vec4 place = toWorld * vec4(a_position, 1.0);
    v_place = place.xyz;
    v_normal = NormalToWorld(toWorld, a_normal);
    v_uv = a_uv;
    v_lightmapUv = LightmapUv(a_uv2);
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec3 v_normal; in vec2 v_uv; in vec2 v_lightmapUv;
uniform sampler2D _MainTex, _GrainTex;
uniform vec4 _Color;
out vec4 o_color;
void main() {
#ifdef DEPTH_ONLY
    o_color = vec4(1.0);
#else
    vec2 push = texture(_GrainTex, v_place.xz * 0.11).gb - 0.5;
    vec3 surface = texture(_MainTex, v_uv + push * 0.008).rgb * _Color.rgb;
    surface *= 0.82 + 0.32 * texture(_GrainTex, v_place.xz * 0.45).r;
    vec3 light = LightAt(v_place, normalize(v_normal), v_lightmapUv);
    o_color = vec4(Fogged(surface * light, v_place), 1.0);
#endif
}
#endif
