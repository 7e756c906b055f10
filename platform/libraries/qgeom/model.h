#pragma once

#include <optional>
#include <span>

#include "platform/host/geometry/extents.h"
#include "platform/host/geometry/matrix.h"
#include "platform/records/geometry_records.h"

// Records go in and come out byte for byte. A fresh gm_model is an empty one. Whatever makes a
// model grow ends the life of the spans taken from it.

/// Makes a model empty without looking at it: for one that was copied as bytes.
void gm_init(gm_model& model);  // 52
/// Gives the array back; the model is empty and stays usable.
void gm_free(gm_model& model);  // 54
/// Keeps the array for what is added next.
void gm_empty(gm_model& model);  // 55

std::span<const GeometryRecord> gm_records(const gm_model& model);  // 50
/// Keeps the first `count` records, adds zeroed ones, and hands out all to be filled.
std::span<GeometryRecord> gm_resize(gm_model& model, size_t count);  // 148

/// The source may be the model itself.
void gm_append(gm_model& model, const gm_model& source);  // 42
void gm_append(gm_model& model, std::span<const GeometryRecord> records);
void gm_append(gm_model& model, GeometryRecord record);
/// Replaces what the model holds.
void gm_assign(gm_model& model, std::span<const GeometryRecord> records);

/// Circles and arcs stay what they are unless the matrix distorts them: then they become polylines.
void gm_transform(gm_model& model, const AcGeMatrix3d& matrix);
void gm_translate(gm_model& model, const AcGeVector3d& offset);

/// Replaces circles and arcs by polylines whose steps turn by no more than `stepDegrees`.
void gm_tessellate(gm_model& model, double stepDegrees = 15.0);  // 24

/// The box around all lines, curves and surfaces; nothing for a model that has none.
std::optional<AcDbExtents> gm_extents(const gm_model& model);  // 123

/// A model that owns its array, and goes wherever a gm_model is asked for.
class GeometryModel : public gm_model {
public:
    GeometryModel() = default;
    explicit GeometryModel(std::span<const GeometryRecord> records) { gm_append(*this, records); }
    explicit GeometryModel(const gm_model& source) { gm_append(*this, source); }
    GeometryModel(const GeometryModel& other) : gm_model() { gm_append(*this, other); }
    GeometryModel(GeometryModel&& other) noexcept { swap(other); }
    GeometryModel& operator=(GeometryModel other) noexcept {
        swap(other);
        return *this;
    }
    ~GeometryModel() { gm_free(*this); }

    std::span<const GeometryRecord> records() const { return gm_records(*this); }
    size_t size() const { return records().size(); }
    bool empty() const { return records().empty(); }
    void clear() { gm_empty(*this); }

    /// Exchanges the arrays, and with them the duty to free them.
    void swap(gm_model& other) noexcept {
        const gm_model own = *this;
        static_cast<gm_model&>(*this) = other;
        other = own;
    }
};
