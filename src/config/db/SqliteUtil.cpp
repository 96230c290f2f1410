#include "config/db/SqliteUtil.h"

#include <cstring>

namespace QuarinGame {

const uint8_t* SqliteUtil::Take(size_t size) {
    if (size > static_cast<size_t>(m_end - m_at)) throw SqliteException("its list is cut short");
    m_at += size;
    return m_at - size;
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
// A text starts with its length, in seven bits per byte, lowest bits first. The top bit
// is set if another byte follows.
template <>
std::string SqliteUtil::Next() {
    uint64_t length = 0;
    for (int shift = 0;; shift += 7) {
        if (shift == 35) throw SqliteException("a text in its list has no proper length");
        uint8_t part = *Take(1);
        length |= static_cast<uint64_t>(part & 0x7f) << shift;
        if (!(part & 0x80)) break;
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
