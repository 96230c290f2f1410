shader Quarin/Exhibit/Diffuse
// An item to find. Its place on the scene's light is the tiling and offset of _LightTex.
queue 2000
uniform sampler2D _LightTex = white;
pass
    O = M(uv) * tint;
    O.rgb *= texture(_LightTex, lightUv).rgb;
