#pragma once
#include "platform/Component.h"

namespace QuarinGame {

// A time in a comic's page that moves, counted from the moment when the page is shown. On the page itself it
// says when all is over. Each one below begins a stage: the tweens there wait for that long, and maybe more.
// So whoever turns the pages can skip a stage, and let the next one begin at once.
//
//     { "name": "Panel_1", "StartCartoonDelayTime": { "m_delayTime": 5 }, "children": [
//         { "name": "gull", "StartCartoonDelayTime": {}, "TweenPosition": { "style": "OnShow", ... } },
//         { "name": "bread", "StartCartoonDelayTime": { "m_delayTime": 2 },
//           "TweenAlpha": { "style": "OnShow", "delay": 2, ... } } ] }
//
//     auto stages = page->GetComponents<StartCartoonDelayTime>();  // the page's own comes first
class StartCartoonDelayTime final : public Platform::Component {
public:
    float m_delayTime = 0;  // seconds

    void VisitFields(Platform::FieldVisitor& fields) override { fields("m_delayTime", m_delayTime); }
};

}  // namespace QuarinGame
