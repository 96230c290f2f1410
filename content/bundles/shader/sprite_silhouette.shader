shader Quarin/SpriteSilhouette
// A glowing rim around the picture, drawn within its clear margin. The width is in the picture's own pixels.
keyword ENABLESILHOUETTE_ON
uniform float _SilhouetteWidth = 3;
uniform vec4 _SilhouetteColor = 0, 1, 0, 1;
pass nodepth
    O = M(uv) * tint;
#ifdef ENABLESILHOUETTE_ON
    float near = 0.0;
    for (float i = 0.0; i < 16.0; i++) {
        vec2 way = vec2(cos(i * 0.3927), sin(i * 0.3927)) * _SilhouetteWidth * _MainTex_TexelSize.xy;
        near = max(near, max(M(uv + way).a, 0.6 * M(uv + way * 2.0).a));
    }
    float rim = near * _SilhouetteColor.a * tint.a * (1.0 - O.a), all = O.a + rim;
    O = vec4((O.rgb * O.a + _SilhouetteColor.rgb * rim) / max(all, 0.001), all);
#endif
