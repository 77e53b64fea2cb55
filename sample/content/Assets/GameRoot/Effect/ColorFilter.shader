#pragma cull off
#pragma depth off
#pragma keywords _DISTANCE_FADE_
// The whole picture in other colours: each part of the new ones is mixed from the old ones, and something is added.
// With _Night it gets dark and blue, most of all towards the edges; what glows like the moon goes on doing so. To eyes that
// see souls (_DISTANCE_FADE_) their cold light keeps its own.
#ifdef VERTEX
in vec3 a_position;
void main() {
    gl_Position = vec4(a_position.xy * 2.0, 0.0, 1.0);
}
#endif
#ifdef FRAGMENT
uniform sampler2D _MainTex;
uniform float _Red_R, _Red_G, _Red_B, _Green_R, _Green_G, _Green_B, _Blue_R, _Blue_G, _Blue_B, _Red_C, _Green_C, _Blue_C, _FadeFX, _Night;
out vec4 o_color;
// Dark and blue, most of all towards the edges. The hero in the middle keeps some colour, and what glows keeps all.
vec3 Moonlit(vec3 mixed, vec3 old) {
    vec2 place = gl_FragCoord.xy / vec2(textureSize(_MainTex, 0));
    float aside = length((place - vec2(0.5, 0.42)) * vec2(1.1, 1.0)), glow = smoothstep(0.18, 0.36, min(old.g, old.b) - old.r);
    vec3 pale = mix(mixed, vec3(dot(mixed, vec3(0.3, 0.5, 0.2))), 0.45);
    pale = mix(old, pale, 0.4 + 0.6 * smoothstep(0.08, 0.28, aside));
    return mix(pale * mix(vec3(0.68, 0.8, 1.1), vec3(0.22, 0.34, 0.62), smoothstep(0.12, 0.62, aside)), old, glow);
}
void main() {
    vec4 old = texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0); // as large as what it becomes
    vec3 mixed = vec3(dot(old.rgb, vec3(_Red_R, _Red_G, _Red_B)), dot(old.rgb, vec3(_Green_R, _Green_G, _Green_B)),
        dot(old.rgb, vec3(_Blue_R, _Blue_G, _Blue_B))) + vec3(_Red_C, _Green_C, _Blue_C);
    float share = clamp(_FadeFX, 0.0, 1.0);
    vec3 before = old.rgb;
#ifdef _DISTANCE_FADE_
    before = mix(before, Moonlit(before, before), 0.8 * _Night);  // souls may come out of the moonlight
    mixed *= vec3(0.72, 0.8, 0.95);
    share *= 1.0 - smoothstep(0.08, 0.3, min(old.g, old.b) - old.r);
#else
    mixed = mix(mixed, Moonlit(mixed, old.rgb), _Night);
#endif
    o_color = vec4(mix(before, clamp(mixed, 0.0, 1.0), share), old.a);
}
#endif
