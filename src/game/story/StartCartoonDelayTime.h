#pragma once
#include "platform/Component.h"

namespace QuarinGame {

// Divides an animated comic page into stages, so that players can skip to the next stage. On the page itself,
// m_delayTime is the duration of the whole animation. On an object below it, m_delayTime is the start of a
// stage, and the tweens of that stage have at least this delay. Times count from when the page is shown.
//
//     { "name": "Panel_1", "StartCartoonDelayTime": { "m_delayTime": 5 }, "children": [
//         { "name": "gull", "StartCartoonDelayTime": {}, "TweenPosition": { "style": "OnShow", ... } },
//         { "name": "bread", "StartCartoonDelayTime": { "m_delayTime": 2 },
//           "TweenAlpha": { "style": "OnShow", "delay": 2, ... } } ] }
//
//     auto stages = page->GetComponents<StartCartoonDelayTime>();  // starts with the component of the page
//     itself
class StartCartoonDelayTime final : public Platform::Component {
public:
    float m_delayTime = 0;  // seconds

    void VisitFields(Platform::FieldVisitor& fields) override { fields("m_delayTime", m_delayTime); }
};

}  // namespace QuarinGame
