shader UI/GuideMask
// The guide's dark sheet, with holes for what the player shall touch. Corners (or a centre and a radius) count from
// the sheet's own middle; zero is no hole.
uniform vec4 _rectInfo0 = 0, 0, 0, 0;
uniform vec4 _rectInfo1 = 0, 0, 0, 0;
uniform vec4 _rectInfo2 = 0, 0, 0, 0;
uniform vec4 _circleInfo = 0, 0, 0, 0;
const float softness = 3.0;
float Outside(vec4 r) {  // 0 within the rectangle
    vec2 beyond = max(r.xy - lightUv, lightUv - r.zw);
    return r.zw == r.xy ? 1.0 : clamp(max(beyond.x, beyond.y) / softness + 1.0, 0.0, 1.0);
}
pass nodepth
    O = M(uv) * tint;
    O.a *= Outside(_rectInfo0) * Outside(_rectInfo1) * Outside(_rectInfo2);
    if (_circleInfo.z > 0.0)
        O.a *= clamp((distance(lightUv, _circleInfo.xy) - _circleInfo.z) / softness + 1.0, 0.0, 1.0);
