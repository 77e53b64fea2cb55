#pragma use world light fog
#pragma keywords DEPTH_ONLY
#pragma default _Color 1 1 1 1
#pragma default _RimColor 1 1 1 0.5
// Characters and what they carry: lit like other things, with a light edge that lifts them off the ground. Super armour
// glows (_BatiColor, _BatiPower), a studio's light brightens the front (_MakeupLightColor), and the dead burn away from
// nothing to all (_DissolveThreshold). Whom only the soul sees shines in a colour of his own (_SoulColor).
#ifdef VERTEX
in vec3 a_position; in vec3 a_normal; in vec2 a_uv; in vec4 a_color;
out vec3 v_place; out vec3 v_normal; out vec3 v_inside; out vec2 v_uv; out vec4 v_color;
void main() {
    mat4 toWorld = ToWorld();
    vec4 place = toWorld * vec4(a_position, 1.0);
    v_normal = NormalToWorld(toWorld, a_normal);
    v_place = place.xyz;
    v_inside = a_position;
    v_uv = a_uv;
    v_color = a_color;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec3 v_normal; in vec3 v_inside; in vec2 v_uv; in vec4 v_color;
uniform sampler2D _MainTex;
uniform vec4 _Color, _RimColor, _BatiColor, _MakeupLightColor, _SoulColor;
uniform float _Intensity, _Alpha, _BatiPower, _DissolveThreshold;
out vec4 o_color;

float Random(vec3 cell) { return fract(sin(dot(cell, vec3(127.1, 311.7, 74.7))) * 43758.5453); }

// Grains of three centimetres, softened between.
float Grain(vec3 at) {
    vec3 cell = floor(at), part = fract(at);
    part = part * part * (3.0 - 2.0 * part);
    vec2 o = vec2(0.0, 1.0);
    return mix(mix(mix(Random(cell), Random(cell + o.yxx), part.x), mix(Random(cell + o.xyx), Random(cell + o.yyx), part.x), part.y),
               mix(mix(Random(cell + o.xxy), Random(cell + o.yxy), part.x), mix(Random(cell + o.xyy), Random(cell + o.yyy), part.x), part.y), part.z);
}

void main() {
    float left = 1.0;
    if (_DissolveThreshold > 0.0) {
        left = Grain(v_inside * 30.0) * 0.98 + 0.01 - _DissolveThreshold;
        if (left < 0.0) discard;
    }
#ifdef DEPTH_ONLY
    o_color = vec4(1.0);
#else
    vec4 surface = texture(_MainTex, v_uv) * _Color * v_color;
    vec3 normal = normalize(v_normal), eye = normalize(u_cameraPosition.xyz - v_place);
    float front = abs(dot(normal, eye)), edge = 1.0 - front;
    vec3 light = LightAt(v_place, normal, vec2(0.0));
    light *= mix(vec3(1.14, 0.98, 0.9), vec3(1.0), smoothstep(0.5, 1.0, light.g));  // skin keeps warm in the shade
    light += AmbientAt(normal) * _RimColor.rgb * (_RimColor.a * 2.0 * edge * edge * edge);
    light += _MakeupLightColor.rgb * front;
    vec3 color = surface.rgb * light + _BatiColor.rgb * (_BatiPower * edge * edge);
    if (_Alpha > 0.0) color = mix(color, _SoulColor.rgb * (_Alpha + _Intensity * edge * edge), _SoulColor.a);
    color += vec3(1.0, 0.55, 0.2) * (1.0 - smoothstep(0.0, 0.08, left));
    o_color = vec4(Fogged(color, v_place), surface.a);
#endif
}
#endif
