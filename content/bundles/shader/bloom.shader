shader Hidden/MobileBloom
uniform vec4 _Parameter = 0, 0, 0, 0;
uniform sampler2D _Bloom = black;
pass off nodepth
    O = M(uv) + texture(_Bloom, uv) * _Parameter.w;
pass off nodepth
    O = max(Mean() - _Parameter.z, 0.0);
pass off nodepth
    O = Gauss(vec2(0.0, _Parameter.x));
pass off nodepth
    O = Gauss(vec2(_Parameter.x, 0.0));
