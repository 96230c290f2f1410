shader Hidden/PostFx/BlurWithMask
uniform vec4 _Parameter = 0, 0, 0, 0;
uniform sampler2D _OriginTex = black;
uniform sampler2D _MaskTex = black;
pass off nodepth
    O = Mean();
pass off nodepth
    O = Gauss(vec2(0.0, _Parameter.x));
pass off nodepth
    O = Gauss(vec2(_Parameter.x, 0.0));
pass off nodepth
    O = mix(M(uv), texture(_OriginTex, uv), texture(_MaskTex, uv).r);   // painted is sharp
