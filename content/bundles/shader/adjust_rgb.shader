shader CameraFilter/Colors_Adjust_ColorRGB
uniform float _Value = 0;
uniform float _Value2 = 0;
uniform float _Value3 = 0;
uniform float _Value4 = 0;
pass off nodepth
    O = M(uv) + vec4(vec3(_Value, _Value2, _Value3) + _Value4, 0.0);
