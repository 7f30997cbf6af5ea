// One kind of land over another: the paint's opacity says how much of it lies here, and the grain of the picture makes the
// edge rough. The sea has foam there. Its colour is the light that falls on the land: three quarters leave the picture as it is.
uniform float foam;

vec4 shade(vec2 place)
{
    vec4 color = picture(place);
    float grain = dot(color.rgb, vec3(0.8)) - 0.35;
    float here = tint.a + grain * 0.16;
    float edge = smoothstep(0.46, 0.54, here);
    float line = foam * smoothstep(0.47, 0.53, here) * (1.0 - smoothstep(0.53, 0.6, here));
    color.rgb = mix(color.rgb, vec3(0.82, 0.9, 0.92), line * 0.45);
    color.rgb /= 0.75;
    return color * edge / max(tint.a, 0.004);
}
