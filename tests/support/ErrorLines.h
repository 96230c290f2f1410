#pragma once
#include <string>

// A test fails on each error line that it doesn't expect, and if an expected one is missing. So call these
// functions before the line can appear. `text` is a part of the line.
void ExpectErrorLine(std::string text);
// Allows these lines, any number of times.
void AllowErrorLines(std::string text);
// Allows the errors of requests that failed because the connection was lost.
void AllowConnectionErrors();
