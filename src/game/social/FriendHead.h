#pragma once
#include "game/common/PictureWidgets.h"
#include "ui/windows/BasicWidgets.h"

class PlayerFriendMsg;

namespace QuarinGame {

// Downloads and shows a player's profile picture. The placeholder is visible until the download succeeds.
void ShowProfilePicture(const Weak<GameNetworkRawImage>& picture, const PlayerFriendMsg& player,
                        const std::string& placeholder);

// Translates a player's name if it is a default name or that of a built-in player.
std::string DisplayedName(const std::string& name);
std::string DisplayedName(const PlayerFriendMsg& player);
std::string TitleOf(const PlayerFriendMsg& player);

// Profile picture in a list row, with the player's level.
class FriendHead final : public EngineCore::GameUIComponent {
public:
    void Refresh(const PlayerFriendMsg& player);
    bool ShowsGender = true;

private:
    Weak<EngineCore::GameImage> m_head_icon = Make<EngineCore::GameImage>("Image_icon"),
                                m_gender_icon = Make<EngineCore::GameImage>("ImageG");
    Weak<GameNetworkRawImage> m_head_tex = Make<GameNetworkRawImage>("RawImage_icon");
    Weak<EngineCore::GameLabel> m_lvl_text = Make<EngineCore::GameLabel>("Image:Text");
};

}  // namespace QuarinGame
