#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace KXGUI {

// A node of a trie (prefix tree) of words. The root stands for the empty prefix.
class DirtyWordNode {
public:
    const std::u16string& Word() const { return m_word; }  // the letters from the root to this node
    bool CanTerminate() const { return m_canTerminate; }   // Word() is in the trie
    bool Terminated() const { return m_children.empty(); }
    const DirtyWordNode* operator[](char16_t letter) const;  // null if no word continues with it
    // Returns an existing child unchanged.
    DirtyWordNode& AppendChild(char16_t letter, bool canTerminate);

private:
    std::map<char16_t, std::unique_ptr<DirtyWordNode>> m_children;
    std::u16string m_word;
    bool m_canTerminate = false;
};

struct WordMatch {
    std::u16string Word;
    size_t Index = 0;  // in the text
    friend bool operator==(const WordMatch&, const WordMatch&) = default;
};

namespace DirtWordService {
// A word that is the beginning of a longer one must be added before that.
void AddDirtWord(std::u16string_view word, DirtyWordNode& root);
// Returns the text with its words masked by stars, and lists them in match. Words are found
// from left to right and never overlap.
std::u16string ReplaceDirtWord(std::u16string_view text, const DirtyWordNode& root,
                               std::vector<WordMatch>& match);
}  // namespace DirtWordService

}  // namespace KXGUI
