/*
 * Checks how templates with codes in braces become lines of text, with a part, without an object
 * and for device ids, and how the table of such texts grows. EchoPart answers with the code, width
 * and precision it was asked for, so the expected lines show how a template was parsed. A template
 * that fails yields no lines, and a device id then falls back to its stored text.
 */
#include <gmock/gmock.h>

#include "annotations/dim_line/dim_text_table.h"
#include "drawing/text/text_conversion.h"
#include "parts/texts/pexa_format.h"
#include "platform/records/identity_records.h"
#include "tests/support/host/host_fixture.h"
#include "tests/support/product/test_part.h"

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using Lines = std::vector<std::string>;

/// Answers what it was asked, and refuses one code.
class EchoPart : public TestPart {
    bool formatPropertyValue(PropertyCode code, ustr& text,
                             const PropertyFormat& format) const override {
        text.format(u"<%04X %d.%d>", static_cast<std::uint16_t>(code), format.width,
                    format.precision);
        return code != propertyCode("no");
    }
};

/// Headings and footers are marked.
Lines linesOf(const PexaFormat& format) {
    Lines lines;
    for (const DimTextItem& item : format.items()) {
        lines.push_back((item.isHeading  ? "H:"
                         : item.isFooter ? "F:"
                                         : "") +
                        wideToAstr(item.text));
    }
    return lines;
}

using Formatter = DatabaseFixture;

TEST_F(Formatter, Templates) {
    // A code is its first two letters as bytes: QV is 51 56, and the X of {QVX} is dropped. Width
    // and precision stop at 255; without a given precision VT gets 1 and QV 0. An unclosed brace
    // is dropped with its text, but a stray } or a refused code fails the whole template, even
    // after finished lines.
    const std::pair<ustr, Lines> cases[] = {
        {u"Flow {QV|5.1}", {"Flow <5156 5.1>"}},
        {u"{VT}{VT|6}{VT|.0}", {"<5654 0.1><5654 6.1><5654 0.0>"}},
        {u"{QX|CD}{QVX}", {"<5158 0.0><5156 0.0>"}},
        {u"{QV|99999999999.300}", {"<5156 255.255>"}},
        {u"{‰‰}{\u00E4\u0089}", {"<8989 0.0><E489 0.0>"}},
        {u"a{M3}{FT}b", {"ab"}},
        {u"a{\\n}{\\n}b", {"a", "", "b"}},
        {u"one{Hd}two{Ft}three", {"H:one", "two", "F:three"}},
        {u"{QV", {""}},
        {u"a{b{QV}", {"a<5156 0.0>"}},
        {u"a{\\n}}", {}},
        {u"{QVX|1}", {}},
        {u"a{\\n}{no}", {}},
    };
    // Shared by all cases, so each call must also clear the lines of the one before.
    PexaFormat format;
    for (const auto& [text, lines] : cases) {
        SCOPED_TRACE(wideToAstr(text));
        EXPECT_EQ(format.formatForPart(text, EchoPart(), {}, true), !lines.empty());
        EXPECT_THAT(linesOf(format), ElementsAreArray(lines));
    }
}

TEST_F(Formatter, WithoutAnObjectOnlyNewlinesCount) {
    PexaFormat format;
    EXPECT_TRUE(format.formatForObject(u"{QV}\n\n}\n", {}, {}, false));
    // The last newline ends the third line and does not start a fourth.
    EXPECT_THAT(linesOf(format), ElementsAre("{QV}", "", "}"));

    EXPECT_TRUE(format.formatForObject(u"", {}, {}, false));
    EXPECT_EQ(format.itemAt(0), nullptr);
}

TEST_F(Formatter, DeviceIdFollowsItsFormat) {
    TestPart part;
    part.setProductKey("KEY");
    const auto idWith = [&part](int formatId, std::u16string_view text) {
        deviceIdFormatType format;
        format.formatId = formatId;
        format.format = text;
        format.deviceId = u"stored";
        part.setDeviceIdFormat(format);
        return wideToAstr(part.deviceId());
    };
    EXPECT_EQ(idWith(1, u"x-{PC}"), "x-KEY");
    // With the id -1 the stored text wins although the template is valid.
    EXPECT_EQ(idWith(-1, u"x-{PC}"), "stored");
    EXPECT_EQ(idWith(1, u"}"), "stored");
    EXPECT_EQ(idWith(1, u"{RI}"), "stored");
    // {DI} adds nothing here but does not fail the format, unlike {RI} above.
    EXPECT_EQ(idWith(1, u"a{DI}b"), "ab");
}

TEST(TextTable, HasTwentyRowsOfAnyLength) {
    DimTextTable table;
    DimTextItem item;
    // Rows run from 0 to 19; a row outside them is refused with -1.
    EXPECT_EQ(table.addItem(20, item), -1);
    EXPECT_EQ(table.addItem(19, item), 0);
    EXPECT_EQ(table.compact(), 600);

    item.text = u"a";
    for (int count = 0; count < 601; ++count) {
        table.addItem(0, item);
    }
    // All 601 texts of row 0 keep their columns, so compacting must not cut a row that is in use.
    EXPECT_EQ(table.compact(), 0);
    EXPECT_EQ(table.columnCount(), 601);
}

}  // namespace
