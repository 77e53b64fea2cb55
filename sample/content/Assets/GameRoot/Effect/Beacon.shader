#pragma use world fog
#pragma blend premultiplied
#pragma cull off
#pragma depth test
#pragma queue 3000
#pragma default _Color 1 1 1 1
// A column of light with arrows that fall to its foot. It stands upright and turns to the camera.
#ifdef VERTEX
in vec3 a_position;
out vec3 v_place; out vec2 v_at;
void main() {
    mat4 toWorld = ToWorld();
    vec3 middle = toWorld[3].xyz, away = middle - u_cameraPosition.xyz;
    vec3 right = normalize(vec3(away.z, 0.0, -away.x));
    v_place = middle + right * (a_position.x * length(toWorld[0])) + vec3(0.0, a_position.y * length(toWorld[1]), 0.0);
    v_at = vec2(a_position.x * 2.0, a_position.y + 0.5);
    gl_Position = u_viewProjection * vec4(v_place, 1.0);
}
#endif
#ifdef FRAGMENT
in vec3 v_place; in vec2 v_at;
uniform vec4 _Color;
out vec4 o_color;
void main() {
    float aside = abs(v_at.x), height = v_at.y;
    float light = 0.45 * (1.0 - aside * aside) * (1.0 - height);
    float row = fract(height * 4.0 - aside * 0.5 + u_time * 0.9);
    float arrow = smoothstep(0.0, 0.08, row) * (1.0 - smoothstep(0.3, 0.38, row)) * (1.0 - smoothstep(0.62, 0.72, aside));
    float fade = smoothstep(0.0, 0.08, height) * (1.0 - smoothstep(0.7, 1.0, height));
    float opacity = max(light, arrow * fade) * _Color.a * (1.0 - FogShare(v_place));
    o_color = vec4(_Color.rgb * opacity, opacity);
}
#endif
