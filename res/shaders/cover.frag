// A dome of light: a pattern that wanders over a bright rim. `_CurTime` counts the seconds.
uniform float _CurTime;
uniform vec4 _Color;
uniform vec4 _MotionColor1;
uniform vec4 _MotionTex1_ST;
uniform vec4 _MoveParam1;
uniform vec4 _ColorParam1;
uniform float _TimeScale1;

vec4 shade(vec2 place)
{
    vec2 way = (place - 0.5) * 2.0;
    float far = length(way);
    if (far >= 1.0)
        return vec4(0.0);
    // The picture lies on a ball, so it bends towards the rim.
    vec2 on = way / sqrt(2.0 - far * far) * _MotionTex1_ST.xy + _MoveParam1.zw * _CurTime * _TimeScale1 * 0.1;
    on.x += 0.5 * mod(floor(on.y), 2.0);
    vec2 cell = abs(fract(on) - 0.5);
    float net = smoothstep(0.38, 0.48, max(cell.x, cell.y));
    float rim = pow(far, 5.0) * smoothstep(1.0, 0.96, far);
    float light = (net * _ColorParam1.x * 0.35 + rim * _ColorParam1.z + _ColorParam1.y * 0.4) * smoothstep(1.0, 0.98, far);
    return vec4(_MotionColor1.rgb * _Color.rgb * light, light * 0.5);
}
