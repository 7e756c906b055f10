#pragma once

#include <functional>
#include <map>

#include "annotations/dim_line/dim_line.h"
#include "connect/add_dim_line.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/memory_filer.h"
#include "platform/host/database/transaction_manager.h"
#include "platform/libraries/duc/warnings.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/product_fixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Edits go through the host's own commands. Ducts are SPIRO 250 unless a test says otherwise.
class MoveFixture : public ProductFixture {
protected:
    using Ids = std::vector<AcDbObjectId>;
    using Bytes = std::map<AcDbObjectId, std::string>;

    /// What a refused edit leaves in the warning list.
    static auto because(const LanguageText& reason) {
        return ElementsAre("Command aborted", std::string(wideToAstr(reason.text())));
    }

    /// Duct `a` runs from the origin to a bend at (2000, 0), and `b` on to (2000, 2000).
    struct Corner {
        network::Route route = network::route({{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}});
        AcDbObjectId a = route.runs[0];
        AcDbObjectId b = route.runs[1];
        AcDbObjectId bend = route.joints[0];
        AcDbObjectId capOfA = network::cap(a, {0, 0, 0});
        AcDbObjectId capOfB = network::cap(b, {2000, 2000, 0});

        Ids all() const { return {a, b, bend, capOfA, capOfB}; }
    };

    /// From the origin to (2000, 0), with a damper of 200 in the middle.
    static network::Line damperLine() {
        const network::Line line =
            network::runWithDamper({0, 0, 0}, {2000, 0, 0}, network::spiro(250));
        network::cap(line.before, {0, 0, 0});
        network::cap(line.after, {2000, 0, 0});
        return line;
    }

    /// Its text stands 500 beside the first attach point.
    static AcDbObjectId dimLine(const std::vector<DimAttachment>& attachments,
                                const AcGePoint3d& first) {
        AcDbObjectId id;
        const DimLineRequest request{attachments,
                                     first + AcGeVector3d(0, -500, 0),
                                     u"{DD}",
                                     175,
                                     {.leaderMode = LeaderMode::kLeader}};
        EXPECT_EQ(addDimLine(request, id), AddDimLineResult::kAdded);
        return id;
    }
    static AcDbObjectId labelOn(AcDbObjectId part, const AcGePoint3d& at) {
        return dimLine({{part, at}}, at);
    }

    static std::string selection(const Ids& ids) {
        std::string answers;
        for (const AcDbObjectId id : ids) {
            answers += " Handle " + id.handle().ascii();
        }
        return answers + " \"\" ";
    }
    static void move(const Ids& ids, const std::string& offset) {
        run("MOVE" + selection(ids) + "0,0,0 " + offset);
    }
    /// Takes what the window crosses.
    static void stretch(const std::string& window, const std::string& offset) {
        run("STRETCH \"\" " + window + " 0,0,0 " + offset);
    }
    /// To 400, in the part dialog.
    static void enlarge(AcDbObjectId duct) {
        run("SELECT" + selection({duct}) +
            "\nZIRNPPX\nbutton Size\nfield size = 400\nbutton OK\nbutton OK");
    }
    /// The layer on which `lock` puts that entity alone.
    static std::string layerFor(AcDbObjectId id) { return "Kept" + id.handle().ascii(); }
    static void lock(AcDbObjectId id) {
        run("LAYER New " + layerFor(id) + " \"\"");
        run("CHPROP" + selection({id}) + "LAyer " + layerFor(id) + " \"\"");
        run("LAYER LOck " + layerFor(id) + " \"\"");
    }

    static AcGePoint3d placeOf(AcDbObjectId part) {
        return openForRead<ZIRNPart>(part)->position();
    }
    static AcGePoint3d attachPoint(AcDbObjectId line, AcDbObjectId part) {
        return openForRead<ZIRNDimLine>(line)->getAttachPoint(part);
    }

    /// What each live entity of model space files.
    static Bytes filedEntities() {
        Bytes filed;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            AcDbMemoryFiler filer;
            openForRead(id)->dwgOut(filer);
            filed[id] = filer.bytes();
        }
        return filed;
    }

    /// Expects that the edit changes no byte, and answers the warnings that it has left.
    static std::vector<std::string> refused(const std::function<void()>& edit) {
        const Bytes before = filedEntities();
        warn_reset();
        edit();
        EXPECT_TRUE(filedEntities() == before) << "the drawing has changed";
        EXPECT_EQ(drawing().transactionManager()->numActiveTransactions(), 0);
        std::vector<std::string> warnings;
        for (int number = 0; number < warn_count(); ++number) {
            warnings.emplace_back(wideToAstr(warn_at(number)->text()));
        }
        return warnings;
    }
    static std::vector<std::string> refusedMove(const Ids& ids, const std::string& offset) {
        return refused([&] { move(ids, offset); });
    }
};
