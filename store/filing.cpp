/*
 * Moves texts, lists, matrices and points between memory and a drawing filer. Text writers encode
 * the text, cut it where the layout has a limit, and file the bytes; readers take them back, end
 * the text at its first zero and decode it. The functions share no state but the filer, whose
 * sticky status lets calls run in a row and be judged once at the end. Reader and writer must
 * agree on count type and encoding, since the stream names neither.
 */
#include "store/filing.h"

#include <limits>

#include "platform/host/database/object.h"
#include "platform/host/geometry/matrix.h"
#include "platform/libraries/util/logging.h"
#include "platform/records/packed_fields.h"

namespace {

// The 16-bit count is signed, so 32,767 is its end: 32,768 would become negative and `writeCount`
// would refuse it.
constexpr std::size_t kLongestShortString = std::numeric_limits<std::int16_t>::max();

std::string encode(std::u16string_view text, TextEncoding encoding) {
    return encoding == TextEncoding::kAnsi ? TCHAR2char(text) : TCHAR2utf8(text);
}

ustr decode(std::string_view bytes, TextEncoding encoding) {
    return encoding == TextEncoding::kAnsi ? char2TCHAR(bytes) : utf82TCHAR(bytes);
}

/// The longest start of the text that takes at most `limit` bytes. Bytes cannot simply be cut: an
/// ANSI code page may have characters of two bytes, and does not mark the second.
std::string encodeWithin(std::u16string_view text, std::size_t limit, TextEncoding encoding) {
    constexpr std::size_t kMostBytesPerUnit = 4;

    std::string bytes = encode(text, encoding);
    while (bytes.size() > limit) {
        // The excess divided by four, rounded up, is the least number of units that must go: 19
        // bytes for a limit of 10 give (19 - 10 - 1) / 4 + 1 = 3. It is at least 1, so each round
        // shortens the text; units of fewer than four bytes may need several rounds.
        const std::size_t surplus = (bytes.size() - limit - 1) / kMostBytesPerUnit + 1;
        text = cutAtCharacter(text, text.size() - surplus);
        bytes = encode(text, encoding);
    }
    return bytes;
}

void logCut(std::size_t length) {
    Logging::getGlobal() << "A text of " << length
                         << " bytes is too long to be saved and was cut\n";
}

std::string readUpToZero(AcDbDwgFiler& filer, std::size_t length) {
    std::string bytes(length, '\0');
    filer.readBytes(bytes.data(), length);
    // Without a zero `find` answers `npos`, and the smaller value keeps the full length. The whole
    // length is asked of the filer either way, so the next field starts in the right place.
    bytes.resize(std::min(bytes.find('\0'), length));
    return bytes;
}

template <class Count>
std::string readCountedText(AcDbDwgFiler& filer) {
    return readUpToZero(filer, readCount<Count>(filer, 1));
}

template <class Text>
Acad::ErrorStatus assignIfRead(const AcDbDwgFiler& filer, Text& text, Text read) {
    // Arguments are evaluated before the call, so the status already tells of the read that made
    // `read`.
    if (filer.filerStatus() == Acad::eOk) {
        text = std::move(read);
    }
    return filer.filerStatus();
}

}  // namespace

Acad::ErrorStatus readFormatVersion(AcDbDwgFiler& filer, std::int16_t& version) {
    filer.readInt16(version);
    // The version is handed out even when it is refused: 20085 passes, 20086 does not.
    if (version > FormatVersion::kCurrent) {
        filer.setFilerStatus(Acad::eMakeMeProxy);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus writeOwnerForWblock(AcDbDwgFiler& filer, const AcDbObject& object) {
    // `skipOwnerForWblock` has to test for the same filer type, or one side would have an id that
    // the other does not expect.
    if (filer.filerType() == AcDb::kWblockCloneFiler) {
        filer.writeHardPointerId(object.ownerId());
    }
    return filer.filerStatus();
}

Acad::ErrorStatus skipOwnerForWblock(AcDbDwgFiler& filer) {
    if (filer.filerType() == AcDb::kWblockCloneFiler) {
        AcDbObjectId owner;
        filer.readHardPointerId(owner);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus writeShortString(AcDbDwgFiler& filer, std::u16string_view text,
                                   TextEncoding encoding) {
    // Encoded before it is measured, since the limit counts bytes and not UTF-16 units.
    std::string bytes = encode(text, encoding);
    if (bytes.size() > kLongestShortString) {
        logCut(bytes.size());
        bytes = encodeWithin(text, kLongestShortString, encoding);
    }
    return writeRawArray<std::int16_t>(filer, bytes);
}

Acad::ErrorStatus writeShortString(AcDbDwgFiler& filer, std::string_view text,
                                   TextEncoding encoding) {
    if (encoding == TextEncoding::kAnsi) {
        // This leads on to the UTF-16 overload, which does the cutting and logging for ANSI, so
        // the two overloads do not call each other in a circle.
        return writeLegacyString16(filer, utf82TCHAR(text));
    }
    if (text.size() > kLongestShortString) {
        logCut(text.size());
    }
    return writeRawArray<std::int16_t>(filer, cutAtCharacter(text, kLongestShortString));
}

Acad::ErrorStatus readShortString(AcDbDwgFiler& filer, std::u16string& text,
                                  TextEncoding encoding) {
    return assignIfRead<std::u16string>(filer, text,
                                        decode(readCountedText<std::int16_t>(filer), encoding));
}

Acad::ErrorStatus readShortString(AcDbDwgFiler& filer, std::string& text, TextEncoding encoding) {
    std::string bytes = readCountedText<std::int16_t>(filer);
    if (encoding == TextEncoding::kAnsi) {
        bytes = TCHAR2utf8(char2TCHAR(bytes));
    }
    return assignIfRead(filer, text, std::move(bytes));
}

Acad::ErrorStatus writeCString(AcDbDwgFiler& filer, const char* text) {
    return writeAstr(filer, text ? text : "");
}

Acad::ErrorStatus writeAstr(AcDbDwgFiler& filer, std::string_view text) {
    return writeRawArray<std::int32_t>(filer, text);
}

Acad::ErrorStatus readAstr(AcDbDwgFiler& filer, std::string& text) {
    return assignIfRead(filer, text, readCountedText<std::int32_t>(filer));
}

Acad::ErrorStatus writeUString(AcDbDwgFiler& filer, const ustr& text, TextEncoding encoding) {
    return encoding == TextEncoding::kAnsi ? writeLegacyString32(filer, text)
                                           : writeAstr(filer, TCHAR2utf8(text));
}

Acad::ErrorStatus readUString(AcDbDwgFiler& filer, ustr& text, TextEncoding encoding) {
    return assignIfRead(filer, text, decode(readCountedText<std::int32_t>(filer), encoding));
}

Acad::ErrorStatus writeStringList(std::span<const ustr> texts, AcDbDwgFiler& filer) {
    writeCount<std::uint32_t>(filer, texts.size());
    for (const ustr& text : texts) {
        writeUString(filer, text, TextEncoding::kUtf8);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus readStringList(std::vector<ustr>& texts, AcDbDwgFiler& filer,
                                 TextEncoding encoding) {
    texts.clear();
    // Even an empty text takes its four-byte count, so 100 texts need at least 400 bytes.
    const std::size_t count = readCount<std::uint32_t>(filer, sizeof(std::int32_t));
    ustr text;
    // Texts read before a failure stay in the list, so only the status tells whether it is whole.
    while (texts.size() < count && readUString(filer, text, encoding) == Acad::eOk) {
        texts.push_back(text);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus writeLegacyString16(AcDbDwgFiler& filer, std::u16string_view text) {
    return writeShortString(filer, text, TextEncoding::kAnsi);
}

Acad::ErrorStatus writeLegacyString32(AcDbDwgFiler& filer, std::u16string_view text) {
    return writeAstr(filer, TCHAR2char(text));
}

Acad::ErrorStatus writeLegacyTerminatedString(std::u16string_view text, AcDbDwgFiler& filer) {
    // The zero is part of the count: `abc` is filed as 4 and four bytes. `readUString` takes all
    // four and ends the text at the zero.
    return writeRawArray<std::uint32_t>(filer, TCHAR2char(text) + '\0');
}

Acad::ErrorStatus writeLegacyTerminatedStringList(AcDbDwgFiler& filer,
                                                  std::span<const ustr> texts) {
    writeCount<std::uint32_t>(filer, texts.size());
    for (const ustr& text : texts) {
        writeLegacyTerminatedString(text, filer);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus writeFixedString(AcDbDwgFiler& filer, std::u16string_view text, std::size_t width,
                                   TextEncoding encoding) {
    // For a width of 8 the text gets 7 bytes at most; `resize` then adds the zeros, so `ab` is
    // followed by six.
    std::string block = encodeWithin(text, width - 1, encoding);
    block.resize(width);
    return filer.writeBytes(block.data(), block.size());
}

Acad::ErrorStatus readFixedString(AcDbDwgFiler& filer, ustr& text, std::size_t width,
                                  TextEncoding encoding) {
    return assignIfRead(filer, text, decode(readUpToZero(filer, width), encoding));
}

Acad::ErrorStatus writeMatrix(AcDbDwgFiler& filer, const AcGeMatrix3d& matrix) {
    for (const auto& row : matrix.entry) {
        for (const double element : row) {
            filer.writeDouble(element);
        }
    }
    return filer.filerStatus();
}

Acad::ErrorStatus readMatrix(AcDbDwgFiler& filer, AcGeMatrix3d& matrix) {
    for (auto& row : matrix.entry) {
        for (double& element : row) {
            // Elements go straight into the matrix, so a failure halfway can leave it partly
            // changed.
            filer.readDouble(element);
        }
    }
    return filer.filerStatus();
}

Acad::ErrorStatus writePointArray(AcDbDwgFiler& filer, std::span<const AcGePoint3d> points) {
    writeCount<std::int32_t>(filer, points.size());
    for (const AcGePoint3d& point : points) {
        filer.writePoint3d(point);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus readPointArray(AcDbDwgFiler& filer, std::vector<AcGePoint3d>& points) {
    // A point is three doubles, so 10 points need 240 bytes. A bad count empties the vector; after
    // a later failure it keeps its full size, so check the status before using the points.
    points.resize(readCount<std::int32_t>(filer, sizeof(AcGePoint3d)));
    for (AcGePoint3d& point : points) {
        filer.readPoint3d(point);
    }
    return filer.filerStatus();
}
