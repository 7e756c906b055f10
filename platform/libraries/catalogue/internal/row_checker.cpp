/*
 * Tests rows one at a time against a map that holds the declared keys, each with the line it came
 * from. `declare` adds a key and throws if it is there already; `requireKnown` throws if it is
 * not. So a row must come after those it names, and files that refer to each other must go through
 * the same checker. `setLine` belongs before each `check`, because its number goes into both the
 * faults and the map. `checkComplete` follows the last row.
 */
#include "platform/libraries/catalogue/internal/row_checker.h"

#include "platform/libraries/catalogue/internal/lookup_key.h"
#include "platform/libraries/catalogue/internal/table_text.h"
#include "platform/records/port_records.h"
#include "platform/records/product_records.h"
#include "platform/records/viewport_records.h"

namespace {

// The records that carry these texts would cut longer ones, which then would find nothing.
constexpr std::size_t kLongestSerieCode = 9;
constexpr std::size_t kLongestClassId = 4;
// Counted in UTF-16 units, unlike the limits around it, which are in bytes.
constexpr std::size_t kLongestUserCode = 12;
constexpr std::size_t kLongestProductKey = 29;
constexpr std::size_t kLongestFamilyKey = 30;
constexpr int kLargestInsulationId = INT16_MAX;

/// The host's 256 colours, then the codes that stand for the colour of something else.
constexpr int kLastColourCode = 304;

// Strict, so equal sizes do not ascend: 200x100, 200x150, 250x100 is in order. The shape is not
// compared; callers see to that.
bool isAscending(SizeTriple earlier, SizeTriple later) {
    return earlier.first < later.first ||
           (earlier.first == later.first && earlier.second < later.second);
}

std::string named(std::string_view what, std::string_view key) {
    return std::string(what) + " \"" + std::string(key) + '"';
}

}  // namespace

void RowChecker::require(bool condition, std::string_view reason) const {
    if (!condition) {
        throw TableFault{line_, std::string(reason)};
    }
}

// Counts bytes, not letters: in UTF-8 an "é" takes two.
void RowChecker::requireLength(std::string_view what, std::string_view text,
                               std::size_t longest) const {
    if (text.empty() || text.size() > longest) {
        throw TableFault{
            line_, named(what, text) + " must have 1 to " + std::to_string(longest) + " bytes"};
    }
}

void RowChecker::requireColour(int colour) const {
    require(colour >= 0 && colour <= kLastColourCode, "no such colour");
}

// Once any format is accepted, even an id that no row declares passes.
void RowChecker::requireDeviceIdFormat(int id) const {
    if (knowsDeviceIdFormats_) {
        requireKnownOrNone("device-id format", id);
    }
}

// Each `what` has its own set of keys, so floor 1 and status 1 do not clash. `lookupKey` ignores
// case, which makes "Pump" and "PUMP" duplicates.
void RowChecker::declare(std::string_view what, std::string_view key, std::string_view owner) {
    if (key.empty()) {
        throw TableFault{line_, "a " + std::string(what) + " needs a name"};
    }
    // `emplace` leaves an existing entry alone, so on a duplicate `entry` still has the line of
    // the first one.
    const auto [entry, isNew] = linesOfKeys_.emplace(lookupKey(what, owner, key), line_);
    if (!isNew) {
        throw TableFault{
            line_, named(what, key) + " is in line " + std::to_string(entry->second) + " already"};
    }
}

// Keeps 0 free, which references use for none. The id is stored as decimal text, and look-ups must
// write it the same way.
void RowChecker::declare(std::string_view what, int id) {
    require(id >= 1, "ids start at 1");
    declare(what, std::to_string(id));
}

// Finds a key only with the same `what` and `owner` it was declared with.
void RowChecker::requireKnown(std::string_view what, std::string_view key,
                              std::string_view owner) const {
    if (!linesOfKeys_.contains(lookupKey(what, owner, key))) {
        throw TableFault{line_, "unknown " + named(what, key)};
    }
}

void RowChecker::requireKnownOrNone(std::string_view what, std::string_view key) const {
    if (!key.empty()) {
        requireKnown(what, key);
    }
}

// A negative id is not taken for none: it is looked up, and fails, since none can be declared.
void RowChecker::requireKnownOrNone(std::string_view what, int id) const {
    if (id != 0) {
        requireKnown(what, std::to_string(id));
    }
}

void RowChecker::check(const ProjectRow& row) {
    require(row.viewportDefaults.empty() ||
                row.viewportDefaults.size() == sizeof(vypviewportoptionstype),
            "the viewport defaults have the wrong length");
}

void RowChecker::check(const DrawingDefaultsRow& row) {
    requireKnown("linetype", row.linetype);
    requireColour(row.colour);
    require(row.textHeight > 0, "the text height must be above 0");
}

// `linetypes` is indexed by the position in `colours`, so it needs at least as many elements.
void RowChecker::check(const SystemRow& row) {
    declare("system", row.id);
    require(row.type < SystemType::kOffset && row.discipline() != Discipline::kNone,
            "no such system type");
    for (std::size_t line = 0; line < row.colours.size(); ++line) {
        requireColour(row.colours[line]);
        requireKnownOrNone("linetype", row.linetypes[line]);
    }
    requireKnownOrNone("serie", row.serie);
    requireKnownOrNone("medium", row.medium);
}

void RowChecker::check(const FloorRow& row) {
    declare("floor", row.id);
    declare("floor name", row.name);
}

// Paths that differ only in case count as one file. The floor is required, so 0 fails here.
void RowChecker::check(const DrawingRow& row) {
    declare("drawing", row.number);
    declare("drawing file", row.path);
    requireKnown("floor", std::to_string(row.floor));
}

void RowChecker::check(const StatusRow& row) {
    declare("status", row.id);
    requireColour(row.colour);
    requireKnownOrNone("linetype", row.linetype);
}

void RowChecker::check(const MediumRow& row) {
    declare("medium", row.id);
    require(row.density > 0 && row.heatCapacity > 0 && row.viscosity > 0,
            "the values of a medium must be above 0");
}

void RowChecker::check(const TextGroupRow& row) {
    declare("text group", row.id);
}

void RowChecker::check(const TextFormatRow& row) {
    declare("text format", row.id);
    require(row.digits >= 0 && row.digits <= UINT8_MAX, "too many digits, or too few");
    requireKnownOrNone("text group", row.group);
}

void RowChecker::check(const DeviceIdFormatRow& row) {
    declare("device-id format", row.id);
}

// The length comes first, so an empty code is reported with the allowed range.
void RowChecker::check(const SerieRow& row) {
    requireLength("serie", row.code, kLongestSerieCode);
    declare("serie", row.code);
    requireDeviceIdFormat(row.deviceIdFormat);
}

// Together with `declare`, this leaves ids from 1 to 32767.
void RowChecker::check(const InsulationRow& row) {
    require(row.id <= kLargestInsulationId, "the id is too large");
    declare("insulation", row.id);
    requireColour(row.colour);
    requireKnownOrNone("linetype", row.linetype);
}

void RowChecker::check(const LinetypeRow& row) {
    declare("linetype", row.name);
}

void RowChecker::check(const LayerRow& row) {
    declare("layer", row.name);
    // A part without a linetype would fall back to the current layer, and be erased with it.
    requireKnown("linetype", row.linetype);
    for (const std::string& linetype :
         {row.firstLinetypes[0], row.firstLinetypes[1], row.secondLinetypes[0],
          row.secondLinetypes[1], row.secondLinetypes[2], row.thirdLinetype}) {
        requireKnownOrNone("linetype", linetype);
    }
    requireColour(row.colour);
    // One index serves both arrays, so `secondColours` must be no shorter than `firstColours`.
    for (std::size_t kind = 0; kind < row.firstColours.size(); ++kind) {
        requireColour(row.firstColours[kind]);
        requireColour(row.secondColours[kind]);
    }
    for (const int colour : row.thirdColours) {
        requireColour(colour);
    }
}

// "A" is declared as 65 and "a" as 97, where the texts would fall together. The cast to unsigned
// keeps bytes from 0x80 up from turning negative and failing as ids.
void RowChecker::check(const LayerRuleRow& row) {
    // By number, since here the case matters.
    declare("rule for the character code", static_cast<unsigned char>(row.classCode));
    requireKnown("layer", row.layer);
}

void RowChecker::check(const ProductClassRow& row) {
    requireLength("class", row.id, kLongestClassId);
    declare("class number", row.number);
    declare("class", row.id);
    declare("class name", row.name);
}

// Declared twice for two questions: the first key makes a family unique across all classes, the
// second lets a list entry ask whether the family belongs to its own class.
void RowChecker::check(const FamilyRow& row) {
    requireLength("family", row.key, kLongestFamilyKey);
    requireKnown("class", row.productClass);
    declare("family", row.key);
    declare("family of class", row.key, row.productClass);
}

void RowChecker::check(const SymbolRow& row) {
    declare("symbol", row.name);
    // Parts ask for it by what their record can hold of the name.
    declare("start of a symbol's name", decltype(ProductListEntry::symbolName)::cutToFit(row.name));
}

// Six numbers are three corners; seven would leave an x without its y.
void RowChecker::check(const FloorRow&, const RoomRow& row) {
    require(row.outline.size() >= 6 && row.outline.size() % 2 == 0,
            "an outline needs x and y of at least three corners");
}

void RowChecker::check(const SerieRow& owner, const SerieSizeRow& row) {
    require(row.size.first > 0 && row.size.second > 0 && row.innerDiameter > 0 &&
                row.outerDiameter >= row.innerDiameter,
            "a size must be above 0, and no smaller outside than inside");
    require(row.bendRd >= 0 && row.fitOnLength >= 0 && row.fitOnLength <= UINT16_MAX,
            "no such bend radius or fit-on length");
    // Comparing with the last size is enough, as each earlier one passed the same test. After 100
    // and 125, another 125 or a 110 is refused. This relies on the row not being in `owner.sizes`
    // yet.
    if (!owner.sizes.empty()) {
        const SizeTriple previous = owner.sizes.back().size;
        require(previous.shape == row.size.shape && isAscending(previous, row.size),
                "the sizes of a series must have one shape, and ascend");
    }
}

void RowChecker::check(const SerieRow& owner, const FittingRuleRow& row) {
    require(std::ranges::count(owner.fittings, row.type, &FittingRuleRow::type) == 0,
            "the series has a rule for this type already");
}

// Shapes may be mixed, each ascending by itself: 100, 200x100, 150 passes. That is why all earlier
// rows are visited, not just the last.
void RowChecker::check(const InsulationRow& owner, const InsulationThicknessRow& row) {
    require(row.thickness > 0, "a thickness must be above 0");
    for (const InsulationThicknessRow& earlier : owner.thicknesses) {
        require(earlier.upTo.shape != row.upTo.shape || isAscending(earlier.upTo, row.upTo),
                "the sizes of an insulation must ascend");
    }
}

void RowChecker::check(const ProductClassRow& owner, const ProductListRow& row) {
    require(!row.userCode.empty() && win::toUtf16(row.userCode).size() <= kLongestUserCode,
            "a user code must have 1 to " + std::to_string(kLongestUserCode) + " characters");
    requireKnown("family of class", row.family, owner.id);
    // The user code takes the place of the owner, so it may recur with another family, but not
    // with the same one.
    declare("list entry", row.family, row.userCode);
    requireKnownOrNone("symbol", row.symbol);
    requireDeviceIdFormat(row.deviceIdFormat);
}

void RowChecker::check(const FamilyRow& owner, const ProductRow& row) {
    requireLength("product", row.key, kLongestProductKey);
    declare("product", row.key, owner.key);
    require(std::ssize(row.shape) <= kMaxShapeValues, "too many shape values");
}

// Sizes are a later table than their series, so a series without any shows only now. The line
// comes from the map because `line_` has moved on; `at` finds it only if this checker has seen
// each series in `content`.
void RowChecker::checkComplete(const CatalogueContent& content) {
    for (const SerieRow& serie : content.series) {
        if (serie.sizes.empty()) {
            throw TableFault{linesOfKeys_.at(lookupKey("serie", "", serie.code)),
                             named("serie", serie.code) + " has no sizes"};
        }
    }
}
