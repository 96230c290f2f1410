shader KXE/Outline/Outline
uniform float _Intensity = 0;
uniform sampler2D _StencilMap = clear;
uniform sampler2D _BlurMap = clear;
pass off nodepth
    vec4 b = texture(_BlurMap, uv);
    float a = clamp((b.a - texture(_StencilMap, uv).a) * _Intensity, 0.0, 1.0);
    O = vec4(mix(M(uv).rgb, b.rgb / max(b.a, 0.001), a), M(uv).a);
