#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Which notices of the server each player has seen on this device.
class LocalDataManager final : public EngineCore::Singleton<LocalDataManager> {
public:
    struct Notice {
        int64_t updateTime = 0;  // milliseconds since 1970
        int32_t levelLimit = 0;  // from this level on a player may read it
    };

    // Whether the list holds something that the player may read and has not seen.
    bool HasNewNotic(const std::vector<Notice>& notices);
    bool HasNewNotic() const { return m_HasNotic; }  // the last answer
    bool HasNewNotic(int64_t updateTime) const;      // whether that is later than what the player saw
    int64_t CurNoticTime() const { return m_curNoticTime; }
    // The player looks at the notices now.
    void ReflashNotic();

    // A mark of the present player; empty when there is none.
    static std::string GetPlayerPrefs(const std::string& type);
    static void SetPlayerPrefs(const std::string& type, const std::string& value);

private:
    bool m_HasNotic = false;
    int64_t m_curNoticTime = 0;  // the newest that a player of this run could read
};

}  // namespace QuarinGame
