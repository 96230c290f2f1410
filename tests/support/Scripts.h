#pragma once
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

// Scripts of tests/game/, one after the other, as one.
inline std::stringstream Scripts(const std::vector<std::string>& names) {
    std::stringstream all;
    for (auto& name : names) all << std::ifstream(TESTS "/game/" + name + ".drive").rdbuf();
    return all;
}
