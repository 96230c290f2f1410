#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace KXGUI {

// Finds the words of a list in a text. The names are those of a filter for forbidden ("dirty") words, but
// labels use it to find the words that images replace, such as ":)".

// A node of a trie (prefix tree) of words. The root stands for the empty prefix.
class DirtyWordNode {
public:
    const std::u16string& Word() const { return m_word; }    // the letters from the root to this node
    bool CanTerminate() const { return m_canTerminate; }     // Word() is in the trie
    bool Terminated() const { return m_children.empty(); }   // no longer word begins with Word()
    const DirtyWordNode* operator[](char16_t letter) const;  // null if no word continues with this letter
    // Returns the child for this letter. An existing one stays unchanged, even its canTerminate.
    DirtyWordNode& AppendChild(char16_t letter, bool canTerminate);

private:
    std::map<char16_t, std::unique_ptr<DirtyWordNode>> m_children;
    std::u16string m_word;
    bool m_canTerminate = false;
};

struct WordMatch {
    std::u16string Word;
    size_t Index = 0;  // position in the text, in UTF-16 units
    friend bool operator==(const WordMatch&, const WordMatch&) = default;
};

namespace DirtWordService {
// If one word is the beginning of another one, add the shorter one first. Otherwise it is never found.
void AddDirtWord(std::u16string_view word, DirtyWordNode& root);
// Returns the text with its words masked by stars, and lists them in match. Words are found
// from left to right and never overlap.
std::u16string ReplaceDirtWord(std::u16string_view text, const DirtyWordNode& root,
                               std::vector<WordMatch>& match);
}  // namespace DirtWordService

}  // namespace KXGUI
