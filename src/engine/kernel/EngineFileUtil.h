#pragma once
#include <string_view>

#include "engine/kernel/StringUtils.h"

namespace EngineCore::EngineFileUtil {

inline bool IsAudioPath(std::string_view name) {
    return StringUtils::EndsWithFast(name, ".mp3") || StringUtils::EndsWithFast(name, ".wav") ||
           StringUtils::EndsWithFast(name, ".ogg");
}

}  // namespace EngineCore::EngineFileUtil
