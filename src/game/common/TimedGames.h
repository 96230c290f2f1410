#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace google::protobuf {
class Message;
}

namespace QuarinGame {

// The games against the clock. They share their pause window and their result.
enum class ENUM_SEARCH_MODE { E_INVALID, E_SEARCH_ROOM, E_JIGSAW, E_EVENTGAME, E_CARTOON };

// What the result window shows.
struct WinFailData {
    ENUM_SEARCH_MODE m_mode = ENUM_SEARCH_MODE::E_INVALID;
    std::shared_ptr<const google::protobuf::Message> m_msg;  // the server's reward, or its refusal
    std::string m_conclusion;  // closing text of an incident, by its language key
};

// Which game the pause window stands over.
struct PauseData {
    ENUM_SEARCH_MODE m_mode = ENUM_SEARCH_MODE::E_INVALID;
    int64_t m_id = 0;          // of the scene
    bool m_hidePause = false;  // without its controls: another window lies over the game
};

}  // namespace QuarinGame
