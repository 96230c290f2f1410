#pragma once
#include <cstddef>
#include <deque>
#include <utility>

namespace EngineCore {

// Things that wait to be used again, the longest waiting first.
template <class T>
class MemoryPool {
public:
    explicit MemoryPool(size_t maxSize) : m_maxSize(maxSize) {}

    T Alloc() {
        if (m_objects.empty()) return {};
        T object = std::move(m_objects.front());
        m_objects.pop_front();
        return object;
    }
    // False when the pool is full: the caller then does away with it.
    bool Free(T object) {
        if (m_objects.size() >= m_maxSize) return false;
        m_objects.push_back(std::move(object));
        return true;
    }
    void Dispose() { m_objects.clear(); }
    size_t Count() const { return m_objects.size(); }

private:
    std::deque<T> m_objects;
    size_t m_maxSize;
};

}  // namespace EngineCore
