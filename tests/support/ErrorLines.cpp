// The main() of all tests, and a check that fails them on unexpected errors in the log.
#include "support/ErrorLines.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <iostream>
#include <mutex>
#include <vector>

#include "platform/Log.h"
#include "platform/system/Random.h"
#include "support/TestFolders.h"

using Platform::Log;

namespace {

std::mutex mutex;  // guards the lists below, since any thread may log
// Parts of error lines. Each expected one must be logged once, within the test that expects it. An allowed
// one can be logged any number of times, also in later tests.
std::vector<std::string> expected, allowed;
// The latest lines of the log. Never destroyed, since threads may log until the process ends.
auto& lastLines = *new std::deque<std::string>;

// Called for each line of the log. The test fails if the line reports an unexpected error.
void CheckLine(Log::Level level, const std::string& line) {
    std::lock_guard guard(mutex);
    lastLines.push_back(line);
    if (lastLines.size() > 15) lastLines.pop_front();
    if (level != Log::Level::Error) return;
    auto isPartOfLine = [&](auto& text) { return line.find(text) != std::string::npos; };
    if (std::any_of(allowed.begin(), allowed.end(), isPartOfLine)) return;
    auto match = std::find_if(expected.begin(), expected.end(), isPartOfLine);
    if (match == expected.end())
        ADD_FAILURE() << "unexpected error line: " << line;
    else
        expected.erase(match);
}

// Checks the log during each test, and prints its last lines if the test has failed.
class ErrorLineListener : public testing::EmptyTestEventListener {
    void OnTestIterationStart(const testing::UnitTest& tests, int /*iteration*/) override {
        if (tests.test_to_run_count() > 1)
            std::cerr << "Warning: each test needs its own process. ./test NAME starts one for each.\n";
    }
    void OnTestStart(const testing::TestInfo&) override {
        Log::SetSink(CheckLine);
        Platform::Random::Seed(1);  // the same in each run, so that failures can be repeated
    }
    void OnTestEnd(const testing::TestInfo& test) override {
        std::lock_guard guard(mutex);
        for (auto& text : expected) ADD_FAILURE() << "missing error line with: " << text;
        expected.clear();
        auto lines = std::exchange(lastLines, {});
        if (!test.result()->Failed()) return;
        std::cerr << "The last log lines of this test:\n";
        for (auto& line : lines) std::cerr << "  " << line << "\n";
    }
};

}  // namespace

void ExpectErrorLine(std::string text) {
    std::lock_guard guard(mutex);
    expected.push_back(std::move(text));
}

void AllowErrorLines(std::string text) {
    std::lock_guard guard(mutex);
    allowed.push_back(std::move(text));
}

void AllowConnectionErrors() {
    for (auto* text : {"connect to server", "returned nothing", "receiving data", "sending data",
                       "response body is incomplete"})
        AllowErrorLines(text);
}

int main(int argc, char** argv) {
    mallopt(M_ARENA_MAX, 2);  // the same limit on heaps as in the client
    // The tests expect English texts, so the desktop's language must not apply.
    setenv("LC_ALL", "C.UTF-8", 1);
    // A test can start the client as a program, which keeps its files in a temporary folder. These variables
    // would override that, and the client would change the developer's own progress in the game.
    for (auto* name : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME"}) unsetenv(name);
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new ErrorLineListener);
    std::filesystem::remove_all(TestFolders::OfThisProcess());  // left by a killed process with the same id
    int result = RUN_ALL_TESTS();
    if (!std::filesystem::exists(TestFolders::OfThisProcess())) return result;
    std::cerr << "A test must destroy its TestFolders, but their folder still exists.\n";
    std::filesystem::remove_all(TestFolders::OfThisProcess());
    return 1;
}

#ifdef __SANITIZE_ADDRESS__
// Keeps libraries loaded. If the graphics driver unloaded its own, the leak checker would report their memory
// as leaks of the test.
extern "C" int dlclose(void*) { return 0; }
#endif
