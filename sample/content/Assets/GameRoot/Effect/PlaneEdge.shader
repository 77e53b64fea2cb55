#pragma use world fog
#pragma blend premultiplied
#pragma depth test
#pragma queue 3000
#pragma default _Color 1 1 1 1
// A wall of light that fades towards its top.
#ifdef VERTEX
in vec3 a_position;
out vec3 v_place; out float v_height;
void main() {
    vec4 place = ToWorld() * vec4(a_position, 1.0);
    v_place = place.xyz;
    v_height = a_position.y + 0.5;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in float v_height;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    float opacity = (1.0 - v_height) * (1.0 - v_height) * _Color.a * (1.0 - FogShare(v_place));
    o_color = vec4(_Color.rgb * opacity, opacity);
}
#endif
