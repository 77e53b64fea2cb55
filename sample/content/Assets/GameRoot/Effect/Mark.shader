#pragma use world
#pragma default _Color 1 1 1 1
#pragma depth off
#pragma queue 1950
// A flat mark on the ground. Drawn after the ground and before all else, it never sinks into a slope.
#ifdef VERTEX
in vec3 a_position;
void main() { gl_Position = u_viewProjection * (ToWorld() * vec4(a_position, 1.0)); }
#endif
#ifdef FRAGMENT
uniform vec4 _Color;
out vec4 o_color;
void main() { o_color = _Color; }
#endif
