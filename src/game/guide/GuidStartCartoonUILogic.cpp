#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "config/tables/GuidTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/game/CartoonEvents.h"
#include "events/game/GuidEvents.h"
#include "game/guide/GuidStartCartoonPages.h"
#include "platform/system/Format.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;
namespace Comic = GameEvents::UIEvents::UI_StartCartoon_Event;

namespace {

// All pages of the comic, which are shown one by one. They belong to three guides ("guid" in names): parts of
// the tutorial, which follow one another. "Capter" means the whole comic, not a chapter.
class GuidStartCartoonCapter final : public GameUIComponent {
public:
    SafeAction<int /*page, from 1*/, int /*pages*/> OnTurned;

    // Makes TurnPage() continue with the first page of this guide. typeValue is the index of that page.
    void StartAt(const ConfGuidNew& guide) {
        m_CurrentIndex = static_cast<int>(Platform::ParseInteger(guide.typeValue).value_or(0));
        m_guidID = guide.id;
    }
    void ShowStartPage() {
        for (auto& page : m_pages) page->SetVisible(false);  // even if TurnPage() finds no page to show
        TurnPage();
    }
    void TurnPage() {
        int count = static_cast<int>(m_pages.size());
        if (m_CurrentIndex >= count) return;
        for (auto& page : m_pages) page->SetVisible(false);
        auto page = m_pages[m_CurrentIndex++];
        int pageNumber = PageNumber();
        page->Open(m_guidID, /*isLastPage=*/pageNumber == count);
        if (pageNumber == policeStationPage)
            TimeModule::Instance().SetTimeout(Bind<&GuidStartCartoonCapter::Knock>(this), knockDelay);
        OnTurned(pageNumber, count);
    }

private:
    // Numbers of special pages, counted from 1.
    static constexpr int portraitPage = 3, policeStationPage = 6, namePage = 8;
    static constexpr float knockDelay = 1;  // seconds after the police station page has appeared

    void OnInit() override {
        for (int i = 1; i <= static_cast<int>(gameObject()->ChildCount()); ++i) {
            auto name = "Panel_" + std::to_string(i);
            if (i == portraitPage)
                m_pages.push_back(Make<GuidStartCartoonPortraitPage>(name));
            else if (i == namePage)
                m_pages.push_back(Make<GuidStartCartoonNamePage>(name));
            else
                m_pages.push_back(Make<GuidStartCartoonPage>(name));
        }
    }
    int PageNumber() const { return m_CurrentIndex; }  // of the shown page, counted from 1
    void Knock() {
        if (PageNumber() == policeStationPage)  // The player may have turned the page.
            EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::knock, {});
    }

    std::vector<Weak<GuidStartCartoonPage>> m_pages;
    int m_CurrentIndex = 0;  // index of the next page, which equals the number of the shown one
    int64_t m_guidID = -1;   // guide of the pages that are shown now
};

// The window of the comic for new players. Players who quit continue later at the first page of their guide.
class GuidStartCartoonUILogic final : public UILogicBase {
    void OnInit() override {
        m_Capter->OnTurned = Bind(this, [this](int page, int pages) {
            m_pageLabel->SetText(Platform::Format("{0}/{1}", {page, pages}));
        });
        m_nextBtn->ClickSound = "";
        // The page that is shown handles the tap: it skips an animation, or raises OnNext to turn the page.
        m_nextBtn->AddClickCallBack(Bind(this, [] { Comic::OnNextCapter(); }));
    }
    void OnShow(const Value& guideId) override {
        WhileShown(GameEvents::UI_Guid_Event::OnGuidNewNext, Bind<&GuidStartCartoonUILogic::StartAt>(this));
        WhileShown(Comic::OnNext, Bind<&GuidStartCartoonCapter::TurnPage>(m_Capter.Get()));
        WhileShown(Comic::OnNextBtnVisible, Bind(this, [this](bool on) { m_nextBtn->SetEnable(on); }));
        m_nextBtn->SetEnable(true);
        StartAt(guideId.Integer());
        m_Capter->ShowStartPage();
        LogEvent(UBSEventKeyName::carton_star, {},
                 UBSParams{{UBSParamKeyName::ContentID, guideId.Integer()}});
    }
    void StartAt(int64_t guideId) {
        if (auto* guide = ConfGuidNew::Get(guideId)) m_Capter->StartAt(*guide);
    }

    Weak<GuidStartCartoonCapter> m_Capter = Make<GuidStartCartoonCapter>("guid");
    Weak<GameButton> m_nextBtn = Make<GameButton>("Image_bg_2");
    Weak<GameLabel> m_pageLabel = Make<GameLabel>("Text_pagenumber");
};
// 10000 is the first guide. It serves as a sample parameter for the test that opens every window.
REGISTER_WINDOW(GuidStartCartoonUILogic, "UI_comics_newhand_new.prefab", [] { return Value(10000); })

}  // namespace
}  // namespace QuarinGame
