#pragma once
#include <functional>

#include "platform/Callback.h"

namespace Platform {

// Work beside the main thread. It gets plain data and posts its result; no Ref, Weak or Callback goes with
// it.
namespace Workers {
void Queue(std::function<void()> work);  // items run side by side and never wait for each other
int UnderWay();                          // queued, running, or posted and not yet run
void Stop();                             // takes no more; returns when all have ended
}  // namespace Workers

namespace MainThread {
bool IsCurrent();
// From any thread: runs there in the next frame, first in, first out.
void Post(std::function<void()> item);
}  // namespace MainThread

}  // namespace Platform
