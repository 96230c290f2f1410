#include "engine/resources/BundlemapParser.h"

#include <gtest/gtest.h>

#include "platform/system/Digest.h"

using namespace EngineCore;

namespace {

// A bundle is a file with assets. In a map, an element of Files describes that file: {Name of the bundle,
// FinalName of the file, Size, MD5}. An element of Bundles describes the contents: {Name, Size,
// CanForceRelease, Assets, Dependencies}.

constexpr auto ignoreErrors = [](const std::string&) {};

TEST(BundleInfoMap, WritesTheExactFormat) {
    BundleInfoMap map;
    map.Files = {{/*Name=*/"a", /*FinalName=*/"b", /*Size=*/12, /*MD5=*/"ff"}};
    map.Bundles = {{"a", /*Size=*/12, /*CanForceRelease=*/true, /*Assets=*/{"x.png"}, /*Dependencies=*/{}}};
    using namespace std::string_literals;
    // Numbers have 4 bytes. Lists start with the number of their elements, and texts with their length.
    auto block =
        "\1\0\0\0"    // one bundle
        "\1a"         // its name
        "\x0c\0\0\0"  // its size
        "\1"          // CanForceRelease
        "\1\0\0\0"    // one asset
        "\5x.png"
        "\0\0\0\0"s;  // no dependencies
    EXPECT_EQ(map.ToString(), "a:b:12:ff\n&BundleInfo%:" + Platform::ToBase64(block) + "\n");
}

TEST(BundleInfoMap, IsUnchangedAfterWritingAndReading) {
    BundleInfoMap map;
    map.Files = {{"desk", "desk.1", 7, "aa"}, {"lamp", "lamp.1", 8, "bb"}};
    std::string longName(300, 'd');  // The length of a text takes a second byte from 128 on.
    map.Bundles = {{"desk", 7, false, {longName, ""}, {"lamp", "rug"}}, {"lamp", 8, true, {}, {}}};
    BundlemapParser parser;
    ASSERT_TRUE(parser.Read(map.ToString(), ignoreErrors));
    auto& read = parser.bundlemap;
    EXPECT_EQ(read.ToString(), map.ToString());
    ASSERT_EQ(read.Bundles.size(), 2u);
    EXPECT_EQ(read.Bundles[0].Dependencies, (std::vector<std::string>{"lamp", "rug"}));
}

TEST(BundleInfoMap, ReportsAndSkipsBrokenLines) {
    BundlemapParser parser;
    std::vector<std::string> errors;
    auto emptyBlockLine = BundleInfoMap().ToString();  // Read() fails without a binary block.
    // The second line for the desk is skipped without an error.
    EXPECT_TRUE(
        parser.Read("desk:desk.1:12:ff\r\n\r\n"
                    "desk:duplicate:99:00\n"
                    "three:fields:12\n"
                    "lamp:lamp.1:NoNumber:ff\n"
                    "&\n"
                    "rug:rug.1:1:ee\n" +
                        emptyBlockLine,
                    [&](auto& error) { errors.push_back(error); }));
    auto& files = parser.bundlemap.Files;
    ASSERT_EQ(files.size(), 2u);
    EXPECT_EQ(files[0].FinalName, "desk.1");
    EXPECT_EQ(files[1].Name, "rug");
    EXPECT_EQ(errors,
              (std::vector<std::string>{"a broken line: three:fields:12",
                                        "a broken line: lamp:lamp.1:NoNumber:ff", "a broken line: &"}));
}

TEST(BundleInfoMap, RejectsTruncatedBlocksAndSurvivesDamagedOnes) {
    BundleInfoMap map;
    map.Bundles = {{"desk", 7, false, {"x.png", "y.png"}, {"lamp"}}, {"lamp", 8, true, {"z.png"}, {}}};
    auto text = map.ToString();
    auto start = text.find(':') + 1;  // The block follows the colon, and ends before the line break.
    auto block = *Platform::FromBase64(text.substr(start, text.size() - start - 1));
    for (size_t length = 0; length < block.size(); ++length)
        EXPECT_FALSE(BundlemapParser().Read(
            text.substr(0, start) + Platform::ToBase64(block.substr(0, length)), ignoreErrors))
            << "a block of only " << length << " bytes must be rejected";
    // Counts and lengths beyond the end of the block must not crash.
    for (size_t at = 0; at < block.size(); ++at) {
        auto damaged = block;
        damaged[at] = '\xff';
        BundlemapParser().Read(text.substr(0, start) + Platform::ToBase64(damaged), ignoreErrors);
    }
}

// The bulb needs the desk, the desk needs the lamp, and the lamp needs the bulb. The parser follows this
// cycle from the first name in the alphabet, the bulb, and removes the dependency that leads back to it.
TEST(BundleInfoMap, RemovesCircularDependencies) {
    BundleInfoMap map;
    map.Bundles = {{"desk", 1, false, {}, {"lamp", "rug"}},
                   {"lamp", 1, false, {}, {"bulb"}},
                   {"bulb", 1, false, {}, {"desk", "rug"}},
                   {"rug", 1, false, {}, {}},
                   {"mirror", 1, false, {}, {"mirror", "rug"}}};
    BundlemapParser parser;
    std::vector<std::string> errors;
    ASSERT_TRUE(parser.Read(map.ToString(), [&](auto& error) { errors.push_back(error); }));
    EXPECT_EQ(errors, (std::vector<std::string>{"the bundle lamp depends on itself, through bulb",
                                                "the bundle mirror depends on itself, through mirror"}));
    auto& read = parser.bundlemap;
    EXPECT_EQ(read.Bundles[0].Dependencies, (std::vector<std::string>{"lamp", "rug"}));
    EXPECT_EQ(read.Bundles[2].Dependencies, (std::vector<std::string>{"desk", "rug"}));
    EXPECT_EQ(read.Bundles[4].Dependencies, std::vector<std::string>{"rug"});
}

}  // namespace
