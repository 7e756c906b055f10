/*
 * Times picking, selecting and raising parts by command in a level zigzag, with a short duct on a
 * riser beside it. The pick is held against a plain walk over model space in the same drawing, and
 * may take twice as long. Raising the duct on the riser is compared between about 100 and 100,000
 * parts, selecting and raising the network between a tenth and the whole. A command counts as done
 * only if it prints the expected text.
 */
#include <stdexcept>
#include <string>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "platform/host/database/block_record.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kMany = 100'000;

/// A level duct that zigzags through about that many parts, and beside it a duct on a riser.
class LevelNetwork : public ProductFixture {
public:
    explicit LevelNetwork(int parts) {
        first_ = zigzag(parts).runs.front();
        // Climbs 2500 and then runs level to x = 3000, so the first run is the upright and the
        // second the duct that is raised. Both outer ends are capped.
        const network::Route upright =
            network::route({{0, -5000, 0}, {0, -5000, 2500}, {3000, -5000, 2500}});
        network::cap(upright.runs[0], {0, -5000, 0});
        network::cap(upright.runs[1], {3000, -5000, 2500});
        onRiser_ = upright.runs[1];
        run("ZOOM Center 0,0 4000");
    }

    double secondsToWalk() {
        return bestSeconds(5, [] {
            int hits = 0;
            const auto modelSpace = openForRead<AcDbBlockTableRecord>(drawing().modelSpaceId());
            for (const AcDbObjectId id : modelSpace->newIterator()) {
                const AcDbObjectPointer<ZIRNPart> part{id};
                // The pointer is tested first, since it holds nothing when the entity is not a
                // part. Each part that answers yes adds 1.
                hits += part && part->isNearLineIfEditable({1000, 0, 0}, 50, AcGeVector3d::kZAxis);
            }
            // Exactly one part has to answer for this point, which is also the one that the timed
            // pick names.
            if (hits != 1) {
                throw std::runtime_error("the walk has missed the duct");
            }
        });
    }

    double secondsToPick() {
        return bestSeconds(5, [] { expect("ZIRNLEVELS World 1000,0", "centre"); });
    }

    double secondsToSelectNetwork() {
        return bestSeconds(
            3, [&] { expect("ZIRNSELECT 4 1000,0 \"\" \"\"", first_.handle().ascii()); });
    }

    double secondsToRaiseNetwork() {
        // Not undone, so each call raises the network from where the last one left it.
        return bestSeconds(3, [&] { raise(first_); });
    }

    double secondsToRaiseOneDuctAndUndo() {
        return bestSeconds(100, [&] {
            raise(onRiser_);
            run("U");
        });
    }

private:
    void TestBody() override {}

    // Throws if the output lacks the text, so that a refused command cannot pass as a fast one.
    static void expect(const std::string& command, const std::string& printed) {
        if (run(command).find(printed) == std::string::npos) {
            throw std::runtime_error(command + " has not printed " + printed);
        }
    }
    static void raise(AcDbObjectId duct) {
        expect("ZIRNRAISE Handle " + duct.handle().ascii() + " \"\" 100", "Moved.");
    }

    AcDbObjectId first_;
    AcDbObjectId onRiser_;
};

}  // namespace

BENCH_PROMISE(pick_a_part_against_a_plain_walk, 2) {
    LevelNetwork network(kMany);
    return network.secondsToPick() / network.secondsToWalk();
}

BENCH_PROMISE(raise_one_duct_among_many, 2) {
    const double amongFew = LevelNetwork(100).secondsToRaiseOneDuctAndUndo();
    return LevelNetwork(kMany).secondsToRaiseOneDuctAndUndo() / amongFew;
}

BENCH_PROMISE(select_ten_times_the_network, 15) {
    const double tenth = LevelNetwork(kMany / 10).secondsToSelectNetwork();
    return LevelNetwork(kMany).secondsToSelectNetwork() / tenth;
}

BENCH_PROMISE(raise_ten_times_the_network, 15) {
    const double tenth = LevelNetwork(kMany / 10).secondsToRaiseNetwork();
    return LevelNetwork(kMany).secondsToRaiseNetwork() / tenth;
}
