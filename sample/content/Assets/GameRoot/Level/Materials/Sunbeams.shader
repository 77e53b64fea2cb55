#pragma use world fog
#pragma blend premultiplied
#pragma cull off
#pragma depth test
#pragma queue 2990
#pragma default _Length 12
// Light that falls through the crowns. Each beam stands on its place, leans towards the sun and turns to the camera; a_color
// says how wide it is and when it is brightest.
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
uniform float _Length;
out vec3 v_place; out vec2 v_at; out float v_share;
void main() {
    const vec3 sun = vec3(0.287, 0.819, -0.497);
    vec3 foot = (ToWorld() * vec4(a_position, 1.0)).xyz, middle = foot + sun * (_Length * a_uv.y);
    vec3 way = middle - u_cameraPosition.xyz;
    v_place = middle + normalize(cross(sun, way)) * ((a_uv.x - 0.5) * (0.5 + 0.8 * a_color.r));
    v_at = vec2(a_uv.x * 2.0 - 1.0, a_uv.y);
    v_share = smoothstep(5.0, 12.0, length(way)) * (0.75 + 0.25 * sin(u_time * 0.5 + a_color.g * 6.3));
    gl_Position = u_viewProjection * vec4(v_place, 1.0);
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec2 v_at; in float v_share;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    float aside = 1.0 - v_at.x * v_at.x;
    float light = 0.2 * v_share * aside * aside * smoothstep(0.0, 0.3, v_at.y) * (1.0 - smoothstep(0.6, 1.0, v_at.y));
    o_color = vec4(_Color.rgb * (light * (1.0 - FogShare(v_place))), 0.0);
}
#endif
