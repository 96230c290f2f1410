shader QuarGame/PainterBrush
uniform float _FadeoutFactor = 1;
pass nodepth
    O = vec4(1.0, 1.0, 1.0, _FadeoutFactor);
