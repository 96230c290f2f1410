#include <algorithm>
#include <array>

#include "client/services/Analytics.h"
#include "client/services/BaseViewComponet.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "config/tables/PropTables.h"
#include "config/tables/StoryTables.h"
#include "events/AudioEvents.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "events/game/LoadingEvents.h"
#include "events/game/SceneEvents.h"
#include "events/game/TalkEvents.h"
#include "game/story/TalkUIHelper.h"
#include "game/story/TaskSystem.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "platform/canvas/Text.h"
#include "ui/toolkit/EventTriggerListener.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using namespace GameEvents::UIEvents::UI_Talk_Event;
using Platform::Bind;

namespace {

using enum ConfChatItem::JumpType;

// The window of a dialogue ("talk" or "chat") shows one line at a time, in the order of the table
// ConfChatItem. A line can be a question to the player. Each answer leads to another line. These "answer
// lines" follow the question in the table, but only the one for the chosen answer is shown.

// Taps raise the event OnTalkChoose with the id of the line to show, or with one of these. followingLine
// means the next one in the table.
constexpr int64_t endOfDialogue = 0, followingLine = -1;

// One side of the window, left or right: a speaker with their current line (or "part"). If it is a question,
// its jumpcontens are up to four answers, texts or pictures, and its jumpids the ids of the answer lines.
class TalkPartUIComponent final : public GameUIComponent {
public:
    void setData(const ConfChatItem& line) {
        m_partdata = line;
        m_icon_tex->SetTextureName(line.icon);
        m_textRoot_obj->SetVisible(line.jumptype == Plain);
        m_chooseRoot_obj->SetVisible(line.jumptype != Plain);
        m_textPanel_obj->SetVisible(line.jumptype == AskWithTexts);
        m_imgPanel_obj->SetVisible(line.jumptype == AskWithPictures);
        auto content = LocalizeModule::GetString(line.content);
        if (line.jumptype != Plain) {
            m_chooseContent_lab->SetText(content);
            return ShowAnswers();
        }
        m_noContent_lab->SetText(content);  // the label of plain text
        auto bubble = m_textRoot_obj->Widget();
        constexpr float padding = 45;  // above and below the text, together
        bubble->SetSizeDelta({bubble->SizeDelta().x, m_noContent_lab->Label()->PreferredHeight() + padding});
    }
    // Call when the player taps to continue. At a question, only plays the sound: the player must answer.
    void NextLine() {
        AudioEvents::PlayEffectAudio(GameCustomAudioKey::task_next, {});
        if (m_partdata.jumptype == Plain) OnTalkChoose(followingLine);
    }

private:
    static constexpr size_t MaxChooseNum = 4;

    // An answer is either a text or a picture.
    struct Answer {
        Weak<GameButton> button;
        Weak<GameLabel> m_ask_lab;  // null for a picture
        Weak<GameImage> m_ask_img;  // null for a text
    };
    using Answers = std::array<Answer, MaxChooseNum>;

    void OnInit() override {
        auto next = Bind<&TalkPartUIComponent::NextLine>(this);
        // The two bubbles have no click sound, because NextLine() plays one.
        m_textRoot_obj->ClickSound = "";
        m_textRoot_obj->AddClickCallBack(next);
        m_chooseRoot_obj->ClickSound = "";
        m_chooseRoot_obj->AddClickCallBack(next);
        for (size_t i = 0; i < MaxChooseNum; ++i) {
            auto name = "Toggle_" + std::to_string(i);
            auto& text = m_text_toggle[i];
            text.button = m_textPanel_obj->Make<GameButton>(name);
            text.m_ask_lab = text.button->Make<GameLabel>("Label");
            auto& picture = m_img_toggle[i];
            picture.button = m_imgPanel_obj->Make<GameButton>(name);
            picture.m_ask_img = picture.button->Make<GameImage>("Image");
            for (auto* answer : {&text, &picture}) {
                answer->button->ClickSound = "";  // Answers are silent.
                answer->button->AddClickCallBack(
                    Bind(this, [this, i](const Weak<SceneObject>&) { Choose(i); }));
            }
        }
    }

    Answers& CurrentAnswers() { return m_partdata.jumptype == AskWithTexts ? m_text_toggle : m_img_toggle; }

    void ShowAnswers() {
        auto& contents = m_partdata.jumpcontens;
        // More answers than buttons are an error in the table. Then none is shown.
        size_t count = contents.size() > MaxChooseNum ? 0 : contents.size();
        for (size_t i = 0; i < MaxChooseNum; ++i) {
            auto& answer = CurrentAnswers()[i];
            answer.button->SetVisible(i < count);
            if (i >= count) continue;
            if (answer.m_ask_lab)
                answer.m_ask_lab->SetText(LocalizeModule::GetString(contents[i]));
            else
                answer.m_ask_img->SetSprite(contents[i]);
        }
        // Ignore the second tap of a double tap on an answer. Otherwise it would also answer the next
        // question, which has the same buttons.
        KXGUI::EventTriggerListener::ResetForReuse(*m_chooseRoot_obj->gameObject());
    }

    void Choose(size_t index) {
        if (m_partdata.jumptype == Plain || index >= m_partdata.jumpids.size()) return;
        // A copy, because the handlers of the event replace m_partdata.
        int64_t line = m_partdata.jumpids[index];
        OnTalkChoose(line);
    }

    Weak<GameTexture> m_icon_tex = Make<GameTexture>("icon");
    // The bubble for plain text, and the one for a question with its answers. Only one of them is visible.
    Weak<GameButton> m_textRoot_obj = Make<GameButton>("Text"), m_chooseRoot_obj = Make<GameButton>("Image");
    Weak<GameLabel> m_noContent_lab = m_textRoot_obj->Make<GameLabel>("content"),
                    m_chooseContent_lab = m_chooseRoot_obj->Make<GameLabel>("content");
    Weak<GameUIComponent> m_textPanel_obj = m_chooseRoot_obj->Make<GameUIComponent>("Panel_text"),
                          m_imgPanel_obj = m_chooseRoot_obj->Make<GameUIComponent>("Panel_image");
    Answers m_text_toggle, m_img_toggle;
    ConfChatItem m_partdata{};  // the current line
};

struct TalkData {
    const ConfChat* chatData;
    std::vector<ConfChatItem> partData;  // all lines, in the order of the table
};

// The window. Its parameter is the dialogue's key in ConfChat. After the last line, it waits for the server's
// reply, shows the rewards and closes.
class TalkSceneUILogic final : public BaseViewComponetLogic {
    void OnInit() override {
        // Up to four props can be shown with a line, each in a frame.
        for (int i = 0; i < 4; ++i) {
            auto frame = Make<GameImage>("bgImg:ImageBG_" + std::to_string(i));
            frame->SetVisible(false);
            m_bg_img[i] = frame;
            m_article_img[i] = frame->Make<GameImage>("Image_" + std::to_string(i));
        }
        m_btnNext->ClickSound = "";  // NextLine() plays a sound.
        m_btnNext->AddClickCallBack(Bind([](const Weak<SceneObject>&) { OnTalkNextPart(); }));
    }

    void OnShow(const Value& param) override {
        WhileShown(OnTalkChoose, Bind<&TalkSceneUILogic::EventChoose>(this));
        // Only the current speaker's side may handle this event. If both did, a tap could skip a line.
        WhileShown(OnTalkNextPart, Bind(this, [this] {
                       if (m_speaker) m_speaker->NextLine();
                   }));
        Replies::ListenWhileShown<&TalkSceneUILogic::OnRes>(this);
        if (param.HoldsInteger()) InitData(param.Integer());
        setPartData();
    }

    void OnHide() override {
        m_talkdata.reset();
        m_currentIndex = -1;
        m_chooseID.clear();
        // The dialogue may have completed a task. Ask the server at once, without waiting for the next ping.
        if (auto system = TaskSystem::Mine())
            system->SyncTaskDetailInfo(/*occasion=*/TaskSystem::afterTalkOrComic);
    }

    void InitData(int64_t id) {
        auto* chat = ConfChat::Get(id);
        if (!chat) return DebugUtil::LogError("chat data is not exist");
        m_talkdata = {chat, {}};
        ConfChatItem::GetConfig("chatId", id, m_talkdata->partData);
        PreLoad();
    }

    // Loads the pictures of all speakers. This is stage 2 of the loading screen, which waits for it.
    void PreLoad() {
        // One more than the pictures, for the call at the end: the count must not reach 0 before all pictures
        // are requested, even if each of them loads at once.
        auto pending = std::make_shared<size_t>(m_talkdata->partData.size() + 1);
        auto onLoaded = [pending] {
            if (--*pending == 0) UIEvents::UI_Loading_Event::OnLoadingState(/*stage=*/2, /*done=*/true);
        };
        for (auto& line : m_talkdata->partData) {
            bool hasExtension = line.icon.find(".png") != std::string::npos;
            ResourceEvent::PreloadAssetEvent(hasExtension ? line.icon : line.icon + ".png",
                                             Bind(this, onLoaded));
        }
        onLoaded();
    }

    // Shows the following line in the table, or ends the dialogue after the last one.
    void setPartData() {
        if (!m_talkdata) return;
        auto& lines = m_talkdata->partData;
        size_t next = m_currentIndex + 1;
        // Skip answer lines: EventChoose() shows the chosen one. m_chooseID has those of all questions so
        // far, in the order of the table.
        for (int64_t answerLine : m_chooseID)
            if (next < lines.size() && lines[next].id == answerLine) ++next;
        if (next >= lines.size()) return TalkOver();
        m_currentIndex = static_cast<int>(next);
        setPartData(lines[next]);
    }

    void setPartData(const ConfChatItem& line) {
        for (int64_t answerLine : line.jumpids)
            if (std::find(m_chooseID.begin(), m_chooseID.end(), answerLine) == m_chooseID.end())
                m_chooseID.push_back(answerLine);
        for (size_t i = 0; i < m_bg_img.size(); ++i) {
            if (i >= line.propids.size()) {
                m_bg_img[i]->SetVisible(false);
            } else if (auto* prop = ConfProp::Get(line.propids[i])) {
                m_article_img[i]->SetSprite(prop->icon);
                m_bg_img[i]->SetVisible(true);
            }
        }
        PlaceProps(line);
        m_speaker = line.iconPosition == 0 ? m_leftPartUI : m_rightPartUI;
        auto otherSide = line.iconPosition == 0 ? m_rightPartUI : m_leftPartUI;
        if (otherSide->CachedVisible()) otherSide->SetVisible(false);
        if (!m_speaker->CachedVisible()) m_speaker->SetVisible(true);
        m_speaker->setData(line);
        // Players may tap quickly through plain lines ("pages"). This excludes the first line: a quick tap
        // there was meant for the previous window.
        if (m_currentIndex > 0 && line.jumptype == Plain) Platform::EventSystem::OnNewPage();
    }

    // Plain lines leave room for the props in the middle of the window. The bubble of a question covers that,
    // so its props are smaller, and above the speaker.
    void PlaceProps(const ConfChatItem& line) {
        constexpr float speakerX = 204;  // distance of the portrait's middle from the edge of the window
        bool isQuestion = line.jumptype != Plain, isLeft = line.iconPosition == 0;
        auto row = m_props->Widget();
        Platform::Vec2 anchor(!isQuestion ? 0.5f : isLeft ? 0.0f : 1.0f, 0.5f);
        row->SetAnchorMin(anchor);
        row->SetAnchorMax(anchor);
        m_props->SetX(!isQuestion ? 0 : isLeft ? speakerX : -speakerX);
        m_props->SetScale(Platform::Vec3(isQuestion ? 0.55f : 1));
    }

    void EventChoose(int64_t id) {
        if (id == endOfDialogue) return TalkOver();
        if (id < 0) return setPartData();  // followingLine
        if (!m_talkdata) return;
        auto& lines = m_talkdata->partData;
        auto chosen = std::find_if(lines.begin(), lines.end(), [id](auto& line) { return line.id == id; });
        if (chosen == lines.end()) return;
        m_currentIndex = static_cast<int>(chosen - lines.begin());
        setPartData(*chosen);
    }

    void TalkOver() {
        if (!m_talkdata) return;
        int64_t id = m_talkdata->chatData->id;
        OnTalkFinish(id);
        OnScRequest(&CSChatFinishRequest::set_chatid, id);
    }

    void OnRes(const std::shared_ptr<const SCChatFinishResponse>& reply) {
        // A status means an error. Then the window stays open, and the next tap sends the request again.
        MsgStatusCodeUtil::OnError(*reply);  // tells the player why
        if (reply->has_status() || !m_talkdata) return;
        auto& rewards = m_talkdata->chatData->rewards;
        if (!rewards.empty())
            UIEvent::ShowUIEventWithParam(
                {.UIName = UIDefine::UI_TALKREWAR,
                 .Param = std::make_shared<TalkRewardData>(TalkRewardData{rewards})});
        LogEvent(UBSEventKeyName::dialogue_finish);
        SceneEvents::OnLeaveTalkScene();
        CloseFrame();
    }

    Weak<GameUIComponent> m_props = Make<GameUIComponent>("bgImg");
    std::array<Weak<GameImage>, 4> m_bg_img, m_article_img;  // the frames of props, and the props in them
    // The two sides of the window. m_speaker is the one that shows the current line.
    Weak<TalkPartUIComponent> m_leftPartUI = Make<TalkPartUIComponent>("Panel_left"),
                              m_rightPartUI = Make<TalkPartUIComponent>("Panel_right"), m_speaker;
    Weak<GameButton> m_btnNext = Make<GameButton>("Button_skip");  // shows the next line
    std::optional<TalkData> m_talkdata;
    int m_currentIndex = -1;          // of the current line in partData; -1 before the first
    std::vector<int64_t> m_chooseID;  // the ids of the answer lines of all questions so far
};
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(TalkSceneUILogic, "UI_castchat_1.prefab", [] { return Value(101); })

}  // namespace
}  // namespace QuarinGame
