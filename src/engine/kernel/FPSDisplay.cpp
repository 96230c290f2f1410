#include "engine/kernel/FPSDisplay.h"

#include <cstdio>

#include "engine/kernel/GameObjectUtil.h"
#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Text.h"

namespace EngineCore {

using namespace Platform;

void FPSDisplay::Start() {
    constexpr int aboveAllWindows = 20000;
    auto canvas = GameObjectUtil::GetOrAddComponent<Canvas>(Owner());
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(aboveAllWindows);
    // A line of text along the upper edge of the canvas. The text is a little higher than its rectangle.
    float height = RectTransform::canvasSize.y;
    auto rect = GetRect();
    rect->SetAnchorMin({0, 1});
    rect->SetAnchorMax({1, 1});
    rect->SetPivot({0, 1});
    rect->SetAnchoredPosition({0, 0});
    rect->SetSizeDelta({0, height / 50});
    auto text = GameObjectUtil::GetOrAddComponent<Text>(Owner());
    text->SetAlignment(Text::Alignment::UpperLeft);
    text->SetFontSize(static_cast<int>(height / 40));
    text->SetColour({1, 0, 0, 1});
}

void FPSDisplay::Update() {
    // Shows a moving average, since the times of single frames change too fast to be read.
    constexpr float weightOfLastFrame = 0.1f;
    m_deltaTime += (Clock::UnscaledDelta() - m_deltaTime) * weightOfLastFrame;
    if (m_deltaTime <= 0) return;
    char line[64];
    std::snprintf(line, sizeof line, "%.1f ms (%.0f fps)", m_deltaTime * 1000, 1 / m_deltaTime);
    Owner()->Get<Text>()->SetText(line);
}
REGISTER_COMPONENT(FPSDisplay)

}  // namespace EngineCore
