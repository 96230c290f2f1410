// The windows of the city map: icons over its buildings, and the window that unlocks a building.
#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/BaseViewComponet.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/tables/CityTables.h"
#include "config/tables/StoryTables.h"
#include "events/UIEvent.h"
#include "events/game/BigWorldEvents.h"
#include "game/city/BigWorldManager.h"
#include "game/city/BuildTopUILogic.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/toolkit/CameraUtility.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/SpecialWidgets.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;

namespace {

// An icon over a building, for the tutorial. A tap on it opens the window that unlocks the building. Over the
// police station, it opens the first scene of the first chapter instead.
class BuildTopIcon final : public GameUIComponent {
public:
    void SetBuilding(int64_t buildID) {
        m_buidID = buildID;
        // The coin stands for the price. The police station keeps the icon of the prefab.
        if (buildID != PoliceBuildID) m_icon->SetSprite(GameConst::COIN_ICON);
    }

private:
    void OnInit() override {
        AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            auto& chapters = ConfChapter::Array();
            // The chapter is only passed if the player opens the scene from the chapter's case file.
            if (m_buidID == PoliceBuildID && !chapters.empty() && !chapters[0]->scenceIds.empty())
                return CommonHelper::OpenEnterGameSceneUI(chapters[0]->scenceIds[0], /*chapter=*/{});
            EngineCoreEvents::UIEvent::ShowUIEventWithParam(
                {.UIName = UIDefine::UI_UNLOCK, .Param = m_buidID});
        }));
    }

    int64_t m_buidID = 0;  // the building
    Weak<GameImage> m_icon = Make<GameImage>("icon");
};

// Shows the tutorial's icon at the screen position of a building. One icon at a time.
class BuildTopUILogic final : public UILogicBase {
    void OnShow(const Value&) override {
        WhileShown(BigWorld_Event::OnBuildTopUIByObj, Bind<&BuildTopUILogic::OnBuildTopUIByObj>(this));
        WhileShown(BigWorld_Event::OnReflashScreen, Bind<&BuildTopUILogic::OnReflashScreen>(this));
        WhileShown(BigWorld_Event::OnHideBuidTopUI, Bind<&BuildTopUILogic::OnHideBuidTopUI>(this));
        BuidTopHelp::BuildUIShow = true;
    }
    void OnHide() override {
        BuidTopHelp::BuildUIShow = false;
        m_grid->Clear();
        m_node = nullptr;
    }

    void OnBuildTopUIByObj(int64_t buildID, Weak<SceneObject> node) {
        m_grid->Clear();
        m_node = node;
        auto icon = m_grid->AddChild<BuildTopIcon>();
        icon->gameObject()->SetName(node->Name());  // OnHideBuidTopUI() finds it by this name.
        icon->SetBuilding(buildID);
        icon->SetVisible(true);
        OnReflashScreen();
    }
    // Runs when the camera has moved.
    void OnReflashScreen() {
        if (auto icon = m_node ? m_grid->GetChild<BuildTopIcon>(0) : Weak<BuildTopIcon>())
            icon->SetPosition(CameraUtility::WorldPointInCanvasRectTransform(
                m_node->GetTransform()->Position(), *icon->gameObject()));
    }
    void OnHideBuidTopUI(int64_t /*building*/, const std::string& node) {
        auto name = node.substr(node.rfind('/') + 1);  // node can be a path, such as "roof/chimney".
        if (auto icon = KXEGuiExtensions::GetUIObjectByID(m_grid->gameObject(), name)) icon->SetActive(false);
    }

    Weak<GameUIContainer> m_grid = Make<GameUIContainer>("Top");  // contains the icon
    Weak<SceneObject> m_node;  // The icon is shown over this scene object. Null if there is no icon.
};
REGISTER_WINDOW(BuildTopUILogic, "UI_build_top.prefab")

// Shows the price of a building, in coins and diamonds ("cash" in names), and unlocks it. The parameter is
// the building's id; without one, the window shows the last building again.
class BuildUnLockUILogic final : public BaseViewComponetLogic {
    void OnInit() override {
        StaysOpenAfterOutage = false;  // closes if the connection was lost
        m_btnLock->ClickSound = "";    // BigWorldBuild plays the sound of the unlock.
        m_btnLock->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { BtnUnLock(); }));
        SetCloseBtnID("Button_close");
    }
    void OnShow(const Value& param) override {
        Replies::ListenWhileShown<&BuildUnLockUILogic::OnRes>(this);
        Replies::ListenWhileShown<&BuildUnLockUILogic::OnBuildings>(this);
        if (!param.IsNone()) m_buildID = param.Integer();
        m_confBuild = ConfBuilding::Get(m_buildID);
        if (!m_confBuild) return CloseFrame();

        auto cash = m_confBuild->cash, coin = m_confBuild->coin;
        bool costsBoth = cash != 0 && coin != 0;
        m_ImgCash->SetVisible(costsBoth);
        m_ImgCoin->SetVisible(costsBoth);
        m_ImgCashSingle->SetVisible(!costsBoth);  // in spite of its name, also for a price in coins
        m_ImgCashSingle->SetSprite(cash ? GameConst::CASH_ICON : GameConst::COIN_ICON);
        m_labCashSingle->SetText(cash ? cash : coin);
        m_labCashCost->SetText(cash);
        m_labCoinCost->SetText(coin);
        m_buildTex->SetTextureName(m_confBuild->stateName);  // a picture of the building
        m_describe->SetText(LocalizeModule::GetString(m_confBuild->descs));
        m_labName->SetText(LocalizeModule::GetString(m_confBuild->name));
        m_uiEffect->SetEffectPrefabName("UI_jianzhujiesuo.prefab");
    }

    // The server checks whether the player can pay for the building.
    void BtnUnLock() { OnScRequest(&CSBuildingUnlockReq::set_buildingid, m_buildID); }
    void OnRes(const std::shared_ptr<const SCBuildingUnlockResp>& reply) {
        if (MsgStatusCodeUtil::OnError(*reply)) {  // also shows the error
            // If the building is unlocked already, the reply to an earlier request got lost.
            if (reply->responsestatus().code() == MsgStatusCodeUtil::BUILDING_HAS_GOT) CloseFrame();
            return;
        }
        if (auto player = GlobalInfo::MY_PLAYER_INFO()) {
            player->ChangeCash(-m_confBuild->cash);
            player->ChangeCoin(-m_confBuild->coin);
        }
        BigWorld_Event::OnUnLock(m_confBuild->lockResource);  // the building's node in the scene
        CloseFrame();
    }
    // The map requests this list again if the reply to BtnUnLock() was lost. During the tutorial, this window
    // is still open then.
    void OnBuildings(const std::shared_ptr<const SCBuildingListResp>& reply) {
        auto& all = reply->infos();
        if (std::any_of(all.begin(), all.end(), [this](auto& building) {
                return building.buildingid() == m_buildID && building.status() == ConfBuilding::unlocked;
            }))
            CloseFrame();
    }

    Weak<GameTexture> m_buildTex = Make<GameTexture>("RawImage_building");
    Weak<GameButton> m_btnLock = Make<GameButton>("btn_unlock");
    Weak<GameLabel> m_describe = Make<GameLabel>("Text_detail"), m_labName = Make<GameLabel>("Text_name"),
                    m_labCashCost = Make<GameLabel>("btn_unlock:Image:cash:Text"),
                    m_labCoinCost = Make<GameLabel>("btn_unlock:Image:coin:Text"),
                    m_labCashSingle = Make<GameLabel>("btn_unlock:Image:cash_single:Text");
    Weak<GameImage> m_ImgCash = Make<GameImage>("btn_unlock:Image:cash"),
                    m_ImgCoin = Make<GameImage>("btn_unlock:Image:coin"),
                    m_ImgCashSingle = Make<GameImage>("btn_unlock:Image:cash_single");
    Weak<GameUIEffect> m_uiEffect = Make<GameUIEffect>("RawImage_building:UI_jianzhujiesuo");
    int64_t m_buildID = 0;
    const ConfBuilding* m_confBuild = nullptr;
};
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(BuildUnLockUILogic, "UI_unlockbuilding_animate.prefab", [] { return Value(int64_t{2}); })

}  // namespace
}  // namespace QuarinGame
