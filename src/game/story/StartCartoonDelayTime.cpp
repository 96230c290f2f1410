#include "game/story/StartCartoonDelayTime.h"

namespace QuarinGame {
REGISTER_COMPONENT(StartCartoonDelayTime)
}
