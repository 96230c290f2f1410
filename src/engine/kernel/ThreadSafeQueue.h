#pragma once
#include <deque>
#include <mutex>
#include <utility>

namespace EngineCore {

// A first-in, first-out queue for several threads.
template <class T>
class ThreadSafeQueue {
public:
    void Enqueue(T obj) {
        std::lock_guard hold(syncLock);
        queue.push_back(std::move(obj));
    }
    // Doesn't wait. If the queue is empty, returns false and sets t to a default value.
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
