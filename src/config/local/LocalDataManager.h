#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Stores which notices of the server each player has seen on this device.
class LocalDataManager final : public EngineCore::Singleton<LocalDataManager> {
public:
    struct Notice {
        int64_t updateTime = 0;  // milliseconds since 1970
        int32_t levelLimit = 0;  // the player needs this level to read it
    };

    // Returns whether the player can read a notice in the list that they haven't seen yet.
    bool HasNewNotic(const std::vector<Notice>& notices);
    bool HasNewNotic() const { return m_HasNotic; }  // the result of the last check
    bool HasNewNotic(int64_t updateTime) const;  // true if this is later than the last notice that was seen
    int64_t CurNoticTime() const { return m_curNoticTime; }
    // Call this when the player opens the notices.
    void ReflashNotic();

    // A value that is stored for the current player; empty if there is none.
    static std::string GetPlayerPrefs(const std::string& type);
    static void SetPlayerPrefs(const std::string& type, const std::string& value);

private:
    bool m_HasNotic = false;
    int64_t m_curNoticTime = 0;  // the newest notice that the player could read since the client started
};

}  // namespace QuarinGame
