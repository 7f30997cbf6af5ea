// Warm air and a light that wanders over a picture. `_CurTime` goes from 0 to 1 in one round.
uniform float _CurTime;
uniform float _DistortParam1;
uniform vec4 _Color;
uniform vec4 _ColorParam2;
uniform vec4 _ColorParam3;
uniform sampler2D _MotionTex3;
uniform vec4 _MotionTex3_area;

vec4 shade(vec2 place)
{
    float turn = _CurTime * 6.2832;
    vec2 air = vec2(sin(place.y * 30.0 + turn * 5.0), sin(place.x * 24.0 + turn * 4.0)) * 0.02 * _DistortParam1 * (1.0 - place.y);
    vec4 color = picture(place + air) * _Color;
    float noise = pictureOf(_MotionTex3, _MotionTex3_area, fract(place * 2.0 + vec2(0.0, _CurTime * 4.0))).a;
    float line = place.x + place.y * 0.4 - fract(_CurTime * 5.0) * 2.4 + 0.5;
    float light = exp(-line * line * 60.0) * 0.2 * _ColorParam2.y + noise * 0.02 * _ColorParam3.y;
    light *= 1.0 - smoothstep(0.45, 0.8, max(color.r, max(color.g, color.b)));  // steel and cloth shine, no faces
    return vec4(color.rgb * (1.0 + light), color.a);
}
