#pragma use world
#pragma default _Color 1 1 1 1
#pragma blend alpha
#pragma depth off
#pragma queue 1950
// A ring of light on the ground with a faint middle. Drawn after the ground and before all else, it never sinks into a slope.
#ifdef VERTEX
in vec3 a_position;
out vec2 v_at;
void main() {
    v_at = a_position.xz * 2.0;
    gl_Position = u_viewProjection * (ToWorld() * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec2 v_at;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    float far = length(v_at), edge = 1.0 - smoothstep(0.9, 1.0, far);
    float ring = smoothstep(0.66, 0.86, far);
    o_color = vec4(_Color.rgb, _Color.a * edge * (0.22 + 0.06 * sin(u_time * 4.0) + 0.6 * ring));
}
#endif
