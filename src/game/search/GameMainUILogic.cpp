#include <algorithm>

#include "client/player/GuidNewManager.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/session/GlobalInfo.h"
#include "client/session/LoadingManager.h"
#include "client/session/OfPlayer.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/CommonUtils.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "game/common/TimedGames.h"
#include "game/scenes/CameraManager.h"
#include "game/search/GameMutilCameraSystem.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "game/search/SearchMarks.h"
#include "game/search/Toolbox.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "platform/system/Format.h"
#include "ui/toolkit/CameraUtility.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame::SearchDisplay {

using namespace Platform;
using namespace EngineCoreEvents;
using namespace GameEvents;

namespace {

constexpr int32_t MAX_FINDING_ENTITY_NUM = 6;  // items listed at the same time

// The HUD of a search: the items to find, the clock, the officers, and props (tools that help the player).
// The search lists a few items at a time. A slot, of class FindingItem, shows the name of one of these.
class GameMainUILogic final : public UILogicBase {
public:
    GameMainUILogic() { NeedUpdateByFrame = true; }

private:
    void OnInit() override;
    void OnShow(const Value& param) override;
    void OnHide() override;
    void Update() override;
    void OnGuidShow(int type) override;

    void OnStartGame();
    void InitFindingItem(const MainGameEvents::Items& findingItemList);
    void InitHeroList(const std::vector<int64_t>& heroIds);
    void SetFindingItemUIInfo(size_t index, const Weak<SceneItemEntity>& item);
    void OnPickedSceneItem(Weak<SceneItemEntity> item);
    void RefillSlot(size_t slot);
    void RevertItemNameToNormalHandler(int32_t num);  // makes up to `num` reversed names readable
    float GetProgress() const;                        // the share of found items, from 0 to 1
    void UpdateProgress();                            // moves the bar towards GetProgress()
    void RefreshProgress();  // updates the numbers behind the items' names, such as "1 / 3"

    void ShowRemainTime(int32_t remainTime);
    void StopWarning();

    void ShowHud(bool show);
    void OnGameStatusChange(GameStatus status);
    void OnBtnGamePauseClick() { OnBtnGamePause(PauseReason::PLAYER); }
    void OnBtnGamePause(PauseReason reason);
    void OnApplicationPauseHandler(bool isPause);
    void OnReconnected(const std::shared_ptr<const SCSceneReconnectResponse>& reply);

    // Returns a widget that is free for another effect, or null. Widgets hide when their effect has ended.
    template <class T>
    static Weak<T> FirstHidden(const std::vector<Weak<T>>& widgets) {
        auto hidden = std::find_if(widgets.begin(), widgets.end(), [](auto& w) { return !w->Visible(); });
        return hidden == widgets.end() ? Weak<T>() : *hidden;
    }
    template <class T>
    std::vector<Weak<T>> CreateWidgets(const char* container, int count) {
        auto list = Make<GameUIContainer>(container);
        list->EnsureSize<T>(count);
        std::vector<Weak<T>> widgets;
        for (int i = 0; i < count; ++i) widgets.push_back(list->GetChild<T>(i));
        return widgets;
    }

    Weak<GameImage> m_root = Make<GameImage>("root");  // contains the HUD except m_propPanel
    Weak<GameUIComponent> m_propPanel = Make<GameUIComponent>("Panel_Item");  // around the prop buttons
    Weak<GameLabel> m_lbTimeRemain = Make<GameLabel>("Panel_1:Text_time");
    Weak<GameButton> m_btnPause = Make<GameButton>("Button_pause"), m_backBtn = Make<GameButton>("btnback");
    Weak<GameProgressBar> m_gameProgress = Make<GameProgressBar>("Panel_2:Slider");
    Weak<GameUIEffect> m_gameProgress_effect = Make<GameUIEffect>("Panel_2:Slider:UI_shouji_zengjia"),
                       m_noEnoughTimeEffect = Make<GameUIEffect>("UI_hongping");
    Weak<GameUIComponent> m_normalFindingItemComponent = Make<GameUIComponent>("Panel_2"),
                          m_multipleTimeFindingItemComponent = Make<GameUIComponent>("Panel_3");
    // These two control widgets in all parts of the window, so both are attached to its root object.
    Weak<SearchMarks> m_marks = Make<SearchMarks>("UI_sence_1");  // shows hints by itself; not used below
    Weak<Toolbox> m_toolbox = Make<Toolbox>("UI_sence_1");        // handles the prop buttons, and sells props
    std::vector<Weak<FindingItem>> m_normalFindingModeItemList, m_oneItemMultiplyTimesContainer;
    std::vector<Weak<FindingItem>> m_uiFindingItemList;  // the slots of the current mode
    std::vector<Weak<HeroItem>> m_heroImg;               // the officers
    std::vector<Weak<PickedFlyEffectComponent>> m_flyEffectContainer;
    std::vector<Weak<RandomDropComponent>> m_randomDropEffectContainer;
    // Switches the camera when the player opens a door in the scene, or taps the back button.
    Ref<GameMutilCameraSystem> m_mutilCameraSys = Platform::Make<GameMutilCameraSystem>(m_backBtn);

    const ConfScene* m_scene = nullptr;
    FindingMode m_findingMode = FindingMode::NORMAL;  // REVERSE_NAME: items' names are written backwards
    bool m_areAllItemsAlike = false;                  // All slots show the same kind of item.
    size_t m_sceneAllTaskEntityCount = 0;             // number of items to find in this search
    int32_t m_gameRemainSeconds = 0;
    Weak<AudioSource> m_timeover_audio;
};
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(GameMainUILogic, "UI_sence_1.prefab", [] { return Value(10000); })

void GameMainUILogic::OnInit() {
    for (int i = 1; i <= MAX_FINDING_ENTITY_NUM; ++i) {
        auto slot = Make<FindingItem>("Panel_2:Image_" + std::to_string(i));
        slot->SetVisible(false);
        m_normalFindingModeItemList.push_back(slot);
    }
    for (int i = 1; i <= 4; ++i) {
        m_heroImg.push_back(Make<HeroItem>("Panel_1:Image_bufficon_" + std::to_string(i)));
        m_heroImg.back()->SetVisible(false);
    }
    m_oneItemMultiplyTimesContainer = CreateWidgets<FindingItem>("Panel_3:Container", MAX_FINDING_ENTITY_NUM);
    m_flyEffectContainer = CreateWidgets<PickedFlyEffectComponent>("PickedEffect", 10);
    m_randomDropEffectContainer = CreateWidgets<RandomDropComponent>("PickedRandomDropEffect", 10);

    m_gameProgress_effect->SetEffectPrefabName("UI_shouji_zengjia.prefab");
    m_noEnoughTimeEffect->SetEffectPrefabName("UI_hongping.prefab");
    m_noEnoughTimeEffect->SetFitUIScale(true);
    m_btnPause->ClickSound = "";  // OnBtnGamePause() plays the sound.
    m_btnPause->AddClickCallBack(Bind<&GameMainUILogic::OnBtnGamePauseClick>(this));
    // Called when the panel that sells a prop has opened.
    m_toolbox->OnOffer = Bind(this, [this] { OnBtnGamePause(PauseReason::OFFER); });
}

void GameMainUILogic::OnShow(const Value& param) {
    if (!param.IsNone()) {  // the id of the scene
        m_scene = ConfScene::Get(param.Integer());
        LoadingManager::Instance().SetRunningGame(param.Integer());
        constexpr int32_t normalSearch = 1000;  // a playMode without special rules
        PlayMode mode(m_scene ? m_scene->playMode : normalSearch);
        m_findingMode = mode.nameStyle;
        m_areAllItemsAlike = mode.ItemFindingMode == SceneItemFindingMode::OneItemMultipleTime;
        m_normalFindingItemComponent->SetVisible(!m_areAllItemsAlike);
        m_multipleTimeFindingItemComponent->SetVisible(m_areAllItemsAlike);
        m_uiFindingItemList =
            m_areAllItemsAlike ? m_oneItemMultiplyTimesContainer : m_normalFindingModeItemList;
    }
    m_mutilCameraSys->OnShow();
    AtHide([this] { m_mutilCameraSys->OnHide(); });

    using namespace MainGameEvents;
    WhileShown(MainGameEvents::OnStartGame, Bind<&GameMainUILogic::OnStartGame>(this));
    WhileShown(OnPickedSceneObject, Bind<&GameMainUILogic::OnPickedSceneItem>(this));
    WhileShown(MainGameEvents::RevertItemNameToNormal,
               Bind<&GameMainUILogic::RevertItemNameToNormalHandler>(this));
    WhileShown(OnGameTimeTick, Bind<&GameMainUILogic::ShowRemainTime>(this));
    WhileShown(MainGameEvents::OnGameStatusChange, Bind<&GameMainUILogic::OnGameStatusChange>(this));
    Replies::ListenWhileShown<&GameMainUILogic::OnReconnected>(this);
    WhileShown(SystemEvents::OnApplicationPause, Bind<&GameMainUILogic::OnApplicationPauseHandler>(this));

    m_gameProgress_effect->SetVisible(false);
    m_noEnoughTimeEffect->SetVisible(false);
    m_lbTimeRemain->SetText("");
    m_gameProgress->SetValue(0);
    m_gameRemainSeconds = 0;
    m_sceneAllTaskEntityCount = 0;
    m_toolbox->RefreshPlayerPropItems(m_scene ? m_scene->props : std::vector<int64_t>());
    ShowHud(true);
    m_btnPause->SetVisible(false);  // until the search starts
}

void GameMainUILogic::OnHide() {
    LoadingManager::Instance().SCENE_ID = 0;  // undoes SetRunningGame()
    StopWarning();
    CameraManager::EnableGameCameraController(false);
    UIEvent::HideUIEvent(UIDefine::UI_GAME_MAIN_SETTING);
    for (auto& slot : m_uiFindingItemList) slot->SetVisible(false);
}

// The tutorial calls this to disable what it doesn't need.
void GameMainUILogic::OnGuidShow(int) {
    m_btnPause->SetVisible(false);
    m_toolbox->SetEnable(false);
}

void GameMainUILogic::OnStartGame() {
    m_sceneAllTaskEntityCount = MainGameEvents::GetSceneTaskItemEntityList().size();
    InitFindingItem(MainGameEvents::RequestNextFindingTaskEntities(MAX_FINDING_ENTITY_NUM));
    InitHeroList(MainGameEvents::RequestHeroList());
    m_gameProgress->SetVisible(!m_areAllItemsAlike);
    RefreshProgress();  // the numbers behind the items' names
}

void GameMainUILogic::InitHeroList(const std::vector<int64_t>& heroIds) {
    for (size_t i = 0; i < m_heroImg.size(); ++i) {
        auto officer =
            i < heroIds.size() ? GlobalInfo::MY_PLAYER_INFO()->GetOfficerInfoByPlayId(heroIds[i]) : nullptr;
        if (officer) m_heroImg[i]->SetData(officer);
        m_heroImg[i]->SetVisible(officer != nullptr);
    }
}

void GameMainUILogic::InitFindingItem(const MainGameEvents::Items& findingItemList) {
    for (size_t i = 0; i < findingItemList.size(); ++i) SetFindingItemUIInfo(i, findingItemList[i]);
}
void GameMainUILogic::SetFindingItemUIInfo(size_t index, const Weak<SceneItemEntity>& item) {
    if (index >= m_uiFindingItemList.size()) return DebugUtil::LogError("item index Error:", index);
    auto* exhibit = Confexhibit::Get(item->ItemInfo()->itemID);
    if (!exhibit) return;
    auto slot = m_uiFindingItemList[index];
    slot->EntityId = item->EntityId;
    slot->SetVisible(true);
    slot->SetFindingItemData(*exhibit, m_findingMode);
}

void GameMainUILogic::OnPickedSceneItem(Weak<SceneItemEntity> item) {
    auto listed = MainGameEvents::GetCurrentFindingEntities();
    auto isListed = [&](const std::string& id) {
        return std::any_of(listed.begin(), listed.end(), [&](auto& other) { return other->EntityId == id; });
    };
    // Find the slot whose item the search no longer lists: usually the found item. But if all items look
    // alike, the player can find an unlisted one, and then another item leaves the list.
    auto slot = std::find_if(m_uiFindingItemList.begin(), m_uiFindingItemList.end(), [&](auto& s) {
        return s->Visible() && !s->EntityId.empty() && !isListed(s->EntityId);
    });
    auto start = CameraUtility::WorldPointInCanvasRectTransform(item->EntityPosition(), *Root());
    auto* exhibit = Confexhibit::Get(item->ItemInfo()->itemID);
    if (slot != m_uiFindingItemList.end()) {
        auto index = static_cast<size_t>(slot - m_uiFindingItemList.begin());
        (*slot)->EntityId.clear();
        auto refillSoon = [this, index] {
            TimeModule::Instance().SetTimeout(Bind(this, [this, index] { RefillSlot(index); }), 0.5f);
        };
        if (auto flight = FirstHidden(m_flyEffectContainer)) {
            flight->SetPickedItemIcon(exhibit ? exhibit->iconName : "");
            flight->OnFlyEffectPlayFinished = Bind(this, refillSoon);
            flight->SetFlyPath(start, (*slot)->Position());
        } else {
            refillSoon();
        }
    }

    // Show the props that this find has dropped. Its "pick time" is the number of items found before it.
    auto search = SceneModule::Instance()->CurrentGameScene();
    auto foundBefore = static_cast<int32_t>(MainGameEvents::GetFoundTaskItemEntityList().size()) - 1;
    if (search && search->RandomOutput()) {
        auto& drops = search->RandomOutput()->GetRandomOutputItemIDByPickTime(foundBefore);
        if (auto burst = FirstHidden(m_randomDropEffectContainer); burst && !drops.empty())
            burst->SetRandomDropItem(drops, start);
    }
}

void GameMainUILogic::RefillSlot(size_t slot) {
    m_gameProgress_effect->SetVisible(false);  // shown by UpdateProgress()
    auto next = MainGameEvents::RequestNextFindingTaskEntities(1);
    m_uiFindingItemList[slot]->SetVisible(false);
    if (!next.empty()) {
        SetFindingItemUIInfo(slot, next[0]);
        m_uiFindingItemList[slot]->PlayNewItemEffect();
    }
    RefreshProgress();
}

void GameMainUILogic::RevertItemNameToNormalHandler(int32_t num) {
    std::vector<Weak<FindingItem>> reversed;
    for (auto& slot : m_uiFindingItemList)
        if (slot->Visible() && !slot->EntityId.empty() && slot->IsReversed()) reversed.push_back(slot);
    auto order = CommonUtils::GetRandomList(static_cast<int>(reversed.size()));
    order.resize(std::min(order.size(), static_cast<size_t>(std::max(num, 0))));
    for (int i : order) reversed[static_cast<size_t>(i)]->ReverseToNormal();
}

float GameMainUILogic::GetProgress() const {
    if (m_sceneAllTaskEntityCount == 0) return 0;
    auto found = MainGameEvents::GetFoundTaskItemEntityList().size();
    return static_cast<float>(found) / static_cast<float>(m_sceneAllTaskEntityCount);
}
void GameMainUILogic::RefreshProgress() {
    if (!m_areAllItemsAlike) return;
    auto found = static_cast<int32_t>(MainGameEvents::GetFoundTaskItemEntityList().size()),
         all = static_cast<int32_t>(m_sceneAllTaskEntityCount);
    for (auto& slot : m_uiFindingItemList)
        if (slot->Visible()) slot->OnOneItemMultipleTimeProgressChanged(found, all);
}

void GameMainUILogic::UpdateProgress() {
    float share = GetProgress(), shown = m_gameProgress->Value();
    if (shown >= share) return;
    constexpr float perSecond = 1;
    float next = std::min(shown + perSecond * TimeModule::GameRealTime().DeltaTime(), share);
    m_gameProgress->SetValue(next);
    auto corners = m_gameProgress->FillRectangleWorldConners();
    // The middle of the right edge.
    m_gameProgress_effect->SetPosition((corners[2] + corners[3]) * 0.5f);
    if (!m_gameProgress_effect->Visible()) m_gameProgress_effect->SetVisible(true);
}
void GameMainUILogic::Update() {
    UpdateProgress();  // the bar
    // The pause button and the props stay disabled until this lesson of the tutorial is completed.
    if (!GuidNewManager::Instance().GetProgressByIndex(Lesson::FirstSearch)) return;
    bool isAllFound = GetProgress() == 1;
    if (isAllFound) m_btnPause->SetVisible(false);
    m_toolbox->SetEnable(m_gameRemainSeconds >= 1 && !isAllFound);
}

void GameMainUILogic::ShowRemainTime(int32_t remainTime) {
    if (m_gameRemainSeconds == remainTime) return;
    m_gameRemainSeconds = remainTime;
    m_lbTimeRemain->SetText(Format("{0:D2}:{1:D2}", {int64_t{remainTime / 60}, int64_t{remainTime % 60}}));
    constexpr int32_t warningTime = 10;
    if (remainTime >= warningTime) return StopWarning();
    if (m_noEnoughTimeEffect->Visible()) return;
    m_timeover_audio = AudioEvents::PlayEffectAudio(GameCustomAudioKey::timeover, {});
    m_noEnoughTimeEffect->SetVisible(true);
}
void GameMainUILogic::StopWarning() {
    if (m_timeover_audio) AudioEvents::StopAndRemoveMusic(m_timeover_audio, false);
    m_timeover_audio = {};
    m_noEnoughTimeEffect->SetVisible(false);
}

// Opens the pause window, because the player pauses or because a prop is offered for sale. The offer is a
// part of the HUD. So during an offer the HUD stays visible, and the pause window hides its own controls.
void GameMainUILogic::OnBtnGamePause(PauseReason reason) {
    AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
    if (GetProgress() == 1) return;
    bool isOffer = reason == PauseReason::OFFER;
    ShowHud(isOffer);
    m_btnPause->SetVisible(false);
    MainGameEvents::SetSearchPaused(reason, true);
    NetWorkEvents::SendMsg(MakePlayerRequest<CSSceneSuspendRequest>());
    auto data =
        std::make_shared<PauseData>(ENUM_SEARCH_MODE::E_SEARCH_ROOM, m_scene ? m_scene->id : 0, isOffer);
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GAME_MAIN_SETTING, .Param = data, .IsBlur = true});
    UIEvents::UI_Pause_Event::OnHidePauseFrame(/*areControlsVisible=*/!isOffer);  // hides or shows them
}
// Called when the application goes to the background, or returns.
void GameMainUILogic::OnApplicationPauseHandler(bool isPause) {
    bool isPlaying = m_sceneAllTaskEntityCount > 0 && GetProgress() < 1 && m_btnPause->Visible();
    if (isPause && isPlaying) OnBtnGamePauseClick();
}
void GameMainUILogic::ShowHud(bool show) {
    m_root->SetVisible(show);
    m_propPanel->SetActive(show);
}
void GameMainUILogic::OnGameStatusChange(GameStatus status) {
    if (status != GameStatus::GAMING) return;
    ShowHud(true);
    m_btnPause->SetVisible(GuidNewManager::Instance().GetProgressByIndex(Lesson::FirstSearch));
}
void GameMainUILogic::OnReconnected(const std::shared_ptr<const SCSceneReconnectResponse>& reply) {
    // The resume request may have been lost with the connection. Show the controls of the pause window again,
    // so that the player can repeat it.
    UIEvents::UI_Pause_Event::OnHidePauseFrame(/*areControlsVisible=*/!m_toolbox->IsOffering());
}

}  // namespace
}  // namespace QuarinGame::SearchDisplay
