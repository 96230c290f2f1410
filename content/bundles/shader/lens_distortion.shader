shader Hidden/ColorFx/LensDistortionBlur
uniform vec4 _Params = 0, 0, 0, 0;
pass off nodepth
    vec2 c = uv - 0.5;  float r = length(c);  vec4 sum = vec4(0.0);
    for (float i = 1.0; i <= _Params.x; i++)
        sum += M(0.5 + c * _Params.w * (1.0 + r * r * i * (_Params.y + _Params.z * r)));
    O = sum / _Params.x;
