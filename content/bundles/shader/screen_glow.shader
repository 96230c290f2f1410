shader Effects/ScreenGlow
uniform float _Threshold = 0;
uniform sampler2D _MaskTex = white;
pass off nodepth
    vec3 g = vec3(0.0);              // 16 taps on a spiral of 12 pixels
    for (float i = 0.5; i < 16.0; i++) {
        vec2 d = sqrt(i) * 3.0 * vec2(cos(i * 2.4), sin(i * 2.4)) * _MainTex_TexelSize.xy;
        g += max(M(uv + d).rgb - _Threshold, 0.0);
    }
    O = M(uv) + vec4(g / 16.0 * texture(_MaskTex, uv).rgb, 0.0);
