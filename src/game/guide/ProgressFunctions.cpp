// Steps of the tutorial's guides ("Guid" in names) that wait for time, other guides or the player's progress.
// OnExecute() starts a step, and Complete() ends it. Until then, WhileShown() passes an event to the step,
// and Replies::ListenWhileShown() a message from the server.
#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/AchievementTables.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/RedPointEvents.h"
#include "events/game/StoryEvents.h"
#include "game/common/GuidNewNodeManager.h"
#include "game/common/PoliceUILogicAssist.h"
#include "game/guide/GuidNewBase.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewGroups.h"
#include "game/story/Tasks.h"
#include "net/Replies.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;
using Platform::Weak;

namespace {

class GuidNewFuncDelayTime final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { delayTime = param.Number(0); }
    void OnExecute() override {
        TickUntilEnd();
        WaitSeconds(delayTime, Bind<&GuidNewFuncDelayTime::Complete>(this));
    }
    void Tick() override { Guide().PostponeRestartAfterHint(); }
    float delayTime = 0;  // in seconds
};
REGISTER_GUID_STEP("DelayTime", GuidNewFuncDelayTime)

// Ends when other guides are complete.
class GuidNewFuncProgressComplete final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        for (size_t i = 0; i < param.Count(); ++i) m_guides.push_back(param.Integer(i));
    }
    void OnExecute() override {
        WhileShown(UI_Guid_Event::OnGuidNewComplete, Bind<&GuidNewFuncProgressComplete::Check>(this));
        Check();
    }
    void Check() {
        if (std::all_of(m_guides.begin(), m_guides.end(),
                        [](int64_t guide) { return GuidNewGroups::Instance().GetGuidNewStatus(guide); }))
            Complete();
    }
    std::vector<int64_t> m_guides;
};
REGISTER_GUID_STEP("ProgressComplete", GuidNewFuncProgressComplete)

// Completes the guide that contains this step, even if other steps are still waiting.
class GuidNewFuncGuidNewComplete final : public GuidNewFunctionBase {
    void OnExecute() override {
        Guide().CheckGroupComplete();  // completes the guide, and the group if this was its last guide
        Complete();
    }
};
REGISTER_GUID_STEP("GuidNewComplete", GuidNewFuncGuidNewComplete)

// Sets the status of a "node", which is just a name. "CheckNodeStatus" steps can wait for it.
class GuidNewFuncSetNodeStatus final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_node = param.Text(0);
        m_nodeStatus = param.As<NodeStatus>(1);
    }
    void OnExecute() override {
        GuidNewNodeManager::Instance().SetNodeStatus(m_node, m_nodeStatus);
        Complete();
    }
    std::string m_node;
    NodeStatus m_nodeStatus = NodeStatus::Complete;
};
REGISTER_GUID_STEP("SetNodeStatus", GuidNewFuncSetNodeStatus)

// Ends when a node has a status, by default Complete.
class GuidNewFuncCheckNodeStatus final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_node = param.Text(0);
        if (param.Count() > 1) m_nodeStatus = param.As<NodeStatus>(1);
    }
    void OnExecute() override {
        WhileShown(UI_Guid_Event::OnGuidNewNodeStatusChange, Bind<&GuidNewFuncCheckNodeStatus::Check>(this));
        Check(m_node, GuidNewNodeManager::Instance().GetNodeStatus(m_node));
    }
    void Check(const std::string& node, NodeStatus status) {
        if (node == m_node && status == m_nodeStatus) Complete();
    }
    std::string m_node;
    NodeStatus m_nodeStatus = NodeStatus::Complete;
};
REGISTER_GUID_STEP("CheckNodeStatus", GuidNewFuncCheckNodeStatus)

// Ends when the player has received the reward of a task, even if that was before the step started.
class GuidNewFuncTaskComplete final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_taskID = param.Integer(0); }
    void OnExecute() override {
        WhileShown(TaskEvents::OnReceiveTask, Bind(this, [this](const Weak<TaskBase>& task) {
                       if (task && task->TaskConfID() == m_taskID) Complete();  // its reward was claimed
                   }));
        // Don't ask the task system: it handles only one such query at a time, but several steps may wait.
        Replies::ListenWhileShown<&GuidNewFuncTaskComplete::OnRewardedTasks>(this);
        WhileShown(NetWorkEvents::OnReconnected, Bind<&GuidNewFuncTaskComplete::SendRequest>(this));
        SendRequest();
    }
    void SendRequest() { NetWorkEvents::SendMsg(std::make_shared<CSGetAllRewardedTasksRequest>()); }
    void OnRewardedTasks(const std::shared_ptr<const SCGetAllRewardedTasksResponse>& reply) {
        auto& tasks = reply->tasks();
        if (std::find(tasks.begin(), tasks.end(), m_taskID) != tasks.end()) Complete();
    }
    int64_t m_taskID = 0;
};
REGISTER_GUID_STEP("TaskComplete", GuidNewFuncTaskComplete)

// Ends at once if the player can hire the given officer now; with the flag "false", if they can't. Otherwise
// it never ends. Two such steps with different flags let the tutorial branch.
class GuidNewFuncOfficerToHire final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_officer = param.Integer(0);
        m_endsIfHirable = param.Flag(1);
    }
    void OnExecute() override {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        auto* officer = ConfOfficer::Get(m_officer);
        // To hire an officer, the player "combines" certain props.
        bool canHire = officer && !player->GetOfficerInfo(m_officer) &&
                       PoliceUILogicAssist::CanCombine(*officer, PoliceUILogicAssist::GetPlayerBag());
        if (canHire == m_endsIfHirable) Complete();
    }
    int64_t m_officer = 0;
    bool m_endsIfHirable = true;
};
REGISTER_GUID_STEP("OfficerToHire", GuidNewFuncOfficerToHire)

// Ends when the player has hired any officer.
class GuidNewFuncOfficerHired final : public GuidNewFunctionBase {
    void OnExecute() override { Replies::ListenWhileShown<&GuidNewFuncOfficerHired::OnHireReply>(this); }
    void OnHireReply(const std::shared_ptr<const SCOfficerCombineResponse>& reply) {
        constexpr int32_t success = 1;
        if (reply->result() == success) Complete();
    }
};
REGISTER_GUID_STEP("OfficerHired", GuidNewFuncOfficerHired)

// Ends when the player has reached the first stage of any achievement, even if that was before the step.
class GuidNewFuncAchievementComplete final : public GuidNewFunctionBase {
    void OnExecute() override {
        WhileShown(RedPointEvents::User_OnNewAchievementEvent,
                   Bind<&GuidNewFuncAchievementComplete::Complete>(this));
        Replies::ListenWhileShown<&GuidNewFuncAchievementComplete::OnAchievements>(this);
        WhileShown(NetWorkEvents::OnReconnected, Bind<&GuidNewFuncAchievementComplete::SendRequest>(this));
        SendRequest();
    }
    void SendRequest() { NetWorkEvents::SendMsg(std::make_shared<CSAchievementRequest>()); }
    void OnAchievements(const std::shared_ptr<const SCAchievementResponse>& reply) {
        auto& all = reply->achievements();
        if (std::any_of(all.begin(), all.end(), [](auto& achievement) {
                auto* row = ConfAchievement::Get(achievement.id());
                return row && achievement.progress() >= row->progress1;  // needed for the first stage
            }))
            Complete();
    }
};
REGISTER_GUID_STEP("AchievementComplete", GuidNewFuncAchievementComplete)

}  // namespace
}  // namespace QuarinGame
