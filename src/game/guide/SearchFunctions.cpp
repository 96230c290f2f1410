// Steps of a guided search, from the choice of the officers to its result.
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "events/InputEvent.h"
#include "events/game/EnterEvents.h"
#include "events/game/GameStatus.h"
#include "events/game/GuidEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "game/guide/GuidNewBase.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewModule.h"
#include "game/guide/GuidNewNodeManager.h"
#include "game/search/CameraManager.h"
#include "game/search/Entities.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/pointer/Gestures.h"
#include "ui/toolkit/CameraUtility.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;
using Platform::Vec2;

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
        WhileShown(MainGameEvents::OnStartGame, Bind<&GuidNewFuncSceneStart::Complete>(this));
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
        auto request = std::make_shared<Request>();
        request->set_playerid(GlobalInfo::MY_PLAYER_ID);
        m_request = request;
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
        m_pauses = param.Flag(0);
        MainGameEvents::OnGameOver += Bind(this, [this](GameResult result) {
            if (result == GameResult::ALL_ITEM_FOUND) m_isWon = true;
        });
    }
    void OnExecute() override {
        if (m_isWon) return Complete();
        if (m_pauses) {
            Replies::ListenWhileShown<&GuidNewFuncScenePause::OnPaused>(this);
            Ask<CSSceneSuspendRequest>();
        } else {
            Replies::ListenWhileShown<&GuidNewFuncScenePause::OnResumed>(this);
            Ask<CSSceneResumeRequest>();
        }
    }
    void OnPaused(const std::shared_ptr<const SCSceneSuspendResponse>&) {
        MainGameEvents::LetSearchRest(RestReason::GUIDE, true);
        Complete();
    }
    void OnResumed(const std::shared_ptr<const SCSceneResumeResponse>& reply) {
        if (!MsgStatusCodeUtil::OnError(reply->result()))
            MainGameEvents::LetSearchRest(RestReason::GUIDE, false);
        Complete();
    }
    bool m_pauses = true, m_isWon = false;
};
REGISTER_GUID_STEP("ScenePause", GuidNewFuncScenePause)

// The player hasn't tapped the room for a while, as far as the search ran.
class GuidNewFuncSceneErrorTouch final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_checkTime = param.Number(0); }
    void OnExecute() override {
        WhileShown(InputEvent::OnOneFingerTouchup, Bind<&GuidNewFuncSceneErrorTouch::BeginAnew>(this));
        WhileShown(MainGameEvents::OnGameStatusChange, Bind(this, [this](GameStatus status) {
                       m_isRun = status == GameStatus::GAMING;
                       BeginAnew();
                   }));
        m_isRun = true;
        BeginAnew();
        TickUntilEnd();
    }
    void BeginAnew() { m_currentTime = Platform::Clock::UnscaledTime(); }
    void Tick() override {
        if (m_isRun && Platform::Clock::UnscaledTime() - m_currentTime >= m_checkTime) Complete();
    }
    void OnGuidEnd() override { UndoAll(); }

    float m_checkTime = 3;  // seconds
    double m_currentTime = 0;
    bool m_isRun = false;
};
REGISTER_GUID_STEP("SceneTips", GuidNewFuncSceneErrorTouch)

// A hole over something to be found. The search goes on with the tap that finds it.
class GuidNewFuncSceneHintItem final : public GuidNewFuncClock {
    void OnExecute() override {
        auto items = m_isOver ? MainGameEvents::Items() : MainGameEvents::GetSceneItemEntityList(1);
        auto overlay = GuidNewModule::Instance()->GetFrameByResName(UIDefine::UI_GUID);
        if (items.empty() || !overlay) return Complete();
        WhileShown(MainGameEvents::OnGameOver, Bind(this, [this](GameResult) { m_isOver = true; }));
        WhileShown(UI_Guid_Event::OnMaskClick, Bind<&GuidNewFuncSceneHintItem::OnMaskClick>(this));
        Replies::ListenWhileShown<&GuidNewFuncSceneHintItem::OnResumed>(this);

        constexpr int64_t tallItem = 11197;
        bool isTall = items[0]->EntityData->itemID == tallItem;
        Vec2 half = isTall ? Vec2(20, 50) : Vec2(10);
        Vec2 centre(
            CameraUtility::WorldPointInCanvasRectTransform(items[0]->EntityPosition(), *overlay->Root()));
        if (isTall) centre.y += 40;
        UI_Guid_Event::OnShowMask(
            {{centre - half, centre + Vec2(-half.x, half.y), centre + half, centre + Vec2(half.x, -half.y)}},
            {MaskEmptyType::Rect}, MaskAnimType::ToInner, "aa", false);
    }
    void OnMaskClick(const Vec2&, bool isInHole) {
        if (!isInHole) return;
        m_gesture = Platform::GestureRecogniser::TapOfFirstFinger();
        Ask<CSSceneResumeRequest>();
    }
    void OnResumed(const std::shared_ptr<const SCSceneResumeResponse>& reply) {
        if (MsgStatusCodeUtil::OnError(reply->result())) {
            UndoAll();
            return OnExecute();
        }
        MainGameEvents::LetSearchRest(RestReason::GUIDE, false);
        InputEvent::OnOneFingerTouchup(m_gesture);
        Complete();
    }
    bool m_isOver = false;
    Platform::Gesture m_gesture;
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
        m_maxCount = param.Id(1);
    }
    void OnExecute() override {
        auto& offset = GuidNewNodeManager::Instance().first_delta_pos;
        AtHide([&offset, before = std::exchange(offset, m_first_delta_pos)] { offset = before; });
        m_chosen = 0;
        WhileShown(UI_Guid_Event::OnSelectPolice, Bind(this, [this](int32_t) {
                       if (++m_chosen == m_maxCount) Complete();
                   }));
    }
    float m_first_delta_pos = 0;
    int64_t m_chosen = 0, m_maxCount = 2;
};
REGISTER_GUID_STEP("SelectPoliceDrag", GuidNewFuncSelectPoliceDrag)

// Only the first officer can be chosen, until the entry panel closes.
class GuidNewFuncSelectPoliceParam final : public GuidNewFunctionBase {
    void OnExecute() override {
        using UIEvents::UI_Enter_Event::OnLimitPoliceNum;
        OnLimitPoliceNum(1);
        AtHide([] { OnLimitPoliceNum(0); });
        WhileShown(UI_Guid_Event::OnCloseUI, Bind(this, [this](const Weak<Frame>& frame) {
                       if (frame->ResName == UIDefine::UI_ENGER_GAME_UI) Complete();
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
