/*
 * Compares whole results of the text helpers: printf-like formatting, character sets, bounded
 * copies, key=value text, the log and the language tables. The log tests share the vector echoed,
 * which the callback given to Logging::getGlobal().Init fills and the fixture empties before each
 * test. The language test builds on that fixture, because it reads the report about a refused
 * table from the log.
 */
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/util/zirn_util.h"
#include "tests/support/folders.h"

#include <gmock/gmock.h>

namespace {

TEST(FormatText, PrintsAsPrintfDoes) {
    // Width 7 and precision 2 come from the arguments, so 3.14159 gets three spaces in front. An
    // argument of another type is converted: 2.9 under %d prints 2. In the last row the null
    // string and the %d without an argument print nothing, while %n and the lone % stay as
    // written.
    const std::pair<std::string, const char*> cases[] = {
        {formatText("%*.*f|%0.0lf|%lf", 7, 2, 3.14159, 249.6, 1.5f), "   3.14|250|1.500000"},
        {formatText("%ld %hd %03d %+i %u", 70000L, short{-5}, 7, 7, 7u), "70000 -5 007 +7 7"},
        {formatText("%X %hx %c%%", -1, short{-1}, 'D'), "FFFFFFFF ffff D%"},
        {formatText("%s|%-4s|%3.1s|%*s|", u"Ä€", "ö", "äb", -2, "a"), "Ä€|ö   |  ä|a |"},
        {formatText("%d %.1f %s", 2.9, 2, 12), "2 2.0 12"},
        {formatText("%s%d 5%n 100%", static_cast<const char*>(nullptr)), " 5%n 100%"},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(text, expected);
    }
}

TEST(FormatText, GrowsAndMayUseTheTextThatItReplaces) {
    ustr text(5000, u'x');
    text.format(u"%s%s", text, text);
    EXPECT_EQ(text, ustr(10000, u'x'));
}

TEST(Strings, AnsiBytesConvertBackUnchanged) {
    std::string bytes;
    for (int byte = 1; byte < 256; ++byte) {
        bytes += static_cast<char>(byte);
    }
    EXPECT_EQ(TCHAR2char(char2TCHAR(bytes)), bytes);
    EXPECT_EQ(ustr(u"€").to8bit(CodePage8::kAnsi), "\x80");
    EXPECT_EQ(ustr::from8bit("€"), u"€");
}

TEST(Strings, BoundedCopiesEndOnAWholeCharacter) {
    char narrow[4] = {'?', '?', '?', '?'};
    char16_t wide[3];

    // In UTF-8 ä takes two bytes, so abä and its zero need five places where there are four. The ä
    // is dropped whole and the rest is filled with zeros.
    EXPECT_EQ(QM_strcpy_s(narrow, "abä"), 2u);
    EXPECT_THAT(narrow, testing::ElementsAre('a', 'b', 0, 0));
    EXPECT_EQ(QM_wcscpy_s(wide, u"a\U0001F600"), 1u);
    EXPECT_EQ(gwmakesz(narrow, "abc\x80"), 3u);
    EXPECT_EQ(QM_strcpy_s({}, "a"), 0u);
}

TEST(Strings, CompareWithoutCase) {
    EXPECT_EQ(qm_wcsicmp(u"Küche", u"KÜCHE"), 0);
    EXPECT_LT(qm_wcsicmp(u"a", u"B"), 0);
}

TEST(KeyedText, SetsAddsAndRefusesWhatDoesNotFit) {
    // CLD stands first, so a search for CL that accepted a mere beginning would change the wrong
    // value.
    std::string text = "CLD=125;CL=40";

    EXPECT_TRUE(util_setKeyNumber(text, kKeyedTextSize, "CL", 62.5));
    EXPECT_TRUE(util_setKeyNumber(text, kKeyedTextSize, "L", 100000));
    // D=1; has four characters, and a limit of size + 4 is still too small for it.
    EXPECT_FALSE(util_setKeyNumber(text, text.size() + 4, "D", 1));

    EXPECT_EQ(text, "CLD=125;CL=62.5;L=100000;");
    EXPECT_EQ(util_getKeyNumber(text, "cl"), 62.5);
    EXPECT_EQ(util_getKeyNumber(text, "D"), 0);
}

std::vector<ustr> echoed;

class Log : public testing::Test {
protected:
    Log() {
        echoed.clear();
        Logging::getGlobal().Init(
            {}, [](const char16_t* line) { echoed.push_back(line); }, false);
    }
    ~Log() override { Logging::getGlobal().Init({}, nullptr, false); }
};

TEST_F(Log, EchoesFinishedLinesAndTheProblemsOfLibraries) {
    reportLibraryProblem("refused");
    Logging::getGlobal() << "size " << 250 << u" Ø\nunfinished";

    EXPECT_THAT(echoed, testing::ElementsAre(u"refused\n", u"size 250 Ø\n"));
}

class Language : public Log {
protected:
    // The chosen language outlives the test, so 1512 is set again for those that follow.
    ~Language() override {
        Qlg::setLanguage("1512");
        std::filesystem::remove(file);
    }

    const std::filesystem::path file = binaryFolder() / "texts.1599";
};

TEST_F(Language, ComesBeforeTheDefaultWhichComesBeforeEnglish) {
    // Without its [end] line the table is refused at its third line, and the English text stays in
    // force.
    const std::string table = "korvex-catalogue 1\n[texts] id|text|keywords\n12|Peruuta|\n";
    writeWholeFile(file, table);
    EXPECT_FALSE(Qlg::setLanguage("1599"));
    EXPECT_THAT(TCHAR2utf8(echoed.at(0)), testing::HasSubstr("texts.1599(3)"));
    EXPECT_EQ(Qlg::text(12), u"Cancel");

    writeWholeFile(file, table + "[end]\n");
    EXPECT_TRUE(Qlg::setLanguage("1599"));

    EXPECT_EQ(Qlg::text(12, u"Stop"), u"Peruuta");
    EXPECT_EQ(Qlg::text(11, u"Go"), u"Go");
    EXPECT_EQ(Qlg::text(1), u"");
    EXPECT_EQ(Qlg::readPrompt(30098).text, u"Pick part");
    EXPECT_EQ(Qlg::readPrompt(30098).keywords, u"Xref Entity");
}

}  // namespace
