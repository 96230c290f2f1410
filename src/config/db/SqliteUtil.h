#pragma once
#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

#include "config/db/SqliteDatabase.h"

namespace QuarinGame {

// Reads values from little-endian binary data, one after the other. Throws an
// SqliteException if the data ends too early.
class SqliteUtil {
public:
    SqliteUtil(const uint8_t* bytes, size_t size) : m_position(bytes), m_end(bytes + size) {}

    // Reads a number, a bool or a text.
    template <class T>
    T Next();

    // Reads a list, which starts with its length. In lists, int16_t and uint8_t are stored as int32_t.
    template <class T>
    std::vector<T> GetArrayData() {
        using Stored =
            std::conditional_t<std::is_same_v<T, int16_t> || std::is_same_v<T, uint8_t>, int32_t, T>;
        auto count = Next<int32_t>();
        if (count < 0) throw SqliteException("the list has a negative length");
        std::vector<T> list;
        while (count-- > 0) list.push_back(static_cast<T>(Next<Stored>()));
        return list;
    }

private:
    const uint8_t* Take(size_t size);  // returns the next bytes and moves on behind them

    const uint8_t *m_position, *m_end;
};

}  // namespace QuarinGame
