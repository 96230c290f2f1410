#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace google::protobuf {
class Message;
}

namespace QuarinGame {

// The kinds of games that share the pause window and the result window.
enum class ENUM_SEARCH_MODE { E_INVALID, E_SEARCH_ROOM, E_JIGSAW, E_EVENTGAME, E_CARTOON };

// Parameter of the result window.
struct WinFailData {
    ENUM_SEARCH_MODE m_mode = ENUM_SEARCH_MODE::E_INVALID;
    std::shared_ptr<const google::protobuf::Message> m_msg;  // the server's reply with the reward
    std::string m_conclusion;  // language key of an incident's closing text; else empty
};

// Parameter of the pause window.
struct PauseData {
    ENUM_SEARCH_MODE m_mode = ENUM_SEARCH_MODE::E_INVALID;
    int64_t m_id = 0;          // scene id
    bool m_hidePause = false;  // Hides the controls, because another window covers the game.
};

}  // namespace QuarinGame
