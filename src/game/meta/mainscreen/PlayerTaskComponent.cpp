#include "game/meta/mainscreen/PlayerTaskComponent.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "client/player/GuidNewManager.h"
#include "client/services/CommonHelper.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "config/tables/CityTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/StoryTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/StoryEvents.h"
#include "game/sidegames/eventgame/EventGameManager.h"
#include "game/story/ChapterSystem.h"
#include "game/story/TalkUIHelper.h"
#include "game/story/TaskSystem.h"
#include "net/Replies.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using EngineCoreEvents::AudioEvents::PlayEffectAudio;
using Platform::Bind;

namespace {

// The main screen lists the player's tasks. A task is PROGRESSING until the player has done what it requires,
// then COMPLETED until they collect the rewards, and then REWARDED, which removes it from the list.

// Raised by the rows to open a panel: with the rewards of a completed task, or with the items that one needs.
constinit SafeAction<Weak<TaskBase>> OnCollectTaskReward, OnShowCollectionTaskDetail;

// Main tasks continue the story. Branch and pool tasks are side tasks with different icons.
using enum ConfTask::Kind;

// Main tasks come before side tasks. In each of these groups, completed tasks come first, and then branch
// tasks before pool tasks. Tasks of one kind are ordered by status, the latest first.
auto SortKey(const Ref<TaskBase>& task) {
    auto kind = task->TaskData().type;
    auto status = task->TaskCurrentStatus;
    return std::tuple(kind != mainTask, status != TaskStatus::COMPLETED, kind, -static_cast<int>(status));
}

// A basic reward (coins, experience, energy or cash): an icon with a number.
class TaskRewardBaseItemComponent final : public GameUIComponent {
public:
    void Show(const std::string& sprite, int32_t count) {
        m_icon->SetSprite(sprite);
        m_num->SetText(count);
        SetVisible(true);
    }

private:
    Weak<GameImage> m_icon = Make<GameImage>("Image_");
    Weak<GameLabel> m_num = Make<GameLabel>("Image_:Text");
};

// A prop among the rewards, with its count. Also the base class for the items that a task requires.
class TaskRewardSpecialItemComponent : public GameUIComponent {
public:
    void Show(const std::string& sprite, const std::string& count) {
        m_icon->SetSprite(sprite);
        m_num->SetText(count);
    }

private:
    Weak<GameImage> m_icon = Make<GameImage>("Background:Image");
    Weak<GameLabel> m_num = Make<GameLabel>("Text");
};

// The rewards of a task: four slots for coins, experience, energy and cash, and a list of props.
class TaskRewardItemsComponent final : public GameUIComponent {
public:
    void SetRewards(const std::vector<RewardItemDataWrap>& rewards) {
        std::vector<RewardItemDataWrap> basics, props;  // basics: coins, experience, energy and cash
        for (auto& reward : rewards)
            (reward.ItemType == RewardItemType::ITEM ? props : basics).push_back(reward);
        std::stable_sort(basics.begin(), basics.end(),
                         [](auto& a, auto& b) { return a.ItemType < b.ItemType; });
        for (size_t i = 0; i < m_slots.size(); ++i) {
            if (i < basics.size())
                m_slots[i]->Show(IconOf(basics[i].ItemType), basics[i].ItemNum);
            else
                m_slots[i]->SetActive(false);  // at once; SetVisible() would play an animation
        }
        m_props->EnsureSize<TaskRewardSpecialItemComponent>(static_cast<int>(props.size()));
        for (size_t i = 0; i < props.size(); ++i) {
            auto cell = m_props->GetChild<TaskRewardSpecialItemComponent>(static_cast<int>(i));
            auto* prop = ConfProp::Get(props[i].ItemID);
            cell->SetVisible(prop != nullptr);
            if (prop) cell->Show(prop->icon, "x" + std::to_string(props[i].ItemNum));
        }
    }

private:
    void OnInit() override {
        for (size_t i = 0; i < m_slots.size(); ++i)
            m_slots[i] = Make<TaskRewardBaseItemComponent>("Image_" + std::to_string(i + 1));
    }
    static std::string IconOf(RewardItemType type) {
        using enum EUNM_BASE_REWARD;
        constexpr std::array kinds{E_COIN, E_EXP, E_VIT, E_CASH};  // in the order of RewardItemType
        return CommonHelper::GetOutputIconName(kinds[static_cast<size_t>(type)]);
    }

    std::array<Weak<TaskRewardBaseItemComponent>, 4> m_slots;
    Weak<GameUIContainer> m_props = Make<GameUIContainer>("Scroll View:Viewport");
};

// An item that a task requires.
class CollectItemComponent final : public TaskRewardSpecialItemComponent {
public:
    void Show(const ItemWrapper& item) {
        // The item is a prop or an exhibit (a thing that players find in searches). Exhibits have higher ids.
        constexpr int64_t firstExhibit = 9999;
        std::string icon, name;
        if (auto* prop = item.ItemID < firstExhibit ? ConfProp::Get(item.ItemID) : nullptr)
            std::tie(icon, name) = std::tie(prop->icon, prop->name);
        if (auto* exhibit = item.ItemID < firstExhibit ? nullptr : Confexhibit::Get(item.ItemID))
            std::tie(icon, name) = std::tie(exhibit->iconName, exhibit->name);
        bool isEnough = item.CurrentItemNum >= item.ItemNum;
        TaskRewardSpecialItemComponent::Show(
            icon, Platform::Format("<color={0}>{1}</color><color=#ffffff> / {2}</color>",
                                   {isEnough ? "#5aff81" : "#ff5a5a", item.CurrentItemNum, item.ItemNum}));
        m_name->SetText(LocalizeModule::GetString(name));
    }

private:
    Weak<GameLabel> m_name = Make<GameLabel>("Text (1)");
};

}  // namespace

// A row of the list: one task. Completed tasks have a button that shows their rewards.
class PlayerTaskComponent::TaskItemComponent final : public GameUIComponent {
public:
    void SetTask(const Weak<TaskBase>& task) {
        m_taskInfo = task;
        auto& config = task->TaskData();
        auto status = task->TaskCurrentStatus;
        m_lbTaskName->SetText(LocalizeModule::GetString(config.name));
        m_imgMainTaskMarker->SetVisible(config.type == mainTask);
        m_imgBranchTaskMarker->SetVisible(config.type == branchTask);
        m_imgPoolTaskMarker->SetVisible(config.type == poolTask);
        m_btnCollectReward->SetVisible(status == TaskStatus::COMPLETED);
        constexpr int horizontalAxis = 0;
        constexpr float width = 208, widthBesideButton = 156;
        m_lbTaskName->Widget()->SetSize(horizontalAxis,
                                        status == TaskStatus::COMPLETED ? widthBesideButton : width);
        m_receiveEffect->SetVisible(status == TaskStatus::COMPLETED);
        m_textureTaskCover->SetSprite(config.backgroundIcon);
        m_mainTaskEffect->SetVisible(config.type == mainTask && status == TaskStatus::PROGRESSING);
        SetVisible(true);
    }

    void OnTap() {
        if (!m_taskInfo) return;
        if (m_taskInfo->TaskCurrentStatus == TaskStatus::COMPLETED) {
            OnCollectTaskReward(m_taskInfo);  // opens the panel with the rewards
            SetVisible(false);                // hides this row: collecting the rewards ends the task
        } else if (m_taskInfo->TaskCurrentStatus == TaskStatus::PROGRESSING &&
                   !m_taskInfo->CompleteConditionList.empty()) {
            // Ask how many of the required items are in the bag. The server doesn't report changes by itself.
            bool needsItems = m_taskInfo->CompleteConditionList.front()->CompleteMode() ==
                              TaskCompleteMode::CompletedByItem;
            if (auto system = TaskSystem::Mine(); system && needsItems)
                system->SyncTaskDetailInfo(TaskSystem::otherOccasion, {m_taskInfo->TaskUUID});
            // Ask the server whether the player can go on with the task. OnCanTask() gets the reply.
            auto request = std::make_shared<CSCanTaskRequest>();
            request->set_taskid(m_taskInfo->TaskConfID());
            NetWorkEvents::SendMsg(request);
        }
    }

private:
    void OnInit() override {
        m_receiveEffect->SetEffectPrefabName("UI_zhuxianrenwu_liwu.prefab");
        m_mainTaskEffect->SetEffectPrefabName("UI_zhuxianrenwu.prefab");
        m_textureTaskCover->AddClickCallBack(Bind(this, [this] {
            PlayEffectAudio(GameCustomAudioKey::task_button, {});
            OnTap();
        }));
        m_btnCollectReward->AddClickCallBack(Bind(this, [this] { OnTap(); }));
    }
    void OnShow(const Value&) override { Replies::ListenWhileShown<&TaskItemComponent::OnCanTask>(this); }

    void OnCanTask(const std::shared_ptr<const SCCanTaskResponse>& reply) {
        if (!m_taskInfo || reply->taskid() != m_taskInfo->TaskConfID()) return;  // for another row
        // The client may have learned since the tap that the task is completed.
        if (m_taskInfo->TaskCurrentStatus == TaskStatus::COMPLETED) return OnTap();
        if (reply->cantask()) return ContinueTask();
        // The player must first unlock the building in which the task takes place. Tell them its name.
        auto& buildings = m_taskInfo->TaskData().building;
        if (auto* building = buildings.empty() ? nullptr : ConfBuilding::Get(buildings.front()))
            PopUpManager::OpenNormalOnePop("task_unlock_tips", LocalizeModule::GetString(building->name));
    }

    void ContinueTask() {
        if (m_taskInfo->CompleteConditionList.empty()) return;
        auto& condition = *m_taskInfo->CompleteConditionList.front();
        // TaskCompleteData is the id of the talk, incident (a side game, "event" in names) or scene.
        switch (condition.CompleteMode()) {
            case TaskCompleteMode::CompletedByItem:
                return OnShowCollectionTaskDetail(m_taskInfo);
            case TaskCompleteMode::CompletedByDialog:
                return TalkUIHelper::OnStartTalk(condition.TaskCompleteData);
            case TaskCompleteMode::CompletedByEvents:
                return EventGameUIAssist::BeginEventGame(condition.TaskCompleteData);
            case TaskCompleteMode::CompletedBySceneID: {
                auto chapters = ChapterSystem::Mine();
                return CommonHelper::OpenEnterGameSceneUI(
                    condition.TaskCompleteData,
                    chapters ? chapters->FindChapterByTaskID(m_taskInfo->TaskConfID()) : nullptr);
            }
            case TaskCompleteMode::CompleteByLevel:
                return;  // The player only has to reach a level.
        }
    }

    Weak<TaskBase> m_taskInfo;
    Weak<GameImage> m_imgMainTaskMarker = Make<GameImage>("Image_Main_Mark"),
                    m_imgBranchTaskMarker = Make<GameImage>("Image_Branch_Mark (1)"),
                    m_imgPoolTaskMarker = Make<GameImage>("Image_PoolTask_Mark"),
                    m_textureTaskCover = Make<GameImage>("RawImage");
    Weak<GameLabel> m_lbTaskName = Make<GameLabel>("Text");
    Weak<GameButton> m_btnCollectReward = Make<GameButton>("Button_gift");
    Weak<GameUIEffect> m_receiveEffect = Make<GameUIEffect>("Button_gift:UI_zhuxianrenwu_liwu"),
                       m_mainTaskEffect = Make<GameUIEffect>("UIEffect");
};

// The panel of a completed task: what the player has found out, the rewards, and a button to collect them.
class PlayerTaskComponent::TaskRewardComponent final : public GameUIComponent {
public:
    void SetTask(const Weak<TaskBase>& task) {
        m_rewardTask = task;
        std::vector<RewardItemDataWrap> rewards;
        for (auto& reward : task->RewardList)
            if (auto item = reward->RewardData.Shared<RewardItemDataWrap>()) rewards.push_back(*item);
        m_rewardItemComponent->SetRewards(rewards);
        m_note->SetText(LocalizeModule::GetString(task->FindingsTextKey()));
        SetVisible(true);
    }

private:
    void OnInit() override {
        m_btnReward->ClickSound = GameCustomAudioKey::task_confrim;
        m_btnReward->AddClickCallBack(Bind<&TaskRewardComponent::CollectReward>(this));
    }

    void CollectReward() {
        SetVisible(false);
        if (!m_rewardTask) return;
        auto request = std::make_shared<CSTaskCommitRequest>();
        request->set_playertaskid(m_rewardTask->TaskUUID);
        NetWorkEvents::SendMsg(request);
        TaskEvents::OnReceiveTask(m_rewardTask);  // tells the tutorial that the rewards were collected
    }

    Weak<TaskBase> m_rewardTask;
    Weak<TaskRewardItemsComponent> m_rewardItemComponent = Make<TaskRewardItemsComponent>("Panel_1");
    Weak<GameLabel> m_note = Make<GameLabel>("note:Text");  // what the player has found out
    Weak<GameButton> m_btnReward = Make<GameButton>("Button");
};

// The panel that lists the items that a task requires, and how many of them the player has.
class PlayerTaskComponent::CollectionTaskDetailComponent final : public GameUIComponent {
public:
    void SetTask(const Weak<TaskBase>& task) {
        m_task = task;
        m_lbTaskName->SetText(LocalizeModule::GetString(task->TaskData().name));
        m_lbTaskDesc->SetText(LocalizeModule::GetString(task->TaskData().descs));
        m_lbCollectText->SetText(LocalizeModule::GetString("activity_drop_taskdec_1"));  // "To collect"
        SetVisible(true);
        ShowItems();
    }

private:
    void OnInit() override { SetCloseBtnID("Button_close"); }
    void OnShow(const Value&) override {
        // The numbers of the items can arrive after the panel has opened.
        WhileShown(TaskEvents::OnSyncedTaskList, Bind(this, [this](int32_t) { ShowItems(); }));
    }

    void ShowItems() {
        // If the task has been completed meanwhile, its row shows the reward.
        if (!m_task || m_task->TaskCurrentStatus != TaskStatus::PROGRESSING) return SetVisible(false);
        auto* condition = dynamic_cast<TaskCompleteItems*>(m_task->CompleteConditionList.front().get());
        if (!condition) return;
        auto& items = condition->Items();
        m_collectItemContainer->EnsureSize<CollectItemComponent>(static_cast<int>(items.size()));
        for (size_t i = 0; i < items.size(); ++i)
            m_collectItemContainer->GetChild<CollectItemComponent>(static_cast<int>(i))->Show(items[i]);
    }

    Weak<TaskBase> m_task;
    Weak<GameLabel> m_lbTaskName = Make<GameLabel>("Text_title"),
                    m_lbTaskDesc = Make<GameLabel>("Text_detail"),
                    m_lbCollectText = Make<GameLabel>("Text_title (1)");
    Weak<GameUIContainer> m_collectItemContainer = Make<GameUIContainer>("Scroll View:Viewport");
};

void PlayerTaskComponent::OnInit() {
    taskRewardComponent = Make<TaskRewardComponent>("Panel_TaskReward");
    m_collectionTaskDetailComponent = Make<CollectionTaskDetailComponent>("Panel_Taskdetail");
}

void PlayerTaskComponent::OnShow(const Value&) {
    WhileShown(TaskEvents::OnSyncedTaskList, Bind(this, [this](int32_t taskCount) {
                   if (taskCount > 0) Refresh();  // If no task is left, OnCompletedTask refreshes the list.
               }));
    WhileShown(TaskEvents::OnCompletedTask, Bind<&PlayerTaskComponent::Refresh>(this));
    WhileShown(OnCollectTaskReward,
               Bind(this, [this](const Weak<TaskBase>& task) { taskRewardComponent->SetTask(task); }));
    WhileShown(OnShowCollectionTaskDetail, Bind(this, [this](const Weak<TaskBase>& task) {
                   m_collectionTaskDetailComponent->SetTask(task);
               }));
    // If these panels were open when the main screen was hidden, their task may not exist any more.
    taskRewardComponent->SetActive(false);
    m_collectionTaskDetailComponent->SetActive(false);
    // The list stays hidden until the tutorial has introduced tasks.
    m_scrollView->SetActive(GuidNewManager::Instance().GetProgressByIndex(Lesson::Tasks));
    Refresh();
}

void PlayerTaskComponent::Refresh() {
    auto system = TaskSystem::Mine();
    if (!system) return;
    auto& tasks = system->CurrentTaskList();
    std::stable_sort(tasks.begin(), tasks.end(), [](auto& a, auto& b) { return SortKey(a) < SortKey(b); });
    m_taskItemContainer->EnsureSize<TaskItemComponent>(static_cast<int>(tasks.size()));
    for (size_t i = 0; i < tasks.size(); ++i)
        m_taskItemContainer->GetChild<TaskItemComponent>(static_cast<int>(i))->SetTask(tasks[i]);
    // Scroll when the new rows have been laid out. Until then they have no size.
    constexpr float layoutTime = 0.1f;  // in seconds
    TimeModule::Instance().SetTimeout(Bind<&PlayerTaskComponent::ScrollToTop>(this), layoutTime);
}

}  // namespace QuarinGame
