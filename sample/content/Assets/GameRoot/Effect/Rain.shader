#pragma use world fog
#pragma blend premultiplied
#pragma cull off
#pragma depth test
#pragma queue 3000
#pragma default _Height 9
#pragma default _Reach 15
// A still mesh of drops that falls for ever: a_uv2.y is where each is on its way at the beginning. Towards _Reach metres
// from the middle the rain gets thin, and right before the camera no drop is seen.
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec2 a_uv2;
uniform float _Height, _Reach;
out vec3 v_place; out vec2 v_uv; out float v_share;
void main() {
    float way = fract(a_uv2.y * 0.5 + 0.5 + u_time * 1.3);
    float up = _Height * (1.0 - way) + (a_uv.y - 0.5) * 0.7;
    vec4 place = ToWorld() * vec4(a_position.x + up * 0.08, up, a_position.z, 1.0);
    v_place = place.xyz;
    v_uv = a_uv * 2.0 - 1.0;
    v_share = 0.45 * (1.0 - smoothstep(0.55, 1.0, length(a_position.xz) / _Reach)) *
        smoothstep(2.0, 5.0, distance(u_cameraPosition.xyz, v_place));
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec2 v_uv; in float v_share;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    float opacity = v_share * (1.0 - abs(v_uv.x)) * (1.0 - v_uv.y * v_uv.y) * (1.0 - FogShare(v_place));
    o_color = vec4(_Color.rgb * opacity, opacity);
}
#endif
