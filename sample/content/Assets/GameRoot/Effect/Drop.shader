#pragma use world fog
#pragma blend premultiplied
#pragma cull off
#pragma depth test
#pragma queue 3000
// A round drop with a soft edge.
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
out vec3 v_place; out vec2 v_uv; out vec4 v_color;
void main() {
    vec4 place = ToWorld() * vec4(a_position, 1.0);
    v_place = place.xyz;
    v_uv = a_uv * 2.0 - 1.0;
    v_color = a_color;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec2 v_uv; in vec4 v_color;
out vec4 o_color;
void main() {
    float opacity = v_color.a * (1.0 - smoothstep(0.5, 1.0, length(v_uv))) * (1.0 - FogShare(v_place));
    o_color = vec4(v_color.rgb * opacity, opacity);
}
#endif
