#include "main/Story.h"

#include <SDL2/SDL_keyboard.h>

#include <algorithm>
#include <functional>
#include <map>
#include <stdexcept>

#include "client/player/GuidNewManager.h"
#include "config/tables/CityTables.h"
#include "game/story/ChapterSystem.h"
#include "main/AutoPlayer.h"
#include "main/Diary.h"
#include "main/Errands.h"
#include "main/FindHouse.h"
#include "main/FindThing.h"
#include "main/JoinPieces.h"
#include "main/OrderPanels.h"
#include "main/SendOfficer.h"
#include "main/SetOut.h"
#include "main/WayHome.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/PointerEvent.h"

namespace QuarinGame {

using namespace Platform;

namespace {

constexpr const char* main = "UI_mainpanel_1";

// Reads the newcomer comic with the first portrait and the name "Ada".
bool TurnFirstPages(AutoPlayer& player) {
    const std::string comic = "UI_comics_newhand_new", name = "Panel_8:Panel (1):RawImage:InputField";
    if (!player.IsShown(comic)) return false;
    if (player.TryTap(comic, "Panel_3:Panel:grid[0]:sure")) return true;
    if (player.TryTap(comic, name)) {
        PointerInput::Key(SDLK_a, KMOD_CTRL);  // replaces an old name
        player.Type("Ada");
    }
    const Vec2 besideThePictures{20, 20};
    auto hits = EventSystem::HitsAt(besideThePictures);
    if (hits.empty() || !hits[0].object->IsBelow(player.Find(comic, "").Get())) return false;
    player.TapAt(besideThePictures);
    return true;
}

// Continues a paused game.
bool Stay(AutoPlayer& player) { return player.TryTap("UI_sence_pause", "Button_continue"); }

bool OpenHouse(AutoPlayer& player) {
    const std::string house = "UI_unlockbuilding_animate";
    return player.CanTap(house, "btn_unlock") &&
           player.Number(house, "btn_unlock:Image:cash_single:Text") <= Coins(player) &&
           player.TryTap(house, "btn_unlock");
}

// Don't look for the pause button: the first search has none.
bool Search(AutoPlayer& player) {
    if (!player.IsShown("UI_sence_1") || !EventSystem::HitsAt(Camera::screenSize / 2.0f).empty())
        return false;
    FindThing(player);
    return true;
}

bool Join(AutoPlayer& player) {
    if (!player.CanTap("UI_jigsaws_1", "Button_pause")) return false;
    JoinPieces(player);
    return true;
}

// Each function handles one kind of game or window. It returns false if that isn't in front.
constexpr struct {
    const char* deed;
    bool (*play)(AutoPlayer&);
} plays[] = {{"turns the first pages", TurnFirstPages},
             {"stays", Stay},
             {"opens a house", OpenHouse},
             {"sets out", SetOut},
             {"searches", Search},
             {"joins pieces", Join},
             {"orders panels", OrderPanels},
             {"sends an officer", SendOfficer}};

class StoryPlayer {
public:
    explicit StoryPlayer(AutoPlayer& player) : m_player(player), m_diary(player, "story"), m_way(player) {}

    void Play(int cases) {
        constexpr int patience = 3000;  // actions without a new lesson or task
        try {
            for (int deeds = 0; !IsClosed(cases) && !FrameLoop::quitRequested; ++deeds) {
                if (HasComeFurther()) deeds = 0;
                if (deeds == patience) throw std::runtime_error("nothing leads on");
                Go();
            }
        } catch (const std::runtime_error& error) {
            throw std::runtime_error(error.what() + m_diary.Circumstances());
        }
    }

private:
    static bool IsClosed(int cases) {
        auto chapters = ChapterSystem::Mine();
        if (!chapters || chapters->OpenChapterCount() == 0) return false;
        auto all = chapters->PlayerChapterSet();
        auto closed = std::count_if(all.begin(), all.end(),
                                    [](auto& one) { return one->ChapterStatus == ChapterStatus::DONE; });
        return closed >= (cases > 0 ? cases : chapters->OpenChapterCount());
    }

    struct Task {
        std::string name;
        bool isDone = false;  // its reward can be taken
    };
    std::vector<Task> Tasks() const {
        std::vector<Task> tasks;
        for (auto& row : m_player.Find(main, "ScrollView:Viewport:Content")->Children())
            if (row->IsActive())
                tasks.push_back({row->Find("Text")->Get<Platform::Text>()->GetText(),
                                 row->Find("Button_gift")->IsActive()});
        return tasks;
    }
    bool HasComeFurther() {
        if (!m_player.IsShown(main)) return false;
        std::vector<std::string> now;
        for (auto& task : Tasks()) now.push_back(task.name + (task.isDone ? " is done" : ""));
        for (int lesson = 0; lesson <= 16; ++lesson)
            if (GuidNewManager::Instance().GetProgressByIndex(lesson)) now.push_back(std::to_string(lesson));
        if (now == m_reached) return false;
        m_reached = std::move(now);
        m_tries.clear();
        return true;
    }

    // Does one action. Waits if none is possible yet.
    void Go() {
        constexpr int longest = 180;  // in seconds; enough for a scene to load
        // On a slow connection, what the tutorial points at next may need some seconds to appear.
        constexpr int untilNewsHasCome = 5;
        bool followedGuide = std::exchange(m_followsGuide, false);
        for (int quiet = 0; quiet < longest; ++quiet) {
            m_player.Run(1);
            try {
                m_followsGuide = Did("heeds the guide", m_way.HeedGuide());
                if (m_followsGuide || PlayOn()) return;
                if (followedGuide && quiet < untilNewsHasCome) continue;
                if (Did("closes what lies in front", m_way.CloseFront())) return;
                if (m_way.IsThere() && quiet >= untilNewsHasCome) return Choose();
            } catch (const std::runtime_error& error) {
                // The game has ended meanwhile, or another window has opened in front.
                return m_diary.Note(error.what());
            }
        }
        throw std::runtime_error("nothing can be tapped");
    }
    bool Did(const std::string& deed, bool isDone) {
        if (isDone) m_diary.Note(deed);
        return isDone;
    }
    bool PlayOn() {
        return std::any_of(std::begin(plays), std::end(plays),
                           [this](auto& one) { return Did(one.deed, one.play(m_player)); });
    }

    // On the main screen, does what has been tried least often, and tasks before other actions.
    void Choose() {
        std::vector<std::pair<std::string, std::function<void()>>> offers;
        if (m_player.CanTap("UI_build_top", "top"))
            offers.emplace_back("the marked house", [this] { m_player.Tap("UI_build_top", "top"); });
        for (auto& task : Tasks())
            if (task.isDone) offers.emplace_back("pay for " + task.name, [this, task] { Tap(task); });
        for (auto& task : Tasks())
            if (!task.isDone) offers.emplace_back(task.name, [this, task] { Tap(task); });
        for (auto* building : ConfBuilding::Array())
            if (CanUnlock(*building))
                offers.emplace_back(building->name, [this, building] { FindHouse(m_player, building->id); });
        offers.emplace_back("hires", [this] { Hire(m_player); });
        if (constexpr int tired = 30; Energy(m_player) < tired)
            offers.emplace_back("eats", [this] { Eat(m_player); });
        offers.emplace_back("searches again", [this] { SearchAgain(m_player, m_searches++); });
        offers.emplace_back("rests", [this] { Rest(m_player); });
        auto& next = *std::min_element(offers.begin(), offers.end(), [this](auto& a, auto& b) {
            return m_tries[a.first] < m_tries[b.first];
        });
        ++m_tries[next.first];
        m_diary.Note(next.first);
        next.second();
    }
    // The map marks such buildings with a wall.
    static bool CanUnlock(const ConfBuilding& building) {
        auto city = Scenes::FindWithTag("sceneRoot");
        auto wall = city ? city->Find(building.lockResource + "/wall") : Weak<SceneObject>();
        return wall && wall->IsActive();
    }
    void Tap(const Task& task) {
        m_player.Tap(main, "ScrollView:Viewport:Content[" + task.name + "]" +
                               (task.isDone ? ":Button_gift" : ":RawImage"));
    }

    AutoPlayer& m_player;
    Diary m_diary;
    WayHome m_way;
    std::vector<std::string> m_reached;  // finished lessons and current tasks
    std::map<std::string, int> m_tries;  // how often each action was tried since the last progress
    int m_searches = 0;                  // searches for coins
    bool m_followsGuide = false;         // the last action was a tap that the tutorial asked for
};

}  // namespace

void PlayStory(AutoPlayer& player, int cases) { StoryPlayer(player).Play(cases); }

}  // namespace QuarinGame
