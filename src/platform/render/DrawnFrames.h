#pragma once

namespace Platform {

// False: frames run without being drawn, except when a picture is asked for. This makes scripts much faster.
inline bool drawsEachFrame = true;

}  // namespace Platform
