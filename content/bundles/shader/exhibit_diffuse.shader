shader Quarin/Exhibit/Diffuse
// An item to find, a little faded, as all is that has lain in a room for long. Its place on the scene's light is
// the tiling and offset of _LightTex.
queue 2000
uniform sampler2D _LightTex = white;
pass
    O = M(uv) * tint;
    O.rgb = mix(vec3(dot(O.rgb, vec3(0.3, 0.59, 0.11))), O.rgb, 0.62) * texture(_LightTex, lightUv).rgb;
