/*
 * Times reading a drawing and resolving its references in a building where the drawings of a
 * storey attach each other in circles. The sixth storey leads to 18 drawings and the third to 9,
 * so the limit of 4 leaves room for twice the files, but not for following every path anew.
 */
#include <string>

#include "bench/promise.h"
#include "platform/host/database/database.h"
#include "platform/host/database/xref/xref.h"
#include "tests/support/host/editor_fixture.h"

namespace {

constexpr std::string_view kTrades = "vhs";

/// Three trades. Each drawing attaches the two others of its storey, and its own of the one below.
class Building : public EditorFixture {
public:
    explicit Building(int storeys) {
        std::string script;
        // Saves all the drawings before the second loop attaches any, since they refer to each
        // other and no order would have each file ready in time.
        for (int storey = 1; storey <= storeys; ++storey) {
            for (const char trade : kTrades) {
                script +=
                    "NEW\nLINE 0,0 9000,0 \"\"\nSAVEAS " + fileOf(trade, storey) + "\nCLOSE\n";
            }
        }
        for (int storey = 1; storey <= storeys; ++storey) {
            for (const char trade : kTrades) {
                script += "OPEN " + fileOf(trade, storey) + "\n";
                for (const char other : kTrades) {
                    if (other != trade) {
                        script += attach(fileOf(other, storey));
                    }
                }
                if (storey > 1) {
                    script += attach(fileOf(trade, storey - 1));
                }
                script += "QSAVE\nCLOSE\n";
            }
        }
        run(script);
    }

    double secondsToOpen(int storey) const {
        return bestSeconds(20, [&] {
            AcDbDatabase drawing(false, true);
            requireOk(drawing.readDwgFile(fileOf(kTrades.front(), storey)));
            resolveXrefs(drawing);
        });
    }

private:
    static std::string fileOf(char trade, int storey) {
        return std::string("C:\\") + trade + std::to_string(storey) + ".dwg";
    }
    static std::string attach(const std::string& file) {
        return "XREF Attach " + file + " 0,0 1 1 0\n";
    }
    void TestBody() override {}
};

}  // namespace

BENCH_PROMISE(open_the_sixth_storey_where_trades_attach_each_other, 4) {
    // One building serves both times, as references lead only to the same storey or down: the
    // third storey never reaches the fourth.
    const Building building(6);
    return building.secondsToOpen(6) / building.secondsToOpen(3);
}
