#include "main/StoryPlayer.h"

#include <algorithm>
#include <functional>
#include <iostream>
#include <map>
#include <stdexcept>

#include "client/player/GuidNewManager.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/CityTables.h"
#include "game/story/ChapterSystem.h"
#include "main/ActionLog.h"
#include "main/AutoPlayer.h"
#include "main/FindItem.h"
#include "main/MainScreenActions.h"
#include "main/MainScreenNavigator.h"
#include "main/PlayIncident.h"
#include "main/SolveComicPuzzle.h"
#include "main/SolveJigsaw.h"
#include "main/StartFromEntryPanel.h"
#include "main/TapBuilding.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;

namespace {

constexpr const char* mainWindow = "UI_mainpanel_1";

// Does the next step in the newcomer comic. Chooses the first portrait and the name "Ada".
bool ReadNewcomerComic(AutoPlayer& player) {
    const std::string comic = "UI_comics_newhand_new", nameField = "Panel_8:Panel (1):RawImage:InputField";
    if (!player.IsShown(comic)) return false;
    if (player.TryTap(comic, "Panel_3:Panel:grid[0]:sure")) return true;
    if (player.TryTap(comic, nameField)) player.Type("Ada");
    const Vec2 besidePanels{20, 20};  // A tap there continues the comic.
    auto hits = EventSystem::HitsAt(besidePanels);
    if (hits.empty() || !hits[0].object->IsPartOf(player.Find(comic, "").Get())) return false;
    player.TapAt(besidePanels);
    return true;
}

bool ContinuePausedGame(AutoPlayer& player) { return player.TryTap("UI_sence_pause", "Button_continue"); }

bool BuyBuilding(AutoPlayer& player) {
    constexpr const char *window = "UI_unlockbuilding_animate", *buyButton = "btn_unlock",
                         *coinPrice = "btn_unlock:Image:cash_single:Text";
    return player.CanTap(window, buyButton) && player.Number(window, coinPrice) <= Coins(player) &&
           player.TryTap(window, buyButton);
}

// If the panel with the items that a task requires is open, buys one that the player lacks.
bool BuyItemForTask(AutoPlayer& player) {
    const std::string panel = "Panel_Taskdetail:page:";
    if (!player.CanTap(mainWindow, panel + "Button_close")) return false;
    for (auto& item : player.Find(mainWindow, panel + "Scroll View:Viewport")->Children()) {
        auto count = item->Find("Text")->Get<Platform::Text>()->GetText();
        constexpr const char* red = "#ff5a5a";
        if (!item->IsActive() || count.find(red) == std::string::npos) continue;
        auto sprite = item->Find("Background/Image")->Get<KXGUI::LazyLoadImage>()->SpriteName();
        player.Tap(mainWindow, panel + "Button_close");
        BuyProp(player, sprite);
        return true;
    }
    return false;
}

// Unlike PlayJigsaw(), this can't look for the pause button, because the first search has none.
bool Search(AutoPlayer& player) {
    if (!player.IsShown("UI_sence_1")) return false;
    bool isCovered = !EventSystem::HitsAt(Camera::screenSize / 2.0f).empty();  // by a window in front of it
    if (isCovered) return false;
    FindItem(player);
    return true;
}

bool PlayJigsaw(AutoPlayer& player) {
    if (!player.CanTap("UI_jigsaws_1", "Button_pause")) return false;
    SolveJigsaw(player);
    return true;
}

// Each function handles one kind of game or window. It returns false if that isn't in front.
constexpr struct {
    const char* action;
    bool (*run)(AutoPlayer&);
} windowActions[] = {{"read the newcomer comic", ReadNewcomerComic},
                     {"continue the paused game", ContinuePausedGame},
                     {"buy a building", BuyBuilding},
                     {"buy an item for a task", BuyItemForTask},
                     {"start a game from its entry panel", StartFromEntryPanel},
                     {"find a hidden item", Search},
                     {"play the jigsaw", PlayJigsaw},
                     {"play the comic puzzle", SolveComicPuzzle},
                     {"play the incident, a side game", PlayIncident}};

// Handles each game or window that opens, and starts the next task when it is back on the main screen.
class StoryPlayer {
public:
    explicit StoryPlayer(AutoPlayer& player)
        : m_player(player), m_log(player, "story"), m_navigator(player) {}

    // Plays until the player has closed this number of cases (chapters of the story); 0 means all.
    void Play(int cases) {
        constexpr int maxActions = 3000;
        try {
            for (int actionsSinceProgress = 0; !AreClosed(cases) && !FrameLoop::quitRequested;
                 ++actionsSinceProgress) {
                if (UpdateProgress()) actionsSinceProgress = 0;
                if (actionsSinceProgress == maxActions) throw std::runtime_error("there is no more progress");
                Act();
            }
        } catch (const std::runtime_error& error) {
            throw std::runtime_error(error.what() + m_log.Report());
        }
    }

private:
    static bool AreClosed(int cases) {
        auto chapters = ChapterSystem::Mine();
        if (!chapters || chapters->PublishedChapterCount() == 0) return false;
        auto all = chapters->PlayerChapterSet();
        auto closed = std::count_if(all.begin(), all.end(), [](auto& chapter) {
            return chapter->ChapterStatus == ChapterStatus::DONE;
        });
        return closed >= (cases > 0 ? cases : chapters->PublishedChapterCount());
    }

    struct Task {
        std::string name;
        bool isDone = false;  // its reward can be taken
    };
    std::vector<Task> Tasks() const {
        std::vector<Task> tasks;
        for (auto& row : m_player.Find(mainWindow, "ScrollView:Viewport:Content")->Children())
            if (row->IsActive())
                tasks.push_back({row->Find("Text")->Get<Platform::Text>()->GetText(),
                                 row->Find("Button_gift")->IsActive()});
        return tasks;
    }
    // Returns true if the tasks or the finished groups of the tutorial have changed since the last call. Then
    // it also forgets which actions were tried.
    bool UpdateProgress() {
        if (!m_player.IsShown(mainWindow)) return false;
        std::vector<std::string> progress;
        for (auto& task : Tasks()) progress.push_back(task.name + (task.isDone ? " is done" : ""));
        constexpr int groupCount = 17;
        for (int group = 0; group < groupCount; ++group)
            if (GuidNewManager::Instance().GetProgressByIndex(group))
                progress.push_back(std::to_string(group));
        if (progress == m_progress) return false;
        m_progress = std::move(progress);
        m_tries.clear();
        return true;
    }

    // Does one action. Waits if none is possible yet.
    void Act() {
        constexpr int timeout = 180;  // in seconds; enough for a scene to load
        // On a slow connection, the tutorial's next hint or a new window may need some seconds to appear.
        constexpr int secondsToAppear = 5;
        bool expectsNextHint = std::exchange(m_hasFollowedTutorial, false);
        for (int waited = 0; waited < timeout; ++waited) {
            m_player.WaitSeconds(1);
            try {
                m_hasFollowedTutorial = LogIf(m_navigator.FollowTutorial(), "follow the tutorial");
                if (m_hasFollowedTutorial || HandleWindowInFront()) return;
                if (expectsNextHint && waited < secondsToAppear) continue;
                if (LogIf(m_navigator.TapTowardsMainScreen(), "tap towards the main screen")) return;
                if (m_navigator.IsOnMainScreen() && waited >= secondsToAppear) return ActOnMainScreen();
            } catch (const std::runtime_error& error) {
                // The search or puzzle has ended meanwhile, or another window has opened in front.
                return m_log.Add(error.what());
            }
        }
        throw std::runtime_error("nothing can be tapped");
    }
    bool LogIf(bool isDone, const std::string& action) {
        if (isDone) m_log.Add(action);
        return isDone;
    }
    bool HandleWindowInFront() {
        return std::any_of(std::begin(windowActions), std::end(windowActions),
                           [this](auto& window) { return LogIf(window.run(m_player), window.action); });
    }

    // Does what has been tried least often. Of several such actions, the first in the list is done.
    void ActOnMainScreen() {
        std::vector<std::pair<std::string, std::function<void()>>> actions;
        if (m_player.CanTap("UI_build_top", "top"))
            actions.emplace_back("tap the tutorial's icon", [this] { m_player.Tap("UI_build_top", "top"); });
        for (auto& task : Tasks())
            if (task.isDone)
                actions.emplace_back("take the reward of " + task.name, [this, task] { Tap(task); });
        for (auto& task : Tasks())
            if (!task.isDone) actions.emplace_back("start " + task.name, [this, task] { Tap(task); });
        for (auto* building : ConfBuilding::Array())
            if (IsForSale(*building))  // A tap opens the window in which BuyBuilding() buys it.
                actions.emplace_back("tap " + LocalizeModule::GetString(building->name),
                                     [this, building] { TapBuilding(m_player, building->id); });
        actions.emplace_back("hire or promote an officer", [this] { HireOrPromoteOfficer(m_player); });
        if (constexpr int lowEnergy = 30; Energy(m_player) < lowEnergy)
            actions.emplace_back("restore energy", [this] { RestoreEnergy(m_player); });
        actions.emplace_back("repeat a search", [this] { OpenSceneFromCaseFile(m_player, m_nextScene++); });
        actions.emplace_back("wait for an hour", [this] { WaitForAnHour(m_player); });
        auto& next = *std::min_element(actions.begin(), actions.end(), [this](auto& a, auto& b) {
            return m_tries[a.first] < m_tries[b.first];
        });
        ++m_tries[next.first];
        m_log.Add(next.first);
        std::cerr << next.first << std::endl;  // The whole story takes a while: show how far it is.
        next.second();
    }
    // The map marks such buildings with a wall.
    static bool IsForSale(const ConfBuilding& building) {
        auto city = Scenes::FindWithTag("sceneRoot");
        auto wall = city ? city->Find(building.lockResource + "/wall") : Weak<SceneObject>();
        return wall && wall->IsActive();
    }
    void Tap(const Task& task) {
        m_player.Tap(mainWindow, "ScrollView:Viewport:Content[" + task.name + "]" +
                                     (task.isDone ? ":Button_gift" : ":RawImage"));
    }

    AutoPlayer& m_player;
    ActionLog m_log;
    MainScreenNavigator m_navigator;
    std::vector<std::string> m_progress;  // current tasks, and finished groups of the tutorial
    std::map<std::string, int> m_tries;   // how often each action was tried since the last progress
    int m_nextScene = 0;                  // index of the next search to repeat, in the case file
    bool m_hasFollowedTutorial = false;   // the last action was a tap that the tutorial asked for
};

}  // namespace

void PlayStory(AutoPlayer& player, int cases) { StoryPlayer(player).Play(cases); }

}  // namespace QuarinGame
