shader Hidden/ColorGrading
uniform float _LerpAmount = 0;
uniform sampler2D _LerpRgbTex = white;
pass off nodepth
    vec4 s = M(uv);  vec3 c = clamp(s.rgb, 0.0, 1.0) * 31.0;  float b = min(floor(c.b), 30.0);
    vec2 p = vec2((c.r + 0.5) / 1024.0 + b / 32.0, (c.g + 0.5) / 32.0);
    vec3 g = mix(texture(_LerpRgbTex, p).rgb, texture(_LerpRgbTex, p + vec2(1.0 / 32.0, 0.0)).rgb, c.b - b);
    O = vec4(mix(s.rgb, g, _LerpAmount), s.a);
