#pragma use world fog
#pragma blend alpha
#pragma depth test
#pragma queue 3000
#pragma default _Color 0.55 0.8 1 0.7
#pragma default _AlphaValue 1
// What a quick step leaves behind: an outline that fades with _AlphaValue.
#ifdef VERTEX
in vec3 a_position; in vec3 a_normal;
out vec3 v_place; out vec3 v_normal;
void main() {
    mat4 toWorld = ToWorld();
    vec4 place = toWorld * vec4(a_position, 1.0);
    v_normal = NormalToWorld(toWorld, a_normal);
    v_place = place.xyz;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec3 v_normal;
uniform vec4 _Color;
uniform float _AlphaValue;
out vec4 o_color;
void main() {
    float edge = 1.0 - abs(dot(normalize(v_normal), normalize(u_cameraPosition.xyz - v_place)));
    o_color = vec4(Fogged(_Color.rgb, v_place), _Color.a * _AlphaValue * (0.15 + 0.85 * edge * edge));
}
#endif
