/*
 * Tests the helpers that file texts, arrays and matrices. Most tests write into a `MyUndoFiler`,
 * may compare its bytes with a hand-built `Stream`, and read the values back in the order of
 * writing. Damaged input is built as a `Stream` directly, to see that reading fails with an error
 * and leaves the caller's text alone.
 */
#include "store/filing.h"

#include <gmock/gmock.h>

#include "platform/host/geometry/matrix.h"
#include "platform/libraries/util/logging.h"
#include "store/undo_filer.h"
#include "tests/support/product/stream.h"

namespace {

using testing::ElementsAre;
using enum TextEncoding;

TEST(Filing, TextsHaveTheirFramesAndEncodings) {
    const std::vector<ustr> texts = {u"ä", u""};
    MyUndoFiler filer;
    writeShortString(filer, u"ä", kUtf8);
    // The arrow has no place in the code page and becomes a question mark, while the euro sign is
    // the byte 80.
    writeShortString(filer, "ä€→", kAnsi);
    writeUString(filer, u"ä", kAnsi);
    writeCString(filer, nullptr);
    writeStringList(texts, filer);
    writeLegacyTerminatedStringList(filer, texts);
    // The text takes 1 + 2 + 2 = 5 bytes in UTF-8, which leaves no room for a closing zero in a
    // field of 5. The last ä is dropped whole, not cut in half.
    writeFixedString(filer, u"aää", 5, kUtf8);

    Stream expected = Stream().text16("ä").text16("\xE4\x80?").text32("\xE4").i32(0);
    // In the legacy list each length counts the terminator: 2 for "ä" and 1 for the empty text.
    expected.u32(2).text32("ä").i32(0).u32(2).u32(2).raw("\xE4").u8(0).u32(1).u8(0).padded("aä", 5);
    ASSERT_EQ(filer.bytes(), expected.bytes());

    ustr wide;
    astr narrow;
    std::vector<ustr> list;
    readShortString(filer, wide, kUtf8);
    EXPECT_EQ(wide, u"ä");
    readShortString(filer, narrow, kAnsi);
    EXPECT_EQ(narrow, "ä€?");
    readUString(filer, wide, kAnsi);
    EXPECT_EQ(wide, u"ä");
    readAstr(filer, narrow);
    EXPECT_EQ(narrow, "");
    readStringList(list, filer, kUtf8);
    EXPECT_EQ(list, texts);
    readStringList(list, filer, kAnsi);
    EXPECT_EQ(list, texts);
    EXPECT_EQ(readFixedString(filer, wide, 5, kUtf8), Acad::eOk);
    EXPECT_EQ(wide, u"aä");
}

TEST(Filing, OverlongShortTextIsCutAtACharacterAndLogged) {
    // Static, so that the callback can count without a capture; hence also the reset, for when the
    // test is repeated in one process.
    static int loggedLines;
    loggedLines = 0;
    Logging::getGlobal().Init(
        "", [](const char16_t*) { ++loggedLines; }, false);
    const ustr text(40000, u'ä');
    MyUndoFiler filer;
    writeShortString(filer, text, kUtf8);
    writeShortString(filer, text.to8bit(), kUtf8);
    writeShortString(filer, text, kAnsi);
    Logging::getGlobal().Init("", nullptr, false);

    // At most 32767 bytes are kept. In UTF-8 that is 16383 times the two bytes of ä, with one byte
    // left over; in ANSI each ä is one byte.
    for (const auto& [encoding, kept] : {std::pair{kUtf8, 16383}, {kUtf8, 16383}, {kAnsi, 32767}}) {
        ustr read;
        EXPECT_EQ(readShortString(filer, read, encoding), Acad::eOk);
        // Not `EXPECT_EQ`, which would print thousands of characters on failure.
        EXPECT_TRUE(read == text.slice(0, kept)) << read.size();
    }
    EXPECT_EQ(loggedLines, 3);
}

TEST(Filing, ImpossibleCountsStopTheFilerAndLeaveTheText) {
    // Nine is more than the three bytes that follow. The last number has the same two halves, so a
    // reader of 16 bits meets a large count as well, 32767.
    for (const int count : {-1, 9, 0x7FFF7FFF}) {
        const Stream stream = Stream().i32(count).raw("abc");
        AcDbMemoryFiler filers[] = {stream.filer(), stream.filer(), stream.filer(), stream.filer()};
        ustr text = u"kept";
        std::vector<ustr> texts;
        AcGePoint3dArray points;

        EXPECT_EQ(readShortString(filers[0], text, kUtf8), Acad::eDamagedData);
        EXPECT_EQ(readUString(filers[1], text, kUtf8), Acad::eDamagedData);
        EXPECT_EQ(readStringList(texts, filers[2], kUtf8), Acad::eDamagedData);
        EXPECT_EQ(readPointArray(filers[3], points), Acad::eDamagedData);
        EXPECT_EQ(text, u"kept");
    }
}

TEST(Filing, CountThatDoesNotFitFailsTheWrite) {
    MyUndoFiler filer;
    EXPECT_EQ(writeRawArray<std::uint8_t>(filer, std::vector<float>(255)), Acad::eOk);
    // 256 would become 0 in a count of one byte.
    EXPECT_EQ(writeRawArray<std::uint8_t>(filer, std::vector<float>(256)), Acad::eInvalidInput);
}

TEST(Filing, MatrixGoesRowByRowAndCanBeReadAgain) {
    const AcGeMatrix3d matrix = AcGeMatrix3d::translation({7, 8, 9});
    MyUndoFiler filer;
    writeMatrix(filer, matrix);
    writePointArray(filer, AcGePoint3dArray{{1, 2, 3}});

    Stream expected = Stream().xyz(1, 0, 0).f64(7).xyz(0, 1, 0).f64(8).xyz(0, 0, 1).f64(9);
    EXPECT_EQ(filer.bytes(), expected.xyz(0, 0, 0).f64(1).i32(1).xyz(1, 2, 3).bytes());

    AcGePoint3dArray points;
    // The second pass shows that rewinding also clears the end-of-file error, and that reading
    // points replaces the old ones.
    for (int pass = 0; pass < 2; ++pass) {
        AcGeMatrix3d read;
        readMatrix(filer, read);
        EXPECT_EQ(read(1, 3), 8);
        EXPECT_EQ(readPointArray(filer, points), Acad::eOk);
        EXPECT_THAT(points, ElementsAre(AcGePoint3d(1, 2, 3)));
        EXPECT_EQ(readMatrix(filer, read), Acad::eEndOfFile);
        filer.rewind();
    }
}

}  // namespace
