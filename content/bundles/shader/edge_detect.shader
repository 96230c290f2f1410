shader Hidden/EdgeDetect
uniform vec4 _Sensitivity = 0, 0, 0, 0;
uniform vec4 _BgColor = 0, 0, 0, 0;
uniform vec4 _ZRange = 0, 0, 0, 0;  // near, far
uniform float _BgFade = 0;
uniform float _SampleDistance = 0;
uniform float _Exponent = 0;
uniform float _Threshold = 0;
uniform sampler2D _DepthTex = white;
float D(float x, float y) {          // distance of a neighbour, 0 to 1
    float d = texture(_DepthTex, uv + vec2(x, y) * _SampleDistance * _MainTex_TexelSize.xy).r;
    return _ZRange.x / (_ZRange.y - d * (_ZRange.y - _ZRange.x));
}
vec2 Slope(vec2 p) { return vec2(D(p.x + 1.0, p.y), D(p.x, p.y + 1.0)) / D(p.x, p.y); }
float Differ(vec2 a, vec2 b) {       // 1 at a step or a fold between two neighbours
    float s = abs(D(a.x, a.y) - D(b.x, b.y)) / min(D(a.x, a.y), D(b.x, b.y)) * _Sensitivity.x;
    return max(step(0.1, s), step(0.05, distance(Slope(a), Slope(b)) * _Sensitivity.y));
}
float Sobel(bool thin) {             // thin: lines on the far side of an edge only
    float n[9];
    for (int i = 0; i < 9; i++) {
        n[i] = D(float(i % 3 - 1), float(i / 3 - 1));
        if (thin) n[i] = min(n[i], D(0.0, 0.0));
    }
    vec2 g = vec2(n[2] + 2.0 * n[5] + n[8] - n[0] - 2.0 * n[3] - n[6],
                  n[6] + 2.0 * n[7] + n[8] - n[0] - 2.0 * n[1] - n[2]);
    return clamp(length(g) / n[4] * _Sensitivity.x, 0.0, 1.0);
}
vec4 Line(float e) {
    return vec4(mix(M(uv).rgb, _BgColor.rgb, _BgFade) * (1.0 - pow(e, _Exponent)), M(uv).a);
}
pass off nodepth
    O = Line(max(Differ(vec2(0.0), vec2(-1.0)), Differ(vec2(0.0), vec2(1.0, -1.0))));
pass off nodepth
    O = Line(max(Differ(vec2(-1.0), vec2(1.0)), Differ(vec2(-1.0, 1.0), vec2(1.0, -1.0))));
pass off nodepth
    O = Line(Sobel(false));
pass off nodepth
    O = Line(Sobel(true));
pass off nodepth
    vec2 d = _SampleDistance * _MainTex_TexelSize.xy;  float l = Lum(M(uv).rgb);
    vec2 g = vec2(Lum(M(uv - d).rgb), Lum(M(uv + vec2(d.x, -d.y)).rgb)) - l;
    O = Line(step(_Threshold, length(g)));
