shader CameraFilter/TV_WideScreenHorizontal
uniform float _Value = 0;
uniform float _Value2 = 0;
uniform float _Value3 = 0;
uniform float _Value4 = 0;
uniform vec4 _ScreenResolution = 0, 0, 0, 0;
vec4 Show(float d) {                 // _Value: the share that stays
    return vec4(M(uv).rgb * (1.0 - smoothstep(_Value - _Value2, _Value + _Value2 + 0.0001, d)), M(uv).a);
}
pass off nodepth
    O = Show(abs(uv.y - 0.5) * 2.0 * _Value4);
