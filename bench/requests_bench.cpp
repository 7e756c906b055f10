/*
 * Times product requests in drawings of different sizes and returns quotients of times, so a
 * result doesn't hang on the speed of one machine. Some benchmarks build a network duct by duct;
 * the others construct a LargeDrawing of each size and time one kind of request in it. Steps that
 * need fresh input get it from the last callable given to bestSeconds, which has to run before the
 * timed one: branchOff needs the main that layMain stored, and a move or an erase needs a new
 * branch.
 */
#include <optional>
#include <stdexcept>

#include "bench/promise.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

namespace {

using namespace request;

constexpr int kFew = 100;
constexpr int kMany = 100'000;
constexpr int kCalls = 100;

// Integer division makes x step at odd corners and y flip at even ones. Corners 0 to 4 are (0, 0),
// (2000, 0), (2000, 2000), (4000, 2000) and (4000, 0).
AcGePoint3d zigzagCorner(int corner) {
    return {(corner + 1) / 2 * 2000.0, corner / 2 % 2 * 2000.0, 0};
}

void require(const Answer& answer) {
    if (answer.code != 0) {
        throw std::runtime_error("the request failed: " + answer.parameter);
    }
}

class ConnectedDrawing : public ProductFixture {
public:
    /// Saves the drawing first.
    static double secondsToOpen() {
        run("QSAVE");
        return bestSeconds(
            3, [] { run(std::string("OPEN ") + kDrawing); }, [] { run("CLOSE"); });
    }

private:
    // An empty body makes the fixture concrete, so that a benchmark can construct it outside a
    // test.
    void TestBody() override {}
};

/// Each duct brings a bend. The last of the drawings stays.
double secondsToBuild(int ducts, std::optional<ConnectedDrawing>& drawing) {
    const auto build = [ducts] {
        Handle last = create(duct(spiro(250), at(zigzagCorner(0)), at(zigzagCorner(1))));
        // The first duct ends at corner 1, so this loop adds ducts - 1 more.
        for (int corner = 2; corner <= ducts; ++corner) {
            last = create(duct(spiro(250), to(endOf(last)), at(zigzagCorner(corner))));
        }
    };
    // emplace destroys the drawing it holds before it constructs the next, so no build adds to an
    // earlier one.
    return bestSeconds(3, build, [&] { drawing.emplace(); });
}

/// One duct that zigzags through about that many runs and bends, and beside it a main to work on.
class LargeDrawing : public ConnectedDrawing {
public:
    explicit LargeDrawing(int parts) {
        std::vector<AcGePoint3d> corners;
        // 100 parts give 51 corners, hence 50 runs with 49 bends between them.
        for (int corner = 0; corner <= parts / 2; ++corner) {
            corners.push_back(zigzagCorner(corner));
        }
        network::route(corners);
    }

    double secondsToBranchOff() {
        return bestSeconds(
            kCalls, [&] { branchOff(); }, [&] { layMain(); });
    }

    double secondsToMove() {
        return bestSeconds(
            kCalls,
            [&] {
                require(tryMove(translation(branch_, {200, 0, 0})));
            },
            [&] { layMainAndBranch(); });
    }

    double secondsToErase() {
        return bestSeconds(
            kCalls, [&] { require(tryErase(erasure(branch_))); }, [&] { layMainAndBranch(); });
    }

    double secondsToSelect() {
        const Xml bends =
            element("SelectPart", element("Method", "ALL") + element("Filter/Part/Type/ID", "69"));
        return bestSeconds(5, [&] {
            if (select(bends).empty()) {
                throw std::runtime_error("no bend was found");
            }
        });
    }

private:
    void layMain() {
        // The mains go down from -2000, clear of the zigzag, which keeps to y from 0 to 2000. A
        // branch rises 1000, half the way to the main before.
        y_ -= 2000;
        main_ = create(duct(spiro(250), at({0, y_, 0}), at({3000, y_, 0})));
    }
    void branchOff() {
        branch_ = create(duct(spiro(125), on(main_, {1500, y_, 0}), at({1500, y_ + 1000, 0})));
    }
    void layMainAndBranch() {
        layMain();
        branchOff();
    }

    double y_ = 0;
    Handle main_;
    Handle branch_;
};

double ratio(double (LargeDrawing::*measure)(), int fewer) {
    // This drawing is a temporary that ends with the statement, so the large one is built after it
    // is gone.
    const double amongFewer = (LargeDrawing(fewer).*measure)();
    return (LargeDrawing(kMany).*measure)() / amongFewer;
}

}  // namespace

BENCH_PROMISE(request_ten_times_the_ducts, 12) {
    std::optional<ConnectedDrawing> drawing;
    const double fewer = secondsToBuild(1'000, drawing);
    return secondsToBuild(10'000, drawing) / fewer;
}

BENCH_PROMISE(request_a_network_against_opening_it, 12) {
    std::optional<ConnectedDrawing> drawing;
    const double building = secondsToBuild(5'000, drawing);
    return building / drawing->secondsToOpen();
}

BENCH_PROMISE(request_a_tee_among_many, 2) {
    return ratio(&LargeDrawing::secondsToBranchOff, kFew);
}

BENCH_PROMISE(request_a_move_among_many, 2) {
    return ratio(&LargeDrawing::secondsToMove, kFew);
}

BENCH_PROMISE(request_an_erase_among_many, 2) {
    return ratio(&LargeDrawing::secondsToErase, kFew);
}

BENCH_PROMISE(request_a_selection_of_ten_times_the_parts, 12) {
    return ratio(&LargeDrawing::secondsToSelect, kMany / 10);
}
