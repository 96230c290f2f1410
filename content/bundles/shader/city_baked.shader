shader City/Baked
// A house in the light of the hour. The lightmaps are half as bright as the light.
queue 2000
uniform sampler2D _Lightmap = lightmap;
uniform sampler2D _NightTex = lightmap;
uniform float _lerp = 0;
pass
    O = M(uv) * tint;
    O.rgb *= 2.0 * mix(texture(_Lightmap, lightUv).rgb, texture(_NightTex, lightUv).rgb, _lerp);
