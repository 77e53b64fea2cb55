#pragma use world
#pragma blend premultiplied
#pragma cull off
#pragma depth off
#pragma queue 1950
// A round area on the ground that one sees through, with a bright rim. Like all marks it is drawn after the ground and
// before all else.
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
out vec2 v_uv; out vec4 v_color;
void main() {
    v_uv = a_uv * 2.0 - 1.0;
    v_color = a_color;
    gl_Position = u_viewProjection * (ToWorld() * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec2 v_uv; in vec4 v_color;
out vec4 o_color;
void main() {
    float away = length(v_uv);
    float inside = 1.0 - smoothstep(0.97, 1.0, away);
    float opacity = v_color.a * inside * mix(0.2, 0.9, smoothstep(0.9, 0.97, away));
    o_color = vec4(v_color.rgb * opacity, opacity);
}
#endif
