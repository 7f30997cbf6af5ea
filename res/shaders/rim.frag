// Somebody dark before a fire: only what looks up is lit.
vec4 shade(vec2 place)
{
    vec2 pixel = fwidth(place) * 1.6;
    float above = place.y < pixel.y ? 0.0 : picture(place - vec2(0.0, pixel.y)).a;
    float beside = min(place.x < pixel.x ? 0.0 : picture(place - vec2(pixel.x, 0.0)).a, place.x > 1.0 - pixel.x ? 0.0 : picture(place + vec2(pixel.x, 0.0)).a);
    vec4 color = picture(place);
    float light = max(1.0 - above, 0.7 * (1.0 - beside)) * smoothstep(0.7, 1.0, color.a);  // the shadow stays dark
    return vec4(color.rgb * vec3(0.5, 0.17, 0.14) + vec3(1.0, 0.5, 0.22) * light, color.a);
}
