#include "client/Above.h"
#include "engine/kernel/TimeModule.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/StoryEvents.h"
#include "game/guide/GuidTools.h"
#include "game/story/ChapterSystem.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using Platform::Bind;
namespace Entry = GameEvents::UIEvents::UI_GameEntry_Event;

namespace {

// A case that was just closed opens by itself on its report, once the player has put away his pay and
// whatever else it has earned him. Whoever has gone on meanwhile finds it when he opens the case file.
class NewReport final : public Platform::Object {
public:
    void OnDone(const Platform::Weak<ChapterInfo>&) { Wait(); }

private:
    void Wait() {
        constexpr float pause = 1;  // seconds, in which a new level comes
        auto& time = EngineCore::TimeModule::Instance();
        time.RemoveTimeaction(Bind<&NewReport::Open>(this));
        time.SetTimeout(Bind<&NewReport::Open>(this), pause);
    }
    void Open() {
        auto chapters = ChapterSystem::Mine();
        bool isInCity = Entry::GetCurrentGameEntryUI && Entry::GetCurrentGameEntryUI() == UIDefine::UI_CITY;
        if (!chapters || !chapters->HasNewReport() || !isInCity) return;
        if (!GuidTools::IsAtHome()) return Wait();
        Entry::OnOpenPanel(UIDefine::UI_CHAPTER);
    }
};

const AtStart serve([] {
    static auto report = Platform::Make<NewReport>();
    GameEvents::ChapterEvents::OnDoneChapter += Bind<&NewReport::OnDone>(report.Get());
});

}  // namespace
}  // namespace QuarinGame
