// Eaten away from below by fire.
uniform float part;
uniform sampler2D mask;
uniform vec4 mask_area;

vec4 shade(vec2 place)
{
    vec4 color = picture(place);
    float rough = pictureOf(mask, mask_area, fract(place * 3.0)).a * 0.25;
    float left = 1.0 - place.y + rough - part * 1.3;
    vec4 fire = vec4(1.0, 0.55, 0.15, 1.0) * smoothstep(0.09, 0.0, left) * color.a;
    return (color + fire) * step(0.0, left);
}
