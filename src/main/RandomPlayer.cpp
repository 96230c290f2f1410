#include "main/RandomPlayer.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <random>
#include <sstream>
#include <stdexcept>

#include "client/player/GuidNewManager.h"
#include "main/ActionLog.h"
#include "main/AutoPlayer.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/InputField.h"
#include "platform/render/BoxCollider.h"
#include "platform/system/Random.h"
#include "ui/toolkit/EventTriggerListener.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;

namespace {

// Something that can be tapped.
struct Target {
    Vec2 at;
    std::string name;      // the widget's window and path, or the name of a scene object
    bool isField = false;  // an input field
};

std::string PathOf(const SceneObject& part, const SceneObject& window) {
    if (&part == &window) return "";
    auto above = PathOf(*part.Parent(), window);
    return above + (above.empty() ? "" : ":") + part.Name();
}

// Returns a point where the control gets taps, or nothing if something else covers it. Its own label or
// picture doesn't count. If only the middle is covered, as on the comic page with the name field, this is
// near a corner.
std::optional<Vec2> PointToTap(const SceneObject& part) {
    if (!part.GetRect()) return {};
    Vec2 middle = AutoPlayer::CentreOf(part),
         corner(KXGUI::KXGUITools::UICamera->WorldToScreen(part.GetRect()->WorldCorners()[0]));
    for (auto point : {middle, glm::mix(middle, corner, 0.9f)}) {
        Vec2 at = glm::round(point);
        if (!AutoPlayer::IsOnScreen(at)) continue;
        auto hits = EventSystem::HitsAt(at);
        if (!hits.empty() && hits[0].object->IsPartOf(&part)) return at;
    }
    return {};
}

// Newcomers follow the tutorial, so they avoid the buttons that interrupt it.
bool IsAvoidedByNewcomers(const std::string& target) {
    bool startsOver = target.ends_with(":Button_share_4");  // with a new account, despite the button's name
    bool quitsSearch = target == "UI_sence_pause Button_quit";  // the tutorial's search for hidden items
    return startsOver || quitsSearch;
}

// Taps random controls, to find places where the game can't go on. Each turn is a tap and a pause, sometimes
// with a drag or typed text.
class RandomPlayer {
public:
    RandomPlayer(AutoPlayer& player, unsigned seed, bool isNewcomer, const RunCommand& runCommand)
        : m_player(player),
          m_log(player, Join("random-player-", seed)),
          m_random(seed),
          m_isNewcomer(isNewcomer),
          m_runCommand(runCommand) {}

    void Play(int turns) {
        constexpr double returnInterval = 60;  // seconds of game time between returns to the main screen
        try {
            for (double lastReturn = Clock::UnscaledTime(); turns > 0 && !FrameLoop::quitRequested; --turns) {
                Touch(Choose(WaitForTargets()));
                PlaySearchOrJigsaw();
                Wait();
                ExpectChange();
                if (Clock::UnscaledTime() < lastReturn + returnInterval || !CanReturn()) continue;
                ReturnToMainScreen();
                lastReturn = Clock::UnscaledTime();
            }
        } catch (const std::runtime_error& error) {
            throw std::runtime_error(error.what() + m_log.Report());
        }
    }

private:
    int RandomBelow(int number) { return static_cast<int>(m_random() % static_cast<unsigned>(number)); }
    bool OnceIn(int times) { return RandomBelow(times) == 0; }
    Vec2 RandomPoint() {
        int x = RandomBelow(static_cast<int>(Camera::screenSize.x));
        return {x, RandomBelow(static_cast<int>(Camera::screenSize.y))};
    }

    // Until the tutorial's first search is done, these buttons are hidden: no way leads to the main screen.
    bool CanReturn() const {
        if (!m_isNewcomer || GuidNewManager::Instance().IsFinish()) return true;
        const std::string topBar = "UI_mainpanel_toparea";
        auto windows = m_player.Windows();
        if (std::find(windows.begin(), windows.end(), topBar) == windows.end()) return false;
        return m_player.Find(topBar, "Panel_top:Button_quit")->IsActive() ||
               m_player.Find(topBar, "Panel_top:Button_back")->IsActive();
    }

    // Runs a script command, so that the log of a failed run can be replayed as a script.
    template <class... Words>
    void Run(const Words&... words) {
        auto command = Join(words...);
        m_log.Add(command);
        m_runCommand(command);
    }

    std::vector<Target> WaitForTargets() {
        constexpr int timeout = 90 * 60;  // in frames; enough for a scene to load
        for (int waited = 0; waited < timeout; ++waited, m_player.Frame())
            if (auto targets = FindTargets(); !targets.empty()) return targets;
        throw std::runtime_error("nothing can be tapped");
    }
    std::vector<Target> FindTargets() {
        std::vector<Target> targets;
        for (auto& point : AutoPlayer::TutorialTargets()) targets.push_back({point, "the tutorial's target"});
        // In half of the cases, a newcomer only taps where the tutorial points.
        if (!targets.empty() && m_isNewcomer && OnceIn(2)) return targets;
        for (auto& window : m_player.Windows()) {
            auto root = m_player.Find(window, "");
            auto add = [&](const SceneObject& part) {
                auto at = PointToTap(part);
                if (!at) return;
                auto name = window + " " + PathOf(part, *root);
                if (!m_isNewcomer || !IsAvoidedByNewcomers(name))
                    targets.push_back({*at, name, bool(part.Get<InputField>())});
            };
            // Widgets with a handler for taps, then text fields and other controls.
            for (auto& part : root->GetAllBelow<KXGUI::EventTriggerListener>(/*includeInactive=*/false))
                add(*part->Owner());
            for (auto& part : root->GetAllBelow<Control>(/*includeInactive=*/false)) add(*part->Owner());
        }
        // Some random objects of the city or of a search scene.
        for (int tries = 0; tries < 5; ++tries) {
            Vec2 at = RandomPoint();
            auto camera = Camera::Main();
            if (!camera || !EventSystem::HitsAt(at).empty()) continue;
            if (auto object = CastRay(camera->ScreenToRay(at), camera->visibleLayers).object)
                targets.push_back({at, object->Name()});
        }
        return targets;
    }

    // Prefers targets that were chosen less often.
    const Target& Choose(const std::vector<Target>& targets) {
        std::vector<double> weights;
        for (auto& target : targets) weights.push_back(1 / std::pow(1 + m_timesChosen[target.name], 2));
        auto& chosen = targets[std::discrete_distribution<size_t>(weights.begin(), weights.end())(m_random)];
        ++m_timesChosen[chosen.name];
        return chosen;
    }

    void Touch(const Target& target) {
        if (OnceIn(20)) {
            Vec2 to = RandomPoint();
            Run("drag ", target.at.x, " ", target.at.y, " ", to.x, " ", to.y, " 0.3");
        }
        for (int taps = OnceIn(8) ? 2 : 1; taps > 0; --taps)
            Run("tapat ", target.at.x, " ", target.at.y, " ", target.name);
        constexpr const char *name = "Ada", *playerId = "100001";
        if (target.isField) Run("type ", OnceIn(2) ? name : playerId);
    }

    // Random taps hardly ever win a search or jigsaw. So this sometimes finds an item, or joins all pieces.
    void PlaySearchOrJigsaw() {
        auto windows = m_player.Windows();
        auto front = windows.empty() ? "" : windows.back();
        if (front != "UI_sence_1" && front != "UI_jigsaws_1") return;
        if (!OnceIn(3)) return;
        try {
            Run(front == "UI_sence_1" ? "find" : "join");
        } catch (const std::runtime_error&) {
            // No item is in reach.
        }
    }

    void Wait() {
        constexpr float pauses[] = {0, 0, 0.02f, 0.05f, 0.1f, 0.2f, 0.4f, 1, 1, 2},
                        longPause = 40;  // seconds that the command "run" lets pass
        Run("run ", OnceIn(60) ? longPause : pauses[RandomBelow(std::size(pauses))]);
    }

    // All visible texts, and the names of widgets that handle taps. Without digits, as clocks change them.
    std::string DescribeScreen() const {
        std::ostringstream shown;
        for (auto& window : m_player.Windows()) {
            auto root = m_player.Find(window, "");
            shown << window;
            for (auto& text : root->GetAllBelow<Platform::Text>(/*includeInactive=*/false))
                shown << text->GetText();
            for (auto& part : root->GetAllBelow<KXGUI::EventTriggerListener>(/*includeInactive=*/false))
                shown << part->Owner()->Name();
        }
        auto text = shown.str();
        std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });
        return text;
    }
    // Throws if many turns of Play() have changed nothing on the screen.
    void ExpectChange() {
        constexpr int maxUnchanged = 150;  // in turns
        auto screen = DescribeScreen();
        m_unchanged = screen == m_lastScreen ? m_unchanged + 1 : 0;
        m_lastScreen = std::move(screen);
        if (m_unchanged > maxUnchanged) throw std::runtime_error("the screen has stopped changing");
    }

    // A search can only be quit while it is paused. Returns false if no search is in front.
    bool PauseSearch() {
        bool canPause = m_player.CanTap("UI_sence_1", "Button_pause");
        if (canPause) Run("tap UI_sence_1 Button_pause");
        return canPause;
    }
    void ReturnToMainScreen() {
        PauseSearch();
        try {
            Run("home");
        } catch (const std::runtime_error&) {
            if (!PauseSearch()) throw;  // At the first call, the search may still have been loading.
            Run("home");
        }
    }

    AutoPlayer& m_player;  // taps, and reads the screen
    ActionLog m_log;
    std::mt19937 m_random;
    const bool m_isNewcomer;
    const RunCommand& m_runCommand;
    std::map<std::string, int> m_timesChosen;  // for each target's name
    std::string m_lastScreen;
    int m_unchanged = 0;  // number of turns since the screen has last changed
};

}  // namespace

void PlayRandomly(AutoPlayer& player, int turns, unsigned seed, bool isNewcomer,
                  const RunCommand& runCommand) {
    Random::Seed(seed);  // for the random decisions of the game itself
    RandomPlayer(player, seed, isNewcomer, runCommand).Play(turns);
}

}  // namespace QuarinGame
