#pragma once
#include <cstddef>
#include <string>
#include <type_traits>
#include <vector>

namespace QuarinGame {

// The parameters of a step. One that is missing or makes no sense throws, and the step is left out.
class GuidParams {
public:
    explicit GuidParams(const std::vector<std::string>& texts) : m_texts(texts) {}
    size_t Count() const { return m_texts.size(); }

    const std::string& Text(size_t at) const;
    bool Flag(size_t at) const;     // "true" or "false", however it is written
    float Number(size_t at) const;  // seconds, pixels, degrees
    int64_t Id(size_t at) const;
    template <class Enum>
    Enum As(size_t at) const {
        return static_cast<Enum>(Id(at));
    }

private:
    const std::vector<std::string>& m_texts;
};

}  // namespace QuarinGame
