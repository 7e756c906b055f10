#include "parts/solid_body.h"

#include <algorithm>
#include <array>
#include <memory_resource>
#include <unordered_map>

#include "parts/part.h"
#include "platform/host/database/database.h"
#include "platform/libraries/qgeom/views.h"

namespace {

/// No `ElementCode`, so that whoever draws the model passes over it.
constexpr std::int16_t kBodyMark = 9001;
constexpr AcGeTol kSamePlace(0.01);

/// The corners of its box, and the point with which it begins: that tells a part from its mirror
/// image.
using BodyMark = std::array<GeometryRecord, 3>;

BodyMark makeMark(const ZIRNPart& part) {
    const GeometryModel body = solidBodyOf(part);
    const AcDbExtents box = gm_extents(body).value_or(AcDbExtents());
    const AcGePoint3d start = body.empty() ? AcGePoint3d() : body.records().front().point.get();
    BodyMark mark;
    std::ranges::transform(std::array{box.minPoint(), box.maxPoint(), start}, mark.begin(),
                           [](const AcGePoint3d& point) {
                               return GeometryRecord{kBodyMark, 0, point};
                           });
    return mark;
}

/// A reference is drawn far more often than it is loaded. The marks are made amid the first
/// picture, so they lie together: scattered among its lines, they would keep the memory of all
/// later pictures in pieces.
struct BodyMarks final : DatabaseAttachment {
    static constexpr std::size_t kFirstBlock = 1 << 20;

    explicit BodyMarks(AcDbDatabase& /*reference*/) {}
    void objectChanged(AcDbObjectId id) override { marks.erase(id); }

    std::pmr::monotonic_buffer_resource memory{kFirstBlock};
    std::pmr::unordered_map<AcDbObjectId, BodyMark> marks{&memory};
};

const BodyMark& markOf(const ZIRNPart& part) {
    auto& marks = part.database()->attachment<BodyMarks>().marks;
    const auto known = marks.find(part.objectId());
    return known != marks.end() ? known->second
                                : marks.emplace(part.objectId(), makeMark(part)).first->second;
}

bool isSamePlace(const GeometryRecord& first, const GeometryRecord& second) {
    return first.point.get().isEqualTo(second.point, kSamePlace);
}

}  // namespace

GeometryModel solidBodyOf(const ZIRNPart& part, std::int32_t enlargement) {
    za2optionstype display;
    part.getDisplayTraits(display, Presentation::kDoubleLine);
    display.insulationMode = InsulationMode::kWithPart;
    display.presentation = Presentation::kSolid;
    display.ductPresentation = display.pipePresentation = Presentation::kSolid;
    display.bodyEnlargement = enlargement;
    GeometryModel body;
    part.buildBodyModel(body, ModelView(), display);
    return body;
}

void markBody(gm_model& hiddenLines, const ZIRNPart& part) {
    gm_append(hiddenLines, markOf(part));
}

bool belongToBody(const gm_model& hiddenLines, const ZIRNPart& part) {
    const std::span<const GeometryRecord> records = gm_records(hiddenLines);
    return records.empty() || records.back().code != kBodyMark ||
           std::ranges::equal(records.last(std::min(records.size(), BodyMark().size())),
                              markOf(part), isSamePlace);
}
