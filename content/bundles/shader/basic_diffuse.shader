shader Basic Shaders/Diffuse
// Models may come with it. The scene gives them the exhibits' own.
queue 2000
pass
    O = M(uv) * tint;
