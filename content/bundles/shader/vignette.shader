shader Hidden/postFX/FastVignette
uniform vec4 _Params = 0, 0, 0, 0;
uniform vec4 _Color = 0, 0, 0, 0;
vec4 Fade(vec3 to) {                 // from the picture in the centre to the colour at the rim
    float w = max(0.5 * (1.0 - _Params.z), 0.01);
    float a = min(_Params.w, 1.0) * smoothstep(0.5 - w, 0.5 + w, 1.41 * distance(uv, _Params.xy));
    return vec4(mix(M(uv).rgb, to, a), M(uv).a);
}
pass off nodepth
    O = Fade(vec3(0.0));
pass off nodepth
    O = Fade(vec3(Lum(M(uv).rgb)));
pass off nodepth
    O = Fade(_Color.rgb);
