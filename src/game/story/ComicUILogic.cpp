#include "client/GameHooks.h"
#include "client/services/Analytics.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/CartoonEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "game/story/TaskSystem.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "platform/system/Format.h"
#include "protocol/MessageCatalogue.h"
#include "ui/windows/Mount.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using GameEvents::NetWorkEvents::SendMsg;
using Platform::Bind;
using Platform::Object;
namespace Comic = GameEvents::UIEvents::UI_StartCartoon_Event;

namespace {

// Opens the intro comic of a case ("start cartoon") if the server allows it. Requests the reward when the
// comic ends.
class StartCartoonManager final : public Object {
public:
    static StartCartoonManager& Instance() {
        static auto manager = Platform::Make<StartCartoonManager>();
        return *manager;
    }
    StartCartoonManager() {
        Replies::Listen<&StartCartoonManager::OnResponse>(this);
        Replies::Listen<&StartCartoonManager::OnReward>(this);
        SystemEvents::OnSendingSyncMsgCallback += Bind<&StartCartoonManager::OnRequestEnded>(this);
        GameEvents::NetWorkEvents::OnReconnected += Bind<&StartCartoonManager::OnReconnected>(this);
    }

    // id: the comic's key in ConfCartoonScene
    void OpenStartCartoonForID(int64_t id) {
        contextId = id;
        if (GetAssetName(id).empty()) return;
        m_isWaitingForEntry = true;
        auto request = std::make_shared<CSCartoonEnterRequest>();
        request->set_sceneid(id);
        SendMsg(request);
    }
    void SendRewardRequest() {
        m_isWaitingForReward = true;
        SendMsg(std::make_shared<CSCartoonRewardRequest>());
    }

private:
    // The name of the prefab with the comic's pages: the only entry of sceneInfoIds. Empty if there is none.
    static std::string GetAssetName(int64_t id) {
        auto* comic = ConfCartoonScene::Get(id);
        return comic && !comic->sceneInfoIds.empty() ? comic->sceneInfoIds[0] : "";
    }

    void OnRequestEnded(int requestType, NetworkStatus status) {
        if (requestType == MessageDefine::CSCartoonEnterRequest && status == NetworkStatus::TIMEOUT)
            m_isWaitingForEntry = false;
    }
    void OnResponse(const std::shared_ptr<const SCCartoonEnterResponse>& reply) {
        // Comic puzzles send the same request. Their replies must not open the comic.
        if (!std::exchange(m_isWaitingForEntry, false) || MsgStatusCodeUtil::OnError(reply->result())) return;
        LogEvent(UBSEventKeyName::file_start, /*value=*/{},  // for analytics: a scene of a case begins
                 UBSParams{{UBSParamKeyName::EnterSceneFromChapter, contextId}});
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_COMICS_1, .Param = GetAssetName(contextId)});
    }

    void OnReward(const std::shared_ptr<const SCCartoonRewardReqsponse>& reply) {
        bool isIntro = std::exchange(m_isWaitingForReward, false);  // or else a comic puzzle
        bool hasReward = reply->exp() || reply->coin() || reply->cash() || reply->vit();
        if (!isIntro || !hasReward) return;
        // Opens the level-up window if the player has reached a new level. Nothing has to continue after it.
        GameEvents::PlayerEvents::OnExpChanged(/*continuation=*/{}, reply->exp());
        GameEvents::PlayerEvents::RequestLatestPlayerInfo();
    }
    // Sends the request again if the connection was lost before the reply.
    void OnReconnected(const std::set<int32_t>& lostRequests) {
        if (m_isWaitingForReward && Replies::HasAny<CSCartoonRewardRequest>(lostRequests))
            SendRewardRequest();
    }

    int64_t contextId = -1;             // id of the last requested comic
    bool m_isWaitingForEntry = false;   // for the reply to CSCartoonEnterRequest
    bool m_isWaitingForReward = false;  // for the reply to CSCartoonRewardRequest
};

// A page of a comic. Its button shows the next page, or closes the comic on the last page.
class StartCartoonPage final : public GameUIComponent {
public:
    void SetIsEnd(bool isEnd) { m_IsEnd = isEnd; }  // whether this is the last page

private:
    void OnInit() override {
        m_NextBtn->ClickSound = "";  // OnNextBtn() plays the sounds
        m_NextBtn->AddClickCallBack(Bind<&StartCartoonPage::OnNextBtn>(this));
    }
    void OnShow(const Value&) override {
        WhileShown(Comic::OnSkipCurrentCapter, Bind<&StartCartoonPage::OnSkipCurrentCapter>(this));
    }

    void OnNextBtn() {
        if (!m_IsEnd) {
            AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
            // Without this call, every second quick tap would be ignored.
            Platform::EventSystem::OnNewPage();
            return Comic::OnNext();  // The window then shows the next page.
        }
        OnSkipCurrentCapter();  // also ends a comic that was read to the end
        // Ask at once whether the comic has completed a task. After a skip, only the next ping reports that.
        if (auto system = TaskSystem::Mine())
            system->SyncTaskDetailInfo(/*occasion=*/TaskSystem::afterTalkOrComic);
    }
    // Ends the comic on any page. It then counts as read.
    void OnSkipCurrentCapter() {
        AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Close_Window, {});
        StartCartoonManager::Instance().SendRewardRequest();
        LogicHandler()->CloseFrame();
        Comic::OnFinish();
    }

    Weak<GameButton> m_NextBtn = Make<GameButton>("Button_next");
    bool m_IsEnd = false;
};

// A whole comic ("capter" in names): loads its prefab and shows one page at a time. Starts at the first page
// whenever the comic becomes visible.
class StartCartoonCapter final : public GameUIComponent {
public:
    SafeAction<int /*page, from 1*/, int /*number of pages*/> OnPageShown;

    void Open(const std::string& prefab) { m_comicAsset.Request(prefab); }
    void ShowNextPage() {
        if (m_currentPage + 1 < static_cast<int>(m_pages.size())) ShowPage(m_currentPage + 1);
    }

private:
    void OnShow(const Value&) override { ShowPage(0); }
    void OnDispose() override { m_comicAsset.Release(); }

    void OnComicLoaded(const Ref<Object>& asset) {
        for (auto& page : std::exchange(m_pages, {})) DisposeChild(page);
        auto comic = Mount(asset, *this);
        if (!comic) return;
        for (size_t i = 1; i <= comic->ChildCount(); ++i) {
            auto page = comic->Find("Panel_" + std::to_string(i));
            // Make() calls OnShow() for active objects, but a page must only get that call when it is shown.
            page->SetActive(false);
            m_pages.push_back(Make<StartCartoonPage>(page));
        }
        ShowPage(0);
    }

    void ShowPage(int page) {  // page counts from 0
        m_currentPage = page;
        int count = static_cast<int>(m_pages.size());
        for (int i = 0; i < count; ++i) {
            m_pages[i]->SetIsEnd(i == count - 1);
            m_pages[i]->SetVisible(i == page);
        }
        if (page < count) OnPageShown(page + 1, count);
    }

    std::vector<Weak<StartCartoonPage>> m_pages;
    int m_currentPage = 0;
    KXGUI::LazyAsset m_comicAsset{Bind<&StartCartoonCapter::OnComicLoaded>(this)};
};

// The window of intro comics. The parameter is the name of the comic's prefab.
class StartCartoonUILogic final : public UILogicBase {
    void OnInit() override {
        m_Capter->OnPageShown = Bind(this, [this](int page, int pages) {
            m_pageLable->SetText(Platform::Format("{0}/{1}", {page, pages}));
        });
    }
    void OnShow(const Value& param) override {
        WhileShown(Comic::OnNext, Bind<&StartCartoonCapter::ShowNextPage>(m_Capter.Get()));
        if (param.HoldsText()) m_prefab = param.Text();
        m_Capter->Open(m_prefab);
    }

    Weak<StartCartoonCapter> m_Capter = Make<StartCartoonCapter>("Comic");
    Weak<GameLabel> m_pageLable = Make<GameLabel>("Text_pagenumber");
    std::string m_prefab = "Comics_Panel_case1.prefab";  // until the window gets a parameter
};
REGISTER_WINDOW(StartCartoonUILogic, "UI_comics_1.prefab")

const AtStart setHooks([] {
    GameHooks::Story::OpenIntroComic =
        Bind([](int64_t id) { StartCartoonManager::Instance().OpenStartCartoonForID(id); });
});

}  // namespace
}  // namespace QuarinGame
