#pragma blend off
#pragma cull off
#pragma depth off
#pragma default _Strength 0.35
// What is bright shines a little beyond its edges.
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
uniform float _Strength;
out vec4 o_color;
void main() {
    const int rays = 16;
    const float reach = 0.035, golden = 2.39996;
    vec2 size = vec2(textureSize(_MainTex, 0)), shape = vec2(size.y / size.x, 1.0);
    vec3 light = vec3(0.0);
    for (int i = 0; i < rays; ++i) {
        float far = reach * sqrt((float(i) + 0.5) / float(rays)), turn = float(i) * golden;
        vec3 there = texture(_MainTex, v_uv + shape * far * vec2(cos(turn), sin(turn))).rgb;
        light += there * smoothstep(0.72, 1.0, dot(there, vec3(0.3, 0.6, 0.1)));
    }
    vec4 here = texture(_MainTex, v_uv);
    vec3 glow = light / float(rays) * _Strength;
    o_color = vec4(here.rgb + glow - here.rgb * glow, here.a);
}
#endif
