#include "engine/kernel/StringUtils.h"

#include <gtest/gtest.h>

using namespace EngineCore;
using namespace StringUtils;

namespace {

TEST(StringUtils, FindsTheFirstUrl) {
    const std::string megabyte(1 << 20, 'h');  // takes too long if the search isn't linear
    struct {
        std::string text, url;
    } const cases[]{
        {"see http://a.b/c?d=e now", "http://a.b/c?d=e"},
        {"http and https: HTTPS://X.y", "HTTPS://X.y"},
        {"\u89C1http://a.b\u3000\u8C22\u8C22", "http://a.b"},  // U+3000 is a wide space.
        {"http:// nothing", ""},
        {"ftp://a.b", ""},
        {"", ""},
        {megabyte + " http://" + megabyte, "http://" + megabyte},
    };
    for (auto& [text, url] : cases) {
        std::string link = "from an earlier call";
        EXPECT_EQ(IsUrlValid(text, link), !url.empty()) << text.substr(0, 40);
        EXPECT_EQ(link, url) << text.substr(0, 40);
    }
}

TEST(StringUtils, HandlesUnicodeSpacesAndChineseCharacters) {
    EXPECT_EQ(TrimFull(" \t\u3000\u200B\uFEFFa b\u00A0\n"), "a b");
    EXPECT_TRUE(IsNullEmptyOrWhiteSpace("\u2003 \r\n"));
    EXPECT_EQ(ChineseCountInString("a\u4E00\u9FA5\u9FA6"), 2);  // U+9FA6 is beyond the counted range.
}

}  // namespace
