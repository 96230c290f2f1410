#include "main/Drive.h"

#include <algorithm>
#include <istream>
#include <ostream>
#include <sstream>

#include "client/services/CommonHelper.h"
#include "engine/resources/ResourceModule.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/story/TalkUIHelper.h"
#include "game/story/TaskSystem.h"
#include "main/AutoPlayer.h"
#include "main/FindHouse.h"
#include "main/FindThing.h"
#include "main/GameServer.h"
#include "main/JoinPieces.h"
#include "main/Line.h"
#include "main/Misfits.h"
#include "main/Story.h"
#include "main/Wander.h"
#include "main/WayHome.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;

namespace {

class Words {
public:
    explicit Words(const std::string& line) : m_line(line) {}

    std::string Text() { return Next<std::string>(); }
    float Number() { return Next<float>(); }
    float Number(float otherwise) { return HasMore() ? Number() : otherwise; }
    bool HasMore() { return m_line >> std::ws && m_line.peek() != EOF; }
    Vec2 Point() {
        float x = Number();
        return {x, Number()};
    }
    std::string Rest() {
        std::string rest;
        if (!std::getline(m_line >> std::ws, rest)) Complain();
        return rest;
    }

private:
    template <class T>
    T Next() {
        T word;
        if (!(m_line >> word)) Complain();
        return word;
    }
    [[noreturn]] static void Complain() { throw std::runtime_error("a word is missing, or is no number"); }
    std::istringstream m_line;
};

struct DrivingPlayer : AutoPlayer {
    GameServer* server = nullptr;  // null if another server is used
};

// Completes a task and takes its reward. Works only with a server in test mode.
void DoTask(AutoPlayer& player, int64_t id) {
    Weak<TaskBase> task;
    auto isGiven = [&] {
        auto tasks = TaskSystem::Mine();
        return tasks && (task = tasks->PlayerTaskSet().GetTaskByTaskConfigID(id));
    };
    if (!player.Until(isGiven, 10)) throw std::runtime_error("the task is not given yet");
    auto finish = std::make_shared<GmFinishTask>();
    finish->set_taskid(id);
    GameEvents::NetWorkEvents::SendAsyncMsg(finish);
    player.Until([&] { return task->TaskCurrentStatus == TaskStatus::COMPLETED; }, 10);
    auto commit = std::make_shared<CSTaskCommitRequest>();
    commit->set_playertaskid(task->TaskUUID);
    GameEvents::NetWorkEvents::SendAsyncMsg(commit);
    if (!player.Until([&] { return TaskSystem::Mine()->IsCompleteTask(commit->playertaskid()); }, 10))
        throw std::runtime_error("its reward can't be taken");
}

std::string Run(DrivingPlayer& player, const std::string& line);

struct Command {
    const char *name, *use;
    void (*run)(DrivingPlayer& player, Words& words,
                std::string& answer);  // initially "ok"
};
const Command commands[] = {
    {"wait", "WINDOW [SECONDS]: until it is shown",
     [](auto& player, auto& words, auto&) {
         auto window = words.Text();
         player.WaitFor(window, words.Number(30));
     }},
    {"gone", "WINDOW [SECONDS]: until it is shown no longer",
     [](auto& player, auto& words, auto&) {
         auto window = words.Text();
         player.WaitUntilGone(window, words.Number(30));
     }},
    {"run", "SECONDS: lets game time pass",
     [](auto& player, auto& words, auto&) { player.Run(words.Number()); }},
    {"tap", "WINDOW ID: taps a widget; ID[2] is a list's third row, ID[TEXT] the one that says or shows it",
     [](auto& player, auto& words, auto&) {
         auto window = words.Text();
         player.Tap(window, words.Rest());
     }},
    {"tapat", "X Y: pixels from the bottom left",
     [](auto& player, auto& words, auto&) { player.TapAt(words.Point()); }},
    {"home", "to the main screen, from the start or from wherever an evening leads",
     [](auto& player, auto&, auto&) { GoHome(player); }},
    {"find", "[COUNT]: in a search, taps the next things of the list, wherever they lie",
     [](auto& player, auto& words, auto&) {
         for (float left = words.Number(1); left > 0; --left) FindThing(player);
     }},
    {"house", "NUMBER: in the city, taps a house, wherever it stands",
     [](auto& player, auto& words, auto&) { FindHouse(player, static_cast<int64_t>(words.Number())); }},
    {"join", "[GROUPS]: puts a jigsaw together, until so many groups are left",
     [](auto& player, auto& words, auto&) { JoinPieces(player, static_cast<int>(words.Number(1))); }},
    {"wander", "TAPS SEED [new]: without a plan; complains when there is no way on. new: heeds the guide",
     [](auto& player, auto& words, auto&) {
         int taps = static_cast<int>(words.Number());
         auto seed = static_cast<unsigned>(words.Number());
         bool isNewcomer = words.HasMore() && words.Text() == "new";
         Wander(player, taps, seed, isNewcomer, [&](auto& line) { Run(player, line); });
     }},
    {"story",
     "[CASES]: plays on from anywhere until so many cases are closed, or all; complains at a dead end",
     [](auto& player, auto& words, auto&) { PlayStory(player, static_cast<int>(words.Number(0))); }},
    {"press", "X Y: and stays there until release",
     [](auto& player, auto& words, auto&) { player.Press(words.Point()); }},
    {"release", "lets go", [](auto& player, auto&, auto&) { player.Release(); }},
    {"drag", "X1 Y1 X2 Y2 SECONDS [X3 Y3 SECONDS]...",
     [](auto& player, auto& words, auto&) {
         player.Press(words.Point());
         do {
             auto to = words.Point();
             player.Move(to, words.Number());
         } while (words.HasMore());
         player.Release();
     }},
    {"pinch", "X Y NOTCHES: the wheel; above 0 brings nearer",
     [](auto& player, auto& words, auto&) {
         auto at = words.Point();
         player.Pinch(at, words.Number());
     }},
    {"type", "TEXT: into the selected field",
     [](auto& player, auto& words, auto&) { player.Type(words.Rest()); }},
    {"text", "WINDOW ID: what a label shows",
     [](auto& player, auto& words, auto& answer) {
         auto window = words.Text();
         answer = player.Text(window, words.Rest());
         std::replace(answer.begin(), answer.end(), '\n', ' ');
     }},
    {"windows", "those that are shown, from the back to the front",
     [](auto& player, auto&, auto& answer) {
         answer.clear();
         for (auto& name : player.Windows()) answer += (answer.empty() ? "" : " ") + name;
     }},
    {"misfits", "the texts that are larger than their room, and by how much",
     [](auto&, auto&, auto& answer) {
         auto found = Misfits();
         if (!found.empty()) answer.clear();
         for (auto& line : found) answer += (answer.empty() ? "" : "\n") + line;
     }},
    {"cache", "the loaded bundles, the largest first",
     [](auto&, auto&, auto& answer) {
         answer.clear();
         for (auto& line : ResourceModule::Instance().Cache().DumpCacheInfo()) answer += line + "; ";
     }},
    {"scene", "ID: asks to enter a search, a jigsaw or a comic",
     [](auto& player, auto& words, auto&) {
         player.OpenAllDoors();
         CommonHelper::OpenEnterGameSceneUI(static_cast<int64_t>(words.Number()), {});
     }},
    {"task", "ID...: has each done, and takes its reward",
     [](auto& player, auto& words, auto&) {
         do DoTask(player, static_cast<int64_t>(words.Number()));
         while (words.HasMore());
     }},
    {"talk", "ID: begins a dialogue",
     [](auto&, auto& words, auto&) { TalkUIHelper::OnStartTalk(static_cast<int64_t>(words.Number())); }},
    {"minimise", "as the player does it", [](auto& player, auto&, auto&) { player.Minimise(true); }},
    {"restore", "brings it back", [](auto& player, auto&, auto&) { player.Minimise(false); }},
    {"shot", "FILE.png: saves the picture of this moment",
     [](auto& player, auto& words, auto&) {
         auto file = words.Rest();
         if (!player.SavePicture(file)) throw std::runtime_error("can't write " + file);
     }},
    {"open", "WINDOW: opens it out of turn, with something in it, over a blurred scene",
     [](auto&, auto& words, auto&) {
         auto name = words.Text() + ".prefab";
         auto window = UILogicMapper::AllWindows().find(name);
         if (window == UILogicMapper::AllWindows().end()) throw std::runtime_error("no such window");
         auto sample = window->second.sample;
         EngineCoreEvents::UIEvent::ShowUIEventWithParam(
             {.UIName = name, .Param = sample ? sample() : Value(), .IsBlur = true});
     }},
    {"effect", "NAME on|off: a full-screen effect of the scene, such as bloom, at its present settings",
     [](auto&, auto& words, auto&) {
         auto effects = CameraManager::PostEffects();
         auto effect = effects ? effects->Find(words.Text()) : Weak<PostEffectBase>();
         if (!effect) throw std::runtime_error("no such effect, or no scene");
         effect->IsApply = words.Text() == "on";
     }},
    {"server", "stop, start, or login: the stored account logs in from elsewhere",
     [](auto& player, auto& words, auto&) {
         if (!player.server) throw std::runtime_error("the game server is not ours");
         auto what = words.Text();
         if (what == "stop") return player.server->Stop();
         if (what == "start") return player.server->Start();
         if (what != "login") throw std::runtime_error("stop, start or login");
         if (!player.server->LogInElsewhere()) throw std::runtime_error("no account is stored");
     }},
    {"line", "SECONDS [mixed]: how long the server's answers take; mixed ones overtake each other",
     [](auto&, auto& words, auto&) {
         float seconds = words.Number();
         bool isMixed = words.HasMore();
         if (seconds < 0 || (isMixed && words.Text() != "mixed"))
             throw std::runtime_error("0.3, or 0.3 mixed");
         Line::SetLength(seconds, isMixed);
     }},
    {"stats", "frames, draws, objects, and when each window was first shown",
     [](auto& player, auto&, auto& answer) { answer = player.Statistics(); }},
    {"quit", "ends the run", [](auto&, auto&, auto&) { FrameLoop::quitRequested = true; }},
};

std::string Run(DrivingPlayer& player, const std::string& line) {
    Words words(line);
    std::string name = words.Text(), answer = "ok", help = "help";
    for (auto& command : commands) {
        help += std::string("\n") + command.name + " " + command.use;
        if (name != command.name) continue;
        command.run(player, words, answer);
        return answer;
    }
    if (name != "help") throw std::runtime_error("unknown; help lists the commands");
    return help;
}

}  // namespace

int Drive(std::istream& lines, std::ostream& answers, GameServer* server) {
    DrivingPlayer player;
    player.server = server;
    for (std::string line; !FrameLoop::quitRequested && std::getline(lines, line);) {
        if (line.find_first_not_of(" \t\r") == line.npos || line[0] == '#') continue;
        try {
            answers << Run(player, line) << std::endl;
        } catch (const std::exception& error) {
            answers << line << ": " << error.what() << std::endl;
            return 1;
        }
    }
    return FrameLoop::exitCode;
}

}  // namespace QuarinGame
