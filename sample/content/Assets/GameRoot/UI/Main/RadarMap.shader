#pragma blend alpha
#pragma cull off
#pragma depth off
#pragma queue 3000
#pragma default _UVScaleOffset 1 1 0 0
#pragma default _Corner 0 0 0 0
// A part of a picture, with round corners: their radius is given in shares of width and height.
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
uniform mat4 u_toWorld, u_viewProjection;
out vec2 v_uv; out vec4 v_color; out vec2 v_place;
void main() {
    v_uv = a_uv;
    v_color = a_color;
    v_place = a_position.xy;
    gl_Position = u_viewProjection * (u_toWorld * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec2 v_uv; in vec4 v_color; in vec2 v_place;
uniform sampler2D _MainTex;
uniform vec4 _ClipRect, _UVScaleOffset, _Corner;
out vec4 o_color;
void main() {
    if (v_place.x < _ClipRect.x || v_place.y < _ClipRect.y || v_place.x > _ClipRect.z || v_place.y > _ClipRect.w) discard;
    vec2 beyond = max(abs(v_uv - 0.5) - 0.5 + _Corner.xy, 0.0) / max(_Corner.xy, vec2(0.0001));
    float edge = length(beyond);
    o_color = texture(_MainTex, v_uv * _UVScaleOffset.xy + _UVScaleOffset.zw) * v_color;
    o_color.a *= clamp((1.0 - edge) / max(fwidth(edge), 0.0001) + 0.5, 0.0, 1.0);
}
#endif
