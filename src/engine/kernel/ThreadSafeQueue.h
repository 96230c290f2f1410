#pragma once
#include <deque>
#include <mutex>
#include <utility>

namespace EngineCore {

// First in, first out, between threads. The lock is held for the step itself only.
template <class T>
class ThreadSafeQueue {
public:
    void Enqueue(T obj) {
        std::lock_guard hold(syncLock);
        queue.push_back(std::move(obj));
    }
    // Never waits: false and a default value when the queue is empty.
    bool Dequeue(T& t) {
        std::lock_guard hold(syncLock);
        if (queue.empty()) {
            t = T();
            return false;
        }
        t = std::move(queue.front());
        queue.pop_front();
        return true;
    }

private:
    std::mutex syncLock;
    std::deque<T> queue;
};

}  // namespace EngineCore
