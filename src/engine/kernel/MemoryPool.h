#pragma once
#include <cstddef>
#include <deque>
#include <utility>

namespace EngineCore {

// Things that wait to be used again, the longest waiting first.
template <class T>
class MemoryPool {
public:
    explicit MemoryPool(size_t maxSize) : _maxSize(maxSize) {}

    T Alloc() {
        if (_objs.empty()) return {};
        T object = std::move(_objs.front());
        _objs.pop_front();
        return object;
    }
    // False when the pool is full: the caller then does away with it.
    bool Free(T object) {
        if (_objs.size() >= _maxSize) return false;
        _objs.push_back(std::move(object));
        return true;
    }
    void Dispose() { _objs.clear(); }
    size_t Count() const { return _objs.size(); }

private:
    std::deque<T> _objs;
    size_t _maxSize;
};

}  // namespace EngineCore
