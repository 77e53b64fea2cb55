#pragma use world ground light fog
#pragma blend alpha
#pragma cull off
#pragma depth test
#pragma queue 2900
#pragma default _Color 0.2 0.5 0.6 0.9
#pragma default _Width 6
// Running water on a plane that is _Width metres wide: clear over its banks, deep in its middle, with lines of foam that drift
// along, and the sky where one looks flat over it.
#ifdef VERTEX
in vec3 a_position;
uniform float _Width;
out vec3 v_place; out vec2 v_at;
void main() {
    mat4 toWorld = ToWorld();
    vec4 place = toWorld * vec4(a_position, 1.0);
    v_place = place.xyz;
    v_at = vec2(a_position.x * _Width, a_position.z * length(toWorld[2].xyz));
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec2 v_at;
uniform sampler2D _GrainTex;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    vec2 drift = vec2(0.0, u_time * 0.05);
    float ripple = texture(_GrainTex, v_at * vec2(0.24, 0.07) + drift).r - texture(_GrainTex, v_at * vec2(0.31, 0.10) + drift * 1.7).r;
    float shore = abs(v_at.x) + 0.35 * ripple;
    float deep = 1.0 - smoothstep(0.3, 1.9, shore);
    vec3 eye = u_cameraPosition.xyz - v_place;
    float near = 1.0 - smoothstep(10.0, 45.0, length(eye));
    eye = normalize(eye);
    float along = pow(1.0 - eye.y, 4.0);
    vec3 light = LightAt(v_place, vec3(0.0, 1.0, 0.0), vec2(0.0));
    vec3 color = _Color.rgb * light * (0.85 + 0.5 * (1.0 - deep) + 0.5 * ripple);
    color = mix(color, u_ambientSky.rgb * 1.5, along * 0.8);
    float foam = smoothstep(0.16, 0.24, ripple) * 0.3 * near + smoothstep(0.22, 0.0, abs(shore - 1.55)) * 0.45;
    o_color = vec4(Fogged(mix(color, light, foam), v_place), max(mix(0.35, _Color.a, deep), foam));
}
#endif
