#pragma use world
#pragma blend premultiplied
#pragma cull off
#pragma depth test
#pragma queue 3000
#pragma default _Color 0.75 0.9 1 0.9
#pragma default _Sweep 1
// The light behind a blade. It runs along its arc while that grows by a tenth; without _Sweep the whole arc shines.
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv;
uniform float _Sweep;
out vec2 v_uv; out float v_reached;
void main() {
    mat4 toWorld = ToWorld();
    v_uv = a_uv;
    v_reached = mix(1.0, (length(toWorld[0].xyz) - 1.0) * 20.0, _Sweep);
    gl_Position = u_viewProjection * (toWorld * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec2 v_uv; in float v_reached;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    float behind = v_reached - v_uv.x;
    float light = smoothstep(0.0, 0.06, behind) * (1.0 - smoothstep(0.2, 1.1, behind)) * v_uv.y * v_uv.y;
    float opacity = light * _Color.a;
    o_color = vec4(mix(_Color.rgb, vec3(1.0), light * light) * opacity, opacity * 0.4);
}
#endif
