// The stream of a project record. Its order and widths are part of the drawing format.

#include "drawing/text/text_conversion.h"
#include "project/project.h"
#include "store/filing.h"
#include "store/variable_ids.h"

namespace {

// Files a project record into a drawing stream and reads it back. One write method serves two
// layouts, which differ in text encoding, in the stamps and in how the linetype name and the
// variables are written. The stream names no fields, so a read helper must take them in the order
// and width of its write helper, or whatever follows is shifted. Reading fills a local record and
// replaces the project's own once the filer reports no error. The table of lists and the hide
// models change their form on the way in both directions.
constexpr std::size_t kNameWidth = 256;
// In bytes, like the size in the stream: 80040 bytes hold 20010 values of 32 bits.
constexpr std::size_t kLargestPackedTable = 80040;
constexpr std::size_t kLongestLegacyLinetypeName = 1024;
constexpr std::size_t kSmallestViewportRecord = 45;
/// What the previous release expects to find as the last and the highest saving release.
constexpr std::int32_t kPreviousSavingStamp = 20071101;

// Of the two reference points just z goes out here. The arrays are filed with the size they have
// in memory, so changing their length changes the stream.
void writeSettings(AcDbDwgFiler& filer, const ProjectRecord& record) {
    const ProjectOptions& options = record.options;
    filer.writeInt16(record.drawingNumber);
    filer.writeDouble(record.referencePointA.z);
    filer.writeDouble(record.referencePointB.z);
    filer.writeDouble(record.legacyHeight1);
    filer.writeDouble(record.legacyHeight2);
    filer.writeDouble(options.searchCircleSize);
    filer.writeBytes(options.modeFlags.data(), sizeof options.modeFlags);
    filer.writeBytes(record.clearedWords.data(), sizeof record.clearedWords);
    filer.writeHardPointerId(record.layerId);
    filer.writeHardPointerId(record.defaultLinetypeId);
    filer.writeInt16(options.openEndArrows);
    filer.writeUInt16(options.displayFlags);
    filer.writeDouble(options.displayScale);
    filer.writeInt16(record.settingWord);
    filer.writeInt16(record.defaultColor);
    filer.writeHardPointerId(record.textStyleId);
    filer.writeDouble(record.textHeight);
    writeRaw(filer, record.currentSelection);
    writeRaw(filer, record.optionBlocks);
}

// Mirrors writeSettings field by field. It checks no status: readRecord asks the filer after the
// last field, and until then the values stand in its local record.
void readSettings(AcDbDwgFiler& filer, ProjectRecord& record) {
    ProjectOptions& options = record.options;
    filer.readInt16(record.drawingNumber);
    filer.readDouble(record.referencePointA.z);
    filer.readDouble(record.referencePointB.z);
    filer.readDouble(record.legacyHeight1);
    filer.readDouble(record.legacyHeight2);
    filer.readDouble(options.searchCircleSize);
    filer.readBytes(options.modeFlags.data(), sizeof options.modeFlags);
    filer.readBytes(record.clearedWords.data(), sizeof record.clearedWords);
    filer.readHardPointerId(record.layerId);
    filer.readHardPointerId(record.defaultLinetypeId);
    filer.readInt16(options.openEndArrows);
    filer.readUInt16(options.displayFlags);
    filer.readDouble(options.displayScale);
    filer.readInt16(record.settingWord);
    filer.readInt16(record.defaultColor);
    filer.readHardPointerId(record.textStyleId);
    filer.readDouble(record.textHeight);
    readRaw(filer, record.currentSelection);
    readRaw(filer, record.optionBlocks);
}
// The struct is filed in one piece, so its four blocks must lie together with no padding or
// further member.
static_assert(sizeof(OptionBlocks) == 4 * sizeof(OptionBlock));

// In the current layout the last two stamps come from the record. In the previous one both are the
// fixed value, whatever the record holds, so they do not survive a trip through that layout. The
// first stamp is the one by which readRecord chooses the text encoding.
void writeStamps(AcDbDwgFiler& filer, const ProjectRecord& record, StreamLayout layout) {
    const bool current = layout == StreamLayout::kCurrent;
    filer.writeInt32(current ? ReleaseStamp::kCurrentRecord : ReleaseStamp::kProjectRecord);
    filer.writeInt32(current ? record.dataStamp : kPreviousSavingStamp);
    filer.writeInt32(current ? record.savedByStamp : kPreviousSavingStamp);
}

void writeDisplay(AcDbDwgFiler& filer, const ProjectOptions& options, StreamLayout layout) {
    filer.writeDouble(options.centreLineMinDiameter);
    filer.writeDouble(options.realDiameterAbove);
    filer.writeInt16(options.showFloorRectangle);
    filer.writeInt16(options.drawSectionMarkBoundary);
    filer.writeInt16(options.overrideColour);
    if (layout == StreamLayout::kCurrent) {
        writeUString(filer, options.displayLinetypeName, TextEncoding::kUtf8);
    } else {
        const std::u16string_view name = options.displayLinetypeName;
        // The old string has an upper length, so a longer name is shortened here and comes back
        // short.
        writeLegacyTerminatedString(cutAtCharacter(name, kLongestLegacyLinetypeName), filer);
    }
    filer.writeBool(options.autoHide);
    // The value comes from freshly constructed preferences, not from the options at hand. The
    // field must still be written, because readDisplay takes a double at this place before it
    // drops it.
    filer.writeDouble(DrawingPreferences().viewTolerance);
    filer.writeBool(options.viewAlignedTexts);
}

// The encoding concerns the linetype name alone. It follows from the record stamp, so the stamps
// must have been read before this call.
void readDisplay(AcDbDwgFiler& filer, ProjectOptions& options, TextEncoding encoding) {
    filer.readDouble(options.centreLineMinDiameter);
    filer.readDouble(options.realDiameterAbove);
    filer.readInt16(options.showFloorRectangle);
    filer.readInt16(options.drawSectionMarkBoundary);
    filer.readInt16(options.overrideColour);
    readUString(filer, options.displayLinetypeName, encoding);
    filer.readBool(options.autoHide);
    double viewTolerance = 0;  // Old drawings hold others, but only the default counts.
    filer.readDouble(viewTolerance);
    filer.readBool(options.viewAlignedTexts);
}

// Reads a size in bytes and then that many bytes. The values are still packed; unpackTable splits
// them into lists later.
std::vector<std::int32_t> readPackedTable(AcDbDwgFiler& filer) {
    const std::size_t size = readCount<std::int32_t>(filer, 1);
    // The size is checked before memory is taken for it. The status set here makes readRecord
    // return the error and leave the project's record as it was.
    if (size > kLargestPackedTable) {
        filer.setFilerStatus(Acad::eDamagedData);
        return {};
    }
    // Rounded up, so that a size that is no multiple of 4 still fits: 10 bytes need (10 + 3) / 4 =
    // 3 values. The vector starts zeroed, so the two bytes left over are 0.
    std::vector<std::int32_t> packed((size + sizeof(std::int32_t) - 1) / sizeof(std::int32_t));
    filer.readBytes(packed.data(), size);
    return packed;
}

void writeViewportRecord(AcDbDwgFiler& filer, const ViewportRecord& record) {
    filer.writeInt32(record.number);
    filer.writeBytes(record.reserved4, sizeof record.reserved4);
    filer.writeUInt8(record.modelSpace);
    filer.writeSoftPointerId(record.viewport);
    writeRaw(filer, record.lowerLeft);
    writeRaw(filer, record.upperRight);
    // The size goes ahead of the options so that readViewportRecord can tell whether they have the
    // form it knows.
    filer.writeInt32(sizeof record.options);
    writeRaw(filer, record.options);
}

/// Nothing for options of another size: there is no telling where the next record begins.
std::optional<ViewportRecord> readViewportRecord(AcDbDwgFiler& filer) {
    ViewportRecord record;
    std::int32_t number = 0;
    AcDbObjectId viewport;
    // No type has size 0, so a read that leaves this untouched counts as a mismatch and ends the
    // list.
    std::int32_t optionsSize = 0;
    filer.readInt32(number);
    filer.readBytes(record.reserved4, sizeof record.reserved4);
    filer.readUInt8(record.modelSpace);
    filer.readSoftPointerId(viewport);
    readRaw(filer, record.lowerLeft);
    readRaw(filer, record.upperRight);
    filer.readInt32(optionsSize);
    if (optionsSize != sizeof record.options) {
        return std::nullopt;
    }
    readRaw(filer, record.options);
    record.number = number;
    record.viewport = viewport;
    return record;
}

// Keeps the records before the first one that cannot be understood and drops the rest without
// setting an error. That works because this list is last in the stream: no later field depends on
// where reading stopped.
std::vector<ViewportRecord> readViewportRecords(AcDbDwgFiler& filer) {
    std::vector<ViewportRecord> records;
    const std::size_t count = readCount<std::int32_t>(filer, kSmallestViewportRecord);
    while (records.size() < count) {
        const std::optional<ViewportRecord> record = readViewportRecord(filer);
        if (!record) {
            break;
        }
        records.push_back(*record);
    }
    return records;
}

}  // namespace

Acad::ErrorStatus ZIRNProject::writeRecord(AcDbDwgFiler& filer) const {
    return write(filer, StreamLayout::kCurrent);
}

Acad::ErrorStatus ZIRNProject::writeLegacyRecord(AcDbDwgFiler& filer) const {
    return write(filer, StreamLayout::kPreviousRelease);
}

// Serves both layouts. Single writes are not checked on the way, so a failure shows only in the
// status returned at the end.
Acad::ErrorStatus ZIRNProject::write(AcDbDwgFiler& filer, StreamLayout layout) const {
    writeFixedString(filer, record_.projectName, kNameWidth, encodingOf(layout));
    writeSettings(filer, record_);
    writeStamps(filer, record_, layout);

    writeCount<std::int16_t>(filer, record_.systems.size());
    for (const SystemRecord& system : record_.systems) {
        system.dwgOutFields(filer);
    }
    writeDisplay(filer, record_.options, layout);

    const std::vector<std::int32_t> table = packTable();
    // Counted in bytes, not values, as readPackedTable expects.
    const std::size_t tableSize = table.size() * sizeof(std::int32_t);
    writeCount<std::int32_t>(filer, tableSize);
    filer.writeBytes(table.data(), tableSize);

    // The hide models and the proxy flag live outside the variables but are filed among them. They
    // go into a copy, because this method is const and the live variables must not carry a second
    // version of either.
    QVar2 variables = record_.variables;
    variables.setUnlessBlank(Var::kHideModels, hideModelBlob());
    variables.set(Var::kProxyForeignObjects, record_.options.drawingOptionFlag);
    if (layout == StreamLayout::kCurrent) {
        variables.dwgOutFields(filer, TextEncoding::kUtf8);
    } else {
        variables.dwgOutLegacyFields(filer);
    }

    writeCount<std::int32_t>(filer, record_.viewportRecords.size());
    for (const ViewportRecord& viewport : record_.viewportRecords) {
        writeViewportRecord(filer, viewport);
    }
    return filer.filerStatus();
}

// On any filer error the project keeps its old record, hide models and table, since nothing of the
// project is touched before the status check.
Acad::ErrorStatus ZIRNProject::readRecord(AcDbDwgFiler& filer) {
    ProjectRecord record;
    // The name comes before the stamp that tells its encoding.
    NarrowText<kNameWidth> name;
    readRaw(filer, name);
    readSettings(filer, record);
    filer.readInt32(record.recordStamp);
    filer.readInt32(record.dataStamp);
    filer.readInt32(record.savedByStamp);
    const bool isUtf8 = record.recordStamp >= ReleaseStamp::kUtf8;
    const TextEncoding encoding = isUtf8 ? TextEncoding::kUtf8 : TextEncoding::kAnsi;
    // The raw name could not be decoded until the stamp was known, three stamps and the settings
    // later.
    record.projectName = isUtf8 ? narrowToUstr(name.str()) : char2TCHAR(name.str());

    // The systems are made first and then filled in place, in the order in which they were filed.
    record.systems.resize(readCount<std::int16_t>(filer, SystemRecord::kSmallestFiledSize));
    for (SystemRecord& system : record.systems) {
        system.dwgInFields(filer);
    }
    readDisplay(filer, record.options, encoding);
    const std::vector<std::int32_t> table = readPackedTable(filer);
    record.variables.dwgInFields(filer, encoding);
    record.viewportRecords = readViewportRecords(filer);
    if (filer.filerStatus() != Acad::eOk) {
        return filer.filerStatus();
    }

    // Undoes what write did to its copy of the variables. Both values must be fetched before they
    // are erased, and before the record is moved away.
    setHideModelBlob(record.variables.get(Var::kHideModels));
    record.options.drawingOptionFlag = record.variables.get(Var::kProxyForeignObjects) != 0;
    record.variables.erase(Var::kHideModels);
    record.variables.erase(Var::kProxyForeignObjects);
    record_ = std::move(record);
    // Works on the project's own record, so it has to follow the move; done earlier, its result
    // would be overwritten.
    unpackTable(table);
    noteViewportNumbers();
    return Acad::eOk;
}

// Joins the lists into one run of values in which 0 ends a list. An empty list becomes a single 0
// and so keeps its place. A 0 inside a list cuts it: {5, 0, 7} packs as 5, 0.
std::vector<std::int32_t> ZIRNProject::packTable() const {
    std::vector<std::int32_t> packed;
    for (const std::vector<std::int32_t>& list : record_.options.table) {
        std::size_t length = 0;
        while (length < std::min(list.size(), ProjectOptions::kLongestTableList) && list[length]) {
            packed.push_back(list[length++]);
        }
        // A full list gets no 0, as its length alone ends it. If the limit were 3, {5, 6} would
        // pack as 5, 6, 0 and {5, 6, 7} as 5, 6, 7.
        if (length < ProjectOptions::kLongestTableList) {
            packed.push_back(0);
        }
    }
    return packed;
}

// The reverse of packTable. Lists for which the values do not reach stay empty, and values beyond
// the last list are ignored.
void ZIRNProject::unpackTable(std::span<const std::int32_t> packed) {
    auto& table = record_.options.table;
    table = {};
    auto list = table.begin();
    for (auto value = packed.begin(); value != packed.end() && list != table.end(); ++value) {
        if (*value != 0) {
            list->push_back(*value);
        }
        // One step for either kind of ending. With a limit of 3, the values 5, 6, 7, 8, 0 give {5,
        // 6, 7} and {8}; a 0 filed after the full list would be taken for an empty list and shift
        // the others.
        if (*value == 0 || list->size() == ProjectOptions::kLongestTableList) {
            ++list;
        }
    }
}
