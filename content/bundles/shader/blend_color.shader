shader CameraFilter/Blend2Camera_Color
uniform float _Value = 0;
uniform float _Value2 = 0;
uniform sampler2D _MainTex2 = black;
vec3 WithLum(vec3 c, float l) {      // the colour c at the luminance l
    c += l - Lum(c);
    float lo = min(c.r, min(c.g, c.b)), hi = max(c.r, max(c.g, c.b));
    if (lo < 0.0) c = l + (c - l) * l / (l - lo);
    if (hi > 1.0) c = l + (c - l) * (1.0 - l) / (hi - l);
    return c;
}
float Sat(vec3 c) { return max(c.r, max(c.g, c.b)) - min(c.r, min(c.g, c.b)); }
vec4 Blend(vec3 m) {                 // m: the mixed colour
    return vec4(mix(mix(M(uv).rgb, m, _Value), texture(_MainTex2, uv).rgb, _Value2), M(uv).a);
}
pass off nodepth
    O = Blend(WithLum(texture(_MainTex2, uv).rgb, Lum(M(uv).rgb)));
