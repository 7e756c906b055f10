#include "platform/windows/code_pages.h"

#include <numeric>

#include "tests/support/windows_fixture.h"

namespace {

using CodePages = WindowsTest;

TEST_F(CodePages, EveryWideTextSurvivesUtf8) {
    EXPECT_EQ(win::toUtf8(u"ä Ω 😀"), "ä Ω 😀");
    for (const std::u16string wide : {u"ä Ω 😀", u"a\xD800z", u"\xDC00\xD800"}) {
        EXPECT_EQ(win::toUtf16(win::toUtf8(wide)), wide);
    }
}

TEST_F(CodePages, MalformedUtf8IsReplacedAndNeverReadPast) {
    for (const std::string bytes : {"\xE4", "\xE2\x82", "\xC0\xAF", "\xF4\x90\x80\x80", "\x80"}) {
        EXPECT_FALSE(win::isValidUtf8(bytes));
        EXPECT_EQ(win::toUtf16(bytes + 'x'), std::u16string(bytes.size(), 0xFFFD) + u'x');
    }
}

TEST_F(CodePages, AllAnsiBytesComeBack) {
    std::string bytes(256, 0);
    std::iota(bytes.begin(), bytes.end(), 0);
    for (const unsigned page : {1252, 1251, 1250}) {
        ASSERT_TRUE(win::setAnsiCodePage(page));
        EXPECT_EQ(win::utf8ToAnsi(win::ansiToUtf8(bytes)), bytes) << page;
    }
}

TEST_F(CodePages, TheSettingDecidesWhatBytesMean) {
    EXPECT_EQ(win::utf8ToAnsi("€äЖ😀"), "\x80\xE4??");
    EXPECT_FALSE(win::setAnsiCodePage(4711));
    ASSERT_TRUE(win::setAnsiCodePage(1251));
    EXPECT_EQ(win::ansiToUtf8("\xC6"), "Ж");
}

TEST_F(CodePages, CaseIsFoldedInAllAlphabets) {
    EXPECT_EQ(win::toUpper("tuloilma ä ж"), "TULOILMA Ä Ж");
    EXPECT_TRUE(win::equalsIgnoringCase("Äö", "äÖ"));
    EXPECT_FALSE(win::equalsIgnoringCase("\xE4", "\xF6"));
    EXPECT_FALSE(win::equalsIgnoringCase("ab", "a"));
}

}  // namespace
