shader Hidden/SpiritPressure
uniform int _RowCount = 0;
uniform int _ColumCount = 0;
uniform float _Speed = 0;
uniform float _Time = 0;
uniform vec4 _ShakeFactor = 0, 0, 0, 0;
uniform sampler2D _Flags = clear;
uniform sampler2D _LineTex = clear;
pass off nodepth
    vec2 p = uv + _ShakeFactor.xz * sin(_Time * _ShakeFactor.yw), n = vec2(_ColumCount, _RowCount);
    float f = mod(floor(_Time * _Speed), n.x * n.y);             // frames run from the upper left
    vec2 cell = vec2(mod(f, n.x), n.y - 1.0 - floor(f / n.x));
    O = M(uv) + vec4(texture(_LineTex, (fract(p) + cell) / n).rgb * texture(_Flags, p).a, 0.0);
