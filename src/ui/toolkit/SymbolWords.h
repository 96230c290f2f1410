#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace KXGUI {

// Finds given words in a text. The names are those of a filter for forbidden ("dirty") words, but labels use
// it to find the words that images replace, such as ":)".

// A node of a trie (prefix tree) of words. The root stands for the empty prefix.
class DirtyWordNode {
public:
    const std::u16string& Word() const { return m_word; }    // the letters from the root to this node
    bool CanTerminate() const { return m_canTerminate; }     // Word() is in the trie
    bool Terminated() const { return m_children.empty(); }   // Word() isn't the beginning of a longer word
    const DirtyWordNode* operator[](char16_t letter) const;  // null if no word continues with this letter
    // Returns the child for this letter, and adds it if it is missing. canTerminate tells whether a word ends
    // at the new child; an existing child stays unchanged.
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
// If a word is the beginning of a longer one, add the shorter word first. Otherwise it is never found.
void AddDirtWord(std::u16string_view word, DirtyWordNode& root);
// Finds the words of the trie in the text, from left to right and without overlaps. Lists them in `matches`,
// and returns the text with a star in place of each of their letters.
std::u16string ReplaceDirtWord(std::u16string_view text, const DirtyWordNode& root,
                               std::vector<WordMatch>& matches);
}  // namespace DirtWordService

}  // namespace KXGUI
