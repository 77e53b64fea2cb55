#pragma blend alpha
#pragma cull off
#pragma depth off
#pragma queue 3000
#pragma default _Shape 1 1 1 200
// Darkens the screen but for a hole around _Center. _Slider is its size; _Shape has half of its width and height and the
// radius of its corners as shares of that, and the size that it comes to in the end, where the dark is whole.
#ifdef VERTEX
in vec3 a_position; in vec4 a_color;
uniform mat4 u_toWorld, u_viewProjection;
out vec4 v_color; out vec2 v_place;
void main() {
    v_color = a_color;
    v_place = a_position.xy;
    gl_Position = u_viewProjection * (u_toWorld * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec4 v_color; in vec2 v_place;
uniform vec4 _Center, _Shape;
uniform float _Slider;
out vec4 o_color;
void main() {
    vec2 size = _Shape.xy * _Slider;
    float corner = min(min(size.x, size.y), _Shape.z * _Slider);
    vec2 beyond = abs(v_place - _Center.xy) - size + corner;
    float distance = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - corner;
    float rim = _Slider > 0.0 ? 1.0 - smoothstep(1.5, 4.0, abs(distance)) : 0.0;
    float whole = _Slider > 0.0 ? min(_Shape.w / _Slider, 1.0) : 1.0;
    vec4 dark = vec4(v_color.rgb, v_color.a * whole * (_Slider > 0.0 ? smoothstep(0.0, 3.0, distance) : 1.0));
    o_color = mix(dark, vec4(1.0, 0.83, 0.55, 1.0), rim * whole * min(v_color.a * 1.6, 1.0));
}
#endif
