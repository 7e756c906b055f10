/*
 * Builds small duct networks and dimension lines for tests that erase parts, and offers views of
 * what is left. A test makes a line or a corner, attaches dimension lines where it needs them,
 * sends ERASE as a command and then reads links, open ends or filed bytes.
 */
#pragma once

#include "annotations/dim_line/dim_line.h"
#include "editing/repair/relink.h"
#include "platform/host/database/transaction_manager.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/stream.h"

class EraseFixture : public ProductFixture {
protected:
    using Ids = std::vector<AcDbObjectId>;

    /// Two ducts of 250 from 0 to 2000 on X, capped, with a damper from 900 to 1100.
    static network::Line line() {
        const network::Line made =
            network::runWithDamper({0, 0, 0}, {2000, 0, 0}, network::spiro(250));
        network::cap(made.before, {0, 0, 0});
        network::cap(made.after, {2000, 0, 0});
        return made;
    }

    /// From the origin to (2000, 0) to (2000, 2000), capped.
    static network::Route corner() {
        network::Route made = network::route({{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}});
        network::cap(made.runs[0], {0, 0, 0});
        network::cap(made.runs[1], {2000, 2000, 0});
        return made;
    }

    /// A dimension line that measures those parts, each at its position.
    static AcDbObjectId dimLine(const Ids& parts) {
        // Part and line must each know the other: the part holds a reference, which carriedBy
        // reads, and the line holds an attached id, which measuredBy reads. The points are
        // gathered in the order of the ids and set together at the end.
        const AcDbObjectId id = appendNew<ZIRNDimLine>();
        const auto line = openForWrite<ZIRNDimLine>(id);
        std::vector<AcGePoint3d> points;
        for (const AcDbObjectId partId : parts) {
            const auto part = openForWrite<ZIRNPart>(partId);
            part->addReference(id);
            line->appendAttached(partId);
            points.push_back(part->position());
        }
        line->setAttachPoints(points);
        return id;
    }

    static Ids measuredBy(AcDbObjectId line) {
        AcDbObjectIdArray ids;
        openForRead<ZIRNDimLine>(line)->getAttachedIds(ids);
        return ids;
    }

    /// Accessories, dimension lines, grilles and collars.
    static Ids carriedBy(AcDbObjectId id) {
        const auto part = openForRead<ZIRNPathwayObject>(id);
        // The references come first, and the result relies on the three calls below adding to the
        // same array.
        AcDbObjectIdArray ids = referencesOf(*part);
        part->getAttachedAccessories(ids);
        part->getAttachedDevices(ids);
        part->getAttachedConnectors(ids);
        return ids;
    }

    static AcGePoint3d positionOf(AcDbObjectId id) { return openForRead<ZIRNPart>(id)->position(); }

    static std::vector<AcGePoint3d> openEnds() {
        std::vector<AcGePoint3d> points;
        for (const AcDbObjectId id : network::connectors()) {
            if (network::typeOf(id) == PartType::kOpenEnd) {
                points.push_back(positionOf(id));
            }
        }
        return points;
    }

    // For a handle 2F this gives " Handle 2F" and then an empty answer that ends the selection.
    // The leading space lets it follow a command name directly.
    static std::string selection(const Ids& ids) {
        std::string text;
        for (const AcDbObjectId id : ids) {
            text += " Handle " + id.handle().ascii();
        }
        return text + " \"\"";
    }

    static void erase(const Ids& ids) { run("ERASE" + selection(ids)); }

    // The entity is moved to the layer before the layer is locked. ERASE then leaves it alone, as
    // it does anything on a locked layer.
    static void lock(AcDbObjectId id) {
        run("LAYER New Locked \"\"\nCHPROP" + selection({id}) + " LAyer Locked \"\"");
        run("LAYER LOck Locked \"\"");
    }

    /// What each live entity of model space would file.
    static std::map<AcDbObjectId, std::string> filed() {
        // Keyed by id, so maps taken before and after a command show which entities changed, came
        // or went, whatever their order in the drawing.
        std::map<AcDbObjectId, std::string> bytes;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            bytes[id] = filedFields(*openForRead(id));
        }
        return bytes;
    }

    // A derived fixture that overrides this has to call it to keep these checks. The one on
    // reports also passes when there are none.
    void TearDown() override {
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        EXPECT_THAT(reports(), testing::Each(testing::Not(testing::HasSubstr("repair"))));
        EXPECT_EQ(drawing().transactionManager()->numActiveTransactions(), 0);
    }
};
