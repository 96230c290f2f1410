#pragma once
#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

// A list for contents that are often cleared and filled again. Unlike std::vector, it may get new items while
// a loop runs over it.
template <class T>
struct BetterList {
    std::vector<T> buffer;  // its size is the capacity of the list
    int size = 0;           // number of items

    T& operator[](int i) { return buffer.at(i); }
    const T& operator[](int i) const { return buffer.at(i); }

    void AllocateMore() { buffer.resize(std::max<size_t>(2 * buffer.size(), 32)); }
    void Add(T item) {
        if (size == static_cast<int>(buffer.size())) AllocateMore();
        buffer[size++] = std::move(item);
    }
    void Insert(int index, T item) {  // appends the item if the index is out of range
        bool isWithin = index >= 0 && index < size;
        Add(std::move(item));
        if (isWithin) std::rotate(buffer.begin() + index, buffer.begin() + size - 1, buffer.begin() + size);
    }

    int IndexOf(const T& item) const {  // -1 if not found
        auto end = buffer.begin() + size, found = std::find(buffer.begin(), end, item);
        return found == end ? -1 : static_cast<int>(found - buffer.begin());
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    // Removes the first item that equals the given one. Returns false if there is none.
    bool Remove(const T& item) {
        int index = IndexOf(item);
        RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(int index) {
        if (index < 0 || index >= size) return;
        std::rotate(buffer.begin() + index, buffer.begin() + index + 1, buffer.begin() + size);
        Pop();
    }
    // Removes and returns the last item, or returns T() if the list is empty.
    T Pop() { return size > 0 ? std::exchange(buffer[--size], T()) : T(); }

    // Keeps the memory, and the old items until they are overwritten.
    void Clear() { size = 0; }
    // Removes all items and frees the memory.
    void Release() { *this = BetterList(); }
    // Frees only the memory behind the last item.
    void Trim() {
        buffer.resize(size);
        buffer.shrink_to_fit();
    }
    std::vector<T> ToArray() const { return {buffer.begin(), buffer.begin() + size}; }

    // The comparer returns more than 0 if its first argument belongs after the second. Equal items keep their
    // order.
    template <class CompareFunc>
    void Sort(CompareFunc comparer) {
        std::stable_sort(buffer.begin(), buffer.begin() + size,
                         [&](const T& a, const T& b) { return comparer(b, a) > 0; });
    }

    // For range-based loops, which also reach the items that are added while they run. Adding an item can
    // make references to other items invalid.
    struct Iterator {
        const BetterList& list;
        int index;
        const T& operator*() const { return list.buffer[index]; }
        void operator++() { ++index; }
        bool operator==(std::default_sentinel_t) const { return index >= list.size; }
    };
    Iterator begin() const { return {*this, 0}; }
    std::default_sentinel_t end() const { return {}; }
};
