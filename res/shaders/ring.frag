// Only a slice of the picture, clockwise from above, up to `part` of the whole round.
uniform float part;

vec4 shade(vec2 place)
{
    vec2 way = place - 0.5;
    float turn = fract(atan(way.x, -way.y) / 6.2832 + 1.0);
    return picture(place) * step(turn, part);
}
