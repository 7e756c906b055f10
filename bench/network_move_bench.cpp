/*
 * Times the MOVE command on connected ducts: one duct moved and undone, a whole zigzag moved at
 * once, and all branches of one main moved together. Each figure is the time in a large network
 * divided by that in a small one. One duct may take twice as long among about 100,000 parts as
 * among 100, while ten times the moved parts may take 15 times as long. Every timed move is
 * checked by the position of one part before and after it.
 */
#include <stdexcept>
#include <string>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kMany = 100'000;

/// A connected drawing with one duct that zigzags: about that many runs and bends.
class Zigzag : public ProductFixture {
public:
    explicit Zigzag(int parts) {
        const network::Route route = zigzag(parts);
        // The integer division makes the index even and keeps it near the middle: 50 runs give 50
        // / 4 * 2 = 24. The bend is taken at the same index.
        duct_ = route.runs[route.runs.size() / 4 * 2];
        bend_ = route.joints[route.runs.size() / 4 * 2];
    }

    double secondsToMoveOneDuctAndUndo() {
        const std::string selection = "Handle " + duct_.handle().ascii();
        return bestSeconds(100, [&] {
            move(selection);
            run("U");
        });
    }

    double secondsToMoveAll() {
        // Nothing is undone here, so each call starts where the last one ended. The check still
        // holds, as it compares with the position just before the same call.
        return bestSeconds(3, [&] { move("ALL"); });
    }

private:
    void TestBody() override {}

    void move(const std::string& selection) {
        const AcGePoint3d before = openForRead<ZIRNPart>(bend_)->position();
        run("MOVE " + selection + " \"\" 0,0,0 0,100,0");
        if (openForRead<ZIRNPart>(bend_)->position() == before) {
            throw std::runtime_error("the move was refused");
        }
    }

    AcDbObjectId duct_;
    AcDbObjectId bend_;
};

/// A connected drawing with one main duct that has that many branches.
class Comb : public ProductFixture {
public:
    explicit Comb(int branches) {
        constexpr double kSpacing = 1000;
        // The main is one spacing longer than the last tee needs: 200 branches make it 201,000
        // long, with the last tee at 200,000.
        AcDbObjectId rest = network::run({0, 0, 0}, {(branches + 1) * kSpacing, 0, 0});
        for (int number = 1; number <= branches; ++number) {
            const double x = number * kSpacing;
            const network::Tee tee =
                network::tee(rest, {x, 0, 0}, {x, 2000, 0}, network::spiro(160));
            // The next tee lies further along, so it has to be cut into the piece after this one.
            rest = tee.after;
            last_ = tee.branch;
            selection_ += "Handle " + last_.handle().ascii() + " ";
        }
    }

    double secondsToMoveAllBranches() {
        return bestSeconds(3, [&] {
            const AcGePoint3d before = openForRead<ZIRNPart>(last_)->position();
            run("MOVE " + selection_ + "\"\" 0,0,0 0,100,0");
            if (openForRead<ZIRNPart>(last_)->position() == before) {
                throw std::runtime_error("the move was refused");
            }
        });
    }

private:
    void TestBody() override {}

    std::string selection_;
    AcDbObjectId last_;
};

}  // namespace

BENCH_PROMISE(move_one_duct_among_many, 2) {
    const double amongFew = Zigzag(100).secondsToMoveOneDuctAndUndo();
    return Zigzag(kMany).secondsToMoveOneDuctAndUndo() / amongFew;
}

BENCH_PROMISE(move_ten_times_the_network, 15) {
    const double tenth = Zigzag(kMany / 10).secondsToMoveAll();
    return Zigzag(kMany).secondsToMoveAll() / tenth;
}

BENCH_PROMISE(move_ten_times_the_branches_of_a_main, 15) {
    const double tenth = Comb(200).secondsToMoveAllBranches();
    return Comb(2000).secondsToMoveAllBranches() / tenth;
}
