shader Quarin/Exhibit/Cutoff
// An item to find. Its place on the scene's light is the tiling and offset of _LightTex.
queue 2450
uniform sampler2D _LightTex = white;
pass
    O = M(uv) * tint;
    if (O.a < 0.5) discard;
    O.rgb *= texture(_LightTex, lightUv).rgb;
