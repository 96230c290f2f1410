#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "config/tables/SceneTables.h"
#include "events/SafeAction.h"

namespace EngineCore {
class GameImage;
class GameLabel;
class GameProgressBar;
}  // namespace EngineCore
namespace KXGUI {
class TweenPosition;
}

namespace QuarinGame {

class ChapterInfo;
class GameUIEffect;

// One of the places where a window shows what there is to gain.
struct OutPutItemView {
    Platform::Weak<EngineCore::GameImage> m_icon;
    Platform::Weak<EngineCore::GameLabel> m_num;
    void SetVisible(bool visible) const;
};

// What many windows do.
namespace CommonHelper {

// The window in which the player gets ready for a scene; which one, its id tells.
void OpenEnterGameSceneUI(int64_t sceneId, const Platform::Weak<ChapterInfo>& chapter);

std::string GetOutputIconName(EUNM_BASE_REWARD kind);
std::string GetOutputColorNum(EUNM_BASE_REWARD kind, int32_t amount);  // in the colour of its kind

// One after the other, without those that are 0.
void ShowOutput(const std::vector<OutPutItemView>& rows, int32_t exp, int32_t coin, int32_t cash,
                int32_t energy);

int32_t GetPropExp(int64_t propId, int32_t count);  // the experience that so many of it give

// Slides a tab's window in, from the side of that tab.
void UItween(const Platform::Weak<KXGUI::TweenPosition>& tween);

// Puts an effect at the moving end of a bar; once, or again and again until the time is over and it hides.
void EffectProgressbarValueSync(const Platform::Weak<EngineCore::GameProgressBar>& bar,
                                const Platform::Weak<GameUIEffect>& effect);
void UpdateEffectPosByProgressbar(const Platform::Weak<EngineCore::GameProgressBar>& bar,
                                  const Platform::Weak<GameUIEffect>& effect, float interval, float duration);

void ShowLoading(bool show);  // the waiting overlay

// The callback hears of a failure only.
void FBShareLink(const std::string& address, const SafeAction<const std::string&>& onFailure);
void FBLogout();

}  // namespace CommonHelper
}  // namespace QuarinGame
