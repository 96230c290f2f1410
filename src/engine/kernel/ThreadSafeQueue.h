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
        std::lock_guard hold(m_syncLock);
        m_queue.push_back(std::move(obj));
    }
    // Never waits: false and a default value when the queue is empty.
    bool Dequeue(T& t) {
        std::lock_guard hold(m_syncLock);
        if (m_queue.empty()) {
            t = T();
            return false;
        }
        t = std::move(m_queue.front());
        m_queue.pop_front();
        return true;
    }

private:
    std::mutex m_syncLock;
    std::deque<T> m_queue;
};

}  // namespace EngineCore
