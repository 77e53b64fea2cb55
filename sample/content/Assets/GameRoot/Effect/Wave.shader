#pragma cull off
#pragma depth off
// One wave that runs outwards over the picture, as from a drop in still water.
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
uniform vec4 _ScreenResolution;
uniform float _CenterX, _CenterY, _WaveIntensity, _NumberOfWaves, _Radius;
out vec4 o_color;
void main() {
    vec2 wide = vec2(_ScreenResolution.x / _ScreenResolution.y, 1.0);
    vec2 way = (v_uv - vec2(_CenterX, _CenterY)) * wide;
    float away = length(way), behind = away - _Radius;
    float height = sin(behind * _NumberOfWaves * 6.283) * exp(-behind * behind * 40.0) * (1.0 - smoothstep(0.5, 1.1, _Radius));
    vec2 bent = v_uv + way / max(away, 0.001) / wide * (height * _WaveIntensity);
    o_color = texture(_MainTex, clamp(bent, 0.0, 1.0)) + vec4(vec3(max(height, 0.0) * 0.12), 0.0);
}
#endif
