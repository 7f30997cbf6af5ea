// A picture that runs on and on over its own edge. It may also be pulled out of its middle by `star`.
uniform vec2 offset;
uniform vec2 star;

vec4 shade(vec2 place)
{
    vec2 edge = smoothstep(vec2(0.0), vec2(0.12), place) * smoothstep(vec2(0.0), vec2(0.12), 1.0 - place);
    return picture(fract(place + offset + star)) * edge.x * edge.y;
}
