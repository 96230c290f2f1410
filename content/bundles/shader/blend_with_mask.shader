shader Hidden/PostFx/BlendWithMask
uniform sampler2D _MaskTex = white;
pass off nodepth
    O = vec4(M(uv).rgb * texture(_MaskTex, uv).r, M(uv).a);             // painted is lit
