shader KXE/Outline/OutlineReplace
uniform vec4 _Color = 0, 0, 0, 0;
pass off nodepth
    O = vec4(_Color.rgb, 1.0);
