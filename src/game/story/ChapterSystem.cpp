#include "game/story/ChapterSystem.h"

#include <algorithm>
#include <set>
#include <utility>

#include "client/GameHooks.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/ServiceTables.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/StoryEvents.h"
#include "net/Replies.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace GameEvents;
using EngineCore::Replies::Listen;
using EngineCore::Replies::StopListening;
using Platform::Bind;

// A chapter of the story is locked (LOCK), in progress (UNLOCK) or DONE. The server first sends a list with
// the status of each chapter. The details of a chapter (its scenes, clues, people and tasks) have to be
// requested. A chapter has two ids: `id` is the same for every player, and playerChapterId
// (PlayerChapterUUID) is the server's id of this player's progress in it.

bool ChapterSet::AddChapterInfo(const Ref<ChapterInfo>& info) {
    if (!m_chapterInfoDict.emplace(info->m_chapterID, info).second) {
        DebugUtil::LogError("chapter uuid ", info->PlayerChapterUUID, " exist");
        return false;
    }
    if (info->ChapterStatus == ChapterStatus::LOCK) m_lockedChapterList.emplace_back(info);
    if (info->ChapterStatus == ChapterStatus::UNLOCK || info->ChapterStatus == ChapterStatus::DONE)
        m_unlockChapterList.emplace_back(info);
    return true;
}
Weak<ChapterInfo> ChapterSet::GetChapterInfoByID(int64_t id) const {
    auto found = m_chapterInfoDict.find(id);
    if (found == m_chapterInfoDict.end()) return {};
    return found->second;
}
Weak<ChapterInfo> ChapterSet::UnLockNewChapter(int64_t playerChapterId, int64_t id) {
    auto chapter = GetChapterInfoByID(id);
    if (!chapter) return {};
    std::erase(m_lockedChapterList, chapter);
    chapter->PlayerChapterUUID = playerChapterId;
    chapter->ChapterStatus = ChapterStatus::UNLOCK;
    m_unlockChapterList.push_back(chapter);
    return chapter;
}
Weak<ChapterInfo> ChapterSet::GetLastestChapterInfo() {
    std::stable_sort(m_unlockChapterList.begin(), m_unlockChapterList.end(),
                     [](auto& a, auto& b) { return a->m_chapterID < b->m_chapterID; });
    return m_unlockChapterList.empty() ? Weak<ChapterInfo>() : m_unlockChapterList.back();
}

ChapterSystem::ChapterSystem() {
    // The number of published chapters. Their ids count up from 1.
    m_openChapterCount = ValueOf(ServiceSetting::OPEN_CHAPTERS);
    Listen<&ChapterSystem::OnChapterList>(this);
    Listen<&ChapterSystem::OnChapterDetail>(this);
    Listen<&ChapterSystem::OnStatusChange>(this);
    TaskEvents::OnAcceptNewTask += Bind<&ChapterSystem::SyncCurrentChapter>(this);
    NetWorkEvents::OnReconnected += Bind<&ChapterSystem::OnReconnected>(this);
}
void ChapterSystem::Dispose() {
    StopListening<&ChapterSystem::OnChapterList>(this);
    StopListening<&ChapterSystem::OnChapterDetail>(this);
    StopListening<&ChapterSystem::OnStatusChange>(this);
    TaskEvents::OnAcceptNewTask -= Bind<&ChapterSystem::SyncCurrentChapter>(this);
    NetWorkEvents::OnReconnected -= Bind<&ChapterSystem::OnReconnected>(this);
}
Weak<ChapterSystem> ChapterSystem::Mine() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    return player ? dynamic_cast<ChapterSystem*>(player->PlayerChapterSystem().Get()) : nullptr;
}

void ChapterSystem::InitPlayerChapterSystem() {
    NetWorkEvents::SendAsyncMsg(std::make_shared<CSChapterListRequest>());
}
void ChapterSystem::SyncChapterDetailInfo(int64_t playerChapterId) {
    auto request = std::make_shared<CSChapterDetailRequest>();
    request->set_playerchapterid(playerChapterId);
    NetWorkEvents::SendAsyncMsg(request);
}
// Also called when the player gets a new task, because a task can unlock scenes and people.
void ChapterSystem::SyncCurrentChapter() {
    if (m_currentChapterInfo) SyncChapterDetailInfo(m_currentChapterInfo->PlayerChapterUUID);
}

// Requests the list again if a message about chapters may have been lost. Notices of status changes arrive
// with the reply to a ping, so a lost ping counts, too.
void ChapterSystem::OnReconnected(const std::set<int32_t>& lostRequestTypes) {
    if (EngineCore::Replies::HasAny<CSPingRequest, CSChapterListRequest, CSChapterDetailRequest>(
            lostRequestTypes))
        InitPlayerChapterSystem();
}

// Updates all chapters, and chooses the current one:
// - the chapter in progress, of several the last in the list;
// - if all published chapters are done, the last of them;
// - otherwise the same as before; if no chapter was current yet, the last done one.
void ChapterSystem::OnChapterList(const std::shared_ptr<const SCChapterListResponse>& reply) {
    std::set<int64_t> listedIds;
    bool areAllDone = true;
    for (auto& entry : reply->chapters()) {
        if (!ConfChapter::Get(entry.chapterid())) continue;  // Only a newer version of the game has it.
        listedIds.insert(entry.chapterid());
        auto status = static_cast<ChapterStatus>(entry.status());
        auto chapter = m_playerChapterSet.GetChapterInfoByID(entry.chapterid());
        if (!chapter)
            m_playerChapterSet.AddChapterInfo(
                Platform::Make<ChapterInfo>(entry.chapterid(), status, entry.playerchapterid()));
        else if (chapter->ChapterStatus != status)
            SetStatus(*chapter, entry.playerchapterid(), status);  // The notice of the change was lost.
        if (status != ChapterStatus::UNLOCK) continue;
        m_currentChapterInfo = m_playerChapterSet.GetChapterInfoByID(entry.chapterid());
        SyncCurrentChapter();
        areAllDone = false;
    }
    // Adds locked chapters, which the server doesn't list. So if a chapter isn't listed, not all are done.
    for (int64_t id = 1; id <= m_openChapterCount; ++id) {
        if (!ConfChapter::Get(id)) continue;
        areAllDone &= listedIds.contains(id);
        if (!m_playerChapterSet.IsExistChapterInfo(id))
            m_playerChapterSet.AddChapterInfo(
                Platform::Make<ChapterInfo>(id, ChapterStatus::LOCK, /*playerChapterId=*/0));
    }
    if (areAllDone) {
        m_currentChapterInfo = m_playerChapterSet.GetChapterInfoByID(m_openChapterCount);
        SyncCurrentChapter();
    }
    if (m_currentChapterInfo) return;  // chosen above, or by an earlier list
    m_currentChapterInfo = m_playerChapterSet.GetLastestChapterInfo();
    SyncCurrentChapter();
}

void ChapterSystem::OnChapterDetail(const std::shared_ptr<const SCChapterDetailResponse>& reply) {
    if (reply->playerchapterid() == 0 || reply->chapterid() == 0)
        return DebugUtil::LogWarning("Sync ChapterID is 0");
    auto chapter = m_playerChapterSet.GetChapterInfoByID(reply->chapterid());
    if (!chapter) return;
    chapter->SetDetail(reply);
    ChapterEvents::OnChapterInfoUpdated(chapter);
}

void ChapterSystem::OnStatusChange(const std::shared_ptr<const SCChapterStatusChangeNotice>& notice) {
    if (auto chapter = m_playerChapterSet.GetChapterInfoByID(notice->chapterid()))
        SetStatus(*chapter, notice->playerchapterid(), static_cast<ChapterStatus>(notice->newstatus()));
}
void ChapterSystem::SetStatus(ChapterInfo& chapter, int64_t playerChapterId, ChapterStatus status) {
    chapter.PlayerChapterUUID = playerChapterId;
    auto previousStatus = std::exchange(chapter.ChapterStatus, status);
    if (previousStatus == ChapterStatus::UNLOCK && status == ChapterStatus::DONE) {
        SyncChapterDetailInfo(playerChapterId);  // The chapter's last task may have unlocked a clue.
        ChapterEvents::OnDoneChapter(&chapter);
    }
    if (previousStatus == ChapterStatus::LOCK && status == ChapterStatus::UNLOCK)
        UnLockChapter(playerChapterId, chapter.m_chapterID);
    ChapterEvents::OnChapterInfoUpdated(&chapter);
}
// Moves the chapter to the list of unlocked ones, and makes it the current chapter.
void ChapterSystem::UnLockChapter(int64_t playerChapterId, int64_t id) {
    m_currentChapterInfo = m_playerChapterSet.UnLockNewChapter(playerChapterId, id);
    SyncCurrentChapter();
    ChapterEvents::OnUnlockChapter(m_currentChapterInfo);
}

// If the chapter is done and its details haven't been received yet (LOCAL), also requests them.
Weak<ChapterInfo> ChapterSystem::GetChapterLatestInfo(int64_t id) {
    auto chapter = m_playerChapterSet.GetChapterInfoByID(id);
    if (chapter && chapter->ChapterStatus == ChapterStatus::DONE &&
        chapter->ChapterSyncStatus() == SyncStatus::LOCAL)
        SyncChapterDetailInfo(chapter->PlayerChapterUUID);
    return chapter;
}
ChapterSet::List ChapterSystem::PlayerChapterSet() const {
    auto all = m_playerChapterSet.UnlockedChapterList();
    auto& locked = m_playerChapterSet.LockChapterList();
    all.insert(all.end(), locked.begin(), locked.end());
    return all;
}

// Returns the chapter whose field `list`, such as taskIds, contains the id.
static const ConfChapter* FindChapter(std::vector<int64_t> ConfChapter::*list, int64_t id) {
    for (auto* row : ConfChapter::Array())
        if (std::count((row->*list).begin(), (row->*list).end(), id)) return row;
    return nullptr;
}
Weak<ChapterInfo> ChapterSystem::FindChapterByTaskID(int64_t task) const {
    auto* row = FindChapter(&ConfChapter::taskIds, task);
    return row ? m_playerChapterSet.GetChapterInfoByID(row->id) : Weak<ChapterInfo>();
}
const ConfChapter* ChapterSystem::FindChapterBySceneID(int64_t scene) {
    return FindChapter(&ConfChapter::scenceIds, scene);
}

// PlayerInfo calls CreateChapters after the login.
static const AtStart setHooks([] {
    GameHooks::PlayerSystems::CreateChapters = Bind([](PlayerInfo&) -> Ref<PlayerSystem> {
        auto chapters = Platform::Make<ChapterSystem>();
        chapters->InitPlayerChapterSystem();
        return chapters;
    });
});

}  // namespace QuarinGame
