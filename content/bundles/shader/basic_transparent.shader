shader Basic Shaders/Transparent/Diffuse
// Models may come with it. The scene gives them the exhibits' own.
pass
    O = M(uv) * tint;
