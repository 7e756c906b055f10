/*
 * Turns object ids into command-line selections, builds a part's solid so it can be measured, and
 * sends a part through both stream layouts and back. The box and component fixtures derive from
 * it, so a changed default here shifts the numbers they expect.
 */
#pragma once

#include <numbers>

#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/old_pathway_stream.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/property_text.h"
#include "tests/support/product/stream.h"

/// What the tests of boxes and of components share.
class BoxFixture : public ProductFixture {
protected:
    /// For a command line, with the Enter that ends it.
    static std::string selectionOf(std::initializer_list<AcDbObjectId> ids) {
        std::string words;
        for (const AcDbObjectId id : ids) {
            // The leading space lets a caller append the result straight to a command name: MIRROR
            // with one id of handle 2F becomes MIRROR Handle 2F "" and a space, ready for the next
            // answer.
            words += " Handle " + std::string(id.handle().ascii());
        }
        return words + " \"\" ";
    }

    /// Of the solid, with its insulation.
    static AcDbExtents bodyOf(const ZIRNPart& part, int clearance = 0) {
        za2optionstype options;
        options.presentation = Presentation::kSolid;
        options.insulationMode = 1;
        options.bodyEnlargement = clearance;
        GeometryModel model;
        part.buildBodyModel(model, gm_makeView({1, 1, -1}), options);
        return gm_extents(model).value();
    }

    template <class Part>
    static void expectBothLayoutsReadBack(AcDbObjectId id) {
        const auto part = openForWrite<Part>(id);
        part->setDescription(u"säätö");
        const std::string current = filedFields(*part);
        // The temporary scope lasts to the end of this full expression, so the previous layout
        // applies while the fields are filed and has ended before the next statement.
        const std::string previous = (PreviousReleaseScope(), filedFields(*part));
        EXPECT_THAT(previous, testing::HasSubstr("s\xE4\xE4t\xF6"));

        for (const auto& [bytes, version] : {std::pair(current, 20085), {previous, 20054}}) {
            Part copy;
            ASSERT_EQ(Stream().raw(bytes).readInto(copy), Acad::eOk);
            EXPECT_EQ(copy.formatVersion(), version);
            // Filed outside the scope, so even the copy read from the previous layout must give
            // the current bytes again.
            EXPECT_EQ(filedFields(copy), current);
        }
    }
};
