// Goes away grain by grain.
uniform float part;

float grain(vec2 place) { return fract(sin(dot(floor(place * 90.0), vec2(12.9898, 78.233))) * 43758.5453); }

vec4 shade(vec2 place) { return picture(place) * step(part, grain(place)); }
