// Steps of a guided search, from the choice of the officers to its result.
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

// The reward of the search that begins waits for SceneShowResult. Other steps end the guide.
class GuidNewFuncSceneInit final : public GuidNewFunctionBase {
    void OnExecute() override { GuidNewNodeManager::Instance().sceneShowResult = false; }
};
REGISTER_GUID_STEP("SceneInit", GuidNewFuncSceneInit)

class GuidNewFuncSceneSucessResult final : public GuidNewFunctionBase {
    void OnExecute() override {
        GuidNewNodeManager::Instance().sceneShowResult = true;
        UI_Guid_Event::OnSceneShowResult();
    }
};
REGISTER_GUID_STEP("SceneShowResult", GuidNewFuncSceneSucessResult)

class GuidNewFuncSceneStart final : public GuidNewFunctionBase {
    void OnExecute() override {
        WhileShown(MainGameEvents::OnStartGame, Bind(this, [this] {
                       if (auto scenes = SceneModule::Instance())
                           GuidNewNodeManager::Instance().guidedSearch = scenes->CurrentGameScene();
                       Complete();
                   }));
    }
};
REGISTER_GUID_STEP("SceneStart", GuidNewFuncSceneStart)

// A won search ends its guide; after a lost one the whole group begins again.
class GuidNewFuncSceneFindComplete final : public GuidNewFunctionBase {
    void OnExecute() override {
        WhileShown(UI_Guid_Event::OnFindSceneResult, Bind<&GuidNewFuncSceneFindComplete::OnResult>(this));
    }
    void OnResult(bool isWon) {
        if (!isWon) return Fail();
        GuidNewNodeManager::Instance().sceneShowResult = false;
        Guide().CheckGroupComplete();
        Complete();
    }
};
REGISTER_GUID_STEP("SceneFindComplete", GuidNewFuncSceneFindComplete)

// Asks the server to stop the clock of a search, or to let it run.
class GuidNewFuncClock : public GuidNewFunctionBase {
protected:
    template <class Request>
    void Ask() {
        m_request = OfPlayer<Request>();
        // What was under way when the line broke is lost.
        Replies::ListenWhileShown<&GuidNewFuncClock::OnReconnected>(this);
        Replies::ListenWhileShown<&GuidNewFuncClock::OnPing>(this);
        NetWorkEvents::SendMsg(m_request);
    }

private:
    void OnReconnected(const std::shared_ptr<const SCSceneReconnectResponse>& reply) {
        if (reply->responsestatus().code() == 0) NetWorkEvents::SendMsg(m_request);
    }
    void OnPing(const std::shared_ptr<const SCPingResponse>&) { NetWorkEvents::SendMsg(m_request); }

    NetWorkEvents::Request m_request;
};

// Once the search is won there is nothing to stop any more.
class GuidNewFuncScenePause final : public GuidNewFuncClock {
    void OnInit(const GuidParams& param) override {
        isPause = param.Flag(0);
        MainGameEvents::OnGameOver += Bind(this, [this](GameResult result) {
            if (result == GameResult::ALL_ITEM_FOUND) m_isWon = true;
        });
        MainGameEvents::OnStartGame += Bind(this, [this] { m_isWon = false; });
        // Whoever goes on after his own pause does so with everything: while the search rests, it has no
        // tools.
        UI_Guid_Event::OnCloseUI += Bind(this, [](const Weak<Frame>& frame) {
            if (frame->ResName == UIDefine::UI_GAME_MAIN_SETTING && frame->Visible())
                MainGameEvents::LetSearchRest(RestReason::GUIDE, false);
        });
    }
    void OnExecute() override {
        if (m_isWon) return Complete();
        // In his own pause the player goes on when he likes, and tells the server then.
        if (!isPause && GuidNewModule::Instance()->IsFrameOpen(UIDefine::UI_GAME_MAIN_SETTING)) {
            MainGameEvents::LetSearchRest(RestReason::GUIDE, false);
            return Complete();
        }
        if (isPause) {
            MainGameEvents::LetSearchRest(RestReason::GUIDE, true);  // a refusal takes it back
            Replies::ListenWhileShown<&GuidNewFuncScenePause::OnPaused>(this);
            Ask<CSSceneSuspendRequest>();
        } else {
            Replies::ListenWhileShown<&GuidNewFuncScenePause::OnResumed>(this);
            Ask<CSSceneResumeRequest>();
        }
    }
    void OnPaused(const std::shared_ptr<const SCSceneSuspendResponse>&) { Complete(); }
    void OnResumed(const std::shared_ptr<const SCSceneResumeResponse>& reply) {
        MsgStatusCodeUtil::OnError(reply->result());  // tells the player
        MainGameEvents::LetSearchRest(RestReason::GUIDE, false);
        Complete();
    }
    bool isPause = true, m_isWon = false;
};
REGISTER_GUID_STEP("ScenePause", GuidNewFuncScenePause)

// The player hasn't touched the room for a while, as far as the search ran.
class GuidNewFuncSceneErrorTouch final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_checkTime = param.Number(0); }
    void OnExecute() override {
        using namespace InputEvent;
        for (auto* touch : {&OnOneFingerTouchup, &OnTouchDown, &OnSwipe, &OnPinIn, &OnPinOut, &OnTouchup})
            WhileShown(*touch, Bind<&GuidNewFuncSceneErrorTouch::BeginAnew>(this));
        WhileShown(MainGameEvents::OnGameStatusChange, Bind(this, [this](GameStatus status) {
                       m_isRun = status == GameStatus::GAMING;
                       BeginAnew();
                   }));
        WhileShown(MainGameEvents::OnGameOver, Bind(this, [this](GameResult) { m_isRun = false; }));
        m_isRun = true;
        BeginAnew();
        TickUntilEnd();
    }
    void BeginAnew() { m_currentTime = Clock::UnscaledTime(); }
    void Tick() override {
        if (m_isRun && Clock::UnscaledTime() - m_currentTime >= m_checkTime) Complete();
    }
    void ForceFuncDestory() override { UndoAll(); }

    float m_checkTime = 3;  // seconds
    double m_currentTime = 0;
    bool m_isRun = false;
};
REGISTER_GUID_STEP("SceneTips", GuidNewFuncSceneErrorTouch)

// The player has found some things. He is after nothing yet, and has time for a word.
class GuidNewFuncSceneFound final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_wanted = param.Id(0); }
    void OnExecute() override {
        m_found = 0;
        WhileShown(MainGameEvents::OnPickedSceneObject, Bind(this, [this] {
                       if (++m_found == m_wanted) Complete();
                   }));
    }
    void ForceFuncDestory() override { UndoAll(); }

    int64_t m_wanted = 1, m_found = 0;
};
REGISTER_GUID_STEP("SceneFound", GuidNewFuncSceneFound)

// Around a thing in the room, as it is seen through the guide's window. Wherever the thing is, the hole can
// be touched: nothing else lets the search go on.
Corners HoleOver(const SceneItemEntity& item, const SceneObject& overlay) {
    Box bounds = item.EntityObject()->Owner()->GetBelow<BoxCollider>()->WorldBounds();
    auto onScreen = [](const Vec3& place) { return Vec2(CameraManager::MainCamera()->WorldToScreen(place)); };
    auto onCanvas = [&](const Vec2& screen) {
        return Vec2(CameraUtility::ScreenPointInCanvasRectTransform(screen, overlay));
    };
    Vec2 centre = onScreen(bounds.Centre()), edge = Camera::screenSize * 0.05f;
    Vec2 middle = onCanvas(glm::clamp(centre, edge, Camera::screenSize - edge));
    Vec2 half = glm::max(glm::abs(onCanvas(onScreen(bounds.max)) - onCanvas(centre)), Vec2(10));
    return {middle - half, middle + Vec2(-half.x, half.y), middle + half, middle + Vec2(half.x, -half.y)};
}

// Whether a tap on it would find it.
bool IsInReach(const Weak<SceneItemEntity>& item) {
    auto camera = CameraManager::MainCamera();
    Vec2 at(camera->WorldToScreen(item->EntityPosition()));
    auto hit = CastRay(camera->ScreenToRay(at), camera->mask).object;
    return GameCamera::IsInClearView(item->EntityPosition()) && hit &&
           hit->IsBelow(item->EntityObject()->Owner().Get());
}

// A hole over something to be found. The search goes on with the tap that finds it.
class GuidNewFuncSceneHintItem final : public GuidNewFuncClock {
    void OnExecute() override {
        auto items = MainGameEvents::GetSceneItemEntityList(GameConst::MAX_HINT_ITEM_COUNT);
        std::erase_if(items, [](auto& item) { return !item->EntityObject(); });
        if (m_isOver || items.empty()) return Complete();
        WhileShown(MainGameEvents::OnGameOver, Bind(this, [this](GameResult) { m_isOver = true; }));
        auto inReach = std::find_if(items.begin(), items.end(), IsInReach);
        if (inReach == items.end()) {
            MainGameEvents::BringIntoView(items[0]->EntityPosition());
            // Back from behind a door others are.
            inReach = std::find_if(items.begin(), items.end(), IsInReach);
        }
        m_item = inReach == items.end() ? items[0] : *inReach;
        if (auto held = CameraManager::HoldGameCamera())
            AtHide([held] {
                if (held) held->SetEnabled(true);
            });
        auto view = CameraManager::MainCamera()->Owner()->Get<GameCamera>();
        if (!view || inReach != items.end()) return Show();
        // Whoever taps wildly shall not open a door meanwhile.
        UI_Guid_Event::OnEnableClick(false);
        AtHide([] { UI_Guid_Event::OnEnableClick(true); });
        view->LookAt(m_item->EntityPosition()).OnComplete(Bind<&GuidNewFuncSceneHintItem::Show>(this));
    }
    void Show() {
        auto overlay = GuidNewModule::Instance()->GetFrameByResName(UIDefine::UI_GUID);
        if (!overlay || !m_item || m_isOver) return Complete();
        WhileShown(UI_Guid_Event::OnMaskClick, Bind<&GuidNewFuncSceneHintItem::OnMaskClick>(this));
        Replies::ListenWhileShown<&GuidNewFuncSceneHintItem::OnResumed>(this);
        UI_Guid_Event::OnShowMask({HoleOver(*m_item, *overlay->Root())}, {MaskEmptyType::Rect},
                                  MaskAnimType::ToInner, "aa", false);
    }
    void OnMaskClick(const Vec2& at, bool isInHole) {
        gesture = GestureRecogniser::TapOfFirstFinger();
        if (isInHole) return Ask<CSSceneResumeRequest>();
        // Whoever had something else in mind finds that instead.
        auto touched = gesture.pickedObject;
        if (!touched || touched->Layer() != LayerDefine::SceneTargetObjectLayer) return;
        UI_Guid_Event::OnClearMaskEffect(false);
        UI_Guid_Event::OnMaskClick(at, true);
    }
    void OnResumed(const std::shared_ptr<const SCSceneResumeResponse>& reply) {
        if (MsgStatusCodeUtil::OnError(reply->result())) {
            UndoAll();
            return OnExecute();
        }
        MainGameEvents::LetSearchRest(RestReason::GUIDE, false);
        InputEvent::OnOneFingerTouchup(gesture);
        Complete();
    }
    bool m_isOver = false;
    Weak<SceneItemEntity> m_item;
    Gesture gesture;
};
REGISTER_GUID_STEP("SceneHintItem", GuidNewFuncSceneHintItem)

// The skill of a tool, or of an officer, was used.
class GuidNewFuncSkillComplete final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_carrier = param.Id(0); }
    void OnExecute() override {
        WhileShown(Skill_Event::OnSkillFinish, Bind(this, [this](int64_t carrier) {
                       if (carrier == m_carrier) Complete();
                   }));
    }
    int64_t m_carrier = 0;
};
REGISTER_GUID_STEP("SkillComplete", GuidNewFuncSkillComplete)

// The player has turned the officers' carousel, which begins a little aside.
class GuidNewFuncSelectPoliceDrag final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_first_delta_pos = param.Number(0);
        maxCount = param.Id(1);
    }
    void OnExecute() override {
        auto& offset = GuidNewNodeManager::Instance().first_delta_pos;
        AtHide([&offset, before = std::exchange(offset, m_first_delta_pos)] { offset = before; });
        count = 0;
        WhileShown(UI_Guid_Event::OnSelectPolice, Bind(this, [this](int32_t) {
                       if (++count == maxCount) Complete();
                   }));
    }
    float m_first_delta_pos = 0;
    int64_t count = 0, maxCount = 2;
};
REGISTER_GUID_STEP("SelectPoliceDrag", GuidNewFuncSelectPoliceDrag)

// Only the first officer can be chosen, until the entry panel closes.
class GuidNewFuncSelectPoliceParam final : public GuidNewFunctionBase {
    void OnExecute() override {
        using UIEvents::UI_Enter_Event::OnLimitPoliceNum;
        OnLimitPoliceNum(1);
        AtHide([] { OnLimitPoliceNum(0); });
        WhileShown(UI_Guid_Event::OnCloseUI, Bind(this, [this](const Weak<Frame>& frame) {
                       if (frame->ResName == UIDefine::UI_ENGER_GAME_UI && frame->Visible()) Complete();
                   }));
    }
};
REGISTER_GUID_STEP("SelectPoliceParam", GuidNewFuncSelectPoliceParam)

// Nobody is chosen yet when the entry panel is open.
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
