#include "main/Misfits.h"

#include <gmock/gmock.h>

#include "config/db/SQLiteHelper.h"
#include "events/UIEvent.h"
#include "platform/canvas/Text.h"
#include "support/ClientStage.h"
#include "support/Texts.h"
#include "ui/windows/UILogicBase.h"

using namespace QuarinGame;
using testing::IsEmpty;

// Where the longest texts stand in the narrowest places. The next one that an author writes has to fit, too.
TEST(Texts, FitWhereverTheirTableIsShown) {
    ClientStage stage;
    stage.ComeHome();
    struct Place {
        std::string window, tab, label, table, column;
    };
    for (auto& place : std::vector<Place>{
             {"UI_archives_1", "leftBtn:TaskTag", "TaskScrollView:grid[Look Up]:Toggle:Label (1)",
              "conf_Task", "descs"},
             {"UI_bag_1", "", "detail:Image:content", "conf_Prop", "description"},
             {"UI_store_1", "", "detail:Image:content", "conf_Prop", "description"},
             {"UI_ToolTips", "", "Text_detail", "conf_Prop", "description"},
             {"UI_event_start", "", "Image_event:Text", "conf_Event", "descs"},
         }) {
        auto sample = EngineCore::UILogicMapper::AllWindows().at(place.window + ".prefab").sample;
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = place.window, .Param = sample ? sample() : Platform::Value()});
        stage.WaitFor(place.window);
        stage.Run(2);
        if (!place.tab.empty()) stage.Tap(place.window, place.tab);
        stage.Run(1);
        EXPECT_THAT(Misfits(), IsEmpty());
        auto label = stage.Find(place.window, place.label)->GetBelow<Platform::Text>();
        auto table = SQLiteHelper::GetReadFullTable(place.table);
        size_t column = 0;
        while (table->Columns.at(column) != place.column) ++column;
        int texts = 0;
        while (table->Read())
            for (auto& text : InEachLanguage(table->Get<std::string>(column))) {
                label->SetText(text);
                EXPECT_THAT(Misfits(), IsEmpty());
                ++texts;
            }
        EXPECT_GT(texts, 0);
        label->SetText(
            "A text for which there is no room, however one turns it, since it goes on and on, and then on, "
            "until nobody knows any more how it began, and the next line begins where the window ends, and "
            "it still has something to say about the weather in the harbour, and about the gulls.");
        EXPECT_THAT(Misfits(), testing::Contains(testing::StartsWith(place.window))) << place.label;
        label->SetText("");  // some windows stay open behind the next one
    }
}
