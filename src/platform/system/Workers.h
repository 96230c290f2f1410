#pragma once
#include <functional>

#include "platform/Callback.h"

namespace Platform {

// Runs work on other threads. Pass only plain data and post the result to the main thread: Ref, Weak and
// Callback must not be used elsewhere.
namespace Workers {
void Queue(std::function<void()> work);  // items run in parallel and don't wait for each other
int ActiveCount();                       // items that are queued or running, or posted and not yet run
void Stop();                             // accepts no more items, and waits until running ones have ended
}  // namespace Workers

namespace MainThread {
bool IsCurrent();
// Runs an item on the main thread in the next frame, in the order of posting. Call it on any thread.
void Post(std::function<void()> item);
}  // namespace MainThread

}  // namespace Platform
