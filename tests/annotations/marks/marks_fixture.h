/*
 * Supplies the tests of arrows, voids and sections with a connected drawing, sample entities and
 * matchers for what they draw. The samples fit together: the duct, its outline and its cut
 * describe one run, first in the world and then in the plane of the section. A test adds a section
 * and a duct, joins them by a part and looks at the polylines.
 */
#pragma once

#include "annotations/flow_arrow.h"
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/building.h"
#include "project/viewports/viewport_options.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

/// A connected drawing, and one sample of each section entity to put into it.
class MarksFixture : public ProductFixture {
protected:
    /// Runs a command, and answers the entity that it has added.
    static AcDbObjectId added(std::string_view command) {
        // The command has to succeed and to add its entity last, since the answer is simply the
        // end of model space.
        run(command);
        return modelSpaceEntities().last();
    }

    static std::string selecting(AcDbObjectId id) {
        // The spaces on both sides let it stand between a command's name and its next answer; the
        // empty quotes end the selection.
        return " Handle " + id.handle().ascii() + " \"\" ";
    }

    static SectionMarkProperties markProperties() {
        SectionMarkProperties properties;
        properties.upperLevel = 3000;
        properties.depth = 1000;
        properties.arrowStyle = SectionArrowStyle::kFilled;
        properties.label = u"A";
        properties.textHeight = 250;
        properties.textStyleName = u"Standard";
        return properties;
    }

    /// 5000 along X, looking along Y.
    static AcDbObjectId addMark(const SectionMarkProperties& properties = markProperties()) {
        return appendNew<ZIRNSectionMark>(AcGePoint3dArray{{0, 0, 0}, {5000, 0, 0}},
                                          AcGeVector3d::kYAxis, properties);
    }

    /// 5000 wide and 3000 high, at the origin.
    static SectionDefinition sectionDefinition() {
        SectionDefinition definition;
        definition.lowerOutline = {{0, 0, 0}, {5000, 0, 0}};
        definition.upperOutline = {{0, 3000, 0}, {5000, 3000, 0}};
        definition.upperLevel = 3000;
        definition.label = u"A";
        definition.textHeight = 250;
        definition.textStyleName = u"Standard";
        return definition;
    }

    static AcDbObjectId addSection(const SectionDefinition& definition = sectionDefinition()) {
        return appendNew<ZIRNSection>(definition);
    }

    static AcDbObjectId addDuct() {
        return network::run({0, 500, 1000}, {5000, 500, 1000}, network::spiro(200));
    }

    /// The side view of that duct, 500 behind the section's plane.
    static GeometryModel ductOutline() {
        GeometryModel model;
        // The duct's level of 1000 becomes y, and its radius of 100 puts the edges at 900 and
        // 1100. Its distance of 500 becomes z -500.
        for (const double y : {900, 1100}) {
            gm_addLine(model, LineKind::kOutline, {0, y, -500}, {5000, y, -500});
        }
        return model;
    }

    static SectionPartCut cutOfRun() {
        return {.isPipe = true, .pipePoints = {{0, 1000, -500}, {5000, 1000, -500}}};
    }

    static AcDbObjectId addPart(AcDbObjectId section, AcDbObjectId source,
                                const GeometryModel& model = ductOutline(),
                                const SectionPartCut& cut = cutOfRun(), bool vertical = true) {
        // Section and source may be null ids, for a part that stands alone. The odd dimension line
        // position is one that tests can recognise in a result.
        SectionPartSource origin;
        origin.id = source;
        origin.dimLinePosition = {10, 20, 30};
        origin.vertical = vertical;
        auto part = std::make_unique<ZIRNSectionPart>(model, origin, cut);
        part->setSection(section);
        return appendEntity(std::move(part));
    }

    /// Without the specks with which an entity starts on its own layer.
    static DrawList linesDrawnBy(AcDbObjectId id) {
        DrawList lines = only(PrimitiveKind::kPolyline, recordEntity(id));
        // Just lines of two points shorter than 0.2 are dropped. The marker of a void without
        // shape is 1 long and stays.
        std::erase_if(lines, [](const DrawnPrimitive& line) {
            return line.points.size() == 2 && line.points[0].distanceTo(line.points[1]) < 0.2;
        });
        return lines;
    }
};

inline auto Line(const AcGePoint3d& start, const AcGePoint3d& end) {
    return DrawsLine(start, end);
}

/// A primitive through exactly these points, to a hundredth.
inline auto Through(std::vector<AcGePoint3d> points) {
    // The points are captured by value because the matcher outlives this call. Order and count
    // must agree too: a primitive with one point more does not match.
    return testing::Truly([points](const DrawnPrimitive& drawn) {
        return std::ranges::equal(drawn.points, points, [](const auto& first, const auto& second) {
            return first.distanceTo(second) < 0.01;
        });
    });
}
