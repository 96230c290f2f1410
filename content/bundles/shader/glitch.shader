shader Hidden/ColorFx/Glitch
uniform vec4 _Params = 0, 0, 0, 0;
uniform float _Time = 0;
vec4 Tear(bool flip, bool bleed) {   // 16 bands
    float f = floor(_Time * _Params.x * 8.0), b = floor(uv.y * 16.0);
    float x = Hash(b, f) < _Params.y ? (Hash(b + 99.0, f) * 2.0 - 1.0) * _Params.z : 0.0;
    vec2 p = flip && x > 0.0 ? vec2(uv.x, (2.0 * b + 1.0) / 16.0 - uv.y) : uv;
    vec4 s = M(p + vec2(x, 0.0));
    vec3 c = M(p + vec2(x * (1.0 + _Params.w), 0.0)).rgb;
    return bleed ? vec4(c - Lum(c) + Lum(s.rgb), s.a) : s;
}
pass off nodepth
    float f = floor(_Time * _Params.x), l = floor(uv.y * 180.0);
    float x = Hash(l, f) < _Params.y / 100.0 ? (Hash(l + 999.0, f) * 2.0 - 1.0) * _Params.z / 100.0 : 0.0;
    O = M(uv + vec2(x, 0.0));
pass off nodepth
    O = Tear(false, false);
pass off nodepth
    O = Tear(true, false);
pass off nodepth
    O = Tear(false, true);
pass off nodepth
    O = Tear(true, true);
