#include "main/TextOverflows.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <regex>

#include "client/services/LocalizeModule.h"
#include "config/db/SQLiteHelper.h"
#include "config/tables/StoryTables.h"
#include "events/UIEvent.h"
#include "events/game/TalkEvents.h"
#include "platform/canvas/Text.h"
#include "support/ClientStage.h"
#include "support/Texts.h"
#include "ui/windows/UILogicBase.h"

using namespace QuarinGame;
using testing::IsEmpty;

// Puts all texts of a table column, in each language, into the narrowest label in which the game shows them.
// FindTextOverflows() returns a line for each text on the screen that is too long for its label.
TEST(Texts, FitIntoTheNarrowestLabels) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    struct LabelWithTexts {
        std::string window;
        std::string tab;  // tapped first, unless it is empty
        // Path of the label, or of an object that contains it. "grid[task.attic]" is the row of the grid with
        // the text of this key.
        std::string label;
        std::string table;   // can be followed by a condition for its rows
        std::string column;  // has ids of texts in conf_Language
    };
    for (auto& entry : std::vector<LabelWithTexts>{
             {"UI_archives_1", "leftBtn:TaskTag", "TaskScrollView:grid[task.attic]:Toggle:Label (1)",
              "conf_Task", "descs"},
             {"UI_bag_1", "", "detail:Image:content", "conf_Prop", "description"},
             {"UI_store_1", "", "detail:Image:content", "conf_Prop", "description"},
             {"UI_ToolTips", "", "Text_detail", "conf_Prop", "description"},
             {"UI_event_start", "", "Image_event:Text", "conf_Event", "descs"},
             {"UI_event_ingame_1", "", "Panel_left:Image:Text", "conf_EventPhase", "descs"},
             {"UI_event_ingame_2", "", "Text", "conf_EventPhase", "normaFeedback"},
             {"UI_event_ingame_2", "", "Text", "conf_EventPhase", "successFeedback"},
             {"UI_event_ingame_2", "", "Image_Dig:Text (1)", "conf_EventPhase", "normalDialogue"},
             {"UI_event_ingame_2", "", "Image_Dig:Text (1)", "conf_EventPhase", "successDialogue"},
             {"UI_popup_0", "", "Panel_use:content", "conf_MsgCode", "popStr"},
             // Errors and questions that have no table of their own.
             {"UI_popup_0", "", "Panel_use:content",
              "conf_Language where id like 'login.%' or id like 'shop_%' or id like 'recharge_%' or id like "
              "'update.%' or id in ('systen_unusual', "
              "'own_server_missing', 'server_unusual', 'scene_broken', 'loading_FB_X', 'reward.no_room', "
              "'line.no_room', 'UI_ENERGY_buy', 'task_unlock_tips', 'group_unlock_tips', "
              "'map_clock_level_mission', 'facebook.none', 'friend_no_share')",
              "id"},
             {"UI_popup_0", "", "Panel_use:two:btn0",
              "conf_Language where id in ('close_button', 'pause.leave', 'shop_go', "
              "'shop_no', 'login.new_badge', 'reward.ask_again')",
              "id"},
             {"UI_Loading_Sync", "", "waiting:Text",
              "conf_Language where id in ('NETWORK_TIMEOUT', 'Syncing...')", "id"},
             {"UI_playerdetail_1", "", "Panel_creatID:Panel:Text_1",
              "conf_Language where id like '%.newaccount'", "id"},
             {"UI_playerdetail_1", "", "Panel_creatID:Panel:Button (1)",
              "conf_Language where id in ('guest.forget', 'UI.OK')", "id"},
             {"UI_playerdetail_1", "", "Image_right:Panel:Button_share_2",
              "conf_Language where id like '%.facebook'", "id"},
         }) {
        // Makes the parameter with which the window shows sample content. Null if it needs none.
        auto makeParameter =
            EngineCore::UILogicMapper::AllWindows().at(entry.window + ".prefab").makeSampleParameter;
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = entry.window, .Param = makeParameter ? makeParameter() : Platform::Value()});
        stage.WaitFor(entry.window);
        stage.WaitSeconds(2);
        if (!entry.tab.empty()) stage.Tap(entry.window, entry.tab);
        auto labelObject = stage.Find(entry.window, entry.label);
        // The label may be hidden in this state of the window.
        for (auto object = labelObject; object; object = object->Parent()) object->SetActive(true);
        stage.WaitSeconds(1);
        EXPECT_THAT(FindTextOverflows(), IsEmpty()) << "the sample content must fit";
        auto label = labelObject->GetBelow<Platform::Text>();
        auto textIds = SQLiteHelper::ExecuteQuery("select " + entry.column + " from " + entry.table);
        int textCount = 0;
        while (textIds->Read())
            for (auto& text : InEachLanguage(textIds->Get<std::string>(0))) {
                // The game replaces this placeholder by an officer's name.
                label->SetText(std::regex_replace(text, std::regex("<policename>"), "Celeste Harrow"));
                EXPECT_THAT(FindTextOverflows(), IsEmpty());
                ++textCount;
            }
        EXPECT_GT(textCount, 0) << "the query must find texts: " << entry.table;
        // Check that this test would notice an overflow.
        std::string longText;
        for (int i = 0; i < 9; ++i)
            longText += "A text for which there is no room, however one turns it, since it goes on and on. ";
        label->SetText(longText);
        EXPECT_THAT(FindTextOverflows(), testing::Contains(testing::StartsWith(entry.window))) << entry.label;
        label->SetText("");
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(entry.window + ".prefab");
        stage.WaitUntilGone(entry.window);
    }
}

// Shows all lines of all dialogues. A line can be a question: then its bubble has buttons with answers, which
// don't grow with the text.
TEST(Texts, FitIntoSpeechBubbles) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    constexpr int64_t dialogue = 101;  // could be any
    // The window only shows lines of the dialogue with which it was opened. So make a copy of the table in
    // which all lines belong to that one. SQLite prefers temporary tables, so the game reads the copy.
    SQLiteHelper::ExecuteQuery("create temp table conf_ChatItem as select * from main.conf_ChatItem")->Read();
    SQLiteHelper::ExecuteQuery("update temp.conf_ChatItem set chatId = " + std::to_string(dialogue))->Read();
    for (auto* language : {"en_GB.UTF-8", "zh_CN.UTF-8"}) {
        setenv("LC_ALL", language, 1);
        LocalizeModule::InitLocalizeLanguage();
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = "UI_castchat_1", .Param = Platform::Value(dialogue)});
        stage.WaitFor("UI_castchat_1");
        for (int side : {0, 1}) {  // the speaker on the left, then the one on the right
            bool isBubbleOpen = false;
            for (auto* line : ConfChatItem::Array()) {
                if (line->iconPosition != side) continue;
                GameEvents::UIEvents::UI_Talk_Event::OnTalkChoose(line->id);  // shows this line
                if (!isBubbleOpen) stage.WaitSeconds(1);                      // until its animation has ended
                isBubbleOpen = true;
                EXPECT_THAT(FindTextOverflows(), IsEmpty());
            }
        }
    }
}
