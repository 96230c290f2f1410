// Writes what components there are, with their fields, for the packer.
#include <cstdio>
#include <fstream>

#include "platform/assets/Prefab.h"

int main(int count, char** arguments) {
    if (count != 2) return std::fprintf(stderr, "describe FILE\n"), 1;
    std::ofstream(arguments[1]) << Platform::DescribeComponents();
}
