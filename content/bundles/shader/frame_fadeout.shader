shader Hidden/FrameFadeout
uniform float _FadeoutFactor = 0;
uniform sampler2D _FadeoutTexture = black;
pass off nodepth
    O = mix(M(uv), texture(_FadeoutTexture, uv), _FadeoutFactor);
