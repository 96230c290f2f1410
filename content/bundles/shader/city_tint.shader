shader City/Tint
// Sky, windows, lamps and glows, on their way from one colour to the next. _Additive 1: it only adds light.
uniform vec4 _TintColor = 1, 1, 1, 1;
uniform vec4 _NextColor = 1, 1, 1, 1;
uniform float _lerp = 0;
uniform float _Additive = 0;
pass premultiplied
    O = M(uv) * tint * mix(_TintColor, _NextColor, _lerp);
    O = vec4(O.rgb * O.a, O.a * (1.0 - _Additive));
