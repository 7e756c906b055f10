// Which lines the text of a dimension line has, and in which column each stands.

#include <algorithm>

#include "annotations/dim_line/dim_line.h"
#include "annotations/dim_line/dim_line_draw.h"
#include "drawing/text/label_text.h"
#include "parts/texts/pexa_format.h"
#include "parts/texts/property_source.h"
#include "pathway/base/pathway_object.h"
#include "pathway/base/property_fields.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace {

// Stands in for an object's own template when formatLines cannot format that, so the object still
// shows in the dimension text instead of dropping out.
constexpr std::u16string_view kFaultyTemplate = u"???";

/// An attached object, or all that are alike when the text counts them.
struct DimObjectEntry {
    // The series and the product key stay empty for an object that does not open as a part;
    // areAlike then has only the texts to go by.
    ustr serieId;
    astr productKey;
    // Stays 0 for a part that is no pathway kind. columnsBySystemType groups the entries by it.
    int baseSystemType = 0;
    // Starts at 1 for the object that made the entry; countWithLikeEntry raises it for each like
    // object that is merged in.
    int count = 1;
    std::vector<DimTextItem> lines;
};

DimObjectEntry entryOf(AcDbObjectId object, std::vector<DimTextItem> lines) {
    DimObjectEntry entry;
    entry.lines = std::move(lines);
    if (const AcDbObjectPointer<ZIRNPart> part{object}) {
        entry.serieId = part->serieId();
        entry.productKey = part->productKey();
        entry.baseSystemType = isPathwayKind(part->entityKind()) ? part->baseSystemType() : 0;
    }
    return entry;
}

/// Runs and fittings have no product key: what is written of them tells them apart.
bool areAlike(const DimObjectEntry& first, const DimObjectEntry& second) {
    // With a product key the texts are not compared, so two like products whose texts differ still
    // merge, and the lines of the first are the ones that stay.
    return first.serieId == second.serieId && first.productKey == second.productKey &&
           (!first.productKey.empty() ||
            std::ranges::equal(first.lines, second.lines, {}, &DimTextItem::text,
                               &DimTextItem::text));
}

/// False when no entry is like it.
bool countWithLikeEntry(std::vector<DimObjectEntry>& entries, const DimObjectEntry& entry) {
    const auto like = std::ranges::find_if(
        entries, [&entry](const DimObjectEntry& other) { return areAlike(other, entry); });
    if (like == entries.end()) {
        return false;
    }
    ++like->count;
    return true;
}

bool hasText(const DimTextItem& line) {
    return !line.text.empty();
}

// A count of 3 turns "DN50" into "3xDN50", and a count of 1 leaves it alone. Blank lines stay
// blank, since a prefix would make them show.
void prefixCount(DimObjectEntry& entry) {
    if (entry.count < 2) {
        return;
    }
    for (DimTextItem& line : entry.lines) {
        if (hasText(line)) {
            line.text.insert(0, formatText(u"%dx", entry.count));
        }
    }
}

using Column = std::vector<const DimObjectEntry*>;

/// One for each kind of heating and water pipe, as they first occur; then one for all the rest.
std::vector<Column> columnsBySystemType(const std::vector<DimObjectEntry>& entries) {
    // The columns hold pointers into the entries, so that vector must not grow or move while they
    // are in use.
    std::vector<Column> columns;
    Column rest;
    for (const DimObjectEntry& entry : entries) {
        const Discipline discipline = disciplineOf(entry.baseSystemType);
        if (discipline != Discipline::kHeating && discipline != Discipline::kWater) {
            rest.push_back(&entry);
            continue;
        }
        // Each column gets its first entry in the statement that creates it, so front() always has
        // something to refer to.
        const auto own = std::ranges::find_if(columns, [&entry](const Column& column) {
            return column.front()->baseSystemType == entry.baseSystemType;
        });
        (own == columns.end() ? columns.emplace_back() : *own).push_back(&entry);
    }
    if (!rest.empty()) {
        columns.push_back(std::move(rest));
    }
    return columns;
}

/// Each column has the heading and the footer of its first entry.
void addHeadedColumns(DimTextTable& table, const std::vector<DimObjectEntry>& entries) {
    // A row of the table holds one column of the text, its cells being the lines below each other.
    // The same reading applies wherever rows and columns of the table are used here.
    int row = 0;
    const auto add = [&](const DimObjectEntry& entry, auto isWanted) {
        for (const DimTextItem& line : entry.lines) {
            if (isWanted(line)) {
                table.addItem(row, line);
            }
        }
    };
    for (const Column& column : columnsBySystemType(entries)) {
        add(*column.front(), [](const DimTextItem& line) { return line.isHeading; });
        for (const DimObjectEntry* entry : column) {
            add(*entry, [](const DimTextItem& line) { return !line.isHeading && !line.isFooter; });
        }
        add(*column.front(), [](const DimTextItem& line) { return line.isFooter; });
        ++row;
    }
}

// No object is passed, so the text is formatted by itself, and all its lines go into one column.
void addPlainText(DimTextTable& table, const ustr& text) {
    PexaFormat format;
    format.formatForObject(text, {}, AcGePoint3d::kOrigin, false);
    for (const DimTextItem& line : format.items()) {
        table.addItem(0, line);
    }
}

void addEntries(DimTextTable& table, const std::vector<DimObjectEntry>& entries,
                bool columnPerEntry) {
    for (int index = 0; index < std::ssize(entries); ++index) {
        for (const DimTextItem& line : entries[index].lines) {
            // Three entries fill columns 0, 1 and 2 when each has its own; otherwise their lines
            // follow each other in column 0.
            table.addItem(columnPerEntry ? index : 0, line);
        }
    }
}

// Sums the flows of the objects passed to add() and then writes both sums as one text. The sums
// keep the unit of sizingFlow(); only text() converts.
struct FlowBalance {
    double supply = 0;
    double extract = 0;

    /// Devices count, and the section parts that stand for one.
    void add(AcDbObjectId id) {
        const AcDbObjectPointer<AcDbEntity> entity{id};
        const auto* representative = dynamic_cast<const PartRepresentative*>(entity.get());
        // For a representative, the flow is read from the proxy of its source. The proxy must stay
        // alive as long as the device pointer, which points into it.
        const auto source = representative ? representative->makeSourceProxy() : nullptr;
        const auto* device = ZIRNPathwayObject::cast(source ? source.get() : entity.get());
        if (entityKindOf(device) != EntityKind::kDevice) {
            return;
        }
        const int type = SystemType::withoutOffset(device->systemType());
        if (type == SystemType::kSupplyAir) {
            supply += device->sizingFlow();
        } else if (type == SystemType::kExtractAir) {
            extract += device->sizingFlow();
        }
    }

    /// In the unit and with the signs that the template asks for. Empty without a flow.
    ustr text(const ustr& format) const {
        const double unit = ser_isCubicMetresPerHourFormat(format) ? kCubicMetresPerHour : 1;
        const bool withSign = showsSignedFlow(format);
        const ustr in = formatText(withSign ? u"+%0.0f" : u"%0.0f", supply * unit);
        const ustr out = formatText(withSign ? u"-%0.0f" : u"%0.0f", extract * unit);
        // Signs already tell the two flows apart, so the dash for a missing one is written only
        // without them. For flows of 120 and 80 at factor 1 the text is "120/80" or "+120/-80";
        // with slashed values, a lone supply gives "120/-" and a lone extract "-/80".
        const bool marksMissing = !withSign && showsSlashedValues(format);
        if (supply > 0 && extract > 0) {
            return in + u"/" + out;
        }
        if (supply > 0) {
            return in + (marksMissing ? u"/-" : u"");
        }
        return extract > 0 ? ustr((marksMissing ? u"-/" : u"") + out) : ustr();
    }
};

}  // namespace

// Runs the layout alone, on a draw object without anything to draw to, and moves the filled table
// out of it. Texts are neither measured nor placed here.
DimTextTable ZIRNDimLine::laidOutTexts() const {
    assertReadEnabled();
    ZIRNDimLineDraw draw(nullptr, nullptr, *this);
    layoutText(draw);
    return std::move(draw.table);
}

// Formats each attached object into an entry, merges and counts like ones if the template allows
// it, and arranges the entries in the table. The flow balance, the compaction and the stored cell
// states follow in that order. The result is always true.
bool ZIRNDimLine::layoutText(ZIRNDimLineDraw& draw) const {
    const bool counts = hasNoToken(text_);
    std::vector<DimObjectEntry> entries;
    for (int index = 0; index < attached_.count(); ++index) {
        const AcDbObjectId object = attached_[index];
        DimObjectEntry entry = entryOf(object, formatLines(object, textFieldOf(index)));
        if (!counts || !countWithLikeEntry(entries, entry)) {
            entries.push_back(std::move(entry));
        }
    }
    // Has to wait until all objects are counted. The prefix also changes the texts that areAlike
    // compares, so it may not be added during the loop.
    std::ranges::for_each(entries, prefixCount);

    // The heading token goes before the plain-text flag, and that before one column per object.
    // Plain text is taken from the whole template and ignores the entries.
    if (hasHdToken(text_)) {
        addHeadedColumns(draw.table, entries);
    } else if (hasFlag(DimLineFlag::kPlainText)) {
        addPlainText(draw.table, text_);
    } else {
        addEntries(draw.table, entries, hasFlag(DimLineFlag::kColumnPerObject));
    }
    if (showsFlowBalance(text_)) {
        addFlowBalanceLine(draw);
    }
    // The stored states are addressed by row and cell of the compacted table, so compacting must
    // come before they are applied.
    draw.table.compact();
    applyCellStates(draw);
    return true;
}

// The text is a copy, so the measures can be filled in without touching the template. That happens
// before formatting, which then sees the values in place of the tokens.
std::vector<DimTextItem> ZIRNDimLine::formatLines(AcDbObjectId object, ustr text) const {
    expandMeasureTokens(text);
    const AcGePoint3d anchor = getAttachPoint(object);
    PexaFormat format;
    if (!format.formatForObject(text, object, anchor, true)) {
        format.formatForObject(kFaultyTemplate, object, anchor, true);
    }

    std::vector<DimTextItem> lines = format.items();
    for (int index = 0; index < format.count(); ++index) {
        lines[index].lineIndex = index;
    }
    // Lines without text are not shown, but count for the columns until the table is compacted.
    const auto first = std::ranges::find_if(lines, hasText);
    // The rules belong to the outermost lines that have text: of "", "DN50" and "", the middle one
    // is both first and last and gets both rules. Without any text no line is marked.
    if (first != lines.end()) {
        first->isFirstLine = true;
        first->ruleOver = hasFlag(DimLineFlag::kRuleOver);
        const auto last = std::find_if(lines.rbegin(), lines.rend(), hasText);
        last->isLastLine = true;
        last->ruleUnder = hasFlag(DimLineFlag::kRuleUnder);
    }
    return lines;
}

// Goes through all attached objects rather than the entries, so merged ones count with their own
// flow. The line goes into the first column, and is left out when there is no flow.
void ZIRNDimLine::addFlowBalanceLine(ZIRNDimLineDraw& draw) const {
    FlowBalance balance;
    for (const AcDbObjectId object : attached_) {
        balance.add(object);
    }
    DimTextItem line;
    line.text = balance.text(text_);
    if (!line.text.empty()) {
        draw.table.addItem(0, std::move(line));
    }
}

/// States that were set for a table of another size mean nothing for this one.
void ZIRNDimLine::applyCellStates(ZIRNDimLineDraw& draw) const {
    constexpr std::size_t kBytesPerCell = sizeof(std::uint16_t);
    const std::vector<std::uint8_t> states = getCellStates();
    DimTextTable& table = draw.table;
    // Every row takes the same number of bytes, even if it has fewer cells. With 2 rows of 3 cells
    // the states need 12 bytes, and cell 2 of row 1 starts at byte 1 * 6 + 2 * 2 = 10.
    const std::size_t bytesPerRow = table.columnCount() * kBytesPerCell;
    if (states.size() != table.rowCount() * bytesPerRow) {
        return;
    }
    for (int row = 0; row < table.rowCount(); ++row) {
        for (int cell = 0; cell < table.rowLength(row); ++cell) {
            const std::uint8_t lowByte = states[row * bytesPerRow + cell * kBytesPerCell];
            // Overwrites what formatLines took from the flags of the line: a bit that is not set
            // removes the rule.
            table[row][cell].ruleUnder = (lowByte & CellState::kRuleUnder) != 0;
            table[row][cell].ruleOver = (lowByte & CellState::kRuleOver) != 0;
        }
    }
}
