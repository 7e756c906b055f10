/*
 * Expands a template for one object into a list of text lines. Both entry points clear the old
 * items and bind the object's value function, then expand walks the template once, copying plain
 * characters and passing each brace token to parsePlaceholder and on to that function. Heading and
 * footer marks stay on the line being built, so they carry over to the lines after it. One refused
 * token empties the list and makes the call fail. Objects that have no values to give go through
 * splitPlainText instead.
 */
#include "parts/texts/pexa_format.h"

#include <algorithm>
#include <optional>

#include "drawing/text/label_text.h"
#include "parts/part.h"
#include "parts/texts/property_source.h"
#include "platform/host/database/open_object.h"

namespace {

constexpr std::size_t kNowhere = std::u16string_view::npos;
constexpr std::size_t kCodeLength = 2;
constexpr int kLargestField = 255;

struct UnitRow {
    std::u16string_view placeholder;
    std::u16string_view unit;
};

constexpr UnitRow kUnits[] = {
    {u"{VT}", u"m/s"}, {u"{QV}", u"l/s"}, {u"{Q3}", u"m3/h"}, {u"{Q4}", u"l/h"},  {u"{QZ}", u"l/s"},
    {u"{DP}", u"Pa"},  {u"{PT}", u"Pa"},  {u"{PS}", u"Pa"},   {u"{P9}", u"Pa/m"}, {u"{LP}", u"dBA"},
};

struct Placeholder {
    PropertyCode code = 0;
    PropertyFormat format;
};

/// Codes were made up when all text was ANSI, so a letter beyond Latin-1 has its byte from there.
char codeByte(std::u16string_view token, std::size_t index) {
    constexpr char16_t kLastLatin1 = 0xFF;
    if (index >= token.size()) {
        return 0;
    }
    if (token[index] <= kLastLatin1) {
        return static_cast<char>(token[index]);
    }
    return TCHAR2char(token.substr(index, 1)).c_str()[0];
}

int leadingNumber(std::u16string_view text) {
    int number = 0;
    for (const char16_t digit : text.substr(0, text.find_first_not_of(u"0123456789"))) {
        // Capped inside the loop, so a long run of digits cannot overflow: 999 goes 9, 99, 255.
        // Text without a leading digit gives 0.
        number = std::min(number * 10 + (digit - u'0'), kLargestField);
    }
    return number;
}

std::optional<Placeholder> parsePlaceholder(std::u16string_view token,
                                            const PropertyFormat& place) {
    const std::size_t bar = token.find(u'|');
    // A bar may only follow the two letters directly: QV|6.1 has it at index 2, while Q|6 is
    // refused.
    if (bar != kNowhere && bar != kCodeLength) {
        return std::nullopt;
    }
    Placeholder placeholder{propertyCode(codeByte(token, 0), codeByte(token, 1)), place};
    // Set before the bar is read, so that {VT} and {VT|5} get one decimal and {VT|5.2} gets two.
    if (placeholder.code == propertyCode("VT")) {
        placeholder.format.precision = 1;
    }
    if (bar != kNowhere) {
        placeholder.format.width = leadingNumber(token.substr(bar + 1));
        if (const std::size_t dot = token.find(u'.', bar); dot != kNowhere) {
            placeholder.format.precision = leadingNumber(token.substr(dot + 1));
        }
    }
    return placeholder;
}

/// These are the dimension line's own; it has filled in those for which it has a value.
bool isAlwaysEmpty(PropertyCode code) {
    // M1 to M5 differ only in the low byte, so their codes are consecutive and a range test finds
    // them.
    return code == propertyCode("FT") || (code >= propertyCode("M1") && code <= propertyCode("M5"));
}

// The result keeps only the part's address, so the part must stay open or alive until expand
// returns.
auto valuesOf(const ZIRNPart& part) {
    return std::bind_front(&ZIRNPart::formatPropertyValue, &part);
}

auto valuesOf(const PropertySource& source) {
    return std::bind_front(&PropertySource::formatField, &source);
}

}  // namespace

bool PexaFormat::formatForObject(std::u16string_view text, AcDbObjectId object,
                                 const AcGePoint3d& anchor, bool useAnchor) {
    items_.clear();
    const PropertyFormat place{.referencePoint = anchor, .useReferencePoint = useAnchor};
    const AcDbObjectPointer<AcDbEntity> entity{object};

    if (const ZIRNPart* part = ZIRNPart::cast(entity.get())) {
        return expand(text, object, valuesOf(*part), place);
    }
    if (const auto* source = dynamic_cast<const PropertySource*>(entity.get())) {
        return expand(text, object, valuesOf(*source), place);
    }
    if (const auto* representative = dynamic_cast<const PartRepresentative*>(entity.get())) {
        // The proxy belongs to this block and must live through expand, which asks it for the
        // values.
        if (const std::unique_ptr<ZIRNPart> part = representative->makeSourceProxy()) {
            return expand(text, object, valuesOf(*part), place);
        }
    }
    splitPlainText(text);
    return true;
}

bool PexaFormat::formatForPart(std::u16string_view text, const ZIRNPart& part,
                               const AcGePoint3d& anchor, bool useAnchor) {
    items_.clear();
    return expand(text, part.objectId(), valuesOf(part),
                  {.referencePoint = anchor, .useReferencePoint = useAnchor});
}

const DimTextItem* PexaFormat::itemAt(int index) const {
    return index >= 0 && index < count() ? &items_[index] : nullptr;
}

bool PexaFormat::unitOf(std::u16string_view placeholder, ustr& unit) {
    const auto row = std::ranges::find(kUnits, placeholder, &UnitRow::placeholder);
    unit = row == std::end(kUnits) ? std::u16string_view() : row->unit;
    return !unit.empty();
}

void PexaFormat::splitPlainText(std::u16string_view text) {
    while (!text.empty()) {
        // A newline at the end adds no empty line: "a\n" gives one item, "a\n\nb" three, and empty
        // text none.
        const std::size_t end = text.find(u'\n');
        items_.emplace_back().text = text.substr(0, end);
        text.remove_prefix(end == kNowhere ? text.size() : end + 1);
    }
}

bool PexaFormat::expand(std::u16string_view text, AcDbObjectId object, const ValueSource& source,
                        const PropertyFormat& place) {
    DimTextItem line;
    line.object = object;
    // When the text has the {Hd} token, lines count as heading from the start until that token is
    // reached.
    line.isHeading = hasHdToken(text);

    const auto endLine = [&] {
        items_.push_back(line);
        line.text.clear();
    };
    const auto appendValue = [&](const Placeholder& placeholder) {
        line.isHeading |= placeholder.code == propertyCode("Hd");
        line.isFooter |= placeholder.code == propertyCode("Ft");
        ustr value;
        // The always-empty codes count as known without asking the source, so they add nothing and
        // do not fail the template.
        const bool known =
            isAlwaysEmpty(placeholder.code) || source(placeholder.code, value, placeholder.format);
        line.text += value;
        return known;
    };
    const auto takeToken = [&](std::u16string_view token) {
        if (token == u"\\n") {
            endLine();
            return true;
        }
        if (token == u"Hd" || token == u"Ft") {
            // No line is added when the current one is empty, so Title{\n}{Hd} gives one heading
            // line and no blank one after it.
            if (!line.text.empty()) {
                endLine();
            }
            line.isHeading = false;
            line.isFooter = token == u"Ft";
            return true;
        }
        const std::optional<Placeholder> placeholder = parsePlaceholder(token, place);
        return placeholder && appendValue(*placeholder);
    };

    std::size_t tokenStart = kNowhere;
    for (std::size_t index = 0; index < text.size(); ++index) {
        if (text[index] == u'{') {
            tokenStart = index + 1;
        } else if (text[index] == u'}') {
            if (tokenStart == kNowhere || !takeToken(text.substr(tokenStart, index - tokenStart))) {
                items_.clear();
                return false;
            }
            tokenStart = kNowhere;
        } else if (tokenStart == kNowhere) {
            line.text += text[index];
        }
    }
    // The last line is added even when empty, so a template that ends in {\n} has a blank item at
    // the end.
    endLine();
    return true;
}
