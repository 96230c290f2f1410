#pragma once
#include <string>

// A test fails on every error line that it doesn't expect, and on every expected one that doesn't come.
// The text need only be a part of the line.
void ExpectErrorLine(std::string text);
// They may come, any number of times.
void AllowErrorLines(std::string text);
// Each request whose line was lost, in whatever words.
void AllowLostLines();
