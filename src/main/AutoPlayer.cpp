#include "main/AutoPlayer.h"

#include <SDL2/SDL_keyboard.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <fstream>
#include <iomanip>
#include <iterator>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "client/services/LocalizeModule.h"
#include "events/game/NetWorkEvents.h"
#include "game/guide/GuidNewMaskSystem.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/assets/Bundle.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/InputField.h"
#include "platform/pointer/ScrollRect.h"
#include "platform/render/Device.h"
#include "platform/render/DrawnFrames.h"
#include "platform/system/Format.h"
#include "platform/system/Transfer.h"
#include "platform/system/Workers.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

using namespace Platform;

// Real time, in milliseconds.
static double Now() {
    using namespace std::chrono;
    return duration<double, std::milli>(steady_clock::now().time_since_epoch()).count();
}
static const double processStart = Now();

// The clock starts at noon, so that the date doesn't change during a script. Another AutoPlayer in the same
// process continues with the same clock.
AutoPlayer::AutoPlayer() {
    if (Clock::IsTimeManual()) return;
    constexpr int64_t day = 24 * 3600 * 1000;
    Clock::UseManualTime(Clock::UniversalMillis() / day * day + day / 2);
}

void AutoPlayer::RunFrameAtCurrentTime() {
    FrameLoop::RunFrame();
    Device::Get().Finish();  // waits for the GPU, so that the frame time includes the drawing
    double now = Now();
    for (auto& window : Windows()) m_firstShown.emplace(window, now - processStart);
}

void AutoPlayer::Frame(float seconds) {
    if (m_minimised) return Clock::Advance(seconds);
    // Game time stands still while background work is running, and for one more frame, which handles the
    // results and can start new work.
    auto isWorking = [] {
        return Workers::ActiveCount() + Transfer::ActiveCount() + Bundle::LoadingCount() > 0;
    };
    bool mustWait = isWorking();
    while (mustWait && !FrameLoop::quitRequested) {
        bool wasWorking = isWorking();
        RunFrameAtCurrentTime();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        mustWait = isWorking() || wasWorking;
    }
    Clock::Advance(seconds);
    double before = Now();
    RunFrameAtCurrentTime();
    m_frameMillis.push_back(Now() - before);
}
void AutoPlayer::WaitSeconds(float seconds) {
    for (long frames = std::lround(seconds * 60); frames > 0 && !FrameLoop::quitRequested; --frames) Frame();
}
bool AutoPlayer::Until(const std::function<bool()>& isTrue, float seconds) {
    for (long frames = std::lround(seconds * 60); frames > 0 && !isTrue() && !FrameLoop::quitRequested;
         --frames)
        Frame();
    return isTrue();
}

// Null if the window isn't visible.
static Weak<EngineCore::Frame> Shown(const std::string& window) {
    auto frame = EngineCore::EngineCoreEvents::UIEvent::GetFrameEvent(window + ".prefab");
    return frame && frame->Visible() ? frame : Weak<EngineCore::Frame>();
}

void AutoPlayer::WaitFor(const std::string& window, float seconds) {
    if (!Until([&] { return bool(Shown(window)); }, seconds))
        throw std::runtime_error(window + " is not shown");
}
void AutoPlayer::WaitUntilGone(const std::string& window, float seconds) {
    if (!Until([&] { return !Shown(window); }, seconds)) throw std::runtime_error(window + " is still shown");
}
std::vector<std::string> AutoPlayer::Windows() const {
    auto windows = EngineCore::FrameMgr::VisibleFrames();
    for (auto& name : windows) name.resize(name.rfind(".prefab"));
    return windows;
}
bool AutoPlayer::IsShown(const std::string& window) const { return bool(Shown(window)); }

static bool HasTextOrSprite(const SceneObject& row, const std::string& name) {
    auto text = LocalizeModule::GetString(name);  // the name itself if it isn't the key of a text
    auto labels = row.GetAllBelow<Platform::Text>(/*includeInactive=*/false);
    auto images = row.GetAllBelow<KXGUI::LazyLoadImage>(/*includeInactive=*/false);
    return std::any_of(labels.begin(), labels.end(), [&](auto& l) { return l->GetText() == text; }) ||
           std::any_of(images.begin(), images.end(), [&](auto& i) { return i->SpriteName() == name; });
}

// Finds a row by its index, or by a text, its key or a sprite in it.
static Weak<SceneObject> FindRow(const SceneObject& list, const std::string& indexOrName) {
    // The first child of a list can be the hidden template of its rows.
    bool hasTemplate = list.ChildCount() > 0 && list.Child(0)->Name() == "Template";
    if (auto index = ParseInteger(indexOrName))
        return list.Child(static_cast<int>(*index) + (hasTemplate ? 1 : 0));
    auto& rows = list.Children();
    auto row =
        std::find_if(rows.begin(), rows.end(), [&](auto& row) { return HasTextOrSprite(*row, indexOrName); });
    return row == rows.end() ? Weak<SceneObject>() : Weak<SceneObject>(*row);
}

// The id is a path such as "Panel:list[2]:name", where the brackets choose a row of the list.
static Weak<SceneObject> FindWidget(const EngineCore::Frame& frame, const std::string& id) {
    auto object = frame.Root();
    for (size_t start = 0; start < id.size() && object;) {
        size_t open = id.find('[', start);
        if (open != start)
            object = EngineCore::KXEGuiExtensions::GetUIObjectByID(object, id.substr(start, open - start));
        if (open == id.npos || !object) break;
        size_t close = id.find(']', open);
        object =
            close == id.npos ? Weak<SceneObject>() : FindRow(*object, id.substr(open + 1, close - open - 1));
        start = close + 2;  // skips "]:"
    }
    return object;
}

Weak<SceneObject> AutoPlayer::Find(const std::string& window, const std::string& id) const {
    auto frame = Shown(window);
    if (!frame) throw std::runtime_error(window + " is not shown");
    auto object = FindWidget(*frame, id);
    if (!object) throw std::runtime_error(window + " has no " + id);
    return object;
}

std::string AutoPlayer::Text(const std::string& window, const std::string& id) const {
    auto object = Find(window, id);
    if (auto field = object->GetBelow<InputField>()) return field->GetText();
    auto label = object->GetBelow<Platform::Text>();
    if (!label) throw std::runtime_error(window + " " + id + " isn't a label");
    return label->GetText();
}
std::vector<int> AutoPlayer::Numbers(const std::string& window, const std::string& id) const {
    auto text = Text(window, id);
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c < '0' || c > '9'; }, ' ');
    std::istringstream words(text);
    return {std::istream_iterator<int>(words), {}};
}
int AutoPlayer::Number(const std::string& window, const std::string& id) const {
    auto numbers = Numbers(window, id);
    return numbers.empty() ? 0 : numbers[0];
}

bool AutoPlayer::IsOnScreen(const Vec2& at) {
    return at == glm::clamp(at, Vec2(0), Camera::screenSize - Vec2(1));
}
Vec2 AutoPlayer::CentreOf(const SceneObject& object) {
    Vec2 centre = object.GetRect()->Rect().Centre();
    return Vec2(KXGUI::KXGUITools::UICamera->WorldToScreen(object.GetTransform()->ToWorld(Vec3(centre, 0))));
}

// The tutorial covers the whole screen with a mask. The mask gets every tap, and passes it on to the game if
// it is in one of the mask's holes.
std::vector<Vec2> AutoPlayer::TutorialTargets() {
    auto hits = EventSystem::HitsAt(Camera::screenSize / 2.0f);
    auto mask = hits.empty()
                    ? Weak<GuidNewMaskSystem>()
                    : EngineCore::KXEGuiExtensions::ToGameUIComponent<GuidNewMaskSystem>(hits[0].object);
    std::vector<Vec2> targets;
    if (!mask) return targets;
    for (auto& hole : mask->TappableAreas()) {
        Vec3 centre = mask->Widget()->ToWorld(Vec3(hole.Centre(), 0));
        Vec2 at = glm::round(Vec2(KXGUI::KXGUITools::UICamera->WorldToScreen(centre)));
        if (IsOnScreen(at)) targets.push_back(at);
    }
    return targets;
}

// Obstacle() returns this while a button ignores taps until the server replies. Tap() then waits longer.
static const std::string waitsForServer = "it waits for the server";

std::string AutoPlayer::Obstacle(const std::string& window, const std::string& id, Vec2& at) const {
    auto frame = Shown(window);
    if (!frame) return "its window is not shown";
    auto object = FindWidget(*frame, id);
    if (!object) return "it doesn't exist";
    if (!object->IsActive()) return "it is hidden";
    at = CentreOf(*object);
    auto hits = EventSystem::HitsAt(at);
    if (hits.empty()) return "it takes no taps there";
    auto& hit = hits[0].object;
    if (EventSystem::IgnoresPressAt(at)) return "it has only just appeared";
    if (auto listener = hit->GetAbove<KXGUI::EventTriggerListener>(); listener && listener->IgnoresTaps())
        return waitsForServer;
    // The tap may also hit a part of the widget, such as its label, or the button that contains the widget.
    if (hit->IsPartOf(object.Get()) || object->IsPartOf(hit.Get())) return "";
    auto mask = EngineCore::KXEGuiExtensions::ToGameUIComponent<GuidNewMaskSystem>(hit);
    if (mask && mask->TargetAt(at) == object->Name()) return "";  // The mask passes the tap on.
    // A window is a child of the root object.
    auto coveringWindow = hit;
    while (coveringWindow->Parent() && coveringWindow->Parent()->Parent())
        coveringWindow = coveringWindow->Parent();
    return hit->Name() + " of " + coveringWindow->Name() + " covers it";
}

bool AutoPlayer::CanTap(const std::string& window, const std::string& id) const {
    Vec2 at;
    return Obstacle(window, id, at).empty();
}
// Returns whether the widget was free at the call, even if the tap then failed.
bool AutoPlayer::TryTap(const std::string& window, const std::string& id) {
    if (!CanTap(window, id)) return false;
    try {
        Tap(window, id);
    } catch (const std::runtime_error&) {
        // Another window has opened in front since CanTap(). The caller has to handle that one first.
    }
    return true;
}

// The centre of the first row that a finger can drag; empty if all rows are covered.
static std::optional<Vec2> PointToDrag(const ScrollRect& list) {
    for (auto& row : list.Content()->Owner()->Children()) {
        Vec2 at = AutoPlayer::CentreOf(*row);
        auto hits = EventSystem::HitsAt(at);
        if (!hits.empty() && hits[0].object->IsPartOf(row.Get())) return at;
    }
    return {};
}

// Drags the list until the widget can be tapped or the list doesn't scroll any further.
void AutoPlayer::ScrollIntoView(const std::string& window, const std::string& id) {
    if (Until([&] { return CanTap(window, id); }, 1)) return;
    auto frame = Shown(window);
    auto object = frame ? FindWidget(*frame, id) : Weak<SceneObject>();
    auto list = object ? object->GetAbove<ScrollRect>() : Weak<ScrollRect>();
    if (!list || !list->Content()) return;
    Vec2 lastCentre(-1);  // the widget's centre before the last drag
    while (object && list && !CanTap(window, id) && lastCentre != CentreOf(*object)) {
        lastCentre = CentreOf(*object);
        auto point = PointToDrag(*list);
        if (!point) return;
        Vec2 distance = CentreOf(*list->Viewport()->Owner()) - lastCentre;
        if (!list->horizontal) distance.x = 0;
        if (!list->vertical) distance.y = 0;
        constexpr float longestDrag = 150;  // so that the finger stays on the list
        Press(*point);
        Move(*point + glm::clamp(distance, Vec2(-longestDrag), Vec2(longestDrag)), 0.3f);
        WaitSeconds(0.2f);  // stops the list, which would otherwise scroll on after the release
        Release();
        WaitSeconds(0.5f);
    }
}

void AutoPlayer::Tap(const std::string& window, const std::string& id) {
    ScrollIntoView(window, id);
    std::string obstacle;
    Vec2 at{0};
    // A window that has just opened may move in the next frame, so the widget must be free in two
    // successive frames.
    bool isFree = false;
    auto isFreeTwice = [&] {
        obstacle = Obstacle(window, id, at);
        bool wasFree = std::exchange(isFree, obstacle.empty());
        return wasFree && isFree;
    };
    constexpr float timeout = 5, serverTimeout = 15;  // in seconds
    if (!Until(isFreeTwice, timeout) && (obstacle != waitsForServer || !Until(isFreeTwice, serverTimeout)))
        throw std::runtime_error(window + " " + id + ": " + obstacle);
    TapAt(at);
}

void AutoPlayer::Press(const Vec2& at, int finger) {
    PointerInput::Down(finger, m_fingers[finger] = at);
    Frame();
}
void AutoPlayer::Move(const Vec2& to, float seconds, int finger) {
    Vec2& at = m_fingers[finger];
    for (long framesLeft = std::max(std::lround(seconds * 60), 1l); framesLeft > 0; --framesLeft) {
        PointerInput::Move(finger, at += (to - at) / static_cast<float>(framesLeft));
        Frame();
    }
}
void AutoPlayer::Release(int finger) {
    PointerInput::Up(finger, m_fingers[finger]);
    Frame();
}
void AutoPlayer::TapAt(const Vec2& at) {
    Press(at);
    Release();
}
void AutoPlayer::Zoom(const Vec2& at, float notches) {
    PointerInput::Wheel(at, {0, notches});
    Frame();
}
void AutoPlayer::Type(const std::string& text) {
    PointerInput::Key(SDLK_a, KMOD_CTRL);  // selects the old text, which is replaced
    PointerInput::Type(text);
    Frame();
}
void AutoPlayer::AddProp(int64_t prop, int32_t count) {
    auto request = std::make_shared<GmAddProp>();
    request->set_propid(prop);
    request->set_count(count);
    GameEvents::NetWorkEvents::SendAsyncMsg(request);
}
void AutoPlayer::UnlockAllScenes() {
    constexpr int32_t masterKey = 4;  // opens all scenes; the same value as in server/Debug.cpp
    auto request = std::make_shared<GmAddAttr>();
    request->set_type(masterKey);
    request->set_count(1);
    GameEvents::NetWorkEvents::SendAsyncMsg(request);
}
void AutoPlayer::Minimise(bool minimised) {
    m_minimised = minimised;
    FrameLoop::Pause(minimised);
}

Pixels AutoPlayer::Picture() {
    // If the last frames weren't drawn, a blurred background takes three frames to appear.
    int frames = drawsEachFrame ? 1 : 3;
    bool previous = std::exchange(drawsEachFrame, true);
    while (frames--) Frame(/*seconds=*/0);
    drawsEachFrame = previous;
    return Device::Get().Read();
}
bool AutoPlayer::SavePicture(const std::string& file) {
    auto picture = Picture();
    if (picture.bytes.empty()) return false;
    auto png = EncodePng(picture);
    std::ofstream out(file, std::ios::binary);
    return bool(
        out.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size())));
}

std::string AutoPlayer::Statistics() {
    std::sort(m_frameMillis.begin(), m_frameMillis.end());
    std::ostringstream text;
    text << std::fixed << std::setprecision(2) << m_frameMillis.size() << " frames";
    if (!m_frameMillis.empty()) {
        double median = m_frameMillis[m_frameMillis.size() / 2], worst = m_frameMillis.back();
        text << ", " << median << " ms each, the worst " << worst << " ms";
    }
    text << ", " << Device::Get().frame.draws << " draws, " << Object::objectCount << " objects";
    for (auto& [window, when] : m_firstShown) text << ", " << window << " after " << when << " ms";
    return text.str();
}

}  // namespace QuarinGame
