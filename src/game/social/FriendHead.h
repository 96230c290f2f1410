#pragma once
#include "game/common/PictureWidgets.h"
#include "ui/windows/BasicWidgets.h"

class PlayerFriendMsg;

namespace QuarinGame {

// The picture that a player chose. Until one from the web has come, and when it doesn't, another one stands
// there: never that of whoever was shown before.
void ShowHead(const Weak<GameNetworkRawImage>& picture, const PlayerFriendMsg& who, const std::string& until);

std::string NameOf(const std::string& name);  // in the player's language, if he has one there
std::string NameOf(const PlayerFriendMsg& who);
std::string TitleOf(const PlayerFriendMsg& who);

// The head of a row, with the player's level.
class FriendHead final : public EngineCore::GameUIComponent {
public:
    void Refresh(const PlayerFriendMsg& who);
    bool ShowsGender = true;

private:
    Weak<EngineCore::GameImage> m_head_icon = Make<EngineCore::GameImage>("Image_icon"),
                                m_gender_icon = Make<EngineCore::GameImage>("ImageG");
    Weak<GameNetworkRawImage> m_head_tex = Make<GameNetworkRawImage>("RawImage_icon");
    Weak<EngineCore::GameLabel> m_lvl_text = Make<EngineCore::GameLabel>("Image:Text");
};

}  // namespace QuarinGame
