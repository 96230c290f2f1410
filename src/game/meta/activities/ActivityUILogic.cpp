#include <algorithm>
#include <cmath>
#include <optional>

#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/GridValue.h"
#include "engine/kernel/JsonUtil.h"
#include "events/AudioEvents.h"
#include "events/game/ActivityEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/activities/ActivityComponent.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents::UIEvents::UI_Activity_Event;
using Platform::Bind;

namespace {

void PlaySoundEffect(const std::string& key) { AudioEvents::PlayEffectAudio(key, {}); }

// The animation that was started last: the cards enter, they leave, or all but the chosen one leave.
enum class ActivityUIType { Start, Quit, Choose, None };

// The list of current activities: a scrolling row of cards, each of which opens a window. The cards enter and
// leave one after the other: PlayTween() moves a card and, after m_delayTime, raises OnTweenFinish, by which
// StartNextCard() moves the next one. The x position of a card counts from the left end of the row.
class ActivityUILogic final : public UILogicBase {
    void OnInit() override {
        StaysOpenAfterOutage = false;  // closes if the connection was lost
        m_GameEffect->SetEffectPrefabName("UI_huodong_rukou.prefab");
        auto close = Make<GameButton>("Button_close");
        close->ClickSound = GameCustomAudioKey::activity_open;
        close->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { Quit(); }));
        auto scrollArea = Make<GameUIComponent>("Panel");
        scrollArea->AddDragStartCallBack(Bind(this, [this] { m_dragged = 0; }));
        scrollArea->AddDragCallBack(Bind<&ActivityUILogic::OnDragged>(this));
    }
    void OnShow(const Value&) override {
        LogEvent(UBSEventKeyName::activity_in, 1.f);
        WhileShown(OnTweenFinish, Bind<&ActivityUILogic::StartNextCard>(this));
        WhileShown(OnClick, Bind<&ActivityUILogic::OnCardTapped>(this));
        WhileShown(OnChooseFinish, Bind<&ActivityUILogic::OpenTarget>(this));
        Replies::ListenWhileShown<&ActivityUILogic::OnList>(this);
        m_grid_con->Clear();
        m_uiType = ActivityUIType::None;
        GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSActivityBaseListRequest>());
    }

    void OnDragged(const Weak<SceneObject>&, const Platform::Vec2& by, const Platform::Vec2&) {
        constexpr float soundDistance = 75;  // a drag makes a sound when it passes this distance
        bool wasShort = std::abs(m_dragged) <= soundDistance;
        m_dragged += by.x;
        if (wasShort && std::abs(m_dragged) > soundDistance)
            PlaySoundEffect(GameCustomAudioKey::activity_change);
    }

    // Cards on the screen enter one by one from the right. The others are placed in the row at once.
    void OnList(const std::shared_ptr<const SCActivityBaseListResponse>& list) {
        PlaySoundEffect(GameCustomAudioKey::activity_open);
        m_activity_data = list;
        int count = list->baseinfos_size();
        m_emptyListText->SetVisible(count == 0);
        auto rect = m_grid_con->Widget();
        float width = count ? XInRow(count) - m_gridValue->m_spacing + m_gridValue->m_paddingRight : 0;
        rect->SetSizeDelta({width, rect->SizeDelta().y});
        m_grid_con->SetX(0);
        m_grid_con->Clear();
        for (int i = 0; i < count; ++i) {
            auto card = m_grid_con->AddChild<ActivityComponent>();
            card->SetData(list->baseinfos(i), i);
            card->SetX(IsInView(i) ? RightOfScreen() : XInRow(i));
        }
        m_uiType = ActivityUIType::Start;
        MoveCards(InView(0, count), /*x=*/{}, moveTime);
    }
    // The x position of a card when it isn't moving.
    float XInRow(int card) const {
        return static_cast<float>(card) * (ActivityComponent::width + m_gridValue->m_spacing) +
               m_gridValue->m_paddingLeft;
    }

    // Despite its name, m_leftPoint_tran is at the right edge of the screen. Its X() counts from the middle.
    float ScreenWidth() const { return m_leftPoint_tran->X() * 2; }
    // x positions at which a card is just outside the screen. They change when the row scrolls.
    float RightOfScreen() const { return ScreenWidth() + 10 - m_grid_con->X(); }
    float LeftOfScreen() const { return -ActivityComponent::width - 20 - m_grid_con->X(); }
    bool IsInView(int card) const {
        float x = XInRow(card) + m_grid_con->X();
        return x + ActivityComponent::width > 0 && x < ScreenWidth();
    }

    // Those of the cards from `from` to `to` - 1 that are on the screen.
    std::vector<int> InView(int from, int to) const {
        std::vector<int> cards;
        for (int i = from; i < to; ++i)
            if (IsInView(i)) cards.push_back(i);
        return cards;
    }

    // Moves the cards one after the other to x, or to their own positions in the row if x is null.
    void MoveCards(const std::vector<int>& cards, std::optional<float> x, float duration) {
        for (size_t i = 0; i < cards.size(); ++i)
            Card(cards[i])->SetTarget(x.value_or(XInRow(cards[i])), duration,
                                      i + 1 < cards.size() ? cards[i + 1] : -1);
        if (!cards.empty()) Card(cards[0])->PlayTween(/*secondsUntilEvent=*/m_gridValue->m_delayTime);
    }
    // Called m_delayTime after this card has started to move, or when the chosen card has reached the middle.
    void StartNextCard(int32_t card) {
        int next = Card(card)->NextIndex();
        if (next >= 0) return Card(next)->PlayTween(/*secondsUntilEvent=*/m_gridValue->m_delayTime);
        if (m_uiType == ActivityUIType::Quit) CloseFrame();
        if (m_uiType == ActivityUIType::Choose && card == m_chosen) Card(card)->FadeOut();
    }

    // The other cards leave to both sides. The chosen one moves to the middle and fades out; then
    // OpenTarget() is called.
    void OnCardTapped(int32_t chosen) {
        if (m_uiType != ActivityUIType::Start) return;  // the cards are leaving already
        m_uiType = ActivityUIType::Choose;
        m_chosen = chosen;
        MoveCards(InView(0, chosen), LeftOfScreen(), m_gridValue->m_normalQuitTime);
        MoveCards(InView(chosen + 1, m_grid_con->ChildCount()), RightOfScreen(),
                  m_gridValue->m_normalQuitTime);
        float middle = (ScreenWidth() - ActivityComponent::width) / 2 - m_grid_con->X();
        Card(chosen)->SetTarget(middle, m_gridValue->m_chooseQuitTime, /*next=*/-1);
        Card(chosen)->PlayTween(/*secondsUntilEvent=*/m_gridValue->m_chooseQuitTime);
    }
    Weak<ActivityComponent> Card(int index) const { return m_grid_con->GetChild<ActivityComponent>(index); }

    void OpenTarget(int32_t chosen) {
        if (m_uiType != ActivityUIType::Choose) return;  // the player has closed the window meanwhile
        CloseFrame();
        auto& activity = m_activity_data->baseinfos(chosen);
        constexpr int32_t windowTarget = 0;
        if (activity.targettype() != windowTarget) return;
        // One window; or two, separated by a comma: before and after the start of the activity.
        auto names = JsonUtil::StringToStringArray(activity.targetprefab(), ',');
        bool hasStarted = activity.stage() == 1;  // otherwise 0
        auto name = names.empty() ? "" : hasStarted ? names.back() : names.front();
        if (!UILogicMapper::AllWindows().contains(name))
            return DebugUtil::LogError("activity ", activity.id(), ": no window ", name);
        // The pointer to the activity keeps the whole list alive.
        UIEvent::ShowUIEventWithParam(
            {.UIName = name, .Param = std::shared_ptr<const ActivityBaseInfo>(m_activity_data, &activity)});
    }

    void Quit() {
        m_uiType = ActivityUIType::Quit;
        auto cards = InView(0, m_grid_con->ChildCount());
        MoveCards(cards, LeftOfScreen(), moveTime);
        if (cards.empty()) CloseFrame();
    }

    static constexpr float moveTime = 0.35f;  // duration of a card's move, in seconds
    Weak<GameUIContainer> m_grid_con = Make<GameUIContainer>("Panel:grid");  // the row of cards
    Weak<GridValue> m_gridValue = m_grid_con->gameObject()->Get<GridValue>();
    Weak<GameUIComponent> m_leftPoint_tran = Make<GameUIComponent>("leftPoint"),
                          m_emptyListText = Make<GameUIComponent>("nothing");
    Weak<GameUIEffect> m_GameEffect = Make<GameUIEffect>("UI_huodong_rukou");  // a glow behind the cards
    std::shared_ptr<const SCActivityBaseListResponse> m_activity_data;
    ActivityUIType m_uiType = ActivityUIType::None;
    int32_t m_chosen = -1;
    float m_dragged = 0;  // distance of the current drag, to the right
};
REGISTER_WINDOW(ActivityUILogic, "UI_activities_3.prefab")

}  // namespace
}  // namespace QuarinGame
