#pragma once
#include <cstddef>
#include <string>
#include <type_traits>
#include <vector>

namespace QuarinGame {

// The parameters of a step or precondition. Reading a missing or invalid one throws std::invalid_argument,
// and the step isn't created.
class GuidParams {
public:
    explicit GuidParams(const std::vector<std::string>& texts) : m_texts(texts) {}
    size_t Count() const { return m_texts.size(); }

    const std::string& Text(size_t at) const;
    bool Flag(size_t at) const;  // "true" or "false", in any case
    float Number(size_t at) const;
    int64_t Integer(size_t at) const;
    template <class Enum>
    Enum As(size_t at) const {
        return static_cast<Enum>(Integer(at));
    }

private:
    const std::vector<std::string>& m_texts;
};

}  // namespace QuarinGame
