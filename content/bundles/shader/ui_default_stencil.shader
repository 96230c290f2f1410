shader Quarin/UI-Default-StencilGE
keyword ALPHA_CLIP
pass nodepth
    O = M(uv) * tint;
#ifdef ALPHA_CLIP
    if (O.a < 0.001) discard;
#endif
