shader KXE/Outline/OutlineReplace
uniform vec4 _Color = 0, 0, 0, 0;
pass off nodepth
    if (M(uv).a < 0.5) discard;  // the transparent part of a sprite
    O = vec4(_Color.rgb, 1.0);
