// The city's water: only what is blue sways, the shore stands still. `y_offset` goes from 0 to 1 in one swing.
uniform float y_offset;

float blue(vec4 color) { return smoothstep(0.05, 0.14, color.b - color.r); }

vec4 shade(vec2 place)
{
    float turn = y_offset * 6.2832;
    vec2 sway = vec2(sin(place.y * 460.0 + turn) + sin(place.y * 170.0 - turn), sin(place.x * 300.0 + turn)) * 0.0011;
    vec4 still = picture(place);
    vec4 moved = picture(place + sway);
    return mix(still, moved, blue(still) * blue(moved));
}
