#include "config/db/SqliteUtil.h"

#include <cstring>

namespace QuarinGame {

const uint8_t* SqliteUtil::Take(size_t size) {
    // The tables only use this format for lists.
    if (size > static_cast<size_t>(m_end - m_position)) throw SqliteException("the list is truncated");
    m_position += size;
    return m_position - size;
}

template <class T>
T SqliteUtil::Next() {
    T value;
    std::memcpy(&value, Take(sizeof value), sizeof value);
    return value;
}
template <>
bool SqliteUtil::Next() {
    return *Take(1) != 0;
}
// A text starts with its length, in up to five bytes with seven bits each, lowest bits first. The top bit of
// a byte is set if another one follows.
template <>
std::string SqliteUtil::Next() {
    uint64_t length = 0;
    for (int shift = 0;; shift += 7) {
        if (shift == 5 * 7) throw SqliteException("a text in the list has an invalid length");
        uint8_t byte = *Take(1);
        length |= static_cast<uint64_t>(byte & 0x7f) << shift;
        if (!(byte & 0x80)) break;
    }
    return {reinterpret_cast<const char*>(Take(length)), length};
}

template int16_t SqliteUtil::Next();
template uint8_t SqliteUtil::Next();
template int32_t SqliteUtil::Next();
template int64_t SqliteUtil::Next();
template float SqliteUtil::Next();
template double SqliteUtil::Next();

}  // namespace QuarinGame
