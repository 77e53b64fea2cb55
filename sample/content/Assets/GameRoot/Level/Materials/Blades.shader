#pragma use world ground light fog
#pragma keywords DEPTH_ONLY
#pragma cull off
#pragma default _Reach 34
// Grass and flowers. Each corner's height over the ground is in a_uv.x: so much it sways, and so far it sinks in towards
// _Reach metres from the camera, where nobody would see single blades. They take the light of the ground they stand on.
#ifdef VERTEX
in vec3 a_position; in vec2 a_uv; in vec4 a_color;
uniform float _Reach;
out vec3 v_place; out vec4 v_color;
void main() {
    vec3 place = (ToWorld() * vec4(a_position, 1.0)).xyz;
    float far = distance(u_cameraPosition.xyz, place);
    place.y -= a_uv.x * smoothstep(_Reach * 0.55, _Reach, far);
    float phase = u_time * 1.6 + dot(place.xz, vec2(0.55, 0.35));
    place.xz += vec2(sin(phase), 0.6 * sin(phase * 0.8 + 1.0)) * (0.22 * a_uv.x);
    v_place = place;
    v_color = a_color;
    gl_Position = u_viewProjection * vec4(place, 1.0);
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec4 v_color;
out vec4 o_color;
void main() {
#ifdef DEPTH_ONLY
    o_color = vec4(1.0);
#else
    o_color = vec4(Fogged(v_color.rgb * LightAt(v_place, vec3(0.0, 1.0, 0.0), vec2(0.0)), v_place), 1.0);
#endif
}
#endif
