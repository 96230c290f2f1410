#pragma once

namespace Platform {

// Off: frames run, but nothing is drawn until somebody wants to see it. So a script plays far faster.
inline bool drawsEachFrame = true;

}  // namespace Platform
