shader QuarGame/PainterBrushTransparency
// As bright as the red of the torch's picture.
uniform float _FadeoutFactor = 1;
pass nodepth
    O = vec4(1.0, 1.0, 1.0, _FadeoutFactor * M(uv).r);
