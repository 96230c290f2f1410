shader City/Unlock
// A house that gets its new look from the roof down. Below the bright line it is still grey.
queue 2000
uniform sampler2D _Lightmap = lightmap;
uniform sampler2D _NightTex = lightmap;
uniform float _lerp = 0;
uniform float _MaxHei = 1;
uniform float _Clamp = 1;
pass
    O = M(uv) * tint;
    O.rgb *= 2.0 * mix(texture(_Lightmap, lightUv).rgb, texture(_NightTex, lightUv).rgb, _lerp);
    float height = local.y / max(_MaxHei, 0.001), above = height - _Clamp;
    if (above < 0.0) O.rgb = vec3(0.6 * Lum(O.rgb) + 0.1);
    O.rgb += vec3(1.0, 0.8, 0.4) * (1.0 - smoothstep(0.0, 0.03, abs(above)));
