#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace KXGUI {

// A letter of the words that a text is searched for, and the letters that can follow it. The first one stands
// before all words.
class DirtyWordNode {
public:
    const std::u16string& Word() const { return m_word; }  // all letters up to here
    bool CanTerminate() const { return m_canTerminate; }   // they are a word
    bool Terminated() const { return m_children.empty(); }
    const DirtyWordNode* operator[](char16_t letter) const;  // none when no word goes on like this
    // One that is there already stays as it is.
    DirtyWordNode& AppendChild(char16_t letter, bool canTerminate);

private:
    std::map<char16_t, std::unique_ptr<DirtyWordNode>> m_children;
    std::u16string m_word;
    bool m_canTerminate = false;
};

struct WordMatch {
    std::u16string Word;
    size_t Index = 0;  // where it begins
    friend bool operator==(const WordMatch&, const WordMatch&) = default;
};

namespace DirtWordService {
// A word that begins a longer one must come before it.
void AddDirtWord(std::u16string_view word, DirtyWordNode& root);
// The text with stars in place of its words, and which they were. They are found in one pass from left to
// right, and never overlap.
std::u16string ReplaceDirtWord(std::u16string_view text, const DirtyWordNode& root,
                               std::vector<WordMatch>& match);
}  // namespace DirtWordService

}  // namespace KXGUI
