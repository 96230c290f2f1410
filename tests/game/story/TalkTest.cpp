// Dialogues ("talks"), with the real game server. A dialogue consists of lines: plain text, or questions with
// answers. "talk.10204" is the language key of line 10204.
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
#include "platform/canvas/Canvas.h"
#include "protocol/StatusCodes.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

const std::string talkWindow = "UI_castchat_1", rewardWindow = "UI_castchat_2", mainScreen = "UI_mainpanel_1";
// Dialogues, as keys of ConfChat. The one with the reward has plain lines and questions.
constexpr int64_t withReward = 102, startsWithQuestion = 103, threePlainLines = 113;

struct Talk : testing::Test {
    ClientStage stage;

    void EnterCityAndStart(int64_t id) {
        stage.EnterCityAndCollectReward();  // the daily reward
        Start(id);
    }
    void Start(int64_t id) {
        TalkUIHelper::OnStartTalk(id);
        stage.WaitFor(talkWindow);
        stage.WaitUntilGone("UI_Loading_1");
    }
    bool IsShown(const std::string& widget) { return stage.Find(talkWindow, widget)->IsActive(); }
    std::string SpeakersSide() { return IsShown("Panel_left") ? "Panel_left" : "Panel_right"; }
    // The text of the current line. Plain lines are in the widget "Text", questions in "Image".
    std::string Line() {
        auto side = SpeakersSide();
        return stage.Text(talkWindow, side + (IsShown(side + ":Text") ? ":Text:content" : ":Image:content"));
    }
    void Next() {  // shows the next line
        stage.Tap(talkWindow, "Button_skip");
        stage.WaitSeconds(0.5f);
    }
    // Call at the first line of a dialogue without questions. Lines count from 1.
    void SkipTo(int line) {
        for (int i = 1; i < line; ++i) Next();
    }
    void Answer(int index) {  // from 0
        stage.Tap(talkWindow, SpeakersSide() + ":Image:Panel_text:Toggle_" + std::to_string(index));
        stage.WaitSeconds(0.5f);
    }
};

TEST_F(Talk, LeadsThroughItsQuestionsToItsRewardAndTheCity) {
    stage.EnterCityAndCollectReward();
    stage.Tap(mainScreen, "Panel_down:grid:Toggle_1");  // the tab with the case files
    stage.WaitFor("UI_archives_1");
    Start(withReward);
    EXPECT_THAT(stage.Windows(), ElementsAre(talkWindow));
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10201"));
    stage.Tap(talkWindow, "Panel_right:Text");  // A tap on the text shows the next line, too.
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10202"));
    EXPECT_FALSE(IsShown("Panel_right")) << "must show only the current speaker";
    Next();
    EXPECT_FALSE(IsShown("Panel_right:Image:Panel_text:Toggle_2")) << "must show only two answers";

    Answer(0);
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10204"));
    Answer(0);
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10205"));
    Answer(1);
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10206"));
    Answer(0);
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10207"));
    Next();
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10209")) << "must skip the line for the other answer";
    Next();
    stage.WaitFor(mainScreen);
    stage.WaitUntilGone("UI_Loading_1");
    EXPECT_THAT(stage.Windows(), Not(Contains(talkWindow)));
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_archives_1")))
        << "must show the city, not the tab that was open before";
    stage.Tap(rewardWindow, "Button");
    stage.WaitUntilGone(rewardWindow);
    for (int64_t reward : {10102, 10101}) {
        auto* bagEntry = GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(reward);
        ASSERT_TRUE(bagEntry) << reward;
        EXPECT_EQ(bagEntry->count, 1) << reward;
    }
}

TEST_F(Talk, RequestsNothingWhenItStarts) {
    stage.EnterCityAndCollectReward();
    std::vector<std::string> requests;
    NetWorkEvents::SendMsg = Bind([&](const NetWorkEvents::Request& request) {
        requests.emplace_back(request->GetDescriptor()->name());
    });
    Start(threePlainLines);
    EXPECT_THAT(requests, testing::IsEmpty()) << "the city is gone, so it needs no list of buildings";
}

TEST_F(Talk, StaysAtAQuestionUntilItIsAnswered) {
    EnterCityAndStart(startsWithQuestion);
    auto question = Line();
    std::vector<std::string> sounds;
    EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio =
        Bind([&](const std::string& sound, Platform::Weak<Platform::SceneObject>) {
            sounds.push_back(sound);
            return Platform::Weak<Platform::AudioSource>();
        });
    Next();
    stage.Tap(talkWindow, "Panel_left:Image:content");  // the text of the question
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(Line(), question);
    EXPECT_THAT(sounds, ElementsAre("task_next", "task_next")) << "each tap must still play its sound";
}

// The two taps hit different places, so they are no double tap. TapAt() taps at once, while Tap() would first
// wait until the answer can be tapped.
TEST_F(Talk, AcceptsAnAnswerAsSoonAsTheQuestionAppears) {
    EnterCityAndStart(withReward);
    Next();
    stage.Tap(talkWindow, "Button_skip");  // shows the first question
    stage.WaitSeconds(0.1f);
    stage.TapAt(AutoPlayer::CentreOf(*stage.Find(talkWindow, "Panel_right:Image:Panel_text:Toggle_0")));
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10204")) << "must show the next question";
}

TEST_F(Talk, ADoubleTapAnswersOnlyOneQuestion) {
    EnterCityAndStart(withReward);
    Next();
    Next();  // shows the first question
    auto answer = AutoPlayer::CentreOf(*stage.Find(talkWindow, "Panel_right:Image:Panel_text:Toggle_0"));
    stage.TapAt(answer);
    stage.WaitSeconds(0.1f);
    const auto nextQuestion = LocalizeModule::GetString("talk.10204");
    EXPECT_EQ(Line(), nextQuestion);
    stage.TapAt(answer);
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(Line(), nextQuestion);
}

TEST_F(Talk, ADoubleTapShowsOnlyOneLine) {
    EnterCityAndStart(startsWithQuestion);
    auto rightAnswer = AutoPlayer::CentreOf(*stage.Find(talkWindow, "Panel_left:Image:Panel_text:Toggle_2"));
    for (auto line : {"talk.10313", "talk.10301"}) {  // the reply to the answer, and the line after it
        stage.TapAt(rightAnswer);
        stage.WaitSeconds(0.3f);
        stage.TapAt(rightAnswer);
        stage.WaitSeconds(1);
        EXPECT_EQ(Line(), LocalizeModule::GetString(line));
    }
}

// The first line is a question. Each wrong answer leads to a line that asks again without that answer.
TEST_F(Talk, RepeatsAQuestionUntilTheAnswerIsRight) {
    EnterCityAndStart(startsWithQuestion);
    struct {
        int answer;
        const char* nextLine;
    } steps[] = {{3, "talk.10314"}, {0, "talk.10311"}, {1, "talk.10313"}};  // The last answer is right.
    for (auto& [answer, nextLine] : steps) {
        Answer(answer);
        EXPECT_EQ(Line(), LocalizeModule::GetString(nextLine));
    }
    Next();  // The ids don't follow the order of the lines.
    EXPECT_EQ(Line(), LocalizeModule::GetString("talk.10301")) << "must skip the lines for the wrong answers";
}

// Scripts and tests use ReturnToMainScreen(), which taps through all windows. Here it has to find the right
// answer.
TEST_F(Talk, CanBeLeftByReturnToMainScreen) {
    EnterCityAndStart(startsWithQuestion);
    ReturnToMainScreen(stage);
    EXPECT_THAT(stage.Windows(), Not(Contains(talkWindow)));
}

// The end of the dialogue opens the main screen, whose mail button lies where the player has just tapped.
TEST_F(Talk, IgnoresATapOnTheMainScreenRightAfterTheLastLine) {
    EnterCityAndStart(threePlainLines);
    SkipTo(3);  // the last line
    auto nextButton = AutoPlayer::CentreOf(*stage.Find(talkWindow, "Button_skip"));
    Next();
    stage.WaitFor("UI_Loading_1");
    ASSERT_TRUE(
        stage.Until([] { return !EngineCore::FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_Loading); }));
    stage.WaitSeconds(0.4f);  // Players who tap quickly through the lines may tap once too often.
    stage.TapAt(nextButton);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_mail_1")));
    stage.TapAt(nextButton);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Contains("UI_mail_1")) << "must accept a later tap";
}

TEST_F(Talk, StaysOpenUntilTheServerConfirmsItsEnd) {
    EnterCityAndStart(threePlainLines);
    SkipTo(3);  // the last line
    std::vector<std::string> requests;
    NetWorkEvents::SendMsg = Bind([&](const NetWorkEvents::Request& request) {
        requests.emplace_back(request->GetDescriptor()->name());
    });

    Next();
    SCChatFinishResponse rejection;
    rejection.mutable_status()->set_code(MsgStatusCodeUtil::CANNOT_WRITE);
    ExpectErrorLine("nothing can be written");
    Receive(rejection);
    stage.WaitFor("UI_popup_0");  // tells the player why
    stage.WaitSeconds(0.5f);
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    stage.WaitUntilGone("UI_popup_0");
    EXPECT_THAT(stage.Windows(), ElementsAre(talkWindow));
    Next();
    EXPECT_THAT(requests, ElementsAre("CSChatFinishRequest", "CSChatFinishRequest"));
    Receive(SCChatFinishResponse());
    stage.WaitUntilGone(talkWindow);
}

TEST_F(Talk, DoesNotStartIfItsRowOrItsLinesAreMissing) {
    stage.EnterCityAndCollectReward();
    ExpectErrorLine("talk id not exits : 999");
    TalkUIHelper::OnStartTalk(999);
    // The temporary table hides the original one.
    SQLiteHelper::ExecuteQuery(
        "create temp table conf_ChatItem as select * from main.conf_ChatItem where chatId <> 101")
        ->Read();
    ExpectErrorLine("talk has no lines : 101");
    TalkUIHelper::OnStartTalk(101);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Contains(mainScreen));
}

TEST_F(Talk, DoesNotCoverThePropsOfAQuestion) {
    stage.EnterCityAndCollectReward();
    // The temporary table hides the original one, in which no line has props.
    SQLiteHelper::ExecuteQuery("create temp table conf_ChatItem as select * from main.conf_ChatItem")->Read();
    const std::string prop = "0100000000000000";
    SQLiteHelper::ExecuteQuery("update temp.conf_ChatItem set propids = x'04000000" + prop + prop + prop +
                               prop + "'")
        ->Read();
    auto edgeOf = [this](const std::string& widget, bool isRight) {
        constexpr size_t lowerLeft = 0, upperRight = 2;
        return stage.Find(talkWindow, widget)->GetRect()->WorldCorners()[isRight ? upperRight : lowerLeft].x;
    };
    for (bool isOnTheRight : {false, true}) {
        SQLiteHelper::ExecuteQuery(isOnTheRight ? "update temp.conf_ChatItem set iconPosition = 1"
                                                : "update temp.conf_ChatItem set iconPosition = 0")
            ->Read();
        Start(startsWithQuestion);
        stage.WaitSeconds(1);
        ASSERT_TRUE(IsShown("bgImg:ImageBG_3"));
        if (isOnTheRight)
            EXPECT_GT(edgeOf("bgImg:ImageBG_0", /*isRight=*/false), edgeOf("Panel_right:Image", true));
        else
            EXPECT_LT(edgeOf("bgImg:ImageBG_3", /*isRight=*/true), edgeOf("Panel_left:Image", false));
        ReturnToMainScreen(stage);
    }
}

TEST_F(Talk, CentresItsRewardsAndLeavesGapsForUnknownOnes) {
    stage.EnterCityAndCollectReward();
    constexpr int64_t unknown = 999;
    struct {
        std::vector<int64_t> rewards;
        std::vector<Platform::Vec2> positions;  // one for each reward; {} for the unknown one
    } cases[] = {
        {{10101}, {{0, 38}}},
        {{10101, 10102, 10103}, {{-106, 130}, {106, 130}, {0, -54}}},
        {{10101, 10102}, {{-106, 38}, {106, 38}}},
        {{10101, unknown, 10103, 10102}, {{-106, 130}, {}, {-106, -54}, {106, -54}}},
    };
    for (auto& [rewards, positions] : cases) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = rewardWindow + ".prefab",
             .Param = std::make_shared<TalkRewardData>(TalkRewardData{rewards})});
        stage.WaitFor(rewardWindow);
        stage.WaitSeconds(1);
        for (size_t i = 0; i < 4; ++i) {
            auto slot = stage.Find(rewardWindow, "Panel:Image0" + std::to_string(i));
            ASSERT_EQ(slot->IsActive(), i < rewards.size() && rewards[i] != unknown)
                << "slot " << i << " of " << rewards.size() << " rewards";
            if (!slot->IsActive()) continue;
            EXPECT_TRUE(Platform::Near(slot->GetRect()->AnchoredPosition(), positions[i]));
        }
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(rewardWindow + ".prefab");
        stage.WaitUntilGone(rewardWindow);
    }
}

}  // namespace
