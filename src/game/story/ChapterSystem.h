#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/player/PlayerInfo.h"
#include "config/tables/StoryTables.h"

namespace QuarinGame {

using Platform::Ref;
using Platform::Weak;

enum class SyncStatus {
    LOCAL,
    SYNCED
};  // whether the server has told of the chapter's scenes, clues, people

// One case of the player's story, as far as the player has come in it.
class ChapterInfo final : public Platform::Object {
public:
    ChapterInfo(int64_t id, QuarinGame::ChapterStatus status, int64_t playerChapterId)
        : m_chapterID(id), ChapterStatus(status), PlayerChapterUUID(playerChapterId) {}

    const int64_t m_chapterID;  // its row
    QuarinGame::ChapterStatus ChapterStatus;
    int64_t PlayerChapterUUID;  // the server's own number for it; 0 until the server has named it

    void SetDetail(const std::shared_ptr<const SCChapterDetailResponse>& detail) { m_detail = detail; }
    SyncStatus ChapterSyncStatus() const { return m_detail ? SyncStatus::SYNCED : SyncStatus::LOCAL; }
    // Empty until the server has told of them.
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

// All cases of the player, by the ids of their rows.
class ChapterSet {
public:
    using List = std::vector<Weak<ChapterInfo>>;

    bool AddChapterInfo(const Ref<ChapterInfo>& info);  // false: it is there already
    Weak<ChapterInfo> GetChapterInfoByID(int64_t id) const;
    bool IsExistChapterInfo(int64_t id) const { return m_chapterInfoDict.contains(id); }
    Weak<ChapterInfo> UnLockNewChapter(int64_t playerChapterId, int64_t id);
    Weak<ChapterInfo> GetLastestChapterInfo();  // of those that are open or done; puts them in order for good

    const List& UnlockedChapterList() const { return m_unlockChapterList; }  // done ones too
    const List& LockChapterList() const { return m_lockedChapterList; }

private:
    std::map<int64_t, Ref<ChapterInfo>> m_chapterInfoDict;
    List m_unlockChapterList, m_lockedChapterList;
};

// This client's copy of the player's story. Only the server changes it.
class ChapterSystem final : public PlayerSystem {
public:
    ChapterSystem();
    void Dispose() override;
    static Weak<ChapterSystem> Mine();  // of the player who is logged in

    void InitPlayerChapterSystem();  // asks for the chapters
    void SyncChapterDetailInfo(int64_t playerChapterId);

    Weak<ChapterInfo> CurrentChapterInfo() const { return m_currentChapterInfo; }  // where the story is
    // Asks for what is in it, when it is done and was never looked at.
    Weak<ChapterInfo> GetChapterLatestInfo(int64_t id);
    ChapterSet::List PlayerChapterSet() const;  // the open and done ones, then the locked ones
    int64_t OpenChapterCount() const { return m_openChapterCount; }  // the game offers chapters 1 to this one

    Weak<ChapterInfo> FindChapterByTaskID(int64_t task) const;
    static const ConfChapter* FindChapterBySceneID(int64_t scene);  // also one that the player doesn't have

private:
    void SetChapters(const std::shared_ptr<const SCChapterListResponse>& reply);
    void SetDetail(const std::shared_ptr<const SCChapterDetailResponse>& reply);
    void ChangeStatus(const std::shared_ptr<const SCChapterStatusChangeNotice>& notice);
    void SetStatus(ChapterInfo& chapter, int64_t playerChapterId, ChapterStatus status);
    void UnLockChapter(int64_t playerChapterId, int64_t id);
    void SyncCurrentChapter();
    void OnReconnected(const std::set<int32_t>& lostRequests);

    ChapterSet m_playerChapterSet;
    Weak<ChapterInfo> m_currentChapterInfo;
    int64_t m_openChapterCount = 0;
};

}  // namespace QuarinGame
