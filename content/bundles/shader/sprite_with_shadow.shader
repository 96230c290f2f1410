shader Quarin/SpriteWithShadow
// A lifted picture and its shadow, drawn within its clear margin. The way is in the picture's own pixels.
keyword ALPHA_CLIP
uniform float _TrxX = 20;
uniform float _TrxY = -20;
uniform float _ShadowAlpha = 0.5;
pass nodepth
    O = M(uv) * tint;
    float shadow = 0.0;
    for (int x = -1; x <= 1; ++x)
        for (int y = -1; y <= 1; ++y)
            shadow += M(uv - (vec2(_TrxX, _TrxY) + vec2(x, y) * 2.0) * _MainTex_TexelSize.xy).a / 9.0;
    shadow *= _ShadowAlpha * tint.a * (1.0 - O.a);
    float all = O.a + shadow;
    O = vec4(O.rgb * O.a / max(all, 0.001), all);
#ifdef ALPHA_CLIP
    if (O.a < 0.001) discard;
#endif
