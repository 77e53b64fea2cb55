#pragma use world light fog
#pragma keywords DEPTH_ONLY
#pragma default _Color 1 1 1 1
#pragma default _Sway 0.012
// Trees and rocks; crowns sway in the wind. What is between the camera and the hero, who stands at _HeroPlace, thins out,
// and so does what is right before the camera.
#ifdef VERTEX
in vec3 a_position; in vec3 a_normal; in vec4 a_color;
uniform float _Sway;
out vec3 v_place; out vec3 v_normal; out vec4 v_color;
void main() {
    mat4 toWorld = ToWorld();
    vec4 place = toWorld * vec4(a_position, 1.0);
    float phase = u_time * 1.3 + dot(toWorld[3].xz, vec2(0.31, 0.23)) + place.x * 0.4;
    place.xz += vec2(sin(phase), 0.6 * sin(phase * 0.73 + 1.0)) * (_Sway * max(place.y - toWorld[3].y, 0.0));
    v_normal = NormalToWorld(toWorld, a_normal);
    v_place = place.xyz;
    v_color = a_color;
    gl_Position = u_viewProjection * place;
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec3 v_normal; in vec4 v_color;
uniform vec4 _Color;
uniform vec4 _HeroPlace;  // w: 1 while there is one
out vec4 o_color;
// All that lies behind one point of the picture thins out alike, or a crown's far side would show through its near one.
float Thinness() {
    vec3 way = _HeroPlace.xyz - u_cameraPosition.xyz, to = v_place - u_cameraPosition.xyz;
    float share = dot(to, way) / max(dot(way, way), 0.01);
    float aside = share > 0.0 ? length(way - to * (dot(to, way) / dot(to, to))) : 9.0;
    float before = (1.0 - smoothstep(0.91, 0.97, share)) * (1.0 - smoothstep(1.5, 4.0, aside));
    return _HeroPlace.w * max(before, 1.0 - smoothstep(2.5, 5.5, length(to)));
}
// Each of sixteen neighbours goes at a thinness of its own.
float Limit() {
    ivec2 at = ivec2(gl_FragCoord.xy), fine = at & 1, coarse = at >> 1 & 1;
    int number = 4 * (2 * (fine.x ^ fine.y) + fine.y) + 2 * (coarse.x ^ coarse.y) + coarse.y;
    return (float(number) + 0.5) / 16.0;
}
void main() {
#ifdef DEPTH_ONLY
    o_color = vec4(1.0);
#else
    if (Thinness() > Limit()) discard;
    o_color = vec4(Fogged(_Color.rgb * v_color.rgb * LightAt(v_place, normalize(v_normal), vec2(0.0)), v_place), 1.0);
#endif
}
#endif
