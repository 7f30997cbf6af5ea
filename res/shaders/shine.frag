// A band of light passes over the picture. What is dark stays dark.
uniform float part;

vec4 shade(vec2 place)
{
    vec4 color = picture(place);
    float band = 1.0 - abs(place.x + place.y * 0.4 - part * 2.0 + 0.3) * 8.0;
    return color + vec4(color.rgb * max(band, 0.0) * 1.3, 0.0);
}
