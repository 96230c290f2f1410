#pragma once
#include <cstddef>
#include <deque>
#include <utility>

namespace EngineCore {

// Objects that can be reused, first in, first out.
template <class T>
class MemoryPool {
public:
    explicit MemoryPool(size_t maxSize) : _maxSize(maxSize) {}

    // Returns an empty T if the pool is empty.
    T Alloc() {
        if (_objs.empty()) return {};
        T object = std::move(_objs.front());
        _objs.pop_front();
        return object;
    }
    // False if the pool is full. The caller must then destroy the object.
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
