/*
 * Keeps one drawing's project in memory: its record, the hidden-line models, the floor and the
 * viewport numbers. A project is reached through its database record, starts from defaults and
 * gets later content by replaceRecord or copyFrom, which both note the viewport numbers so that
 * new ones stay above them. Hidden-line models rest as a blob until hideModelStore builds a store
 * from it; from then on the store is the valid state, and revisions tell whether it has changed.
 * Smaller settings such as dimension formats, the GUID and its counter live in the record's
 * variables and so travel with it.
 */
#include "project/project.h"

#include <algorithm>
#include <limits>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "gs/hide/hide_model_store.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/windows/com.h"
#include "project/database_record.h"
#include "project/project_keeper.h"
#include "project/viewports/drawing_options.h"
#include "project/viewports/viewport_options.h"
#include "store/variable_ids.h"

namespace {

/// What the stamps from late 1999 to the end of 2000 are shown as.
constexpr std::int32_t kRelease2000 = 20000500;

OptionBlock optionBlockOf(std::initializer_list<std::int16_t> kinds,
                          std::array<std::int16_t, 3> indexes, std::array<double, 3> values) {
    OptionBlock block;
    for (const std::int16_t kind : kinds) {
        // The count is also the next free place: the two heating kinds fill entries 0 and 1 and
        // leave a count of 2. The list must fit into the block's kinds.
        block.kinds[block.kindCount].kindCode = kind;
        block.kindCount = static_cast<std::int16_t>(block.kindCount + 1);
    }
    block.indexes.assign(indexes);
    block.values.assign(values);
    return block;
}

/// Bare hexadecimal digits: the GUIDs of the drawing's parts begin with them.
ustr newDrawingGuid() {
    ustr text;
    for (const std::uint8_t byte : CoCreateGuid().bytes) {
        // Two digits for each byte, with a leading zero, keep the length fixed: 0x0A gives "0A".
        text += formatText(u"%02X", unsigned{byte});
    }
    return text;
}

}  // namespace

OptionBlocks OptionBlocks::defaults() {
    using namespace SystemType;
    return {
        .sewer = optionBlockOf({kSewer}, {}, {8.0, 16.0, 0.0}),
        .heating = optionBlockOf({kHeatingFlow, kHeatingReturn}, {0, 1, 2}, {100.0, 100.0, 0.0}),
        .water = optionBlockOf({kColdWater, kHotWater, kCirculationWater}, {0, 1, 2},
                               {100.0, 100.0, 0.0}),
        .sprinkler = optionBlockOf({kSprinkler}, {}, {0.0, 16.0, 0.0}),
    };
}

ZIRNProject* ZIRNProject::ofDatabase(const AcDbDatabase* database) {
    if (!findDatabaseRecord(database)) {
        createDatabaseRecord();
    }
    // createDatabaseRecord is not told which database was asked for, so only a second look-up
    // shows whether that one has a record now.
    const DatabaseRecord* record = findDatabaseRecord(database);
    return record ? record->project.get() : nullptr;
}

ZIRNProject::ZIRNProject(AcDbDatabase* database)
    : database_(database), floorFrame_(std::make_unique<FloorFrame>()) {
    takeDefaultIds();
}

ZIRNProject::~ZIRNProject() {
    abandonCommandOf(this);
}

AcDbDatabase* ZIRNProject::drawing() const {
    return database_ ? database_ : acdbWorkingDatabase();
}

// Ids belong to one drawing, so a default record cannot bring them along. Without a drawing, or
// when the style table does not open, the ids concerned stay as they are.
void ZIRNProject::takeDefaultIds() {
    const AcDbDatabase* database = drawing();
    if (!database) {
        return;
    }
    record_.defaultLinetypeId = database->continuousLinetype();
    if (AcDbObjectPointer<AcDbTextStyleTable> styles{database->textStyleTableId()}) {
        record_.textStyleId = styles->idOf(wideToAstr(kStandardTextStyleName));
    }
}

void ZIRNProject::setDefaults() {
    replaceRecord({});
    // This has to follow replaceRecord, which would overwrite the ids.
    takeDefaultIds();
    setHideModelBlob({});
    secondName_.clear();
    systemCopy_.clear();
}

// Options and variables stay, unlike in setDefaults. So does the system copy, which look-ups use
// while the table is empty.
void ZIRNProject::reset() {
    record_.projectName.clear();
    floorOrigin_ = AcGePoint3d::kOrigin;
    freeSystems();
}

void ZIRNProject::replaceRecord(ProjectRecord record) {
    // The GUIDs of parts are made of these two, so that going back would make some twice.
    const std::int32_t counter = variables().get(Var::kGuidCounter);
    // The higher counter wins: with 57 here and 40 in the new record, the record gets 57, while a
    // 60 would stay.
    if (counter > record.variables.get(Var::kGuidCounter)) {
        record.variables.set(Var::kGuidCounter, counter);
    }
    const ustr* guid = variables().find(Var::kDrawingGuid);
    // A GUID in the new record has precedence. The pointer leads into the present record, so it
    // must be used before the move below.
    if (guid && !record.variables.exists(Var::kDrawingGuid)) {
        record.variables.set(Var::kDrawingGuid, *guid);
    }
    record_ = std::move(record);
    noteViewportNumbers();
}

// Counter and GUID come over exactly as the source has them, without the comparison that
// replaceRecord makes.
void ZIRNProject::copyFrom(const ZIRNProject& source) {
    record_ = source.record_;
    noteViewportNumbers();
    setHideModelBlob(source.hideModelBlob());
}

HideModelStore& ZIRNProject::hideModelStore() const {
    if (!hideModels_) {
        hideModels_ = std::make_unique<HideModelStore>(drawing(), hideBlob_);
        // Noting the revision at once makes a store that was only built, and not worked on, count
        // as unchanged.
        filedHideModelRevision_ = hideModels_->revision();
    }
    return *hideModels_;
}

bool ZIRNProject::hideModelsChanged() const {
    return hideModels_ && hideModels_->revision() != filedHideModelRevision_;
}

void ZIRNProject::noteHideModelsFiled() {
    filedHideModelRevision_ = hideModels_ ? hideModels_->revision() : 0;
}

ByteBlock ZIRNProject::hideModelBlob() const {
    // Once there is a store, the blob may be out of date, so the content is saved from the store.
    return hideModels_ ? hideModels_->save() : hideBlob_;
}

std::uint64_t ZIRNProject::hiddenLinesRevision() const {
    // The base carries the passes of earlier stores, so that the sum does not fall back when a
    // store is dropped.
    return hiddenLinesBefore_ + (hideModels_ ? hideModels_->passRevision() : 0);
}

void ZIRNProject::setHideModelBlob(ByteBlock blob) {
    const std::uint64_t revision = hiddenLinesRevision();
    // Both the old blob and the old store are needed for this, so it comes before they are
    // replaced. With a base of 5 and a pass revision of 2, the revision is 7 and the new base 8.
    // The same blob without any pass leaves the base at 5.
    const bool isOther = blob != hideBlob_ || revision != hiddenLinesBefore_;
    hiddenLinesBefore_ = revision + isOther;
    hideBlob_ = std::move(blob);
    // References that hideModelStore gave out end here; the next call builds a store from the new
    // blob.
    hideModels_.reset();
}

void ZIRNProject::takeFloorOrigin(AcDbDatabase* database) {
    findFloorOrigin(floorOrigin_, floorDirection_, database);
    *floorFrame_ = {};
    floorFrame_->setFromModelSpace(database);
}

std::int32_t ZIRNProject::savedByVersion() const {
    const std::int32_t stamp = record_.savedByStamp;
    // The lower end is included and the upper is not. Stamps outside this range are returned
    // unchanged.
    const bool isOf2000 =
        stamp >= ReleaseStamp::kSystemTableObject && stamp < ReleaseStamp::kKeyedValues;
    return isOf2000 ? kRelease2000 : stamp;
}

// A higher stamp is kept, whereas setStamps overwrites all three without comparing.
void ZIRNProject::raiseDataStamp() {
    record_.dataStamp = std::max(record_.dataStamp, ReleaseStamp::kCurrentRelease);
}

void ZIRNProject::setStamps() {
    record_.recordStamp = ReleaseStamp::kCurrentRecord;
    record_.dataStamp = ReleaseStamp::kCurrentRelease;
    record_.savedByStamp = ReleaseStamp::kCurrentRelease;
}

astr ZIRNProject::drawingGuid() {
    if (!variables().exists(Var::kDrawingGuid)) {
        variables().set(Var::kDrawingGuid, newDrawingGuid());
    }
    return wideToAstr(variables().get(Var::kDrawingGuid));
}

// After 2147483647 comes -2147483648, where signed addition would be undefined.
std::int32_t ZIRNProject::nextCounter() {
    // Unsigned, since a damaged drawing may hold any number.
    const auto next = static_cast<std::int32_t>(
        static_cast<std::uint32_t>(variables().get(Var::kGuidCounter)) + 1);
    variables().set(Var::kGuidCounter, next);
    return next;
}

void ZIRNProject::setLatestRIOptions(const LatestRIOptions& options) {
    QVar2& store = variables();
    store.set(Var::kLatestIndexValue1, options.value1);
    store.set(Var::kLatestIndexValue2, options.value2);
    store.set(Var::kLatestIndexWord1, options.word1);
    store.set(Var::kLatestIndexWord2, options.word2);
    store.set(Var::kLatestIndexFlag1, options.flag1);
    store.set(Var::kLatestIndexFlag2, options.flag2);
    store.set(Var::kLatestIndexValue3, options.value3);
}

bool ZIRNProject::getLatestRIOptions(LatestRIOptions& options) const {
    const auto take = [this](auto id, auto& value) {
        const auto* held = variables().find(id);
        if (held) {
            value = *held;
        }
        return held != nullptr;
    };
    // After a false answer the options hold the values found before the gap and defaults from
    // there on: without word1, only value1 and value2 are filled.
    options = {};
    return take(Var::kLatestIndexValue1, options.value1) &&
           take(Var::kLatestIndexValue2, options.value2) &&
           take(Var::kLatestIndexWord1, options.word1) &&
           take(Var::kLatestIndexWord2, options.word2) &&
           take(Var::kLatestIndexFlag1, options.flag1) &&
           take(Var::kLatestIndexFlag2, options.flag2) &&
           take(Var::kLatestIndexValue3, options.value3);
}

std::vector<DimensionTextFormat> ZIRNProject::loadDimensionFormats() const {
    std::vector<DimensionTextFormat> formats;
    for (const ByteBlock& block : variables().get(Var::kDimensionFormats)) {
        // A block that cannot be read is left out. setDimensionFormat saves the list that it
        // loaded here, so such a block is gone after the next change.
        if (DimensionTextFormat format; ::readRecord(block, format)) {
            formats.push_back(format);
        }
    }
    return formats;
}

void ZIRNProject::saveDimensionFormats(std::span<const DimensionTextFormat> formats) {
    std::vector<ByteBlock> blocks;
    for (const DimensionTextFormat& format : formats) {
        const auto bytes = bytesOfRecord(format);
        blocks.emplace_back(bytes.begin(), bytes.end());
    }
    variables().set(Var::kDimensionFormats, std::move(blocks));
}

void ZIRNProject::setDimensionFormat(const DimensionTextFormat& format) {
    std::vector<DimensionTextFormat> formats = loadDimensionFormats();
    // The kind is the key: a known one is replaced in its place, a new one goes to the end. With
    // duplicates the first counts, as in getDimensionFormat.
    const auto old = std::ranges::find(formats, format.kind, &DimensionTextFormat::kind);
    if (old == formats.end()) {
        formats.push_back(format);
    } else {
        *old = format;
    }
    saveDimensionFormats(formats);
}

bool ZIRNProject::getDimensionFormat(int kind, DimensionTextFormat& format) const {
    for (const DimensionTextFormat& candidate : loadDimensionFormats()) {
        if (candidate.kind == kind) {
            format = candidate;
            return true;
        }
    }
    return false;
}

void ZIRNProject::noteViewportNumbers() {
    for (const ViewportRecord& record : record_.viewportRecords) {
        // The mark only rises, so the number of a deleted viewport is not given out again by
        // counting up.
        highestViewportNumber_ = std::max(highestViewportNumber_, std::int32_t{record.number});
    }
}

std::int32_t ZIRNProject::nextViewportNumber() {
    // Callers can change the records directly, so the mark is brought up to date first.
    noteViewportNumbers();
    if (highestViewportNumber_ < std::numeric_limits<std::int32_t>::max()) {
        return ++highestViewportNumber_;
    }
    // Only a damaged record has the last number.
    std::int32_t number = 1;
    // The smallest free number is taken: records 1, 2 and 2147483647 give 3.
    while (std::ranges::any_of(record_.viewportRecords,
                               [&](const auto& record) { return record.number == number; })) {
        ++number;
    }
    // A number found this way may have been used before, so the hidden lines kept under it must
    // not pass to the new viewport.
    hideModelStore().forgetViewport(number);
    return number;
}

std::int32_t ZIRNProject::mainViewportNumber() const {
    return variables().get(Var::kMainViewport, -1);
}

void ZIRNProject::setMainViewportNumber(std::int32_t number) {
    variables().set(Var::kMainViewport, number);
    for (ViewportRecord& record : record_.viewportRecords) {
        // Zero and negative numbers stand for no viewport and mark nothing. Records marked earlier
        // keep their mark.
        if (number > 0 && record.number == number) {
            record.options.followMain = true;
        }
    }
}

void ZIRNProject::determineMainViewport() {
    if (isNotInProject() || !record_.viewportRecords.empty()) {
        return;
    }
    std::int32_t mainNumber = 0;
    const bool whole = loadViewportRecords(record_.viewportRecords, mainNumber, drawing());
    noteViewportNumbers();
    // After an incomplete load the records that did arrive stay, with their numbers noted, but
    // none is dropped and the main viewport is not set.
    if (whole) {
        dropVanishedPaperViewports(true, this);
        setMainViewportNumber(mainNumber);
    }
}
