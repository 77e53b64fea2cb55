#pragma cull off
#pragma depth off
#pragma keywords _DISTANCE_FADE_
// The whole picture in other colours: each part of the new ones is mixed from the old ones, and something is added. To eyes that
// see souls (_DISTANCE_FADE_) their cold light keeps its own.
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
uniform float _Red_R, _Red_G, _Red_B, _Green_R, _Green_G, _Green_B, _Blue_R, _Blue_G, _Blue_B, _Red_C, _Green_C, _Blue_C, _FadeFX;
out vec4 o_color;
void main() {
    vec4 old = texture(_MainTex, v_uv);
    vec3 mixed = vec3(dot(old.rgb, vec3(_Red_R, _Red_G, _Red_B)), dot(old.rgb, vec3(_Green_R, _Green_G, _Green_B)),
        dot(old.rgb, vec3(_Blue_R, _Blue_G, _Blue_B))) + vec3(_Red_C, _Green_C, _Blue_C);
    float share = clamp(_FadeFX, 0.0, 1.0);
#ifdef _DISTANCE_FADE_
    mixed *= vec3(0.72, 0.8, 0.95);
    share *= 1.0 - smoothstep(0.08, 0.3, min(old.g, old.b) - old.r);
#endif
    o_color = vec4(mix(old.rgb, clamp(mixed, 0.0, 1.0), share), old.a);
}
#endif
