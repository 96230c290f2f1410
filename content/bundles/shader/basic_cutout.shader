shader Basic Shaders/Transparent/Cutout/Diffuse
// Models may come with it. The scene gives them the exhibits' own.
queue 2450
pass
    O = M(uv) * tint;
    if (O.a < 0.5) discard;
