#pragma once

namespace Platform {

// Off: frames run, but nothing is drawn until somebody wants to see it. A script plays many times faster then.
inline bool drawsEachFrame = true;

}  // namespace Platform
