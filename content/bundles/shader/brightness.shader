shader Hidden/BrightnessSaturationAndContrast
uniform float _Brightness = 0;
uniform float _Saturation = 0;
uniform float _Contrast = 0;
pass off nodepth
    vec3 c = M(uv).rgb * _Brightness;
    c = mix(vec3(Lum(c)), c, _Saturation);
    O = vec4(mix(vec3(0.5), c, _Contrast), M(uv).a);
