#pragma use world
#pragma blend alpha
#pragma depth off
#pragma queue 1945
// What a body keeps of the sky's light from the ground below it: so it stands there, also where no shadows are drawn. Like
// the marks it is drawn after the ground and before all else.
#ifdef VERTEX
in vec3 a_position;
out vec2 v_at;
void main() {
    v_at = a_position.xz * 2.0;
    gl_Position = u_viewProjection * (ToWorld() * vec4(a_position, 1.0));
}
#endif
#ifdef FRAGMENT
in vec2 v_at;
out vec4 o_color;
void main() {
    float near = max(1.0 - dot(v_at, v_at), 0.0);
    o_color = vec4(0.07, 0.09, 0.12, 0.62 * near * near);
}
#endif
