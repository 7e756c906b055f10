/*
 * Turns typed answers into colours, lineweights, linetypes and records of symbol tables. An answer
 * that does not fit fails the command on the spot, so callers go on without checking the result.
 * Where inheritance is refused, colours and lineweights simply do not offer the keywords for it.
 * Linetypes need a check afterwards instead, because ByLayer and ByBlock are records in their
 * table like the others.
 */
#include "platform/host/commands/property_prompts.h"

#include <algorithm>
#include <cmath>

#include "platform/host/database/database.h"
#include "platform/host/database/symbol_names.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/typed_values.h"

namespace {

// The order matters: the place in the list plus 1 is the colour's number, so Red is 1 and White is
// 7.
constexpr std::string_view kColorNames[] = {"Red",  "Yellow",  "Green", "Cyan",
                                            "BLUe", "Magenta", "White"};

/// In hundredths of a millimetre. Other programs know no others.
constexpr int kLineWeights[] = {0,  5,  9,  13, 15, 18,  20,  25,  30,  35,  40,  50,
                                53, 60, 70, 80, 90, 100, 106, 120, 140, 158, 200, 211};

std::string withInherited(std::string keywords, Inheritance inheritance) {
    return inheritance == Inheritance::kAllowed ? keywords + " BYLayer BYBlock" : keywords;
}

}  // namespace

AcCmColor askColor(Inheritance inheritance) {
    std::string names;
    for (const std::string_view name : kColorNames) {
        names.append(names.empty() ? "" : " ").append(name);
    }
    const auto answer = askRealOrKeyword("Colour: ", withInherited(names, inheritance));
    if (const auto* keyword = std::get_if<std::string>(&answer)) {
        if (const auto* name = std::ranges::find(kColorNames, *keyword);
            name != std::end(kColorNames)) {
            // Green stands at offset 2 and so becomes colour 3.
            return AcCmColor(static_cast<std::uint16_t>(name - kColorNames + 1));
        }
        // What is not a colour name can only be one of the two inherited keywords, which were
        // offered only if allowed.
        return AcCmColor(*keyword == "BYLayer" ? AcDb::kColorByLayer : AcDb::kColorByBlock);
    }
    const auto* number = std::get_if<double>(&answer);
    // Refuses Enter, fractions and the two ends of the range, 0 for ByBlock and 256 for ByLayer:
    // 255 passes, 255.5 and 256 do not. It also makes the cast below fit.
    if (!number || *number != std::floor(*number) || *number <= AcDb::kColorByBlock ||
        *number >= AcDb::kColorByLayer) {
        failCommand("A colour is a number from 1 to 255.");
    }
    return AcCmColor(static_cast<std::uint16_t>(*number));
}

AcDb::LineWeight askLineWeight(Inheritance inheritance) {
    const auto answer = askRealOrKeyword("Lineweight in millimetres or [Default]: ",
                                         withInherited("Default", inheritance));
    if (const auto* keyword = std::get_if<std::string>(&answer)) {
        return *keyword == "Default"   ? AcDb::kLnWtByLwDefault
               : *keyword == "BYLayer" ? AcDb::kLnWtByLayer
                                       : AcDb::kLnWtByBlock;
    }
    const auto* millimetres = std::get_if<double>(&answer);
    if (!millimetres || *millimetres < 0) {
        failCommand("A lineweight is a number of millimetres, at least 0.");
    }
    // Takes the nearest weight in the list. 0.27 mm is 27, which is 2 away from 25 and 3 from 30,
    // so it becomes 25. In a tie the thinner one wins, as it comes first: 0.75 mm gives 70, not
    // 80. Anything above 2.11 mm becomes 211.
    return static_cast<AcDb::LineWeight>(*std::ranges::min_element(
        kLineWeights, {}, [&](int weight) { return std::abs(weight - *millimetres * 100); }));
}

AcDbObjectId askLinetype(Inheritance inheritance) {
    const AcDbDatabase& drawing = currentDrawing();
    const std::string typed = askWord("Linetype: ");
    // A match is replaced by the keyword's full name; other text is looked up as it was typed.
    const auto keyword = matchKeyword(typed, "BYLAYER BYBLOCK CONTINUOUS");
    const std::string name = keyword ? keyword->global : typed;
    const AcDbObjectId id = existingRecord(drawing.linetypeTableId(), name, "linetype");
    // Compares ids, not text, so it does not matter how the name was typed.
    if (inheritance == Inheritance::kRefused &&
        (id == drawing.byLayerLinetype() || id == drawing.byBlockLinetype())) {
        failCommand("A layer needs a linetype of its own.");
    }
    return id;
}

AcDbObjectId existingRecord(AcDbObjectId table, std::string_view name, std::string_view kind) {
    const AcDbObjectId id = acdbSymbolId(table, name);
    if (id.isNull()) {
        failCommand("There is no " + std::string(kind) + " \"" + std::string(name) + "\".");
    }
    return id;
}

AcDbObjectId addRecord(AcDbObjectId table, std::string_view name,
                       std::unique_ptr<AcDbSymbolTableRecord> record) {
    if (!acdbIsValidSymbolName(name)) {
        failCommand("A name cannot be empty or hold any of " + std::string(kNotInSymbolNames));
    }
    // The smart pointer takes over the record from the unique_ptr and keeps it open until the
    // return.
    const AcDbObjectPointer<AcDbSymbolTableRecord> added(record.release());
    added->setName(name);
    const AcDbObjectPointer<AcDbSymbolTable> owner(table, AcDb::kForWrite);
    // If the table does not open, its open status is reported in place of the result of add.
    require(owner ? owner->add(added.get()) : owner.openStatus(),
            "Cannot add \"" + std::string(name) + '"');
    // Read only now, since a record has no id until the table has taken it in.
    return added->objectId();
}

std::vector<AcDbObjectId> recordsOf(AcDbObjectId table) {
    // The table is open just for this expression, so callers can open it or its records for write
    // while they go through the ids.
    return AcDbObjectPointer<AcDbSymbolTable>(table)->memberIds();
}

std::vector<std::string> commaSeparated(std::string_view text) {
    std::vector<std::string> items;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(','), text.size());
        // Without a further comma the rest of the text is the last item. "a,,b" gives an empty
        // item in the middle, but "a," gives only "a", because nothing is left after its comma.
        // Spaces are kept.
        items.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return items;
}
