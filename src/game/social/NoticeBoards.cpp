// Two windows with notices from the server: a board on the login screen and one in the game.
#include "client/player/PlayerInfo.h"
#include "client/services/BaseViewComponet.h"
#include "client/services/CommonTools.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "game/common/PictureWidgets.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "net/ServerClock.h"
#include "platform/system/Format.h"
#include "protocol/MessageCatalogue.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

namespace {

// Values of NoticeInfo::type(). allTypes is only for requests.
enum NoticeType { allTypes, picture, text };

// A notice with a title, a date and a text.
class NoticTextPanel final : public GameUIComponent {
public:
    void setData(const NoticeInfo& notice) {
        m_title_lab->SetText(LocalizeModule::GetString(notice.title()));
        m_time_lab->SetText(CommonTools::MillisToDay(notice.starttime()));
        m_content_lab->SetText(LocalizeModule::GetString(notice.content()));
    }

private:
    Weak<GameLabel> m_title_lab = Make<GameLabel>("Text_title:Text_title"),
                    m_time_lab = Make<GameLabel>("Text_title:Text_time"),
                    m_content_lab = Make<GameLabel>("Text_detail");
};

// A notice that consists of a picture.
class NoticImg final : public GameUIComponent {
public:
    void setData(const NoticeInfo& notice) { m_img_netImg->SetTextureName(notice.picture()); }

private:
    Weak<GameNetworkRawImage> m_img_netImg = Make<GameNetworkRawImage>("RawImage");
};

// A row of two pictures. The prefab has two pairs of slots, which are arranged differently. The rows use them
// in turn.
class NoticImgPanel final : public GameUIComponent {
public:
    // right is null in the last row if the number of pictures is odd.
    void setData(const NoticeInfo* left, const NoticeInfo* right, bool usesFirstPair) {
        const NoticeInfo* slots[4] = {};
        slots[usesFirstPair ? 0 : 2] = left;
        slots[usesFirstPair ? 1 : 3] = right;
        for (int i = 0; i < 4; ++i) {
            m_noticImgs[i]->SetVisible(slots[i] != nullptr);
            if (slots[i]) m_noticImgs[i]->setData(*slots[i]);
        }
    }

private:
    Weak<NoticImg> m_noticImgs[4] = {Make<NoticImg>("Panel_0"), Make<NoticImg>("Panel_1"),
                                     Make<NoticImg>("Panel_2"), Make<NoticImg>("Panel_3")};
};

// Base class of the two boards, which request their notices whenever they open.
class NoticeBoard : public BaseViewComponetLogic {
protected:
    void RequestNotices(NoticeType type) {
        Replies::ListenWhileShown<&NoticeBoard::OnResponse>(this);
        WhileShown(EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback,
                   Bind<&NoticeBoard::OnRequestEnded>(this));
        OnScRequest(&CSNoticeListRequest::set_type, type);
    }

    Weak<GameButton> MakeCloseButton() {
        auto button = Make<GameButton>("Button_close");
        button->ClickSound = EngineCommonAudioKey::Close_Window;
        return button;
    }
    static bool IsExpired(const NoticeInfo& notice) {
        return notice.endtime() < ServerClock::UniversalMillis();
    }
    static void Fill(const Weak<GameUIContainer>& list, const std::vector<const NoticeInfo*>& notices) {
        list->EnsureSize<NoticTextPanel>(static_cast<int>(notices.size()));
        for (size_t i = 0; i < notices.size(); ++i)
            list->GetChild<NoticTextPanel>(static_cast<int>(i))->setData(*notices[i]);
    }
    virtual void OnResponse(const std::shared_ptr<const SCNoticeListResponse>& reply) = 0;

private:
    // Closes the empty board if the request has failed, which is always reported as TIMEOUT. Another dialog
    // tells the player.
    void OnRequestEnded(int requestType, NetworkStatus status) {
        if (requestType != MessageDefine::CSNoticeListRequest || status != NetworkStatus::TIMEOUT) return;
        CloseFrame();
        Root()->SetActive(false);  // skips the closing animation
    }
};

// The board on the login screen. The player's level isn't known yet, so it shows only notices for all levels.
class NoticUILogic final : public NoticeBoard {
    void OnInit() override {
        MakeCloseButton()->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            CloseFrame();
            EngineCoreEvents::UIEvent::ShowUIEvent(UIDefine::UI_GUEST_LOGIN);
        }));
    }
    void OnShow(const Value&) override { RequestNotices(allTypes); }

    void OnResponse(const std::shared_ptr<const SCNoticeListResponse>& reply) override {
        std::vector<const NoticeInfo*> pictures, texts;
        for (auto& notice : reply->notices()) {
            // levellimit() is the lowest level of players who see the notice; 0: all players.
            if (notice.levellimit() != 0 || IsExpired(notice)) continue;
            if (notice.type() == picture) pictures.push_back(&notice);
            if (notice.type() == text) texts.push_back(&notice);
        }
        if (pictures.size() % 2) pictures.push_back(nullptr);  // completes the last row
        int rows = static_cast<int>(pictures.size()) / 2;
        m_imgRoot_con->EnsureSize<NoticImgPanel>(rows);
        for (int i = 0; i < rows; ++i)
            m_imgRoot_con->GetChild<NoticImgPanel>(i)->setData(pictures[2 * i], pictures[2 * i + 1],
                                                               /*usesFirstPair=*/i % 2 == 0);
        Fill(m_textRoot_con, texts);
    }

    Weak<GameUIContainer> m_imgRoot_con = Make<GameUIContainer>("Panel_scroll:grid:imgRoot"),
                          m_textRoot_con = Make<GameUIContainer>("Panel_scroll:grid:textRoot");
};
REGISTER_WINDOW(NoticUILogic, "UI_activities_1.prefab")

// The board in the game. Shows the texts for the player's level, but no pictures.
class NoticGameUILogic final : public NoticeBoard {
    void OnInit() override { MakeCloseButton()->AddClickCallBack(Bind<&NoticGameUILogic::CloseFrame>(this)); }
    void OnShow(const Value&) override { RequestNotices(text); }

    void OnResponse(const std::shared_ptr<const SCNoticeListResponse>& reply) override {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        int32_t level = player ? player->Level() : 0;
        std::vector<const NoticeInfo*> texts;
        for (auto& notice : reply->notices())
            if (notice.type() == text && notice.levellimit() <= level && !IsExpired(notice))
                texts.push_back(&notice);
        Fill(m_grid_con, texts);
    }

    Weak<GameUIContainer> m_grid_con = Make<GameUIContainer>("Panel_scroll:grid");
};
REGISTER_WINDOW(NoticGameUILogic, "UI_activities_2.prefab")

}  // namespace
}  // namespace QuarinGame
