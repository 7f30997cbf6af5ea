// A band of light passes over the picture.
uniform float part;

vec4 shade(vec2 place)
{
    vec4 color = picture(place);
    float band = 1.0 - abs(place.x + place.y * 0.4 - part * 2.0 + 0.3) * 8.0;
    return color + vec4(vec3(max(band, 0.0) * 0.6 * color.a), 0.0);
}
