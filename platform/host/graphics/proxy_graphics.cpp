/*
 * Stores what an entity draws as bytes and draws it again from them. Capturing records the entity
 * and writes each primitive with its look and transform only where these change; replaying parses
 * all the bytes before it draws anything, then sets the traits and draws each shape under its
 * transform. Writer and Reader offer the same calls, so one set of `transfer` templates serves
 * both directions. Layers and linetypes are stored by name and looked up in the database given at
 * replay.
 */
#include "platform/host/graphics/proxy_graphics.h"

#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/file/bytes.h"
#include "platform/host/database/file/stored_graphics.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/graphics/internal/recorder.h"
#include "platform/host/graphics/text_style.h"

// The bytes are a version, then for each primitive: its kind, flags, its look and its model
// transform where they differ from those before, and its fields. Lists and texts begin with a
// 32-bit count. The `transfer` functions give the order, for writing and reading alike.

namespace {

// parse() accepts no other value, so any change to the order or width of the fields needs a new
// one. So does renumbering PrimitiveKind or ArcType, whose values are stored as single bytes.
constexpr std::uint8_t kVersion = 1;

enum Flags : std::uint8_t { kNewLook = 1, kNewTransform = 2 };

// The defaults belong to the format: the writer compares the first primitive with them and the
// reader starts from them, so changing one would change what existing bytes mean.
struct StoredLook {
    std::string layer;  ///< Empty: that of the entity.
    std::string linetype;
    std::uint16_t color = AcDb::kColorByLayer;
    std::uint8_t hasTrueColor = 0;
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;
    std::int16_t lineWeight = AcDb::kLnWtByLayer;
    double linetypeScale = 1;
    double thickness = 0;
    std::uint8_t filled = 0;

    bool operator==(const StoredLook&) const = default;
};

// Of the shape, only the kind, the model transform and what transferFields() names are stored.
// After reading, the rest holds defaults.
struct StoredPrimitive {
    StoredLook look;
    DrawnPrimitive shape;
};

class Writer {
public:
    // The fold works through the values from left to right, so the order of the arguments is the
    // order of the bytes.
    template <class... Values>
    void operator()(const Values&... values) {
        (put(values), ...);
    }
    // The limit matters only to Reader; it is taken here so that the templates can call either.
    template <class Enum>
    void choice(Enum value, Enum /*last*/) {
        put(static_cast<std::uint8_t>(value));
    }

    std::vector<std::byte> bytes() const {
        const auto all = std::as_bytes(bytes_.bytes());
        return {all.begin(), all.end()};
    }

private:
    void put(const auto& value) { bytes_.put(value); }
    void put(const std::string& text) { bytes_.putText(text); }
    // Reader expects each item to take exactly sizeof(T) bytes.
    template <class T>
    void put(const std::vector<T>& list) {
        put(static_cast<std::uint32_t>(list.size()));
        for (const T& value : list) {
            put(value);
        }
    }

    ByteWriter bytes_;
};

class Reader {
public:
    explicit Reader(std::span<const std::byte> bytes)
        : bytes_({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()}) {}

    template <class... Values>
    void operator()(Values&... values) {
        (get(values), ...);
    }
    template <class Enum>
    void choice(Enum& value, Enum last) {
        value = static_cast<Enum>(bytes_.get<std::uint8_t>());
        // An unknown value is still assigned, but the reader counts as failed from here on.
        unknownChoice_ |= value > last;
    }

    bool failed() const { return bytes_.failed() || unknownChoice_; }
    // True after a failure too, so that a reading loop ends; failed() then tells the two apart.
    bool done() const { return failed() || bytes_.rest().empty(); }

private:
    template <class T>
    void get(T& value) {
        value = bytes_.get<T>();
    }
    void get(std::string& text) { text = bytes_.getText(); }
    template <class T>
    void get(std::vector<T>& list) {
        // Three points of 24 bytes ask for 72 bytes. The product is taken in 64 bits because a
        // large count would overflow 32.
        ByteReader items(bytes_.getBytes(std::uint64_t{bytes_.get<std::uint32_t>()} * sizeof(T)));
        while (!items.rest().empty()) {
            list.push_back(items.get<T>());
        }
    }

    ByteReader bytes_;
    bool unknownChoice_ = false;
};

void transferLook(auto& file, StoredLook& look) {
    file(look.layer, look.linetype, look.color, look.hasTrueColor, look.red, look.green, look.blue,
         look.lineWeight, look.linetypeScale, look.thickness, look.filled);
}

void transferMatrix(auto& file, AcGeMatrix3d& matrix) {
    // The fourth row is left out: it is 0, 0, 0, 1 for these transforms, and a reader starts with
    // an identity that has it already.
    for (int row = 0; row < 3; ++row) {
        file(matrix(row, 0), matrix(row, 1), matrix(row, 2), matrix(row, 3));
    }
}

void transferFields(auto& file, DrawnPrimitive& shape) {
    file(shape.modelPoints);
    switch (shape.kind) {
        case PrimitiveKind::kPolyline:
            file(shape.normal);
            break;
        case PrimitiveKind::kCircle:
            file(shape.normal, shape.radius);
            break;
        case PrimitiveKind::kArc:
            file(shape.normal, shape.radius, shape.direction, shape.sweep);
            file.choice(shape.arcType, ArcType::kChord);
            break;
        case PrimitiveKind::kMesh:
            file(shape.rows, shape.columns, shape.edgeVisibility);
            break;
        case PrimitiveKind::kShell:
            file(shape.faceList, shape.edgeVisibility);
            break;
        case PrimitiveKind::kText:
            file(shape.normal, shape.direction, shape.text, shape.styleName, shape.textHeight,
                 shape.widthFactor, shape.oblique);
            break;
        // Polygons, xlines and rays are told in full by their points.
        default:
            break;
    }
}

/// A reader has filled `stored` with the look and transform of the primitive before.
void transfer(auto& file, std::uint8_t flags, StoredPrimitive& stored) {
    // The kind goes first, since transferFields() chooses by it. A kind added after kRay must
    // become the limit here.
    file.choice(stored.shape.kind, PrimitiveKind::kRay);
    // Writes the caller's flags, or replaces the reader's 0 with those stored; the tests below
    // hold for both.
    file(flags);
    if (flags & kNewLook) {
        transferLook(file, stored.look);
    }
    if (flags & kNewTransform) {
        transferMatrix(file, stored.shape.modelToWorld);
    }
    transferFields(file, stored.shape);
}

StoredLook lookOf(const DrawnTraits& traits, AcDbObjectId ownLayer) {
    // The entity's own layer goes without a name, so that the replay follows the entity to
    // whatever layer it is on by then.
    return {.layer = traits.layer == ownLayer ? "" : acdbSymbolName(traits.layer),
            .linetype = acdbSymbolName(traits.linetype),
            .color = traits.color,
            .hasTrueColor = traits.trueColor.method == TrueColor::Method::kByColor,
            .red = traits.trueColor.red,
            .green = traits.trueColor.green,
            .blue = traits.trueColor.blue,
            .lineWeight = static_cast<std::int16_t>(traits.lineWeight),
            .linetypeScale = traits.linetypeScale,
            .thickness = traits.thickness,
            .filled = traits.filled};
}

std::optional<std::vector<StoredPrimitive>> parse(std::span<const std::byte> graphics) {
    Reader reader(graphics);
    std::uint8_t version = 0;
    reader(version);
    std::vector<StoredPrimitive> all;
    while (version == kVersion && !reader.done()) {
        StoredPrimitive next;
        if (!all.empty()) {
            // Mirrors `previous` in captureProxyGraphics(): look and transform carry over, the
            // other fields start afresh.
            next = {all.back().look, {.modelToWorld = all.back().shape.modelToWorld}};
        }
        transfer(reader, 0, next);
        // drawShape() takes the first and last points unasked and passes the face list on, so an
        // unsound shape must not get through. One bad primitive rejects the whole.
        if (!next.shape.isSound()) {
            return std::nullopt;
        }
        all.push_back(std::move(next));
    }
    if (version != kVersion || reader.failed()) {
        return std::nullopt;
    }
    return all;
}

void apply(const StoredLook& look, AcGiSubEntityTraits& traits, const AcDbDatabase* database,
           AcDbObjectId ownLayer) {
    const AcDbObjectId layer =
        database ? acdbSymbolId(database->layerTableId(), look.layer) : AcDbObjectId();
    // Without a database, or when the lookup yields nothing, the entity's own layer serves.
    traits.setLayer(layer.isNull() ? ownLayer : layer);
    if (database) {
        const AcDbObjectId linetype = acdbSymbolId(database->linetypeTableId(), look.linetype);
        traits.setLineType(linetype.isNull() ? database->byLayerLinetype() : linetype);
    }
    traits.setColor(look.color);
    if (look.hasTrueColor) {
        traits.setTrueColor({TrueColor::Method::kByColor, look.red, look.green, look.blue});
    }
    traits.setLineWeight(look.lineWeight);
    traits.setLineTypeScale(look.linetypeScale);
    traits.setThickness(look.thickness);
    traits.setFillType(look.filled ? FillType::kAlways : FillType::kNever);
}

AcGiTextStyle styleOf(const DrawnPrimitive& text) {
    AcGiTextStyle style;
    style.setStyleName(text.styleName);
    style.setTextSize(text.textHeight);
    style.setXScale(text.widthFactor);
    style.setObliquingAngle(text.oblique);
    return style;
}

bool drawShape(const DrawnPrimitive& shape, AcGiGeometry& geometry) {
    const std::vector<AcGePoint3d>& points = shape.modelPoints;
    const AcGiEdgeData edges{shape.edgeVisibility};
    switch (shape.kind) {
        case PrimitiveKind::kPolyline:
            // A zero normal stands for none and is passed as null.
            return geometry.polyline(points, shape.normal.length() > 0 ? &shape.normal : nullptr);
        case PrimitiveKind::kPolygon:
            return geometry.polygon(points);
        case PrimitiveKind::kCircle:
            return geometry.circle(points.front(), shape.radius, shape.normal);
        case PrimitiveKind::kArc:
            return geometry.circularArc(points.front(), shape.radius, shape.normal, shape.direction,
                                        shape.sweep, shape.arcType);
        case PrimitiveKind::kMesh:
            return geometry.mesh(shape.rows, shape.columns, points,
                                 edges.visibility.empty() ? nullptr : &edges);
        case PrimitiveKind::kShell:
            return geometry.shell(points, shape.faceList,
                                  edges.visibility.empty() ? nullptr : &edges);
        case PrimitiveKind::kText:
            // Drawn raw, because control codes were resolved when the text was recorded; a second
            // pass could alter it.
            return geometry.text(points.front(), shape.normal, shape.direction, shape.text,
                                 kWholeText, true, styleOf(shape));
        case PrimitiveKind::kXline:
            return geometry.xline(points.front(), points.back());
        case PrimitiveKind::kRay:
            return geometry.ray(points.front(), points.back());
    }
    return false;
}

/// For a geometry that keeps no transform, as a module's may be. Exact unless the scale is uneven.
DrawnPrimitive inWorld(DrawnPrimitive shape) {
    const AcGeMatrix3d& matrix = shape.modelToWorld;
    for (AcGePoint3d& point : shape.modelPoints) {
        point.transformBy(matrix);
    }
    // Must come before the direction is transformed, as it needs the model one.
    const AcGeVector3d across = matrix * shape.normal.crossProduct(shape.direction);
    shape.direction.transformBy(matrix);
    // Rebuilding the normal from the two transformed vectors turns it over under a mirroring, so
    // that an arc still sweeps the right way. Without a direction there is nothing to build from,
    // and the normal is transformed by itself.
    shape.normal =
        across.length() > 0 ? shape.direction.crossProduct(across).normal() : matrix * shape.normal;
    shape.radius *= matrix.scale();
    shape.textHeight *= matrix.scale();
    return shape;
}

}  // namespace

std::vector<std::byte> captureProxyGraphics(AcDbEntity& entity) {
    DrawList primitives =
        recordInView(entity, {}, {.regenType = RegenType::kProxyGraphics}, LayerRules::kIgnore);
    // Not even a version is written, and replayProxyGraphics() takes such empty bytes as a
    // success.
    if (primitives.empty()) {
        return {};
    }
    Writer writer;
    writer(kVersion);
    StoredPrimitive previous;
    for (DrawnPrimitive& primitive : primitives) {
        // Braces evaluate from left to right, so the look is read before the primitive is moved
        // from.
        StoredPrimitive next{lookOf(primitive.traits, entity.layerId()), std::move(primitive)};
        // With no tolerance, since even a tiny difference would be lost if the transform were
        // taken as unchanged.
        const bool moved =
            !next.shape.modelToWorld.isEqualTo(previous.shape.modelToWorld, AcGeTol(0));
        // If the first primitive differs from the defaults in both, its flags are 3; a second
        // alike in both has 0, and a third that changes only its colour has 1.
        transfer(writer, (next.look == previous.look ? 0 : kNewLook) | (moved ? kNewTransform : 0),
                 next);
        previous = std::move(next);
    }
    return writer.bytes();
}

bool replayProxyGraphics(std::span<const std::byte> graphics, AcGiWorldDraw& draw,
                         AcDbDatabase* database) {
    const auto primitives = parse(graphics);
    if (!primitives) {
        // Bytes that cannot be read draw nothing and answer false.
        return graphics.empty();
    }
    AcGiGeometry& geometry = draw.geometry();
    // Read before the loop, because apply() changes the layer in these same traits.
    const AcDbObjectId ownLayer = draw.subEntityTraits().layerId();
    const StoredLook* applied = nullptr;
    for (const auto& [look, shape] : *primitives) {
        // The traits stay set between shapes, so they are applied again only when the look
        // changes. The pointer stays good because the list does not change during the loop.
        if (!applied || look != *applied) {
            apply(look, draw.subEntityTraits(), database, ownLayer);
            applied = &look;
        }
        // Popped only where the push was accepted; a geometry that refuses it gets the shape
        // already in world coordinates.
        if (geometry.pushModelTransform(shape.modelToWorld)) {
            drawShape(shape, geometry);
            geometry.popModelTransform();
        } else {
            drawShape(inWorld(shape), geometry);
        }
    }
    return true;
}

void discardProxyGraphics(AcDbDatabase& database, const AcRxClass* ofClass) {
    database.attachment<StoredGraphics>().forget(ofClass);
}
