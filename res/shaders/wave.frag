// Water: the picture sways from side to side. `part` goes from 0 to 1 in one swing.
uniform float part;

vec4 shade(vec2 place)
{
    float turn = part * 6.2832;
    return picture(place + vec2(sin(place.y * 30.0 + turn) * 0.008, sin(place.x * 24.0 + turn) * 0.006));
}
