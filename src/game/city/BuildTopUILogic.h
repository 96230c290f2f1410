#pragma once

namespace QuarinGame {

struct BuidTopHelp {
    static inline bool BuildUIShow = false;  // whether icons can be put over the buildings now
};

}  // namespace QuarinGame
