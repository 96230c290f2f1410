// Dialogues, with the real game server.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/db/SQLiteHelper.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/TalkEvents.h"
#include "game/story/TalkUIHelper.h"
#include "main/MainScreenNavigator.h"
#include "net/MessageHandler.h"
#include "platform/canvas/Canvas.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

const std::string talk = "UI_castchat_1", reward = "UI_castchat_2";

struct Talk : testing::Test {
    ClientStage stage;

    void Begin(int64_t id) {
        stage.EnterCityAndCollectReward();
        Start(id);
    }
    void Start(int64_t id) {
        TalkUIHelper::OnStartTalk(id);
        stage.WaitFor(talk);
        stage.WaitUntilGone("UI_Loading_1");
    }
    bool IsShown(const std::string& id) { return stage.Find(talk, id)->IsActive(); }
    // The text of the current line.
    std::string Line() {
        std::string side = IsShown("Panel_left") ? "Panel_left" : "Panel_right";
        return stage.Text(talk, side + (IsShown(side + ":Text") ? ":Text:content" : ":Image:content"));
    }
    void Next() {
        stage.Tap(talk, "Button_skip");
        stage.Run(0.5f);
    }
    // Only for dialogues without questions.
    void SkipTo(int line) {
        for (int i = 1; i < line; ++i) Next();
    }
    void Answer(int index) {
        stage.Tap(talk, "Panel_right:Image:Panel_text:Toggle_" + std::to_string(index));
        stage.Run(0.5f);
    }
};

TEST_F(Talk, LeadsThroughItsAnswersToItsRewardAndTheCity) {
    stage.EnterCityAndCollectReward();
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_1");
    stage.WaitFor("UI_archives_1");
    Start(102);
    EXPECT_THAT(stage.Windows(), ElementsAre(talk));
    EXPECT_THAT(Line(), testing::HasSubstr("I saw nothing"));
    stage.Tap(talk, "Panel_right:Text");
    stage.Run(0.5f);
    EXPECT_EQ(Line(), "You did not see a long coat?");
    EXPECT_FALSE(IsShown("Panel_right"));
    Next();
    EXPECT_FALSE(IsShown("Panel_right:Image:Panel_text:Toggle_2")) << "there are two answers";

    Answer(0);
    EXPECT_THAT(Line(), testing::StartsWith("A sugar jar"));
    Answer(0);
    EXPECT_THAT(Line(), testing::StartsWith("He pays for his soup"));
    Answer(1);
    EXPECT_THAT(Line(), testing::StartsWith("Take its sugar jar"));
    Answer(0);
    EXPECT_THAT(Line(), testing::StartsWith("Sugar, more sugar"));
    Next();
    EXPECT_EQ(Line(), "So that is what I did not see.") << "the reply to the other answer is skipped";
    Next();
    stage.WaitFor("UI_mainpanel_1");
    stage.WaitUntilGone("UI_Loading_1");
    EXPECT_THAT(stage.Windows(), Not(Contains(talk)));
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_archives_1"))) << "the city is shown, not the former tab";
    stage.Tap(reward, "Button");
    stage.WaitUntilGone(reward);
    for (int64_t evidence : {10102, 10101}) {  // the jar, and what was in it
        auto* held = GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(evidence);
        ASSERT_TRUE(held) << evidence;
        EXPECT_EQ(held->count, 1) << evidence;
    }
}

TEST_F(Talk, QuestionsContinueOnlyByAnAnswer) {
    Begin(103);
    auto question = Line();
    std::vector<std::string> sounds;
    EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio =
        Bind(nullptr, [&](const std::string& sound, Platform::Weak<Platform::SceneObject>) {
            sounds.push_back(sound);
            return Platform::Weak<Platform::AudioSource>();
        });
    Next();
    stage.Tap(talk, "Panel_left:Image:content");
    stage.Run(0.5f);
    EXPECT_EQ(Line(), question);
    EXPECT_THAT(sounds, ElementsAre("task_next", "task_next"));
}

TEST_F(Talk, AnswersTakeATapAtOnceButNotADoubleTap) {
    Begin(102);
    Next();
    stage.Tap(talk, "Button_skip");
    stage.Run(0.1f);
    auto answer = AutoPlayer::CentreOf(*stage.Find(talk, "Panel_right:Image:Panel_text:Toggle_0"));
    stage.TapAt(answer);
    stage.Run(0.1f);
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10204"));
    stage.TapAt(answer);
    stage.Run(0.5f);
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10204")) << "the reply is a question, too";
}

// The third answer is the right one.
TEST_F(Talk, WrongAnswersLeadToTheOtherAnswers) {
    Begin(103);
    auto answer = [this](int index) {
        stage.Tap(talk, "Panel_left:Image:Panel_text:Toggle_" + std::to_string(index));
        stage.Run(0.5f);
    };
    for (auto [index, reply] : {std::pair(3, "talk.10314"), {0, "talk.10311"}, {1, "talk.10313"}}) {
        answer(index);
        EXPECT_EQ(Line(), LocalizeModule::GetString(reply));
    }
    Next();
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10301"));
    ReturnToMainScreen(stage);

    Start(103);
    ReturnToMainScreen(stage);
    EXPECT_THAT(stage.Windows(), Not(Contains(talk))) << "going home finds the right answer, too";
}

TEST_F(Talk, ATapTooManyAtTheEndDoesNothing) {
    Begin(113);
    SkipTo(3);
    auto arrow = AutoPlayer::CentreOf(*stage.Find(talk, "Button_skip"));
    Next();
    stage.WaitFor("UI_Loading_1");
    ASSERT_TRUE(stage.Until([] { return !EngineCore::FrameMgr::Instance().IsOpen(UIDefine::UI_Loading); }));
    stage.Run(0.4f);
    stage.TapAt(arrow);
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_mail_1")));
    stage.TapAt(arrow);
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), Contains("UI_mail_1")) << "a later tap counts";
}

TEST_F(Talk, StaysOpenUntilTheServerConfirmsItsEnd) {
    Begin(100);
    SkipTo(3);
    std::vector<std::string> requests;
    NetWorkEvents::SendMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) {
        requests.emplace_back(request->GetDescriptor()->name());
    });
    auto receive = [](const SCChatFinishResponse& reply) {
        EngineCore::MessageHandler::Call(1844, std::make_shared<const SCChatFinishResponse>(reply));
    };
    Next();
    SCChatFinishResponse refusal;
    refusal.mutable_status()->set_code(1);
    receive(refusal);
    stage.Run(0.5f);
    EXPECT_THAT(stage.Windows(), ElementsAre(talk));
    Next();
    EXPECT_THAT(requests, ElementsAre("CSChatFinishRequest", "CSChatFinishRequest"));
    receive({});
    stage.WaitUntilGone(talk);
}

TEST_F(Talk, DoesNotStartWithoutARowOrLines) {
    stage.EnterCityAndCollectReward();
    ExpectErrorLine("talk id not exits : 999");
    TalkUIHelper::OnStartTalk(999);
    SQLiteHelper::ExecuteQuery(
        "create temp table conf_ChatItem as select * from main.conf_ChatItem where chatId <> 101")
        ->Read();
    ExpectErrorLine("talk has no lines : 101");
    TalkUIHelper::OnStartTalk(101);
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), Contains("UI_mainpanel_1"));
}

TEST_F(Talk, CentresItsRewards) {
    stage.EnterCityAndCollectReward();
    struct {
        std::vector<int64_t> ids;
        std::vector<Platform::Vec2> places;
    } cases[] = {
        {{10101}, {{0, 38}}},
        {{10101, 10102, 10103}, {{-106, 130}, {106, 130}, {0, -54}}},
        {{10101, 10102}, {{-106, 38}, {106, 38}}},
        {{10101, 999, 10103, 10102}, {{-106, 130}, {}, {-106, -54}, {106, -54}}},
    };
    for (auto& [ids, places] : cases) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = reward + ".prefab", .Param = std::make_shared<TalkRewardData>(TalkRewardData{ids})});
        stage.WaitFor(reward);
        stage.Run(1);
        for (size_t i = 0; i < 4; ++i) {
            auto slot = stage.Find(reward, "Panel:Image0" + std::to_string(i));
            ASSERT_EQ(slot->IsActive(), i < ids.size() && ids[i] != 999) << ids.size() << " " << i;
            if (!slot->IsActive()) continue;
            EXPECT_TRUE(Platform::Near(slot->GetRect()->AnchoredPosition(), places[i]));
        }
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(reward + ".prefab");
        stage.WaitUntilGone(reward);
    }
}

}  // namespace
