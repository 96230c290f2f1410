#pragma once
#include <string>

// Quotes a text, so that the shell reads it as one word.
inline std::string ShellWord(const std::string& text) {
    std::string word = "'";
    for (char letter : text) letter == '\'' ? word += "'\\''" : word += letter;
    return word + "'";
}
