#include <algorithm>

#include "client/services/BaseViewComponet.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "game/common/GiftResult.h"
#include "game/meta/activities/Activity.h"
#include "net/Replies.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

namespace {

// An item to collect, with the player's progress, such as "3/5".
class CollectItemComponent final : public GameUIComponent {
public:
    void SetData(const ConfProp& prop, int32_t found, int32_t needed) {
        m_imgCollectItemIcon->SetSprite(prop.icon);
        m_isArchieveFlag->SetVisible(found >= needed);
        m_lbCurrentCollectNum->SetText(Platform::Join(found, "/", needed));
    }

private:
    Weak<GameImage> m_imgCollectItemIcon = Make<GameImage>("Background:Image"),
                    m_isArchieveFlag = Make<GameImage>("Image_received");  // shown when enough are found
    Weak<GameLabel> m_lbCurrentCollectNum = Make<GameLabel>("Text");
};

// A scene in which the items are found.
class ActivitySceneComponent final : public GameUIComponent {
public:
    SafeAction<int64_t /*scene*/> OnSceneChosen;

    void SetData(const ConfScene& scene) {
        m_sceneID = scene.id;
        m_imgSceneThumb->SetTextureName(scene.thumbnail);
        m_lbSceneName->SetText(LocalizeModule::GetString(scene.name));
    }

private:
    void OnInit() override {
        m_imgSceneThumb->AddClickCallBack(
            Bind(this, [this](const Weak<SceneObject>&) { OnSceneChosen(m_sceneID); }));
    }

    int64_t m_sceneID = 0;
    Weak<GameTexture> m_imgSceneThumb = Make<GameTexture>("RawImage");
    Weak<GameLabel> m_lbSceneName = Make<GameLabel>("Text");
};

void SetTranslatedText(const Weak<GameLabel>& label, const std::string& key) {
    label->SetText(LocalizeModule::GetString(key));
}

// Left panel: the items to collect, and the scenes in which they are found.
class ActivityDetailComponent final : public GameUIComponent {
public:
    SafeAction<int64_t /*scene*/> OnSceneChosen;

    void SetData(const SCActivityDropResponse& details, bool isComplete) {
        SetTranslatedText(m_lbActivityIntro, details.description());
        SetTranslatedText(m_lbCollectItemTitle, details.collectdes());
        SetTranslatedText(m_lbSceneTitle, details.scenedes());
        m_collectItemContainer->Clear();
        // num() is how many of an item are needed, hasnum() how many the player has found.
        for (auto& item : details.items())
            if (auto* prop = ConfProp::Get(item.id()))
                m_collectItemContainer->AddChild<CollectItemComponent>()->SetData(
                    *prop, isComplete ? item.num() : item.hasnum(), item.num());
        m_activeSceneContainer->Clear();
        for (auto id : details.sceneid())
            if (auto* scene = ConfScene::Get(id)) {
                auto row = m_activeSceneContainer->AddChild<ActivitySceneComponent>();
                row->OnSceneChosen = OnSceneChosen;
                row->SetData(*scene);
            }
    }

private:
    Weak<GameLabel> m_lbActivityIntro = Make<GameLabel>("Text_detail"),
                    m_lbCollectItemTitle = Make<GameLabel>("Text_title (2)"),
                    m_lbSceneTitle = Make<GameLabel>("Text_title (3)");
    Weak<GameUIContainer> m_collectItemContainer = Make<GameUIContainer>("Scroll View_1:Viewport"),
                          m_activeSceneContainer = Make<GameUIContainer>("Scroll View_2:Viewport");
};

// Right panel: the reward.
class ActivityRewardComponent final : public GameUIComponent {
public:
    SafeAction<> OnClaimed;

    void SetData(const SCActivityDropResponse& details, bool isComplete) {
        m_activityTips = details.tips();
        m_btnReward->SetGrayAndUnClick(/*enabled=*/isComplete);  // false makes it grey
        m_imgActivityBg->SetTextureName(details.rewardsource());
    }

private:
    void OnInit() override {
        m_btnReward->ClickSound = "";
        m_btnReward->AddClickCallBack(Bind(this, [this] { OnClaimed(); }));
        m_btnActivityTips->ClickSound = "";
        m_btnActivityTips->AddClickCallBack(
            Bind(this, [this] { PopUpManager::OpenNormalOnePop(m_activityTips); }));
    }

    Weak<GameButton> m_btnReward = Make<GameButton>("btn_receive"),
                     m_btnActivityTips = Make<GameButton>("Button_detail");
    Weak<GameTexture> m_imgActivityBg = Make<GameTexture>("RawImage_gift");
    std::string m_activityTips;
};

// The window of a collection activity: the player finds its items in searches, and then claims a reward.
class ActivityCollectionUILogic final : public BaseViewComponetLogic {
    void OnInit() override {
        StaysOpenAfterOutage = false;  // closes if the connection was lost
        SetCloseBtnID("Button_close");
        m_activityDetailComponent->OnSceneChosen = Bind<&ActivityCollectionUILogic::OpenScene>(this);
        m_activityReardComponent->OnClaimed = Bind<&ActivityCollectionUILogic::Claim>(this);
    }
    void OnShow(const Value& param) override {
        m_activityInfo = param.Shared<ActivityBaseInfo>();
        m_content->SetActive(false);  // until the details have arrived
        if (!m_activityInfo) return DebugUtil::LogError("no activity data");
        Replies::ListenWhileShown<&ActivityCollectionUILogic::OnDetails>(this);
        m_lbActivityTime->SetText(TimeSpanText(*m_activityInfo));
        RequestDetails(*m_activityInfo);
    }

    void OnDetails(const std::shared_ptr<const SCActivityDropResponse>& details) {
        m_content->SetActive(true);
        auto& items = details->items();
        // If the server says that the player can claim the reward, all items count as found.
        bool isComplete = details->hasreward() ||
                          (!items.empty() && std::all_of(items.begin(), items.end(), [](auto& item) {
                              return item.hasnum() >= item.num();
                          }));
        SetTranslatedText(m_lbActivityName, details->name());
        m_activityDetailComponent->SetData(*details, isComplete);
        m_activityReardComponent->SetData(*details, isComplete);
    }

    void OpenScene(int64_t scene) {
        CommonHelper::OpenEnterGameSceneUI(scene, /*chapter=*/{});
        CloseFrame();
    }
    void Claim() {
        // Not ListenWhileShown(): the window is closed before the reply arrives.
        Replies::Listen<&ActivityCollectionUILogic::OnReward>(this);
        OnScRequest(&CSActivityRewardRequest::set_id, m_activityInfo->id());  // sends the request
        CloseFrame();
    }
    void OnReward(const std::shared_ptr<const SCActivityRewardResponse>& reward) {
        Replies::StopListening<&ActivityCollectionUILogic::OnReward>(this);
        if (MsgStatusCodeUtil::OnError(*reward)) return;  // the player has got an error message
        std::vector<std::pair<int64_t, int32_t>> gifts;
        for (auto& item : reward->items()) gifts.emplace_back(item.itemid(), item.num());
        AddToBagAndShow(gifts);
    }

    Weak<GameLabel> m_lbActivityName = Make<GameLabel>("Text_title"),
                    m_lbActivityTime = Make<GameLabel>("Text_time");
    Weak<GameUIComponent> m_content = Make<GameUIComponent>("Panel_1");
    Weak<ActivityDetailComponent> m_activityDetailComponent =
        Make<ActivityDetailComponent>("Panel_1:Panel_left");
    Weak<ActivityRewardComponent> m_activityReardComponent =
        Make<ActivityRewardComponent>("Panel_1:Panel_right");
    std::shared_ptr<const ActivityBaseInfo> m_activityInfo;
};
// The last argument creates sample data for a test that opens every window.
REGISTER_WINDOW(ActivityCollectionUILogic, "UI_activities_common.prefab",
                [] { return Value(std::make_shared<const ActivityBaseInfo>()); })

}  // namespace
}  // namespace QuarinGame
