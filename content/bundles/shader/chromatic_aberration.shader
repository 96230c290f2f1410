shader Hidden/ColorFx/Chromatic Aberration
uniform vec4 _Refraction = 0, 0, 0, 0;
float At(int k) { return M(0.5 + (uv - 0.5) * _Refraction[k])[k]; }
pass off nodepth
    O = vec4(At(0), At(1), At(2), 1.0);
pass off nodepth
    O = vec4(At(0), At(1), At(2), M(uv).a);
