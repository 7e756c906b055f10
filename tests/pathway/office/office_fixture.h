/*
 * Draws the office network anew for each test and lets the test choose how the viewport shows it.
 * The office is built with the fixture itself, after the base class and before SetUp, so the base
 * constructor must leave a drawing that can be added to. A test calls present before it records or
 * draws, since the parts follow the viewport's options.
 */
#pragma once

#include "platform/host/graphics/view.h"
#include "project/viewports/viewport_options.h"
#include "tests/support/product/network_office.h"
#include "tests/support/product/product_fixture.h"

/// A connected drawing that holds the office.
class OfficeFixture : public ProductFixture {
protected:
    static inline const GraphicsView kPlan{};
    static inline const GraphicsView kOblique = [] {
        GraphicsView view;
        view.direction = {1, -1.6, 1.1};
        return view;
    }();

    /// Sets the viewport's options to that presentation, with centre lines and arrows.
    static void present(int presentation, int insulationMode = InsulationMode::kWithPart) {
        ViewportOptions options;
        // Read first, so the options that are not set below keep their values.
        getCurrentViewportOptions(options, false);
        options.followMain = 0;
        options.main.ductPresentation = options.main.pipePresentation = presentation;
        options.main.ductInsulation = options.main.pipeInsulation = insulationMode;
        options.main.centreLines = CentreLines::kRoundDucts | CentreLines::kRectangularDucts;
        options.main.openEndArrows = 1;
        // A failed ASSERT leaves only this function; the test itself goes on.
        ASSERT_TRUE(setCurrentViewportOptions(options));
    }

    /// Segment, connector, component, device, box, flow node and accessory.
    std::vector<AcDbObjectId> oneOfEachClass() const {
        return {office.supply.main,     office.supply.tees[0].fitting,
                office.supply.damper,   office.supply.terminals[0],
                office.supply.box,      office.extract.node,
                office.supply.accessory};
    }

    const network::Office office = network::office();
};
