shader PostEffect/ScreenFlip
pass off nodepth
    O = M(vec2(1.0 - uv.x, uv.y));
