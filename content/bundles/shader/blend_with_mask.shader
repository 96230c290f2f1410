shader Hidden/PostFx/BlendWithMask
uniform sampler2D _MaskTex = white;
uniform vec4 _Moonlight = 0, 0, 0, 1;
pass off nodepth
    vec3 unlit = Lum(M(uv).rgb) * _Moonlight.rgb;
    O = vec4(mix(unlit, M(uv).rgb, texture(_MaskTex, uv).r), M(uv).a);  // painted is lit
