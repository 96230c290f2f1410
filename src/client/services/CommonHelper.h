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

// Widgets for one reward in a window: its icon and its amount. In names, "output" means rewards.
struct OutPutItemView {
    Platform::Weak<EngineCore::GameImage> m_icon;
    Platform::Weak<EngineCore::GameLabel> m_num;
    void SetVisible(bool visible) const;
};

// Helpers for windows.
namespace CommonHelper {

// Opens the start window of a scene: a search, a jigsaw or a comic. The range of its id tells which it is.
void OpenEnterGameSceneUI(int64_t sceneId, const Platform::Weak<ChapterInfo>& chapter);

std::string GetOutputIconName(EUNM_BASE_REWARD kind);                  // sprite name
std::string GetOutputColorNum(EUNM_BASE_REWARD kind, int32_t amount);  // rich text in the reward's colour

// Fills the rows with the rewards that aren't 0 and hides the remaining rows.
void ShowOutput(const std::vector<OutPutItemView>& rows, int32_t exp, int32_t coin, int32_t cash,
                int32_t energy);

int32_t GetPropExp(int64_t propId, int32_t count);  // experience that this number of props gives

// Slides a window in from the side on which its tab is.
void UItween(const Platform::Weak<KXGUI::TweenPosition>& tween);

// Moves an effect to the end of a progress bar's fill.
void EffectProgressbarValueSync(const Platform::Weak<EngineCore::GameProgressBar>& bar,
                                const Platform::Weak<GameUIEffect>& effect);
// Restarts the effect, moves it to the end of the fill at each interval, and hides it after the duration.
// Times are in seconds.
void UpdateEffectPosByProgressbar(const Platform::Weak<EngineCore::GameProgressBar>& bar,
                                  const Platform::Weak<GameUIEffect>& effect, float interval, float duration);

void ShowLoading(bool show);  // shows or hides the waiting overlay

// Shares a link on the social network.
void FBShareLink(const std::string& address, const SafeAction<const std::string&>& onFailure);
void FBLogout();  // from the social network

}  // namespace CommonHelper
}  // namespace QuarinGame
