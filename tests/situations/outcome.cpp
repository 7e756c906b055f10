/*
 * Turns a drawing into lists of facts that can be compared between two situations. One list holds
 * what the plan draws and what the parts answer when asked for attributes, the other the stored
 * bytes of the product's objects. Geometry is brought into floor coordinates first, so that the
 * same floor gives the same facts wherever it lies in the world. The comparison goes by position
 * in the list, so both sides have to be collected in the same order.
 */
#include "tests/situations/outcome.h"

#include <cmath>

#include "api/exports.h"
#include "parts/part.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/graphics/pipeline.h"
#include "platform/windows/automation_string.h"
#include "platform/windows/text.h"
#include "project/floor_origin.h"
#include "tests/situations/site.h"
#include "tests/support/host/stored_drawing.h"

namespace {

/// Millimetres. Shapes are worked out in single precision.
constexpr double kTolerance = 0.02;
// Millimetres. A primitive of two points that are closer together than this is taken for a speck.
constexpr double kSpeck = 0.11;
constexpr int kDifferencesShown = 5;

/// Below "/part/". None may be in world coordinates.
constexpr std::string_view kAttributes[] = {
    "type/id",
    "uniqueid",
    "position/fcs",
    "direction/fcs",
    "normal/fcs",
    "length",
    "diameter",
    "width",
    "height",
    "bend/rdcoefficient",
    "system/name",
    "system/usercode",
    "serie/id",
    "productcode",
    "insulation/thickness",
    "status/name",
    "deviceid/deviceid",
    "room/name",
    "description",
    "runningindex/index",
    "connection[0]/connectedto",
    "connection[1]/connectedto",
    "connection[2]/connectedto",
    "connection[0]/position/fcs",
    "connection[1]/position/fcs",
};

std::string nameOf(AcDbObjectId symbol) {
    const AcDbObjectPointer<AcDbSymbolTableRecord> record(symbol);
    return record ? record->name() : "none";
}

void append(Fact& fact, const AcGeVector3d& vector) {
    fact.numbers.insert(fact.numbers.end(), {vector.x, vector.y, vector.z});
}

// Puts what has to agree exactly into the text, such as handle, layer, colour and linetype, and
// the measures into the numbers. A layer or linetype goes in by name, because ids say nothing
// across drawings.
Fact factOf(const DrawnPrimitive& drawn, const AcGeMatrix3d& worldToFloor) {
    const DrawnTraits& look = drawn.traits;
    Fact fact{formatText("%s draws kind %d \"%s\" on %s in colour %d, %s",
                         drawn.path.front().handle().ascii(), static_cast<int>(drawn.kind),
                         drawn.text, nameOf(look.layer), look.color, nameOf(look.linetype)),
              {drawn.radius, drawn.sweep, drawn.textHeight}};
    // The speck that a part draws on its own layer may lie anywhere on it.
    if (drawn.points.size() == 2 && drawn.points[0].distanceTo(drawn.points[1]) < kSpeck) {
        // The speck is still listed with its layer and colour, only without its points.
        return fact;
    }
    if (drawn.kind == PrimitiveKind::kArc || drawn.kind == PrimitiveKind::kText) {
        // The direction is still in model coordinates and so takes both transformations, while the
        // points below need only the one to the floor. Normalizing removes any scale that the
        // transformations bring in.
        append(fact, (worldToFloor * drawn.modelToWorld * drawn.direction).normal());
    }
    for (const AcGePoint3d& point : drawn.points) {
        append(fact, (worldToFloor * point).asVector());
    }
    return fact;
}

Fact attributeOf(const std::string& handle, const std::string& path) {
    char16_t* answer = nullptr;
    // The return code becomes part of the text, so an attribute that is refused on one side only
    // shows up as a difference.
    const int code =
        ITAVGetPartAtt(narrowToUstr(handle).c_str(), narrowToUstr(path).c_str(), &answer, nullptr);
    const std::string value = wideToAstr(ustr(answer));
    // The string was allocated for the caller, who has to free it. Its text has been converted
    // into a value of our own by then.
    SysFreeString(answer);

    Fact fact{handle + ' ' + path + " answers " + std::to_string(code)};
    for (const auto& word : win::splitWords(value)) {
        // Only a number written with a point may differ a little; whole numbers and words have to
        // agree exactly. An answer of "12.5 A 7" gives the number 12.5 and leaves "A 7" in the
        // text.
        if (const auto number = win::strictNumber<double>(word);
            number && word.find('.') != word.npos) {
            fact.numbers.push_back(*number);
        } else {
            fact.text += ' ' + std::string(word);
        }
    }
    return fact;
}

bool matches(const Fact& first, const Fact& second) {
    const auto isNear = [](double a, double b) { return std::abs(a - b) <= kTolerance; };
    // Lists of different length never match. With equal texts, 100.00 matches 100.01 but not
    // 100.03.
    return first.text == second.text && std::ranges::equal(first.numbers, second.numbers, isNear);
}

std::string describe(const Facts& facts, std::size_t index) {
    constexpr std::size_t kNumbersShown = 24;
    // The longer of two lists is described to its end, so an index past the shorter one is
    // expected here.
    if (index >= facts.size()) {
        return "nothing";
    }
    const Fact& fact = facts[index];
    std::string line = fact.text;
    for (std::size_t at = 0; at < std::min(fact.numbers.size(), kNumbersShown); ++at) {
        line += formatText(" %.2f", fact.numbers[at]);
    }
    return line;
}

}  // namespace

Facts lookAt(const Site& site) {
    const AcGeMatrix3d worldToFloor = site.floorToWorld().inverse();
    const AcGeVector3d floorX = site.floorToWorld().xAxis();
    GraphicsView plan;
    // Turns the view against the floor's own rotation. On a floor turned by 30 degrees the twist
    // is -30 degrees, so the plan looks as it does on one that is not turned.
    plan.twist = -std::atan2(floorX.y, floorX.x);

    // The picture first: asking for attributes might put right what it should show to be wrong.
    Facts facts;
    for (const DrawnPrimitive& drawn : recordView(Site::drawing(), plan)) {
        // The floor origin's upright arrow faces the world's axes on every floor.
        if (drawn.path.front().objectClass() != ZIRNFloorOrigo::desc()) {
            facts.push_back(factOf(drawn, worldToFloor));
        }
    }
    for (const AcDbObjectId id : Site::modelSpaceEntities()) {
        if (id.objectClass()->isDerivedFrom(ZIRNPart::desc())) {
            for (const std::string_view path : kAttributes) {
                facts.push_back(attributeOf(id.handle().ascii(), "/part/" + std::string(path)));
            }
        }
    }
    return facts;
}

Facts savedBytes() {
    constexpr std::size_t kBytesALine = 32;
    Facts facts;
    for (const StoredDrawing::Object& object : StoredDrawing(Site::kDrawing).objects) {
        const StoredClass& itsClass = object.storedClass;
        if (!itsClass.name.starts_with("ZIRN")) {
            continue;
        }
        const std::string bytes = object.fields + object.extendedData;
        // Short lines let a difference be found by its offset. A stream of 70 bytes gives lines at
        // 0, 32 and 64, the last with 6 bytes. Offsets run on from the fields into the extended
        // data.
        for (std::size_t at = 0; at < bytes.size(); at += kBytesALine) {
            Fact line{formatText("%s %s at %d:", itsClass.name, object.handle.ascii(), at)};
            // Unsigned, so that a byte from 80 upwards is printed with two digits and not as a
            // negative number widened to eight.
            for (const unsigned char byte : bytes.substr(at, kBytesALine)) {
                line.text += formatText(" %02x", unsigned{byte});
            }
            facts.push_back(std::move(line));
        }
    }
    return facts;
}

std::string differences(const Facts& expected, const Facts& found) {
    std::string report;
    int count = 0;
    const std::size_t shared = std::min(expected.size(), found.size());
    for (std::size_t index = 0; index < std::max(expected.size(), found.size()); ++index) {
        // An index beyond the shorter list counts as a difference. The count goes on when no more
        // are shown, so 8 differences give five pairs and a last line that says 8. One fact
        // missing in the middle shifts all that follow and can make many.
        if ((index >= shared || !matches(expected[index], found[index])) &&
            ++count <= kDifferencesShown) {
            report +=
                "\nplain: " + describe(expected, index) + "\n here: " + describe(found, index);
        }
    }
    return count == 0 ? report : report + formatText("\n%d differences in all", count);
}
