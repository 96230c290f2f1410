#pragma once

namespace Platform {

// False: frames run without being drawn, which makes scripts much faster. Screenshots still draw a frame.
inline bool drawsEachFrame = true;

}  // namespace Platform
