#pragma once
#include <string>

// One word for the shell, whatever the folders on the way are called.
inline std::string ShellWord(const std::string& text) {
    std::string word = "'";
    for (char letter : text) letter == '\'' ? word += "'\\''" : word += letter;
    return word + "'";
}
