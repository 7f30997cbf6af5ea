// The light behind a blade: a bright head that runs round once while `y_offset` goes from 0 to 1, and a tail that frays.
uniform float y_offset;
uniform vec4 u_EdgeColor;
uniform vec4 u_DissolveColor;
uniform float u_DissolveSpeed;
uniform float u_RotateSpeed;
uniform sampler2D u_noiseTex;
uniform vec4 u_noiseTex_area;

vec4 shade(vec2 place)
{
    vec2 way = place - 0.5;
    float turn = fract(atan(way.y, way.x) / 6.2832 + 1.0 - y_offset * (0.6 + u_RotateSpeed * 0.02));
    float noise = pictureOf(u_noiseTex, u_noiseTex_area, fract(place * 3.0 + y_offset)).a;
    float tail = smoothstep(0.45, 1.0, turn);  // 1 at the head
    float head = 1.0 - smoothstep(0.9, 1.0, turn);  // it ends in a point, too
    float left = tail * head - noise * y_offset * u_DissolveSpeed * 0.06;
    vec4 light = picture(place) * smoothstep(0.0, 0.25, left) * (1.0 - smoothstep(0.85, 1.0, y_offset));
    vec3 color = mix(vec3(1.0) + u_DissolveColor.rgb, vec3(1.0) + u_EdgeColor.rgb, tail);
    return vec4(light.rgb * color * 1.4, light.a);
}
