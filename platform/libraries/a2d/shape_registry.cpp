/*
 * Turns a part's size and shape values into a PartShape: solids, ports and a symbol, placed about
 * the origin with X and Z as the part's own axes. shapeOfPart sends the part to the component or
 * the device function, which picks a builder by the first shape value, the code. The builders read
 * the values through ShapeValues, so a short record still yields a shape. Component lengths come
 * from za2_componentDimensions and wells from wellOf, which need no whole part. The order of the
 * ports matters, as plainDevice drops the last one.
 */
#include "platform/libraries/a2d/shape_registry.h"

#include "platform/libraries/a2d/internal/part_shape.h"
#include "platform/libraries/pipe/zirn_pipe.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_types.h"

namespace {

constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
constexpr AcGeVector3d kY = AcGeVector3d::kYAxis;
constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;

constexpr double kGrilleDepth = 20;
constexpr double kTapHeight = 60;
constexpr double kTapNeckLength = 20;
constexpr double kMixerPortDistance = 75;
/// Of its length, so that a valve in a thin pipe can be seen.
constexpr double kLeastValveWidth = 0.6;

struct NamedField {
    int16_t shapeCode;
    std::string_view name;
    int index;
};

// A name has its own place in each shape, and each pair of code and name stands here once. A pair
// that is not listed makes the lookup answer kNoShapeField.
constexpr NamedField kNamedFields[] = {
    {ShapeCode::kCasing, "L", 2},
    {ShapeCode::kRoundAngle, "L", 2},
    {ShapeCode::kRectangularAngle, "H", 1},
    {ShapeCode::kRectangularAngle, "L", 4},
    {ShapeCode::kAirTerminal, "L", 3},
    {ShapeCode::kAirTerminal, "B", 4},
    {ShapeCode::kAirTerminal, "H", 5},
    {ShapeCode::kAirTerminal, "CLD", 6},
    {ShapeCode::kAirTerminal, "CL", 7},
    {ShapeCode::kAirTerminal, "CA", 8},
    {ShapeCode::kRectangularGrille, "B", 1},
    {ShapeCode::kRectangularGrille, "H", 2},
    {ShapeCode::kRoundGrille, "D", 1},
    {ShapeCode::kRadiator, "B", RadiatorShape::kWidth},
    {ShapeCode::kRadiator, "H", RadiatorShape::kHeight},
    {ShapeCode::kTap, "B", 1},
    {ShapeCode::kMixerTap, "B", 1},
    {ShapeCode::kRoundWell, "D", 1},
    {ShapeCode::kRoundWell, "H", 2},
    {ShapeCode::kSquareWell, "D", 1},
    {ShapeCode::kSquareWell, "H", 2},
    {ShapeCode::kManifold, "L", 1},
    {ShapeCode::kManifold, "D", 2},
    {ShapeCode::kRoundLabel, "D", 1},
    {ShapeCode::kRectangularLabel, "B", 1},
    {ShapeCode::kOtherRectangularLabel, "B", 1},
};

/// Shape values, of which any may be missing or negative: both count as 0.
class ShapeValues {
public:
    explicit ShapeValues(std::span<const int16_t> values) : values_(values.begin(), values.end()) {}
    explicit ShapeValues(const dwptype& part) : values_(part.shape.first(part.shapeCount)) {}

    int code() const { return values_.empty() ? ShapeCode::kPlain : values_[0]; }
    // The span points into this object and must not outlive it.
    std::span<const int16_t> all() const { return values_; }

    double operator[](size_t index) const {
        return index < values_.size() ? std::max<double>(values_[index], 0) : 0;
    }
    double named(std::string_view name) const {
        const int index = util_getShapeFieldIndex(code(), name);
        return index == kNoShapeField ? 0 : (*this)[index];
    }

private:
    std::vector<int16_t> values_;
};

// Works on the raw values. The index comes from the table alone, so it can lie beyond the end of a
// short shape, and a caller must compare it with the length before reading.
int fieldIndex(std::span<const int16_t> shape, std::string_view name) {
    return shape.empty() ? kNoShapeField : util_getShapeFieldIndex(shape[0], name);
}

bool isAngle(const ShapeValues& values) {
    return values.code() == ShapeCode::kRoundAngle || values.code() == ShapeCode::kRectangularAngle;
}

Prism centred(const CrossSection& middle, double length) {
    return {middle.advanced(-length / 2), length};
}

Prism block(const AcGePoint3d& centre, double length, double width, double height) {
    return centred(CrossSection::rectangular(centre, kX, kZ, width, height), length);
}

CrossSection casingOf(const SizeTriple& size, const ShapeValues& values) {
    // Only kCasing has its growth at value 1; in other shapes that place holds something else,
    // such as a plate length.
    return sectionOfSize(size, {}, kX, kZ)
        .grown(values.code() == ShapeCode::kCasing ? values[1] : 0);
}

SymbolKind symbolOfComponent(char type) {
    switch (type) {
        case PartType::kFlowDamper:
            return SymbolKind::kFlowDamper;
        case PartType::kFireDamper:
            return SymbolKind::kFireDamper;
        case PartType::kSilencer:
            return SymbolKind::kSilencer;
        default:
            return Classify::partIsValve(type) ? SymbolKind::kValve : SymbolKind::kComponent;
    }
}

SymbolKind symbolOfTerminal(char type) {
    const bool blows = type == PartType::kSupplyAirDevice || type == PartType::kExhaustAirDevice;
    return blows ? SymbolKind::kSupplyTerminal : SymbolKind::kExtractTerminal;
}

PartShape inLine(const dwptype& part, const ShapeValues& values) {
    const CrossSection casing = casingOf(part.size, values);
    const double length = za2_componentDimensions(part.size, values.all()).length;
    PartSymbol symbol{symbolOfComponent(part.typeCode), {}, length, casing.width};
    symbol.isInLine = true;
    if (symbol.kind == SymbolKind::kValve) {
        // A valve without shape values in a pipe 20 wide is 40 long, so its symbol becomes 24 wide
        // instead of 20.
        symbol.width = std::max(symbol.width, kLeastValveWidth * length);
    }
    // Port 0 is at the back, towards -X; plainDevice relies on this when it drops the last port.
    return {{centred(casing, length)},
            {{{-length / 2, 0, 0}, -kX, kZ}, {{length / 2, 0, 0}, kX, kZ}},
            symbol};
}

PartShape angle(const dwptype& part, const ShapeValues& values) {
    const double leg = za2_componentDimensions(part.size, values.all()).length;
    // X cross Z is -Y, across the plane of the bend, so both legs have their height along the same
    // line and their widths in the plane.
    const AcGeVector3d normal = kX.crossProduct(kZ);
    const auto sectionAlong = [&](const AcGeVector3d& axis, double width) {
        return values.code() == ShapeCode::kRectangularAngle && width > 0
                   ? CrossSection::rectangular({}, axis, normal, width, values[1])
                   : sectionOfSize(part.size, {}, axis, normal);
    };
    const CrossSection first = sectionAlong(kX, values[3]);
    const CrossSection second = sectionAlong(kZ, values[2]);
    // The first leg fills the corner; a rectangular second one starts at its wall.
    const double heel = second.width / 2;
    // With a leg of 300 and widths of 200 and 100, the first leg runs from -50 to 300 along X and
    // the second from 100 to 300 along Z. The minimum keeps the second from a negative length when
    // the leg is shorter than half the first width. A round second leg starts at the centre, since
    // a flat end at the wall would leave gaps against a curved first leg.
    const double wall = second.isRound ? 0 : std::min(leg, first.width / 2);
    return {{{first.advanced(-heel), heel + leg}, {second.advanced(wall), leg - wall}},
            {{{leg, 0, 0}, kX, normal}, {{0, 0, leg}, kZ, normal}},
            {symbolOfComponent(part.typeCode), {}, second.width, first.height}};
}

PartShape airTerminal(const dwptype& part, const ShapeValues& values) {
    const double plateLength = values[1];
    const double plateDepth = values[2];
    const double length = values.named("L");
    const double height = values.named("H");
    // The part's own collar diameter goes before the shape's; if neither is given, the collar
    // takes the connection size.
    const double diameter = part.collarDiameter > 0 ? part.collarDiameter : values.named("CLD");
    const Prism collar{diameter > 0 ? CrossSection::round({-length / 2, 0, 0}, -kX, diameter)
                                    : sectionOfSize(part.size, {-length / 2, 0, 0}, -kX, kZ),
                       za2_collarLength(part)};
    // The plate hangs directly below the plenum: with a height of 250 and a depth of 10 its centre
    // is at -130, and the symbol lies on its lower face at -135. The port is at the free end of
    // the collar.
    return {
        {block({}, length, values.named("B"), height),
         block({0, 0, -(height + plateDepth) / 2}, plateLength, plateLength, plateDepth), collar},
        {{collar.start.advanced(collar.length).centre, -kX, kZ}},
        {symbolOfTerminal(part.typeCode),
         {0, 0, -height / 2 - plateDepth},
         plateLength,
         plateLength}};
}

PartShape grille(const dwptype& part, const ShapeValues& values) {
    const bool isRound = values.code() == ShapeCode::kRoundGrille;
    const CrossSection face = isRound ? CrossSection::round({}, kX, values[1])
                                      : CrossSection::rectangular({}, kX, kZ, values[1], values[2]);
    const double collarLength = za2_collarLength(part);
    // The grille takes up 0 to 20 along X. Its port lies behind it, and its symbol stands on the
    // front at 20, spanned by Y and Z.
    PartShape shape{{{face, kGrilleDepth}},
                    {{{-collarLength, 0, 0}, -kX, kZ}},
                    {isRound ? SymbolKind::kOutlet : SymbolKind::kGrille,
                     {kGrilleDepth, 0, 0},
                     face.width,
                     face.height,
                     kY,
                     kZ}};
    if (collarLength > 0) {
        shape.solids.push_back({face.reversed(), collarLength});
    }
    return shape;
}

PartShape radiator(const ShapeValues& values) {
    using namespace RadiatorShape;
    PartShape shape{{block({}, values[kWidth], values[kDepth], values[kHeight])},
                    {},
                    {SymbolKind::kRadiator, {}, values[kWidth], values[kDepth]}};
    const RadiatorConnectionTable table = pipe_radiatorConnections(values[kWidth], values[kHeight]);
    for (const size_t field : {kFlowConnection, kReturnConnection}) {
        // An unknown code gets the usual place: flow at the top, return at the bottom.
        RadiatorConnection chosen = table[field - kFlowConnection];
        for (const RadiatorConnection& connection : table) {
            // Entries not marked valid are passed over. If two valid ones have the same code, the
            // later one is taken.
            if (connection.valid != 0 && connection.code == values[field]) {
                chosen = connection;
            }
        }
        shape.ports.push_back({chosen.point, chosen.direction, chosen.normal, chosen.code});
    }
    return shape;
}

PartShape tap(const dwptype& part, const ShapeValues& values) {
    const bool isMixer = values.code() == ShapeCode::kMixerTap;
    // A width that is missing or too small gives a mixer 112.5, enough for ports at -37.5 and
    // 37.5, and a single tap 60.
    const double width = std::max(values[1], isMixer ? 1.5 * kMixerPortDistance : kTapHeight);
    PartShape shape{{block({}, width, kTapHeight, kTapHeight)},
                    {},
                    {SymbolKind::kEquipment, {}, width, kTapHeight}};
    for (const double x : isMixer ? std::vector{-kMixerPortDistance / 2, kMixerPortDistance / 2}
                                  : std::vector{0.0}) {
        // The neck starts on the underside at -30 and ends at -50, where the port is. The cold
        // port of a mixer, at the lower X, comes first.
        const CrossSection neck = sectionOfSize(part.size, {x, 0, -kTapHeight / 2}, -kZ, kX);
        shape.solids.push_back({neck, kTapNeckLength});
        shape.ports.push_back({neck.advanced(kTapNeckLength).centre, -kZ, kX});
    }
    return shape;
}

PartShape well(const Prism& solid) {
    // The solid must stand upright about the origin, as wellOf makes it; the port is then on the
    // side towards -X at half height.
    const double diameter = solid.start.width;
    return {{solid},
            {{{-diameter / 2, 0, 0}, -kX, kZ}},
            {solid.start.isRound ? SymbolKind::kOutlet : SymbolKind::kEquipment,
             {},
             diameter,
             diameter}};
}

PartShape equipment(const ShapeValues& values) {
    const double width = values[1];
    const double height = values[2];
    const double depth = values[3];
    // Depth is the last shape value but the second size of the block. For a width of 600 the ports
    // are at -150 and 150 on the underside.
    return {{block({}, width, depth, height)},
            {{{-width / 4, 0, -height / 2}, -kZ, kX}, {{width / 4, 0, -height / 2}, -kZ, kX}},
            {SymbolKind::kEquipment, {}, width, depth}};
}

/// A device without a shape of its own is a plain casing; a terminal has its port at the back only.
PartShape plainDevice(const dwptype& part, const ShapeValues& values) {
    PartShape shape = inLine(part, values);
    if (Classify::partIsAirDevice(part.typeCode)) {
        shape.symbol.kind = symbolOfTerminal(part.typeCode);
        shape.ports.pop_back();
    } else if (part.typeCode == PartType::kSprinkler) {
        shape.symbol.kind = SymbolKind::kOutlet;
        shape.symbol.width = shape.symbol.length;
        shape.ports.pop_back();
    } else if (part.typeCode == PartType::kCustom) {
        shape.ports.clear();
    }
    return shape;
}

}  // namespace

int util_getShapeFieldIndex(int shapeCode, std::string_view name) {
    for (const NamedField& field : kNamedFields) {
        if (field.shapeCode == shapeCode && field.name == name) {
            return field.index;
        }
    }
    return kNoShapeField;
}

// Of the shapes in the table, only an air terminal has this name and those of the two functions
// below, so any other code gives kNoShapeField.
int vylshape_collarlength_index(std::span<const int16_t> shape) {
    return fieldIndex(shape, "CL");
}

int vylshape_collardiameter_index(std::span<const int16_t> shape) {
    return fieldIndex(shape, "CLD");
}

int vylshape_grilleangle_index(std::span<const int16_t> shape) {
    return fieldIndex(shape, "CA");
}

PartDimensions za2_componentDimensions(const SizeTriple& size, std::span<const int16_t> shape) {
    const ShapeValues values(shape);
    const CrossSection casing = casingOf(size, values);
    const double given =
        isAngle(values) || values.code() == ShapeCode::kCasing ? values.named("L") : 0;
    // The fallback is twice the bare size: a duct of 100 whose casing grows by 50 is still 200
    // long unless a length is given. For an angle the result is the length of a leg.
    const double diameter = sectionOfSize(size, {}, kX, kZ).grown(0).width;
    return {given > 0 ? given : 2 * diameter, casing.width, casing.height};
}

std::optional<Prism> wellOf(std::span<const int16_t> shape) {
    const ShapeValues values(shape);
    if (values.code() != ShapeCode::kRoundWell && values.code() != ShapeCode::kSquareWell) {
        return std::nullopt;
    }
    // Made as a square and marked round afterwards if the code says so, which gives both kinds the
    // width D. The bottom ends up half the height below the origin.
    CrossSection middle =
        CrossSection::rectangular({}, kZ, kX, values.named("D"), values.named("D"));
    middle.isRound = values.code() == ShapeCode::kRoundWell;
    return centred(middle, values.named("H"));
}

PartShape shapeOfComponent(const dwptype& component) {
    const ShapeValues values(component);
    return isAngle(values) ? angle(component, values) : inLine(component, values);
}

PartShape shapeOfDevice(const dwptype& device) {
    const ShapeValues values(device);
    switch (values.code()) {
        case ShapeCode::kAirTerminal:
            return airTerminal(device, values);
        case ShapeCode::kRectangularGrille:
        case ShapeCode::kRoundGrille:
            return grille(device, values);
        case ShapeCode::kRadiator:
            return radiator(values);
        case ShapeCode::kTap:
        case ShapeCode::kMixerTap:
            return tap(device, values);
        case ShapeCode::kRoundWell:
        case ShapeCode::kSquareWell:
            // The optional is never empty here, because these two codes are the ones that wellOf
            // accepts; a further well code must be added in both places.
            return well(*wellOf(values.all()));
        case ShapeCode::kRoundAngle:
        case ShapeCode::kRectangularAngle:
            return angle(device, values);
        default:
            // The equipment codes form an array, so they are looked up here instead of being case
            // labels. Code 0 and codes without a builder end as a plain device.
            return std::ranges::count(ShapeCode::kEquipment, values.code()) != 0
                       ? equipment(values)
                       : plainDevice(device, values);
    }
}

PartShape shapeOfBox(const dwptype& box) {
    // A box with a well's code takes its size from the shape values and ignores its dimensions;
    // any other box gets no ports.
    if (const auto solid = wellOf(ShapeValues(box).all())) {
        return well(*solid);
    }
    const double length = box.dimensions[0];
    const double width = box.dimensions[1];
    return {{block({}, length, width, box.dimensions[2])},
            {},
            {SymbolKind::kEquipment, {}, length, width}};
}

PartShape shapeOfPart(const dwptype& part) {
    // The flag decides, not the shape code: with it set, even the code of a tap or radiator is
    // drawn as an in-line casing.
    return part.filledByComponent != 0 ? shapeOfComponent(part) : shapeOfDevice(part);
}
