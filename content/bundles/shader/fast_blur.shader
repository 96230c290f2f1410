shader Hidden/KXE/FastBlur
uniform vec4 _Parameter = 0, 0, 0, 0;
uniform float _Fade = 0;
uniform sampler2D _OriginTex = black;
uniform sampler2D _BlendTex = white;
pass off nodepth
    O = Mean();
pass off nodepth
    O = Gauss(vec2(0.0, _Parameter.x));
pass off nodepth
    O = Gauss(vec2(_Parameter.x, 0.0));
pass off nodepth
    O = mix(texture(_OriginTex, uv), M(uv), texture(_BlendTex, uv).r * _Fade);
pass off nodepth
    if (M(uv).a < 0.5) discard;      // the transparent part of a sprite
    O = vec4(0.0, 0.0, 0.0, 1.0);    // drawn over a mesh: listed objects stay sharp
