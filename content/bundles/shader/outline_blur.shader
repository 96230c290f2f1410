shader KXE/Outline/Blur
uniform vec4 _Offset = 0, 0, 0, 0;
pass off nodepth
    vec2 d = _Offset.xy, e = vec2(d.x, -d.y);
    O = 0.25 * (M(uv + d) + M(uv - d) + M(uv + e) + M(uv - e));
