#pragma once
#include <cstdint>
#include <string>

#include "events/SafeAction.h"

namespace KXGUI {
class TweenPosition;
}

namespace QuarinGame {

class ChapterInfo;

enum class EUNM_BASE_REWARD { E_COIN, E_CASH, E_EXP, E_VIT, E_INVALID };

// What many windows do.
namespace CommonHelper {

// The window in which the player gets ready for a scene; which one, its id tells.
void OpenEnterGameSceneUI(int64_t sceneId, const Platform::Weak<ChapterInfo>& chapter);

std::string GetOutputIconName(EUNM_BASE_REWARD kind);
std::string GetOutputColorNum(EUNM_BASE_REWARD kind, int32_t amount);  // in the colour of its kind

int32_t GetPropExp(int64_t propId, int32_t count);  // the experience that so many of it give

void ShowLoading(bool show);  // the waiting overlay
void OpenAppStore();

// The callback hears of a failure only.
void FBShareLink(const std::string& address, const SafeAction<const std::string&>& onFailure);
void FBLogout();

}  // namespace CommonHelper
}  // namespace QuarinGame
