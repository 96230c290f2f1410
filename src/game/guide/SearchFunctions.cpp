// Steps of the tutorial's guides ("Guid" in names) for searches: the player chooses officers ("police"), and
// then looks for items in a scene against the clock. While a guide explains something, it pauses the search.
//
// OnExecute() starts a step, and Complete() ends it and starts the next ones. Several steps can wait at the
// same time. A guide is complete after its last step, or as soon as the player has won the search: see
// "SceneFindComplete". When all guides of its group are complete, the guide ends. Steps that still wait then
// go on waiting, unless their ForceFuncDestory() stops them.
#include <algorithm>

#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/OfPlayer.h"
#include "config/local/GameConst.h"
#include "events/InputEvent.h"
#include "events/game/EnterEvents.h"
#include "events/game/GameStatus.h"
#include "events/game/GuidEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "game/common/GuidNewNodeManager.h"
#include "game/guide/GuidNewBase.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewModule.h"
#include "game/guide/GuidTools.h"
#include "game/scenes/CameraManager.h"
#include "game/scenes/Entities.h"
#include "game/scenes/GameCamera.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/ValueTween.h"
#include "platform/pointer/Gestures.h"
#include "platform/render/BoxCollider.h"
#include "ui/toolkit/CameraUtility.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using namespace Platform;

namespace {

// Whether the event OnCloseUI reports that this window closes. It is also raised for windows that are closed
// already, and so aren't visible.
bool IsClosing(const Weak<Frame>& frame, const char* window) {
    return frame->ResName == window && frame->Visible();
}

// If the player wins a search that belongs to the tutorial, the result window hides the rewards until a
// "SceneShowResult" step shows them.
void HoldBackRewards() { GuidNewNodeManager::Instance().sceneShowResult = false; }

// Holds back the rewards from the start of the guide. Never ends, so another step must complete the guide.
class GuidNewFuncSceneInit final : public GuidNewFunctionBase {
    void OnExecute() override { HoldBackRewards(); }
};
REGISTER_GUID_STEP("SceneInit", GuidNewFuncSceneInit)

// Shows the rewards. Never ends, as it is the last step: the won search has already completed the guide.
class GuidNewFuncSceneSucessResult final : public GuidNewFunctionBase {
    void OnExecute() override {
        GuidNewNodeManager::Instance().sceneShowResult = true;
        UI_Guid_Event::OnSceneShowResult();
    }
};
REGISTER_GUID_STEP("SceneShowResult", GuidNewFuncSceneSucessResult)

// Ends when a search starts.
class GuidNewFuncSceneStart final : public GuidNewFunctionBase {
    void OnExecute() override {
        WhileShown(MainGameEvents::OnStartGame, Bind<&GuidNewFuncSceneStart::OnStart>(this));
    }
    void OnStart() {
        if (auto scenes = SceneModule::Instance())  // Marks the search as a part of the tutorial.
            GuidNewNodeManager::Instance().guidedSearch = scenes->CurrentGameScene();
        Complete();
    }
};
REGISTER_GUID_STEP("SceneStart", GuidNewFuncSceneStart)

// Completes the guide when the search is won, even if other steps still wait, and holds back the rewards. If
// the search is lost, all guides of the group start again.
class GuidNewFuncSceneFindComplete final : public GuidNewFunctionBase {
    void OnExecute() override {
        WhileShown(UI_Guid_Event::OnFindSceneResult, Bind<&GuidNewFuncSceneFindComplete::OnResult>(this));
    }
    void OnResult(bool isWon) {
        if (!isWon) return Fail();
        HoldBackRewards();
        Guide().CheckGroupComplete();  // marks this guide as complete
        Complete();
    }
};
REGISTER_GUID_STEP("SceneFindComplete", GuidNewFuncSceneFindComplete)

// Base of steps that ask the server to pause or resume its clock of the search.
class GuidNewFuncPauseBase : public GuidNewFunctionBase {
protected:
    template <class Request>
    void SendRequest() {
        m_request = MakePlayerRequest<Request>();
        // The request or its reply may be lost with the connection. Repeat the request after a reconnect, and
        // after each ping, until the step ends.
        Replies::ListenWhileShown<&GuidNewFuncPauseBase::OnReconnected>(this);
        Replies::ListenWhileShown<&GuidNewFuncPauseBase::OnPing>(this);
        NetWorkEvents::SendMsg(m_request);
    }

private:
    void OnReconnected(const std::shared_ptr<const SCSceneReconnectResponse>& reply) {
        if (reply->responsestatus().code() == 0) NetWorkEvents::SendMsg(m_request);
    }
    void OnPing(const std::shared_ptr<const SCPingResponse>&) { NetWorkEvents::SendMsg(m_request); }

    NetWorkEvents::Request m_request;
};

// Pauses or resumes the search, unless it has been won. The player can pause it, too: the search only
// continues when neither the guide nor the player pauses it any more.
class GuidNewFuncScenePause final : public GuidNewFuncPauseBase {
    void OnInit(const GuidParams& param) override {
        isPause = param.Flag(0);
        MainGameEvents::OnGameOver += Bind(this, [this](GameResult result) {
            if (result == GameResult::ALL_ITEM_FOUND) m_isWon = true;
        });
        MainGameEvents::OnStartGame += Bind(this, [this] { m_isWon = false; });
        // The player's pause hides the props and the item list until the search continues. If the guide's
        // pause went on after the pause window has closed, they would stay hidden.
        UI_Guid_Event::OnCloseUI += Bind(this, [](const Weak<Frame>& frame) {
            if (IsClosing(frame, UIDefine::UI_GAME_MAIN_SETTING)) EndGuidesPause();
        });
    }
    void OnExecute() override {
        latestStep = this;
        if (m_isWon) return Complete();
        if (isPause) {
            MainGameEvents::SetSearchPaused(PauseReason::GUIDE, true);
            Replies::ListenWhileShown<&GuidNewFuncScenePause::OnPaused>(this);
            SendRequest<CSSceneSuspendRequest>();
        } else if (GuidNewModule::Instance()->IsFrameOpen(UIDefine::UI_GAME_MAIN_SETTING)) {
            // The player pauses, too. Their pause window will send the request to resume.
            EndGuidesPause();
            Complete();
        } else {
            Replies::ListenWhileShown<&GuidNewFuncScenePause::OnResumed>(this);
            SendRequest<CSSceneResumeRequest>();
        }
    }
    static void EndGuidesPause() { MainGameEvents::SetSearchPaused(PauseReason::GUIDE, false); }
    // Needs no check for errors: if the server has refused, the search itself ends all pauses.
    void OnPaused(const std::shared_ptr<const SCSceneSuspendResponse>&) { Complete(); }
    void OnResumed(const std::shared_ptr<const SCSceneResumeResponse>& reply) {
        MsgStatusCodeUtil::OnError(reply->result());  // shows the error
        // If another step has paused the search since the request, its pause goes on.
        if (latestStep == this) EndGuidesPause();
        Complete();
    }
    bool isPause = true, m_isWon = false;
    static inline Weak<GuidNewFuncScenePause> latestStep;  // the one that started last
};
REGISTER_GUID_STEP("ScenePause", GuidNewFuncScenePause)

// Ends when the player hasn't touched the running search for some seconds, and may need a tip.
class GuidNewFuncSceneErrorTouch final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_checkTime = param.Number(0); }
    void OnExecute() override {
        using namespace InputEvent;
        for (auto* touch : {&OnOneFingerTouchup, &OnTouchDown, &OnSwipe, &OnPinIn, &OnPinOut, &OnTouchup})
            WhileShown(*touch, Bind<&GuidNewFuncSceneErrorTouch::RestartTimer>(this));
        WhileShown(MainGameEvents::OnGameStatusChange, Bind(this, [this](GameStatus status) {
                       m_isRun = status == GameStatus::GAMING;
                       RestartTimer();
                   }));
        WhileShown(MainGameEvents::OnGameOver, Bind(this, [this](GameResult) { m_isRun = false; }));
        m_isRun = true;
        RestartTimer();
        TickUntilEnd();
    }
    void RestartTimer() { m_currentTime = Clock::UnscaledTime(); }
    void Tick() override {
        if (m_isRun && Clock::UnscaledTime() - m_currentTime >= m_checkTime) Complete();
    }
    void ForceFuncDestory() override { StopWaiting(); }

    float m_checkTime = 3;     // in seconds
    double m_currentTime = 0;  // when the timer was last restarted
    bool m_isRun = false;      // the search is running
};
REGISTER_GUID_STEP("SceneTips", GuidNewFuncSceneErrorTouch)

// Ends when the player has found a number of items.
class GuidNewFuncSceneFound final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_wanted = param.Integer(0); }
    void OnExecute() override {
        m_found = 0;
        WhileShown(MainGameEvents::OnPickedSceneObject, Bind(this, [this] {
                       if (++m_found == m_wanted) Complete();
                   }));
    }
    void ForceFuncDestory() override { StopWaiting(); }

    int64_t m_wanted = 1, m_found = 0;
};
REGISTER_GUID_STEP("SceneFound", GuidNewFuncSceneFound)

// Corners of a hole in the guide's dark mask over an item, in the space of the guide's window. The hole is on
// the screen even if the item isn't, so that the player always sees where to tap.
Corners HoleOver(const SceneItemEntity& item, const SceneObject& overlay) {
    Box bounds = item.EntityObject()->Owner()->GetBelow<BoxCollider>()->WorldBounds();
    auto toScreen = [](const Vec3& world) { return Vec2(CameraManager::MainCamera()->WorldToScreen(world)); };
    auto toCanvas = [&](const Vec2& screen) {
        return Vec2(CameraUtility::ScreenPointInCanvasRectTransform(screen, overlay));
    };
    Vec2 itemCentre = toScreen(bounds.Centre()), margin = Camera::screenSize * 0.05f;
    Vec2 holeCentre = toCanvas(glm::clamp(itemCentre, margin, Camera::screenSize - margin));
    constexpr Vec2 smallestHalf(10);
    Vec2 half = glm::max(glm::abs(toCanvas(toScreen(bounds.max)) - toCanvas(itemCentre)), smallestHalf);
    return {holeCentre - half, holeCentre + Vec2(-half.x, half.y), holeCentre + half,
            holeCentre + Vec2(half.x, -half.y)};
}

// True if a tap on the item would find it.
bool CanBeFound(const Weak<SceneItemEntity>& item) {
    auto camera = CameraManager::MainCamera();
    Vec2 at(camera->WorldToScreen(item->EntityPosition()));
    auto hit = CastRay(camera->ScreenToRay(at), camera->visibleLayers).object;
    return GameCamera::IsInClearView(item->EntityPosition()) && hit &&
           hit->IsPartOf(item->EntityObject()->Owner().Get());
}

// Shows a hole in the guide's dark mask over an item that the player has to find. An earlier "ScenePause"
// step has paused the search. It resumes with the tap that finds the item.
class GuidNewFuncSceneHintItem final : public GuidNewFuncPauseBase {
    void OnExecute() override {
        auto items = MainGameEvents::GetSceneItemEntityList(GameConst::MAX_HINT_ITEM_COUNT);
        std::erase_if(items, [](auto& item) { return !item->EntityObject(); });
        if (m_isOver || items.empty()) return Complete();
        WhileShown(MainGameEvents::OnGameOver, Bind(this, [this](GameResult) { m_isOver = true; }));
        auto tappable = std::find_if(items.begin(), items.end(), CanBeFound);
        if (tappable == items.end()) {
            ReturnToMainRoom(*items[0]);  // Another item may be visible there.
            tappable = std::find_if(items.begin(), items.end(), CanBeFound);
        }
        m_item = tappable == items.end() ? items[0] : *tappable;
        // Until the step ends, the player can't move the camera.
        if (auto controller = CameraManager::DisableGameCameraController())
            AtHide([controller] {
                if (controller) controller->SetEnabled(true);
            });
        auto view = CameraManager::MainCamera()->Owner()->Get<GameCamera>();
        if (!view || tappable != items.end()) return ShowHole();
        // Turn the view to the item, then show the hole. Block taps during the turn, as they could open a
        // door. The mask allows them again when its hole has opened, or AtHide() if the step ends before.
        UI_Guid_Event::OnEnableClick(false);
        AtHide([] { UI_Guid_Event::OnEnableClick(true); });
        view->LookAt(m_item->EntityPosition()).OnComplete(Bind<&GuidNewFuncSceneHintItem::ShowHole>(this));
    }
    // Leaves the room behind a door if the player looks into it and the item isn't there. The event also
    // begins to turn the view to the item. OnExecute() stops that turn when it disables the camera's control.
    static void ReturnToMainRoom(const SceneItemEntity& item) {
        MainGameEvents::TurnViewTo(item.EntityPosition());
    }
    void ShowHole() {
        auto overlay = GuidNewModule::Instance()->GetFrameByResName(UIDefine::UI_GUID);
        if (!overlay || !m_item || m_isOver) return Complete();
        WhileShown(UI_Guid_Event::OnMaskClick, Bind<&GuidNewFuncSceneHintItem::OnMaskClick>(this));
        Replies::ListenWhileShown<&GuidNewFuncSceneHintItem::OnResumed>(this);
        // If no target button were named, a tap anywhere would remove the mask. No button has this name.
        const std::string noButton = "aa";
        UI_Guid_Event::OnShowMask({HoleOver(*m_item, *overlay->Root())}, {MaskEmptyType::Rect},
                                  MaskAnimType::ToInner, noButton, /*needsLongPress=*/false);
    }
    void OnMaskClick(const Vec2& at, bool isInHole) {
        m_tap = GestureRecogniser::MakeTapAtPointer();  // goes to the search once that has resumed
        if (isInHole) return SendRequest<CSSceneResumeRequest>();
        // A tap outside the hole counts if it hits another item to find.
        auto touched = m_tap.pickedObject;
        if (!touched || touched->Layer() != LayerDefine::SceneTargetObjectLayer) return;
        UI_Guid_Event::OnClearMaskEffect(/*destroy=*/false);
        UI_Guid_Event::OnMaskClick(at, /*isInHole=*/true);  // calls this function again
    }
    void OnResumed(const std::shared_ptr<const SCSceneResumeResponse>& reply) {
        if (MsgStatusCodeUtil::OnError(reply->result())) {  // shows the error
            StopWaiting();
            return OnExecute();  // lets the player try again
        }
        MainGameEvents::SetSearchPaused(PauseReason::GUIDE, false);
        InputEvent::OnOneFingerTouchup(m_tap);
        Complete();
    }
    bool m_isOver = false;  // the search has ended
    Weak<SceneItemEntity> m_item;
    Gesture m_tap;
};
REGISTER_GUID_STEP("SceneHintItem", GuidNewFuncSceneHintItem)

// Ends when the skill of a certain prop or officer has been used.
class GuidNewFuncSkillComplete final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { propID = param.Integer(0); }
    void OnExecute() override {
        WhileShown(Skill_Event::OnSkillFinish, Bind(this, [this](int64_t propOrOfficer) {
                       if (propOrOfficer == propID) Complete();
                   }));
    }
    int64_t propID = 0;  // id of the prop or the officer
};
REGISTER_GUID_STEP("SkillComplete", GuidNewFuncSkillComplete)

// Makes the officers' carousel open with its cards shifted to the side. Ends when the player has moved a
// number of officers to the middle.
class GuidNewFuncSelectPoliceDrag final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_first_delta_pos = param.Number(0);
        maxCount = param.Integer(1);
    }
    void OnExecute() override {
        auto& offset = GuidNewNodeManager::Instance().first_delta_pos;
        float before = std::exchange(offset, m_first_delta_pos);
        AtHide([&offset, before] { offset = before; });
        count = 0;
        WhileShown(UI_Guid_Event::OnSelectPolice, Bind(this, [this](int32_t) {
                       if (++count == maxCount) Complete();
                   }));
    }
    float m_first_delta_pos = 0;      // the shift, as a time in the animation that moves the cards
    int64_t count = 0, maxCount = 2;  // officers that were moved to the middle, and how many end the step
};
REGISTER_GUID_STEP("SelectPoliceDrag", GuidNewFuncSelectPoliceDrag)

// Lets the player select only one officer until the entry panel of the search closes.
class GuidNewFuncSelectPoliceParam final : public GuidNewFunctionBase {
    void OnExecute() override {
        using UIEvents::UI_Enter_Event::OnLimitPoliceNum;
        static constexpr int32_t noLimit = 0;
        OnLimitPoliceNum(1);
        AtHide([] { OnLimitPoliceNum(noLimit); });
        WhileShown(UI_Guid_Event::OnCloseUI, Bind(this, [this](const Weak<Frame>& frame) {
                       if (IsClosing(frame, UIDefine::UI_ENGER_GAME_UI)) Complete();
                   }));
    }
};
REGISTER_GUID_STEP("SelectPoliceParam", GuidNewFuncSelectPoliceParam)

// Deselects all officers once the entry panel is open.
class GuidNewFuncResetSelectPolice final : public GuidNewFunctionBase {
    void OnExecute() override { TickUntilEnd(); }
    void Tick() override {
        if (!GuidNewModule::Instance()->IsFrameOpen(UIDefine::UI_ENGER_GAME_UI)) return;
        UIEvents::UI_Enter_Event::OnClearDispatchPoclie();
        Complete();
    }
};
REGISTER_GUID_STEP("ResetSelectPolice", GuidNewFuncResetSelectPolice)

}  // namespace
}  // namespace QuarinGame
