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

class CollectItemComponent final : public GameUIComponent {
public:
    void SetData(const ConfProp& prop, int32_t has, int32_t wanted) {
        m_imgCollectItemIcon->SetSprite(prop.icon);
        m_isArchieveFlag->SetVisible(has >= wanted);
        m_lbCurrentCollectNum->SetText(Platform::Join(has, "/", wanted));
    }

private:
    Weak<GameImage> m_imgCollectItemIcon = Make<GameImage>("Background:Image"),
                    m_isArchieveFlag = Make<GameImage>("Image_received");
    Weak<GameLabel> m_lbCurrentCollectNum = Make<GameLabel>("Text");
};

class ActivitySceneComponent final : public GameUIComponent {
public:
    SafeAction<int64_t /*scene*/> OnChosen;

    void SetData(const ConfScene& scene) {
        m_sceneID = scene.id;
        m_imgSceneThumb->SetTextureName(scene.thumbnail);
        m_lbSceneName->SetText(LocalizeModule::GetString(scene.name));
    }

private:
    void OnInit() override {
        m_imgSceneThumb->AddClickCallBack(
            Bind(this, [this](const Weak<SceneObject>&) { OnChosen(m_sceneID); }));
    }

    int64_t m_sceneID = 0;
    Weak<GameTexture> m_imgSceneThumb = Make<GameTexture>("RawImage");
    Weak<GameLabel> m_lbSceneName = Make<GameLabel>("Text");
};

// Things that lie about in the town's scenes for a while, and what one gets for bringing them all.
class ActivityCollectionUILogic final : public BaseViewComponetLogic {
    void OnInit() override {
        auto close = Make<GameButton>("Button_close");
        close->ClickSound = EngineCommonAudioKey::Close_Window;
        close->AddClickCallBack(Bind(this, [this] { LeadBackToStrip(*this); }));
        m_btnReward->ClickSound = "";
        m_btnReward->AddClickCallBack(Bind<&ActivityCollectionUILogic::Claim>(this));
        m_btnActivityTips->ClickSound = "";
        m_btnActivityTips->AddClickCallBack(Bind(
            this, [this](const Weak<SceneObject>&) { PopUpManager::OpenNormalOnePop(m_details->tips()); }));
    }
    void OnShow(const Value& param) override {
        m_activityInfo = param.Shared<ActivityBaseInfo>();
        m_content->SetActive(false);  // until it is known
        if (!m_activityInfo) return Platform::Log::Error("no activity data");
        Replies::ListenWhileShown<&ActivityCollectionUILogic::OnDetails>(this);
        m_lbActivityTime->SetText(TimeSpanOf(*m_activityInfo));
        AskForDetails(*m_activityInfo);
    }

    void OnDetails(const std::shared_ptr<const SCActivityDropResponse>& details) {
        m_details = details;
        m_content->SetActive(true);
        auto& items = details->items();
        bool isComplete = details->hasreward() ||
                          (!items.empty() && std::all_of(items.begin(), items.end(), [](auto& item) {
                              return item.hasnum() >= item.num();
                          }));
        auto show = [](const Weak<GameLabel>& label, const std::string& key) {
            label->SetText(LocalizeModule::GetString(key));
        };
        show(m_lbActivityName, details->name());
        show(m_lbActivityIntro, details->description());
        show(m_lbCollectItemTitle, details->collectdes());
        show(m_lbSceneTitle, details->scenedes());

        m_collectItemContainer->Clear();
        for (auto& item : items)
            if (auto* prop = ConfProp::Get(item.id()))
                m_collectItemContainer->AddChild<CollectItemComponent>()->SetData(
                    *prop, isComplete ? item.num() : item.hasnum(), item.num());
        m_activeSceneContainer->Clear();
        for (auto id : details->sceneid())
            if (auto* scene = ConfScene::Get(id)) {
                auto row = m_activeSceneContainer->AddChild<ActivitySceneComponent>();
                row->OnChosen = Bind<&ActivityCollectionUILogic::GoTo>(this);
                row->SetData(*scene);
            }
        m_btnReward->SetGrayAndUnClick(isComplete);
        m_imgActivityBg->SetTextureName(details->rewardsource());
    }

    void GoTo(int64_t scene) {
        CommonHelper::OpenEnterGameSceneUI(scene, {});
        CloseFrame();
    }
    void Claim(const Weak<SceneObject>&) {
        Replies::Listen<&ActivityCollectionUILogic::OnReward>(this);
        OnScRequest(&CSActivityRewardRequest::set_id, m_activityInfo->id());
        CloseFrame();
    }
    void OnReward(const std::shared_ptr<const SCActivityRewardResponse>& reward) {
        Replies::Ignore<&ActivityCollectionUILogic::OnReward>(this);
        if (MsgStatusCodeUtil::OnError(*reward)) return;
        std::map<int64_t, int32_t> gifts;
        for (auto& item : reward->items()) gifts[item.itemid()] += item.num();
        TakeGifts(gifts);
    }

    Weak<GameLabel> m_lbActivityName = Make<GameLabel>("Text_title"),
                    m_lbActivityTime = Make<GameLabel>("Text_time"),
                    m_lbActivityIntro = Make<GameLabel>("Panel_1:Panel_left:Text_detail"),
                    m_lbCollectItemTitle = Make<GameLabel>("Panel_1:Panel_left:Text_title (2)"),
                    m_lbSceneTitle = Make<GameLabel>("Panel_1:Panel_left:Text_title (3)");
    Weak<GameUIComponent> m_content = Make<GameUIComponent>("Panel_1");
    Weak<GameUIContainer> m_collectItemContainer = Make<GameUIContainer>("Panel_left:Scroll View_1:Viewport"),
                          m_activeSceneContainer = Make<GameUIContainer>("Panel_left:Scroll View_2:Viewport");
    Weak<GameButton> m_btnReward = Make<GameButton>("Panel_right:btn_receive"),
                     m_btnActivityTips = Make<GameButton>("Panel_right:Button_detail");
    Weak<GameTexture> m_imgActivityBg = Make<GameTexture>("Panel_right:RawImage_gift");
    std::shared_ptr<const ActivityBaseInfo> m_activityInfo;
    std::shared_ptr<const SCActivityDropResponse> m_details;
};
REGISTER_WINDOW(ActivityCollectionUILogic, "UI_activities_common.prefab",
                [] { return Value(std::make_shared<const ActivityBaseInfo>()); })

}  // namespace
}  // namespace QuarinGame
