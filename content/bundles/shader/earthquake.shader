shader CameraFilter/FX_EarthQuake
uniform float _TimeX = 0;
uniform float _Value = 0;
uniform float _Value2 = 0;
uniform float _Value3 = 0;
uniform float _Value4 = 0;
pass off nodepth
    float t = _TimeX * _Value;
    O = M(uv + _Value4 * vec2(_Value2 * Noise(t), _Value3 * Noise(t + 37.0)));
