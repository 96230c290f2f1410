#include "main/RunScript.h"

#include <algorithm>
#include <istream>
#include <ostream>
#include <sstream>

#include "client/services/CommonHelper.h"
#include "config/tables/SceneTables.h"
#include "config/tables/StoryTables.h"
#include "engine/resources/ResourceModule.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/story/TalkUIHelper.h"
#include "game/story/TaskSystem.h"
#include "main/AutoPlayer.h"
#include "main/FindItem.h"
#include "main/GameServer.h"
#include "main/MainScreenNavigator.h"
#include "main/RandomPlayer.h"
#include "main/ReplyDelay.h"
#include "main/SolveJigsaw.h"
#include "main/StoryPlayer.h"
#include "main/TapBuilding.h"
#include "main/TextOverflows.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;

namespace {

// Reads a script line word by word. Throws if a word is missing or isn't a number where one is needed.
class Arguments {
public:
    explicit Arguments(const std::string& line) : m_line(line) {}

    std::string Text() { return Next<std::string>(); }
    float Number() { return Next<float>(); }
    float Number(float defaultValue) { return HasMore() ? Number() : defaultValue; }
    bool HasMore() { return m_line >> std::ws && m_line.peek() != EOF; }
    Vec2 Point() {
        float x = Number();
        return {x, Number()};
    }
    std::string Rest() {  // until the end of the line
        std::string rest;
        if (!std::getline(m_line >> std::ws, rest)) ThrowInvalid();
        return rest;
    }

private:
    template <class T>
    T Next() {
        T word;
        if (!(m_line >> word)) ThrowInvalid();
        return word;
    }
    [[noreturn]] static void ThrowInvalid() { throw std::runtime_error("missing or invalid argument"); }
    std::istringstream m_line;
};

struct ScriptPlayer : AutoPlayer {
    GameServer* server = nullptr;  // null if this process hasn't started the game server
    bool hasQuit = false;          // by the command "quit"
};

// Null if the player doesn't have the task.
Weak<TaskBase> FindTask(int64_t id) {
    auto tasks = TaskSystem::Mine();
    return tasks ? tasks->PlayerTaskSet().GetTaskByTaskConfigID(id) : Weak<TaskBase>();
}

// Completes a task and takes its reward. Works only with a server in test mode.
void CompleteTask(AutoPlayer& player, int64_t id) {
    Weak<TaskBase> task;
    if (!player.Until([&] { return bool(task = FindTask(id)); }, 10))
        throw std::runtime_error("the player doesn't have task " + std::to_string(id));
    auto finish = std::make_shared<GmFinishTask>();
    finish->set_taskid(id);
    GameEvents::NetWorkEvents::SendAsyncMsg(finish);
    player.Until([&] { return task->TaskCurrentStatus == TaskStatus::COMPLETED; }, 10);
    auto claim = std::make_shared<CSTaskCommitRequest>();
    claim->set_playertaskid(task->TaskUUID);
    GameEvents::NetWorkEvents::SendAsyncMsg(claim);
    // Here, "complete" means that the player has got the reward.
    if (!player.Until([&] { return TaskSystem::Mine()->IsCompleteTask(claim->playertaskid()); }, 10))
        throw std::runtime_error("the server didn't give the reward of task " + std::to_string(id));
}

// The tasks that the story has between two others, in order.
std::vector<int64_t> TasksBetween(int64_t first, int64_t last) {
    std::vector<int64_t> tasks;
    // The task that must be completed before this one starts.
    auto before = [&](int64_t id) {
        auto task = ConfTask::Get(id);
        if (!task || task->triggerKey != static_cast<int32_t>(TaskTriggerMode::TriggerByCompleteTask))
            throw std::runtime_error(Join("task ", last, " doesn't follow task ", first));
        return std::stoll(task->triggerValue);
    };
    for (int64_t id = before(last); id != first; id = before(id)) tasks.insert(tasks.begin(), id);
    return tasks;
}

// Runs one line of a script and returns the output to print.
std::string RunLine(ScriptPlayer& player, const std::string& line);

struct Command {
    const char *name, *arguments, *description;
    // The output is "ok" unless the command changes it.
    void (*run)(ScriptPlayer& player, Arguments& arguments, std::string& output);
};
const Command commands[] = {
    {"wait", "WINDOW [SECONDS]", "waits until a window is shown",
     [](auto& player, auto& arguments, auto&) {
         auto window = arguments.Text();
         player.WaitFor(window, arguments.Number(30));
     }},
    {"gone", "WINDOW [SECONDS]", "waits until a window is hidden",
     [](auto& player, auto& arguments, auto&) {
         auto window = arguments.Text();
         player.WaitUntilGone(window, arguments.Number(30));
     }},
    {"run", "SECONDS", "lets the game run for this time",
     [](auto& player, auto& arguments, auto&) { player.WaitSeconds(arguments.Number()); }},
    {"tap", "WINDOW ID",
     "taps a widget. ID[2] is the third row of a list, ID[NAME] the row with that text, text key or sprite",
     [](auto& player, auto& arguments, auto&) {
         auto window = arguments.Text();
         player.Tap(window, arguments.Rest());
     }},
    {"tapat", "X Y", "taps a screen point, in pixels from the bottom left",
     [](auto& player, auto& arguments, auto&) { player.TapAt(arguments.Point()); }},
    {"home", "",
     "returns to the main screen, from the login or from any window; new players need --guide 131071",
     [](auto& player, auto&, auto&) { ReturnToMainScreen(player); }},
    {"find", "[COUNT]", "finds items of the list in a running search",
     [](auto& player, auto& arguments, auto&) {
         for (float left = arguments.Number(1); left > 0; --left) FindItem(player);
     }},
    {"house", "NUMBER", "taps a building of the city map",
     [](auto& player, auto& arguments, auto&) {
         TapBuilding(player, static_cast<int64_t>(arguments.Number()));
     }},
    {"join", "[GROUPS]", "joins the pieces of a jigsaw until they form only this number of groups",
     [](auto& player, auto& arguments, auto&) {
         SolveJigsaw(player, static_cast<int>(arguments.Number(1)));
     }},
    {"wander", "TAPS SEED [new]",
     "makes random taps, and fails at a dead end; with the word \"new\", also follows the tutorial",
     [](auto& player, auto& arguments, auto&) {
         int turns = static_cast<int>(arguments.Number());  // of one or two taps
         auto seed = static_cast<unsigned>(arguments.Number());
         bool isNewcomer = arguments.HasMore() && arguments.Text() == "new";
         // Each random action is a script line, so that the log of a failed run can be replayed as a script.
         PlayRandomly(player, turns, seed, isNewcomer, [&](auto& line) { RunLine(player, line); });
     }},
    {"story", "[CASES]", "plays the story from any window until this number of cases is closed, or all",
     [](auto& player, auto& arguments, auto&) { PlayStory(player, static_cast<int>(arguments.Number(0))); }},
    {"press", "X Y", "presses a screen point until \"release\"",
     [](auto& player, auto& arguments, auto&) { player.Press(arguments.Point()); }},
    {"release", "", "ends a press", [](auto& player, auto&, auto&) { player.Release(); }},
    {"drag", "X1 Y1 X2 Y2 SECONDS [X3 Y3 SECONDS]...", "drags from one screen point to the next",
     [](auto& player, auto& arguments, auto&) {
         player.Press(arguments.Point());
         do {
             auto to = arguments.Point();
             player.Move(to, arguments.Number());
         } while (arguments.HasMore());
         player.Release();
     }},
    {"pinch", "X Y NOTCHES", "zooms with the mouse wheel: in if the number is positive, or else out",
     [](auto& player, auto& arguments, auto&) {
         auto at = arguments.Point();
         player.Zoom(at, arguments.Number());
     }},
    {"type", "TEXT", "replaces the text of the selected input field",
     [](auto& player, auto& arguments, auto&) { player.Type(arguments.Rest()); }},
    {"text", "WINDOW ID", "prints the text of a label, followed by \"(hidden)\" if the label is hidden",
     [](auto& player, auto& arguments, auto& output) {
         auto window = arguments.Text(), id = arguments.Rest();
         output = player.Text(window, id);
         std::replace(output.begin(), output.end(), '\n', ' ');
         if (!player.Find(window, id)->IsActive()) output += " (hidden)";
     }},
    {"windows", "", "prints the visible windows, back to front",
     [](auto& player, auto&, auto& output) {
         output.clear();
         for (auto& name : player.Windows()) output += (output.empty() ? "" : " ") + name;
     }},
    {"overflows", "", "prints all texts that don't fit into their place",
     [](auto&, auto&, auto& output) {
         auto found = FindTextOverflows();
         if (!found.empty()) output.clear();
         for (auto& line : found) output += (output.empty() ? "" : "\n") + line;
     }},
    {"cache", "", "prints the loaded bundles, the largest first",
     [](auto&, auto&, auto& output) {
         output.clear();
         for (auto& line : ResourceModule::Instance().Cache().DumpCacheInfo()) output += line + "; ";
     }},
    {"scene", "ID", "opens the start window of a search, a jigsaw or a comic",
     [](auto& player, auto& arguments, auto&) {
         auto id = static_cast<int64_t>(arguments.Number());
         if (!ConfScene::Get(id) && !ConfJigsawScene::Get(id) && !ConfCartoonScene::Get(id))
             throw std::runtime_error("no such scene");
         player.UnlockAllScenes();
         CommonHelper::OpenEnterGameSceneUI(id, {});
     }},
    {"task", "ID...", "completes tasks and takes their rewards",
     [](auto& player, auto& arguments, auto&) {
         do CompleteTask(player, static_cast<int64_t>(arguments.Number()));
         while (arguments.HasMore());
     }},
    {"skip", "ID ID", "completes the tasks that the story has between these two, and takes their rewards",
     [](auto& player, auto& arguments, auto&) {
         auto first = static_cast<int64_t>(arguments.Number());
         auto last = static_cast<int64_t>(arguments.Number());
         auto tasks = TasksBetween(first, last);
         if (tasks.empty() || FindTask(last)) return;  // nothing to do, or done despite a lost reply
         for (int64_t task : tasks) CompleteTask(player, task);
         ReturnToMainScreen(player);  // closes windows, such as that of a new level
     }},
    {"talk", "ID", "starts a dialogue",
     [](auto&, auto& arguments, auto&) {
         auto id = static_cast<int64_t>(arguments.Number());
         if (!ConfChat::Get(id)) throw std::runtime_error("no such dialogue");
         TalkUIHelper::OnStartTalk(id);
     }},
    {"minimise", "", "minimises the game", [](auto& player, auto&, auto&) { player.Minimise(true); }},
    {"restore", "", "restores the minimised game",
     [](auto& player, auto&, auto&) { player.Minimise(false); }},
    {"shot", "FILE.png", "saves a picture of the screen",
     [](auto& player, auto& arguments, auto&) {
         auto file = arguments.Rest();
         if (!player.SavePicture(file)) throw std::runtime_error("can't write " + file);
     }},
    {"open", "WINDOW", "opens a window with sample content over a blurred scene",
     [](auto&, auto& arguments, auto&) {
         auto name = arguments.Text() + ".prefab";
         auto window = UILogicMapper::AllWindows().find(name);
         if (window == UILogicMapper::AllWindows().end()) throw std::runtime_error("no such window");
         auto makeParameter = window->second.makeSampleParameter;
         EngineCoreEvents::UIEvent::ShowUIEventWithParam(
             {.UIName = name, .Param = makeParameter ? makeParameter() : Value(), .IsBlur = true});
     }},
    {"effect", "NAME on|off", "switches a full-screen effect of the scene, such as bloom",
     [](auto&, auto& arguments, auto&) {
         auto effects = CameraManager::GetOrAddPostEffects();
         auto effect = effects ? effects->Find(arguments.Text()) : Weak<PostEffectBase>();
         if (!effect) throw std::runtime_error("no such effect in this scene");
         effect->IsApply = arguments.Text() == "on";
     }},
    {"server", "stop|start|login", "stops or starts the game server, or logs in from another device",
     [](auto& player, auto& arguments, auto&) {
         if (!player.server) throw std::runtime_error("the client uses a game server that it didn't start");
         auto what = arguments.Text();
         if (what == "stop") return player.server->Stop();
         if (what == "start") return player.server->Start();
         if (what != "login") throw std::runtime_error("the argument must be stop, start or login");
         if (!player.server->LogInElsewhere()) throw std::runtime_error("no account is stored");
     }},
    {"line", "SECONDS [mixed]",
     "simulates a slow connection: delays the server's replies; mixed ones overtake each other",
     [](auto&, auto& arguments, auto&) {
         float seconds = arguments.Number();
         bool isMixed = arguments.HasMore();
         if (seconds < 0 || (isMixed && arguments.Text() != "mixed"))
             throw std::runtime_error("the arguments must be like 0.3 or 0.3 mixed");
         SetReplyDelay(seconds, isMixed);
     }},
    {"stats", "",
     "prints frame times and draw calls (with --renderer), objects, and when each window was first shown",
     [](auto& player, auto&, auto& output) { output = player.Statistics(); }},
    {"quit", "", "quits the game",
     [](auto& player, auto&, auto&) { player.hasQuit = FrameLoop::quitRequested = true; }},
};

std::string Help() {
    std::string help = "help";
    for (auto& command : commands)
        help += "\n" + Join(command.name, *command.arguments ? " " : "", command.arguments, ": ",
                            command.description);
    return help;
}

std::string RunLine(ScriptPlayer& player, const std::string& line) {
    Arguments arguments(line);
    auto name = arguments.Text();
    if (name == "help") return Help();
    for (auto& command : commands) {
        if (name != command.name) continue;
        std::string output = "ok";
        command.run(player, arguments, output);
        return output;
    }
    throw std::runtime_error("unknown command; help lists all commands");
}

}  // namespace

int RunScript(std::istream& script, std::ostream& output, GameServer* server) {
    // The game may have been interrupted while it was loading.
    if (FrameLoop::quitRequested && !FrameLoop::restartRequested && FrameLoop::exitCode == 0) {
        output << "interrupted" << std::endl;
        return 1;
    }
    ScriptPlayer player;
    player.server = server;
    for (std::string line; !FrameLoop::quitRequested && std::getline(script, line);) {
        if (line.find_first_not_of(" \t\r") == line.npos || line[0] == '#') continue;
        DebugUtil::Log(line);
        std::string result, error;
        try {
            result = RunLine(player, line);
        } catch (const std::exception& exception) {
            error = exception.what();
        }
        // The game also quits after Ctrl+C, or after a fatal error, which is in the log.
        if (FrameLoop::quitRequested && !FrameLoop::restartRequested && !player.hasQuit) {
            if (FrameLoop::exitCode != 0) return FrameLoop::exitCode;
            error = "interrupted";
        }
        output << (error.empty() ? result : line + ": " + error) << std::endl;
        if (!error.empty()) return 1;
    }
    return FrameLoop::exitCode;
}

}  // namespace QuarinGame
