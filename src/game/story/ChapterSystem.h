#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/player/PlayerInfo.h"
#include "config/tables/StoryTables.h"

namespace QuarinGame {

using Platform::Ref;
using Platform::Weak;

// A chapter is LOCAL until the server has sent its scenes, clues, people and tasks, then SYNCED.
enum class SyncStatus { LOCAL, SYNCED };

// A chapter of the story, called "case" in the game, and the player's progress in it.
class ChapterInfo final : public Platform::Object {
public:
    ChapterInfo(int64_t id, QuarinGame::ChapterStatus status, int64_t playerChapterId)
        : m_chapterID(id), ChapterStatus(status), PlayerChapterUUID(playerChapterId) {}

    const int64_t m_chapterID;  // key in ConfChapter, the table of all chapters; the same for every player
    QuarinGame::ChapterStatus ChapterStatus;  // LOCK, UNLOCK (the player works on it) or DONE
    // The server's id of this player's progress in the chapter, playerChapterId in messages. 0 while locked.
    int64_t PlayerChapterUUID;

    void SetDetail(const std::shared_ptr<const SCChapterDetailResponse>& detail) { m_detail = detail; }
    SyncStatus ChapterSyncStatus() const { return m_detail ? SyncStatus::SYNCED : SyncStatus::LOCAL; }
    // Empty until the chapter is SYNCED.
    auto& SceneInfoList() const { return Detail().scenes(); }
    auto& TaskList() const { return Detail().tasks(); }
    auto& NpcInfoList() const { return Detail().npcs(); }
    auto& ClueInfoLIst() const { return Detail().clues(); }

    const ConfChapter* ChapterConfData() const { return ConfChapter::Get(m_chapterID); }

private:
    const SCChapterDetailResponse& Detail() const {
        return m_detail ? *m_detail : SCChapterDetailResponse::default_instance();
    }
    std::shared_ptr<const SCChapterDetailResponse> m_detail;
};

// The chapters of a player, including locked ones. Ids are those of m_chapterID.
class ChapterSet {
public:
    using List = std::vector<Weak<ChapterInfo>>;

    bool AddChapterInfo(const Ref<ChapterInfo>& info);  // false if its id exists already
    Weak<ChapterInfo> GetChapterInfoByID(int64_t id) const;
    bool IsExistChapterInfo(int64_t id) const { return m_chapterInfoDict.contains(id); }
    // Marks a chapter of the set as unlocked. Returns null if the set doesn't contain it.
    Weak<ChapterInfo> UnLockNewChapter(int64_t playerChapterId, int64_t id);
    // The unlocked or done chapter with the highest id. Also sorts UnlockedChapterList() by id.
    Weak<ChapterInfo> GetLastestChapterInfo();

    const List& UnlockedChapterList() const { return m_unlockChapterList; }  // includes done chapters
    const List& LockChapterList() const { return m_lockedChapterList; }

private:
    std::map<int64_t, Ref<ChapterInfo>> m_chapterInfoDict;
    List m_unlockChapterList, m_lockedChapterList;
};

// The client's copy of the player's chapters. Only messages from the server change it.
class ChapterSystem final : public PlayerSystem {
public:
    ChapterSystem();
    void Dispose() override;
    static Weak<ChapterSystem> Mine();  // of the logged-in player; null without one

    void InitPlayerChapterSystem();  // requests the list of chapters
    // Requests the chapter's scenes, clues, people and tasks.
    void SyncChapterDetailInfo(int64_t playerChapterId);

    // The chapter that the story has reached. Null until the list has arrived.
    Weak<ChapterInfo> CurrentChapterInfo() const { return m_currentChapterInfo; }
    // Returns the chapter with this id. If it is done and not yet SYNCED, also requests its details.
    Weak<ChapterInfo> GetChapterLatestInfo(int64_t id);
    ChapterSet::List PlayerChapterSet() const;  // unlocked and done chapters, then locked ones
    // The number of published chapters, whose ids count up from 1. The table can contain more.
    int64_t PublishedChapterCount() const { return m_openChapterCount; }

    Weak<ChapterInfo> FindChapterByTaskID(int64_t task) const;
    // Also finds chapters that the player hasn't unlocked.
    static const ConfChapter* FindChapterBySceneID(int64_t scene);

private:
    void OnChapterList(const std::shared_ptr<const SCChapterListResponse>& reply);
    void OnChapterDetail(const std::shared_ptr<const SCChapterDetailResponse>& reply);
    void OnStatusChange(const std::shared_ptr<const SCChapterStatusChangeNotice>& notice);
    // Stores a new status, and triggers the events and requests that follow from the change.
    void SetStatus(ChapterInfo& chapter, int64_t playerChapterId, ChapterStatus status);
    // Marks a chapter as unlocked, and makes it the current one.
    void UnLockChapter(int64_t playerChapterId, int64_t id);
    void SyncCurrentChapter();  // requests the details of the current chapter
    void OnReconnected(const std::set<int32_t>& lostRequestTypes);

    ChapterSet m_playerChapterSet;
    Weak<ChapterInfo> m_currentChapterInfo;
    int64_t m_openChapterCount = 0;
};

}  // namespace QuarinGame
