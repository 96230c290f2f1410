#pragma once
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

// Joins several scripts from tests/game/ into one.
inline std::stringstream ReadScripts(const std::vector<std::string>& names) {
    std::stringstream all;
    for (auto& name : names) all << std::ifstream(TESTS "/game/" + name + ".drive").rdbuf();
    return all;
}
