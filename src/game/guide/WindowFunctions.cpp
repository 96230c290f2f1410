// Steps of the tutorial's guides ("Guid" in names) that wait for windows ("frames") or change what they show.
// OnExecute() starts a step, and Complete() ends it. Until then, WhileShown() passes an event to the step,
// and TickUntilEnd() calls Tick() on every update of the game.
#include <algorithm>

#include "client/player/GuidNewManager.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "game/guide/GuidNewBase.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewModule.h"
#include "platform/Log.h"
#include "platform/canvas/Image.h"
#include "ui/toolkit/Tweens.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using KXGUI::TweenAlpha, KXGUI::TweenScale;
using Platform::Bind;

namespace {

// Ends when a window is open.
class GuidNewFuncFrameOpen final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_FrameName = param.Text(0); }
    void OnExecute() override { TickUntilEnd(); }
    void Tick() override {
        if (GuidNewModule::Instance()->IsFrameOpen(m_FrameName)) Complete();
    }
    std::string m_FrameName;
};
REGISTER_GUID_STEP("FuncFrameOpen", GuidNewFuncFrameOpen)

// Ends when a window closes.
class GuidNewFuncFrameCloseListener final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { frameName = param.Text(0); }
    void OnExecute() override {
        WhileShown(UI_Guid_Event::OnCloseUI, Bind<&GuidNewFuncFrameCloseListener::OnClose>(this));
    }
    // The event comes just before a window closes. It also comes for closed windows, which aren't visible.
    void OnClose(const Weak<Frame>& frame) {
        if (frame->ResName == frameName && frame->Visible()) Complete();
    }
    std::string frameName;
};
REGISTER_GUID_STEP("FrameCloseListener", GuidNewFuncFrameCloseListener)

// Ends when a window announces that it shows a certain part.
class GuidNewFuncFrameItemOpen final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_frameName = param.Text(0);
        m_itemName = param.Text(1);
    }
    void OnExecute() override {
        WhileShown(UI_Guid_Event::OnOnpenFrame, Bind<&GuidNewFuncFrameItemOpen::OnOpen>(this));
    }
    void OnOpen(const std::string& window, const std::string& item) {
        if (window == m_frameName && item == m_itemName) Complete();
    }
    std::string m_frameName, m_itemName;
};
REGISTER_GUID_STEP("FrameItemOpen", GuidNewFuncFrameItemOpen)

// Ends when a certain tab of the main screen is selected.
class GuidNewFuncGameEntryUIOpen final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_panelName = param.Text(0); }
    void OnExecute() override {
        using namespace UIEvents::UI_GameEntry_Event;
        WhileShown(OnGameEntryOpen, Bind<&GuidNewFuncGameEntryUIOpen::OnTabSelected>(this));
        TickUntilEnd();
        OnTabSelected(GetCurrentGameEntryUI());
    }
    // A guide restarts if none of its steps postpones that for some seconds. But here the player may look
    // around for as long as they like.
    void Tick() override { Guide().PostponeRestart(); }
    void OnTabSelected(const std::string& window) {
        if (window == m_panelName) Complete();
    }
    std::string m_panelName;  // the window that the tab shows
};
REGISTER_GUID_STEP("GameEntryUIOpen", GuidNewFuncGameEntryUIOpen)

// Makes a window hide the controls that the tutorial doesn't need, as soon as it is open.
class GuidNewFuncHideNode final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { resName = param.Text(0); }
    void OnExecute() override { TickUntilEnd(); }
    void Tick() override {
        auto frame = GuidNewModule::Instance()->GetFrameByResName(resName);
        if (!frame) return;
        frame->LogicHandler()->OnGuidShow(/*type=*/0);  // Each window defines what type 0 hides.
        Complete();
    }
    std::string resName;
};
REGISTER_GUID_STEP("HideNode", GuidNewFuncHideNode)

// Shows a part of a window, the "root", with two animations: first its content ("fall" in names) scales, then
// a mask in front of the content does. The mask is hidden afterwards, and an optional effect appears.
class GuidNewFuncBannerOpen final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        frameResName = param.Text(0);
        rootResName = param.Text(1);
        fallResName = param.Text(2);
        maskResName = param.Text(3);
        if (param.Count() > 4) effectResName = param.Text(4);
    }
    void OnExecute() override {
        auto frame = GuidNewModule::Instance()->GetFrameByResName(frameResName);
        if (!frame) return Complete();
        auto find = [&](const std::string& path) {
            return KXEGuiExtensions::GetUIObjectByID(frame->Root(), path);
        };
        auto root = find(rootResName), content = find(fallResName), mask = find(maskResName);
        auto effect = effectResName.empty() ? Weak<SceneObject>() : find(effectResName);
        if (!root || !content || !mask) return Complete();
        mask->SetActive(true);
        if (effect) effect->SetActive(false);
        root->SetActive(true);
        auto contentTween = content->Get<TweenScale>(), maskTween = mask->Get<TweenScale>();
        if (!contentTween || !maskTween) return Complete();
        content->SetActive(true);
        Play(contentTween, [=, this] {
            Play(maskTween, [=, this] {
                mask->SetActive(false);
                if (effect) effect->SetActive(true);
                Complete();
            });
        });
        TickUntilEnd();
    }
    template <class Callback>
    void Play(const Weak<TweenScale>& tween, Callback onFinished) {
        m_playing = tween;
        tween->SetOnFinished(Bind(this, onFinished));
        tween->PlayForward();
    }
    // If the window is destroyed, the tween is too, and never finishes.
    void Tick() override {
        Guide().PostponeRestartAfterHint();
        if (!m_playing) Complete();
    }
    std::string frameResName;                                          // the window
    std::string rootResName, fallResName, maskResName, effectResName;  // paths in it
    Weak<TweenScale> m_playing;
};
REGISTER_GUID_STEP("BannerOpen", GuidNewFuncBannerOpen)

// Shows parts of a window: with needAlpha, all parts, whose images fade in; otherwise only the first part.
class GuidNewFuncControlOpenByAlpha final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        frameName = param.Text(0);
        needAlpha = param.Flag(param.Count() - 1);
        for (size_t i = 1; i + 1 < param.Count(); ++i) m_parts.push_back(param.Text(i));
        if (!needAlpha) m_parts.resize(std::min<size_t>(m_parts.size(), 1));
    }
    void OnExecute() override {
        m_fading.clear();
        if (auto frame = GuidNewModule::Instance()->GetFrameByResName(frameName))
            for (auto& path : m_parts)
                if (auto part = KXEGuiExtensions::GetUIObjectByID(frame->Root(), path)) Show(part);
        TickUntilEnd();
    }
    void Show(const Weak<SceneObject>& part) {
        part->SetActive(true);
        if (!needAlpha || !part->Get<Platform::Image>()) return;
        auto tween = TweenAlpha::Begin(part, /*duration=*/1, /*delay=*/0, /*from=*/0, /*to=*/1);
        tween->SetOnFinished(Bind(this, [tween] { Platform::Destroy(tween); }));
        m_fading.push_back(tween);
    }
    // A tween is destroyed when it has finished, or together with its window.
    void Tick() override {
        if (std::none_of(m_fading.begin(), m_fading.end(), [](auto& tween) { return bool(tween); }))
            Complete();
    }
    std::string frameName;
    std::vector<std::string> m_parts;
    bool needAlpha = true;
    std::vector<Weak<TweenAlpha>> m_fading;
};
REGISTER_GUID_STEP("OpenByAlpha", GuidNewFuncControlOpenByAlpha)

// Shows or hides the icon over a building of the city map.
class GuidNewFuncShowBuildTop final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        buildID = param.Integer(0);
        buildNode = param.Text(1);
        m_shows = param.Integer(2) == 1;
    }
    void OnExecute() override {
        (m_shows ? BigWorld_Event::OnShowBuildTopUI : BigWorld_Event::OnHideBuidTopUI)(buildID, buildNode);
        // If the step runs again, the guide has restarted, as the player didn't find what to do. They may
        // have moved the map, so show them the building.
        if (m_shows && std::exchange(m_hasShown, true)) BigWorld_Event::OnCameraMove(buildID);
        Complete();
    }
    int64_t buildID = 0;
    std::string buildNode;  // the part of the building over which the icon appears
    bool m_shows = true, m_hasShown = false;
};
REGISTER_GUID_STEP("ShowBuildTop", GuidNewFuncShowBuildTop)

// Whether an icon of the main screen is unlocked: the city's always, the others by lessons of the tutorial.
bool IsUnlocked(int32_t icon) {
    using enum GuidNewMainIconData::Icon;  // toBag is a second icon for the bag's tab.
    static const std::map<int32_t, Lesson> iconCheckList{
        {cases, Lesson::Cases},       {officers, Lesson::Officers}, {bag, Lesson::Bag},
        {trophies, Lesson::Trophies}, {market, Lesson::AllTabs},    {friends, Lesson::Friends},
        {toBag, Lesson::Bag},         {coins, Lesson::Money},       {diamonds, Lesson::Money},
        {mail, Lesson::City}};
    auto lesson = iconCheckList.find(icon);
    return icon <= city ||  // No icon has a number below the city's.
           (lesson != iconCheckList.end() && GuidNewManager::Instance().GetProgressByIndex(lesson->second));
}

// Tells the main screen which icons it has, and which of them are still locked.
class GuidNewFuncLoadMainIcon final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        for (size_t i = 0; i < param.Count(); i += 3) {  // each icon's name, index, and type (0: a tab)
            auto& name = param.Text(i);
            m_icons.push_back({.IconName = name.find(".png") == name.npos ? name + ".png" : name,
                               .IconIndex = static_cast<int32_t>(param.Integer(i + 1)),
                               .IconType = static_cast<int32_t>(param.Integer(i + 2))});
        }
    }
    void OnExecute() override {
        for (auto& icon : m_icons) icon.IsUnLock = IsUnlocked(icon.IconIndex);
        UI_Guid_Event::OnMainIcon(m_icons);
        Complete();
    }
    std::vector<GuidNewMainIconData> m_icons;
};
REGISTER_GUID_STEP("LoadMainIcon", GuidNewFuncLoadMainIcon)

// Unlocks a feature of the main screen. Ends when its icon has flown to its place.
class GuidNewFuncMainBannerUnLock final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { iconIndex = static_cast<int32_t>(param.Integer(0)); }
    void OnExecute() override {
        TickUntilEnd();
        // The guides unlock one icon after the other, so the event is about this one.
        WhileShown(UI_Guid_Event::OnMainIconUnLockComplete, Bind(this, [this](int32_t icon) {
                       DebugUtil::Log("unlock complete ===== ", icon);
                       Complete();
                   }));
        UI_Guid_Event::OnMainIconUnLock(iconIndex);
    }
    void Tick() override { Guide().PostponeRestartAfterHint(); }
    int32_t iconIndex = 0;
};
REGISTER_GUID_STEP("MainBannerUnLock", GuidNewFuncMainBannerUnLock)

}  // namespace
}  // namespace QuarinGame
