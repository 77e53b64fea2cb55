#pragma blend alpha
#pragma cull off
#pragma depth off
#pragma queue 3000
// A ball of glass with something bright in it, which stands as high as _Fill says and is never quite still.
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
uniform vec4 _ClipRect;
uniform float _Fill, u_time;
out vec4 o_color;
void main() {
    if (v_place.x < _ClipRect.x || v_place.y < _ClipRect.y || v_place.x > _ClipRect.z || v_place.y > _ClipRect.w) discard;
    vec2 at = v_uv * 2.0 - 1.0;
    float far = length(at), sharp = fwidth(far);
    float calm = 4.0 * _Fill * (1.0 - _Fill), level = _Fill * 2.0 - 1.0;
    float front = level + calm * (0.05 * sin(at.x * 4.0 + u_time * 2.1) + 0.03 * sin(at.x * 9.0 - u_time * 3.3));
    float back = level + calm * 0.06 * sin(at.x * 5.0 - u_time * 1.7 + 2.0);
    vec3 color = mix(vec3(0.04, 0.06, 0.13), vec3(0.10, 0.15, 0.28), far * far);
    color = mix(color, vec3(0.16, 0.42, 0.78), clamp((back - at.y) / sharp + 0.5, 0.0, 1.0));
    vec3 bright = mix(vec3(0.10, 0.36, 0.86), vec3(0.40, 0.82, 1.0), clamp(at.y * 0.5 + 0.5, 0.0, 1.0));
    bright += 0.35 * smoothstep(0.14, 0.0, front - at.y);
    color = mix(color, bright, clamp((front - at.y) / sharp + 0.5, 0.0, 1.0));
    color *= 1.0 - 0.45 * smoothstep(0.6, 1.0, far);
    color += 0.55 * smoothstep(0.34, 0.1, length((at - vec2(-0.3, 0.5)) * vec2(0.8, 1.5)));
    o_color = vec4(color, clamp((1.0 - far) / sharp + 0.5, 0.0, 1.0)) * v_color;
}
#endif
