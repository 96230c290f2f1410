shader Effects/Screen-SpeedLine
uniform float _Row = 0;
uniform float _Col = 0;
uniform float _Speed = 0;
uniform float _CutOffR = 0;
uniform float _Time = 0;
uniform vec4 _LineColor = 0, 0, 0, 0;
uniform sampler2D _LineTex = black;
pass off nodepth
    vec2 c = uv - 0.5;  float r = 2.0 * length(c);
    vec2 p = fract(vec2(atan(c.y, c.x) / 6.2832 * _Row, r * _Col - _Time * _Speed));
    float a = textureLod(_LineTex, p, 0.0).r * _LineColor.a * clamp(2.0 * r / max(_CutOffR, 0.001) - 1.0, 0.0, 1.0);
    O = vec4(mix(M(uv).rgb, _LineColor.rgb, a), M(uv).a);
