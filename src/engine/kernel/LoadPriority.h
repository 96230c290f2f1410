#pragma once

namespace EngineCore {

// Higher values load first.
enum class LoadPriority : int { PostLoad = -10, Default = 0, Prior = 10, HighPrior = 15, MostPrior = 20 };

}  // namespace EngineCore
