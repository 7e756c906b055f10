#pragma once

#include <map>
#include <string>
#include <vector>

#include "connect/add_dim_line.h"
#include "platform/windows/ui/user.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/stream.h"

/// A drawing whose floor lies at z = 1000, seen in plan with a pick radius of 50.
class PropertiesFixture : public LoadedProductFixture {
protected:
    PropertiesFixture() {
        connect(kDrawing, {0, 0, 1000});
        run("ZOOM Center 0,0 4000");
    }

    /// Two ducts and their bend. The first has a grille and a label.
    struct Corner {
        AcDbObjectId a;
        AcDbObjectId bend;
        AcDbObjectId b;
        AcDbObjectId grille;
        AcDbObjectId label;
    };

    static Corner corner() {
        const network::Route route =
            network::route({{0, 0, 2500}, {2000, 0, 2500}, {2000, 2000, 2500}});
        return {route.runs[0], route.joints[0], route.runs[1],
                network::grille(route.runs[0], {500, 125, 2500}),
                addLabel(route.runs[0], {1300, 0, 2500}, u"{DD} {M1}")};
    }

    static AcDbObjectId addLabel(AcDbObjectId object, const AcGePoint3d& at, ustr text) {
        AcDbObjectId id;
        addDimLine({.attachments = {{object, at}},
                    .position = at + AcGeVector3d(0, -800, 0),
                    .text = std::move(text)},
                   id);
        return id;
    }

    static std::string selecting(AcDbObjectId id) {
        return "SELECT Handle " + id.handle().ascii() + " \"\"\nZIRNPPX\n";
    }

    /// Plays the lines on the object's dialog, and answers what was printed.
    static std::string edit(AcDbObjectId id, const std::string& lines) {
        return run(selecting(id) + lines);
    }

    /// The same for lines of which some are refused; answers why.
    static std::vector<std::string> refusalsOf(std::initializer_list<std::string_view> lines,
                                               const std::string& command) {
        win::queueScript(lines);
        try {
            run(command);
        } catch (const std::exception&) {
            // A refusal fails the script, while the queued lines go on.
        }
        const std::vector<std::string> refusals = win::scriptFailures();
        win::clearTranscript();
        return refusals;
    }

    /// What each live entity files.
    static std::map<std::string, std::string> filed() {
        std::map<std::string, std::string> bytes;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            bytes[id.handle().ascii()] = filedFields(*openForRead(id));
        }
        return bytes;
    }

    static std::vector<std::string> textsOfLabel(AcDbObjectId label) {
        return textsOf(recordEntity(label));
    }

    static AcDbObjectPointer<ZIRNPathwayObject> part(AcDbObjectId id) {
        return openForRead<ZIRNPathwayObject>(id);
    }

    static void lockLayerOf(AcDbObjectId id) {
        run("LAYER LOck \"" + openForRead(id)->layer() + "\" \"\"");
    }
};
