#pragma once

namespace QuarinGame {

struct BuidTopHelp {
    static inline bool BuildUIShow = false;  // whether the window for icons over buildings is open
};

}  // namespace QuarinGame
