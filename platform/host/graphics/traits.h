#pragma once

#include <cstdint>

#include "platform/host/database/object_id.h"

class AcDbEntity;
class AcGeMatrix3d;

enum class FillType { kAlways = 1, kNever = 2 };

/// A colour that need not be one of the 255 numbered ones.
struct TrueColor {
    enum class Method { kByLayer, kByBlock, kByColor, kByIndex };

    Method method = Method::kByLayer;
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;

    bool operator==(const TrueColor&) const = default;
};

struct PlotStyle {
    enum class Source { kByLayer, kByBlock, kDefault, kById };

    Source source = Source::kByLayer;
    AcDbObjectId id;
};

/// Primitives with this selection marker belong to no particular part of their entity.
inline constexpr int kNoSelectionMarker = -1;

/// How the primitives that follow will look. Each value holds until it is set again.
class AcGiSubEntityTraits {
public:
    virtual ~AcGiSubEntityTraits() = default;

    /// 1 to 255; 0 by block, 256 by layer.
    virtual void setColor(std::uint16_t index) = 0;
    virtual void setTrueColor(const TrueColor& color) = 0;
    virtual void setLayer(AcDbObjectId layer) = 0;
    virtual void setLineType(AcDbObjectId linetype) = 0;
    virtual void setSelectionMarker(int marker) = 0;
    /// Whether polygons, circles, meshes and shells are filled.
    virtual void setFillType(FillType fill) = 0;
    /// In hundredths of a millimetre; -1 by layer, -2 by block, -3 the default.
    virtual void setLineWeight(int weight) = 0;
    virtual void setLineTypeScale(double scale) = 0;
    /// Curves that come with a normal are extruded this far along it.
    virtual void setThickness(double thickness) = 0;

    virtual std::uint16_t color() const = 0;
    virtual TrueColor trueColor() const = 0;
    virtual AcDbObjectId layerId() const = 0;
    virtual AcDbObjectId lineTypeId() const = 0;
    virtual FillType fillType() const = 0;
    virtual int lineWeight() const = 0;
    virtual double lineTypeScale() const = 0;
    virtual double thickness() const = 0;

    // The host has neither plot styles nor materials: by default these are ignored, and answer
    // "by layer" and "none".
    virtual void setPlotStyleName(const PlotStyle&) {}
    virtual PlotStyle getPlotStyleNameId() const { return {}; }
    virtual void setMaterial(AcDbObjectId) {}
    virtual AcDbObjectId materialId() const { return {}; }
    virtual void setMapper(const AcGeMatrix3d*) {}
    virtual const AcGeMatrix3d* mapper() const { return nullptr; }
};

/// What an entity's `setAttributes` fills before it draws.
class AcGiDrawableTraits : public AcGiSubEntityTraits {
public:
    /// Sets the entity's colour, layer, linetype, linetype scale and lineweight.
    virtual void setupForEntity(const AcDbEntity& entity);
    virtual void addLight(AcDbObjectId) {}
};
