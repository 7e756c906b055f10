/*
 * Stores primitives as objects that draw themselves and replays them through a flattener. The add
 * methods put a new object at the end of the list without checking the geometry; the target's
 * checks and the host calls wait until draw. Each object first calls startLineKind with its kind
 * and its geometry, and emits its shape only if that returns true. Filled shapes also switch the
 * fill type on around their one call.
 */
#include "gs/output/geometry_drawer.h"

#include <array>

#include "gs/output/line_kind_start.h"
#include "platform/host/geometry/arc.h"
#include "platform/host/graphics/text_style.h"

// Stands outside the unnamed namespace because the header forward-declares it for the list of
// primitives.
class IPrimitiveGeometry {
public:
    explicit IPrimitiveGeometry(std::int16_t kind) : kind_(kind) {}
    virtual ~IPrimitiveGeometry() = default;

    virtual void draw(IFlattener& flattener) const = 0;

protected:
    std::int16_t kind_;
};

namespace {

// Turns filling on for as long as it lives. The destructor sets kNever and not the earlier value,
// so these scopes must not be nested. It also runs when the target throws on an invalid shape.
class FilledScope {
public:
    explicit FilledScope(IFlattener& flattener) : flattener_(flattener) {
        flattener_.setFillType(FillType::kAlways);
    }
    ~FilledScope() { flattener_.setFillType(FillType::kNever); }
    FilledScope(const FilledScope&) = delete;
    FilledScope& operator=(const FilledScope&) = delete;

private:
    IFlattener& flattener_;
};

class CircleGeometry final : public IPrimitiveGeometry {
public:
    CircleGeometry(std::int16_t kind, const AcGePoint3d& centre, double radius,
                   const AcGeVector3d& normal)
        : IPrimitiveGeometry(kind), centre_(centre), radius_(radius), normal_(normal) {}

    void draw(IFlattener& flattener) const override {
        // The arc object serves startLineKind only; the circle itself goes out as centre, radius
        // and normal.
        if (startLineKind(flattener, kind_, AcGeCircArc3d(centre_, normal_, radius_))) {
            flattener.circle(centre_, radius_, normal_);
        }
    }

private:
    AcGePoint3d centre_;
    double radius_;
    AcGeVector3d normal_;
};

class ThreePointCircleGeometry final : public IPrimitiveGeometry {
public:
    ThreePointCircleGeometry(std::int16_t kind, const std::array<AcGePoint3d, 3>& points)
        : IPrimitiveGeometry(kind), points_(points) {}

    void draw(IFlattener& flattener) const override {
        const auto& [first, second, third] = points_;
        // When the three points yield no circle, the primitive is skipped without an error and its
        // line kind is not started.
        const auto circle = AcGeCircArc3d::through(first, second, third);
        if (circle && startLineKind(flattener, kind_, *circle)) {
            flattener.circle(first, second, third);
        }
    }

private:
    std::array<AcGePoint3d, 3> points_;
};

class PolylineGeometry final : public IPrimitiveGeometry {
public:
    PolylineGeometry(std::int16_t kind, AcGePoint3dArray points)
        : IPrimitiveGeometry(kind), points_(std::move(points)) {}

    void draw(IFlattener& flattener) const override {
        if (startLineKind(flattener, kind_, points_)) {
            flattener.polyline(points_);
        }
    }

private:
    AcGePoint3dArray points_;
};

class PolygonGeometry final : public IPrimitiveGeometry {
public:
    PolygonGeometry(std::int16_t kind, AcGePoint3dArray points)
        : IPrimitiveGeometry(kind), points_(std::move(points)) {}

    void draw(IFlattener& flattener) const override {
        if (startLineKind(flattener, kind_, points_)) {
            // Opened after startLineKind, so that filling covers the polygon call alone.
            const FilledScope filled(flattener);
            flattener.polygon(points_);
        }
    }

private:
    AcGePoint3dArray points_;
};

class ShellGeometry final : public IPrimitiveGeometry {
public:
    ShellGeometry(std::int16_t kind, AcGePoint3dArray points, FaceList faces)
        : IPrimitiveGeometry(kind), points_(std::move(points)), faces_(std::move(faces)) {}

    void draw(IFlattener& flattener) const override {
        if (startLineKind(flattener, kind_, points_)) {
            // The target checks the length and first entry of the face list inside this scope, so
            // a rejected shell still leaves the fill type reset.
            const FilledScope filled(flattener);
            flattener.shell(points_, faces_);
        }
    }

private:
    AcGePoint3dArray points_;
    FaceList faces_;
};

class TextGeometry final : public IPrimitiveGeometry {
public:
    TextGeometry(std::int16_t kind, const AcGePoint3d& position, const AcGeVector3d& normal,
                 const AcGeVector3d& direction, std::string_view text, int length, bool raw,
                 AcGiTextStyle style)
        : IPrimitiveGeometry(kind),
          position_(position),
          normal_(normal),
          direction_(direction),
          text_(text),
          length_(length),
          raw_(raw),
          style_(std::move(style)) {}

    void draw(IFlattener& flattener) const override {
        // The stretch from the position along the direction vector stands for the text here, since
        // its real extent is not worked out.
        if (startLineKind(flattener, kind_, std::array{position_, position_ + direction_})) {
            // The pointer from c_str is never null, so the target's test for a null text does not
            // skip this call, even for an empty string.
            flattener.text(position_, normal_, direction_, text_.c_str(), length_, raw_, style_);
        }
    }

private:
    AcGePoint3d position_;
    AcGeVector3d normal_;
    AcGeVector3d direction_;
    // A copy, since the characters behind the view given to addText need not live until draw.
    std::string text_;
    int length_;
    bool raw_;
    AcGiTextStyle style_;
};

}  // namespace

// Keeps only a reference, so the flattener must still exist when draw is called.
GeometryDrawer::GeometryDrawer(IFlattener& flattener) : flattener_(flattener) {}

// Defined here because destroying the list needs the complete IPrimitiveGeometry, which the header
// only declares.
GeometryDrawer::~GeometryDrawer() = default;

void GeometryDrawer::addCircle(std::int16_t kind, const AcGePoint3d& centre, double radius,
                               const AcGeVector3d& normal) {
    primitives_.push_back(std::make_unique<CircleGeometry>(kind, centre, radius, normal));
}

void GeometryDrawer::addCircle(std::int16_t kind, const AcGePoint3d& first,
                               const AcGePoint3d& second, const AcGePoint3d& third) {
    primitives_.push_back(
        std::make_unique<ThreePointCircleGeometry>(kind, std::array{first, second, third}));
}

void GeometryDrawer::addPolyline(std::int16_t kind, AcGePoint3dArray points) {
    primitives_.push_back(std::make_unique<PolylineGeometry>(kind, std::move(points)));
}

void GeometryDrawer::addPolygon(std::int16_t kind, AcGePoint3dArray points) {
    primitives_.push_back(std::make_unique<PolygonGeometry>(kind, std::move(points)));
}

void GeometryDrawer::addShell(std::int16_t kind, AcGePoint3dArray points, FaceList faces) {
    primitives_.push_back(
        std::make_unique<ShellGeometry>(kind, std::move(points), std::move(faces)));
}

void GeometryDrawer::addText(std::int16_t kind, const AcGePoint3d& position,
                             const AcGeVector3d& normal, const AcGeVector3d& direction,
                             std::string_view text, int length, AcDbObjectId styleId,
                             const AcGiTextStyle& sizeSource, bool raw) {
    AcGiTextStyle style;
    // The record is consulted when the text is added, not when it is drawn.
    fromAcDbTextStyle(style, styleId);
    // Must come after the style is filled from the record, so that the size of sizeSource is the
    // one that holds.
    style.setTextSize(sizeSource.textSize());
    primitives_.push_back(std::make_unique<TextGeometry>(kind, position, normal, direction, text,
                                                         length, raw, std::move(style)));
}

void GeometryDrawer::draw() {
    // A primitive that throws ends the loop and leaves the later ones undrawn. The list is not
    // emptied, so a second call would draw everything again.
    for (const auto& primitive : primitives_) {
        primitive->draw(flattener_);
    }
}
