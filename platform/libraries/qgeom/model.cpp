/*
 * Stores a model's records in one heap block that begins with its capacity, and moves, converts
 * and measures what they describe. Growth goes through gm_resize(), which has reserve() replace a
 * block that is too small; pointers into the old block are dead from then on. gm_transform()
 * writes into the records in place, whereas gm_tessellate() and gm_assign() build a second model
 * and swap it in, which leaves the old array to be freed with the temporary.
 */
#include "platform/libraries/qgeom/model.h"

#include <cmath>
#include <cstring>
#include <functional>
#include <limits>
#include <memory>
#include <stdexcept>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/frame/version_protocol.h"
#include "platform/libraries/qgeom/building.h"

LIBRARY_VERSION(zirnqgeom, 2006010)

namespace {

constexpr size_t kMaxRecords = std::numeric_limits<int32_t>::max();

// The elements begin one size_t after the start of the allocation, and delete[] needs that start.
std::byte* blockOf(const gm_model& model) {
    return reinterpret_cast<std::byte*>(model.elements) - sizeof(size_t);
}

size_t capacityOf(const gm_model& model) {
    size_t capacity = 0;
    if (model.elements != nullptr) {
        std::memcpy(&capacity, blockOf(model), sizeof capacity);
    }
    return capacity;
}

// Never shrinks a block. The first one for 3 records holds 3; a fourth record makes it 16, a
// seventeenth 32.
void reserve(gm_model& model, size_t count) {
    if (count <= capacityOf(model)) {
        return;
    }
    if (count > kMaxRecords) {
        throw std::length_error("geometry model too large");
    }
    // The first block fits exactly: stored copies are many, small, and never grow.
    const size_t capacity =
        model.elements == nullptr ? count : std::max({count, 2 * capacityOf(model), size_t{16}});
    auto* block = new std::byte[sizeof capacity + capacity * sizeof(GeometryRecord)];
    std::memcpy(block, &capacity, sizeof capacity);

    const std::span<const GeometryRecord> kept = gm_records(model);
    const gm_model grown{reinterpret_cast<GeometryRecord*>(block + sizeof capacity),
                         static_cast<int32_t>(kept.size())};
    std::uninitialized_copy(kept.begin(), kept.end(), grown.elements);
    // The old block may go only now: the kept records were copied out of it.
    gm_free(model);
    model = grown;
}

// std::less orders pointers into unrelated arrays too, which the plain operator does not promise.
bool liesIn(std::span<const GeometryRecord> records, const gm_model& model) {
    const std::span<const GeometryRecord> own = gm_records(model);
    return !std::less{}(records.data(), own.data()) &&
           std::less{}(records.data(), own.data() + own.size());
}

// The curve is read before its records are overwritten. A mirroring matrix reverses the sense of
// rotation, so the normal is turned round to match: mirrored in x, an arc from +x to +y about +z
// runs from -x to +y, which is counterclockwise about -z. An arc stores its major axis in the
// third record; otherwise a single length stands there, which takes just the scale.
void transformCurve(const ModelElement& element, std::span<GeometryRecord> records,
                    const AcGeMatrix3d& matrix) {
    const ModelCurve curve = element.curve();
    const double handedness = matrix.det() < 0 ? -1 : 1;
    records[0].point = matrix * curve.centre;
    records[1].point = AcGePoint3d() + (matrix * curve.normal).normal() * handedness;
    if (element.form == ElementForm::kArc) {
        records[2].point = AcGePoint3d() + matrix * curve.majorAxis;
    } else {
        records[2].point.x = records[2].point.x * matrix.scale();
    }
}

void transformConnectionPoint(std::span<GeometryRecord> records, const AcGeMatrix3d& matrix) {
    records[0].point = matrix * records[0].point.get();
    // Directions are brought back to unit length, since the matrix may scale.
    for (GeometryRecord& direction : records.subspan(1, 2)) {
        direction.point = AcGePoint3d() + (matrix * direction.vector()).normal();
    }
}

/// Besides its ends, a curve reaches furthest where its tangent is square to a world axis.
void addCurve(AcDbExtents& extents, const ModelCurve& curve) {
    extents.addPoint(curve.pointAt(curve.startAngle));
    extents.addPoint(curve.pointAt(curve.endAngle));
    for (int axis = 0; axis < 3; ++axis) {
        // The coordinate major * cos t + minor * sin t peaks where tan t = minor / major, and is
        // lowest half a turn on. For a circle in the xy plane with its major axis along x, that is
        // at 0 and 180 degrees for x, and at 90 and 270 for y.
        const double furthest = std::atan2(curve.minorAxis()[axis], curve.majorAxis[axis]);
        for (const double angle : {furthest, furthest + AcGe::kPi}) {
            if (curve.covers(angle)) {
                extents.addPoint(curve.pointAt(angle));
            }
        }
    }
}

}  // namespace

void gm_init(gm_model& model) {
    model = {};
}

void gm_free(gm_model& model) {
    if (model.elements != nullptr) {
        delete[] blockOf(model);
    }
    model = {};
}

void gm_empty(gm_model& model) {
    model.count = 0;
}

std::span<const GeometryRecord> gm_records(const gm_model& model) {
    if (model.elements == nullptr || model.count <= 0) {
        return {};
    }
    return {+model.elements, static_cast<size_t>(model.count)};
}

std::span<GeometryRecord> gm_resize(gm_model& model, size_t count) {
    // What follows the kept records is zeroed even where the block had room: 5 records cut to 3
    // and then raised to 6 come back as 3 old and 3 zeroed ones.
    const size_t kept = std::min(count, gm_records(model).size());
    reserve(model, count);
    std::uninitialized_fill_n(model.elements + kept, count - kept, GeometryRecord{});
    model.count = static_cast<int32_t>(count);
    return {+model.elements, count};
}

void gm_append(gm_model& model, std::span<const GeometryRecord> records) {
    // Growing may free the array that the source lies in, so such a source is copied first. The
    // copy lies elsewhere, which ends the recursion.
    if (liesIn(records, model)) {
        gm_append(model, GeometryModel(records));
        return;
    }
    const size_t before = gm_records(model).size();
    std::copy(records.begin(), records.end(),
              gm_resize(model, before + records.size()).subspan(before).begin());
}

void gm_append(gm_model& model, const gm_model& source) {
    gm_append(model, gm_records(source));
}

void gm_append(gm_model& model, GeometryRecord record) {
    gm_append(model, std::span(&record, 1));
}

// The new array is complete before the old one goes, so the records may come from the model
// itself.
void gm_assign(gm_model& model, std::span<const GeometryRecord> records) {
    GeometryModel(records).swap(model);
}

void gm_transform(gm_model& model, const AcGeMatrix3d& matrix) {
    if (!matrix.isUniScaledOrtho()) {
        gm_tessellate(model);
    }
    for (const ModelElement& element : gm_elements(model)) {
        // The element gives a read-only view; its offset in the array leads to the same records
        // for writing.
        const std::span<GeometryRecord> records(
            model.elements + (element.records.data() - model.elements), element.records.size());
        if (element.isCurve()) {
            transformCurve(element, records, matrix);
        } else if (element.form == ElementForm::kConnectionPoint) {
            transformConnectionPoint(records, matrix);
        } else {
            for (GeometryRecord& vertex : records) {
                vertex.point = matrix * vertex.point.get();
            }
        }
    }
}

void gm_translate(gm_model& model, const AcGeVector3d& offset) {
    gm_transform(model, AcGeMatrix3d::translation(offset));
}

void gm_tessellate(gm_model& model, double stepDegrees) {
    GeometryModel result;
    for (const ModelElement& element : gm_elements(model)) {
        if (element.isCurve()) {
            gm_addPolyline(result, element.lineKind(),
                           gm_ellipsePoints(element.curve(), AcGe::toRadians(stepDegrees)));
        } else {
            gm_append(result, element.records);
        }
    }
    result.swap(model);
}

std::optional<AcDbExtents> gm_extents(const gm_model& model) {
    AcDbExtents extents;
    for (const ModelElement& element : gm_elements(model)) {
        if (element.isCurve()) {
            addCurve(extents, element.curve());
        }
        for (const AcGePoint3d& vertex : element.vertices()) {
            extents.addPoint(vertex);
        }
    }
    return extents.isEmpty() ? std::nullopt : std::optional(extents);
}
