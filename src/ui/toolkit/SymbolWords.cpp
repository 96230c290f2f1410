#include "ui/toolkit/SymbolWords.h"

#include <algorithm>

namespace KXGUI {

// The nodes form a trie (prefix tree) of words. Returns null if no word continues with this letter.
const DirtyWordNode* DirtyWordNode::operator[](char16_t letter) const {
    auto child = m_children.find(letter);
    return child == m_children.end() ? nullptr : child->second.get();
}
DirtyWordNode& DirtyWordNode::AppendChild(char16_t letter, bool canTerminate) {
    auto& child = m_children[letter];
    if (!child) {
        child = std::make_unique<DirtyWordNode>();
        child->m_word = m_word + letter;
        child->m_canTerminate = canTerminate;
    }
    return *child;
}

void DirtWordService::AddDirtWord(std::u16string_view word, DirtyWordNode& root) {
    auto* node = &root;
    for (size_t i = 0; i < word.size(); ++i) node = &node->AppendChild(word[i], i + 1 == word.size());
}

std::u16string DirtWordService::ReplaceDirtWord(std::u16string_view text, const DirtyWordNode& root,
                                                std::vector<WordMatch>& matches) {
    matches.clear();
    std::u16string masked(text);
    for (size_t start = 0; start < text.size();) {
        auto* node = &root;
        size_t end = start;
        // Follow the letters from `start` as long as words begin with them.
        while (end < text.size() && (*node)[text[end]]) node = (*node)[text[end++]];
        // A word ends at the end of a branch, or within it if it is the beginning of a longer word.
        // Known limitation: if the text has only the beginning of a long word, shorter words in that part
        // aren't found either.
        bool isWord = node != &root && (node->Terminated() || node->CanTerminate());
        if (isWord) {
            matches.push_back({node->Word(), start});
            masked.replace(start, node->Word().size(), node->Word().size(), u'*');
        }
        start = std::max(end, start + 1);  // No match starts within letters that were compared already.
    }
    return masked;
}

}  // namespace KXGUI
