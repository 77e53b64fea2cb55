#pragma use world fog
#pragma blend premultiplied
#pragma cull off
#pragma depth test
#pragma queue 3000
// Where drops hit the ground: rings that grow and fade, each time a little aside. a_color.r is how far each is in the
// beginning.
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
out vec3 v_place; out vec2 v_uv; out float v_age;
void main() {
    float time = u_time * 1.7 + a_color.r * 31.0, turn = floor(time) * 2.4;
    v_age = fract(time);
    v_uv = a_uv * 2.0 - 1.0;
    vec2 aside = 0.35 * vec2(cos(turn), sin(turn)) + v_uv * (0.05 + 0.17 * v_age);
    v_place = (ToWorld() * vec4(a_position + vec3(aside.x, 0.0, aside.y), 1.0)).xyz;
    gl_Position = u_viewProjection * vec4(v_place, 1.0);
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec2 v_uv; in float v_age;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    float ring = 1.0 - smoothstep(0.0, 0.28, abs(length(v_uv) - 0.7));
    float opacity = 0.55 * ring * (1.0 - v_age) * (1.0 - FogShare(v_place));
    o_color = vec4(_Color.rgb * opacity, opacity);
}
#endif
