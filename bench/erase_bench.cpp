/*
 * Times the ERASE command on connected drawings: one duct among many, the whole network, and the
 * dampers of many separate ducts. The two fixtures build their drawing in the constructor, and
 * their methods erase and check that a chosen part is really gone. Undo brings the drawing back
 * between calls, so that each erase finds the same network.
 */
#include <stdexcept>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kMany = 100'000;

/// A connected drawing with one duct that zigzags: about that many runs and bends.
class NetworkToErase : public ProductFixture {
public:
    explicit NetworkToErase(int parts) {
        const std::vector<AcDbObjectId> ducts = zigzag(parts).runs;
        // A duct from the middle has neighbours on both sides and is not found at the start or the
        // end of a list.
        duct_ = ducts[ducts.size() / 2];
    }

    double secondsToEraseOneDuctAndUndo() const {
        // The undo is timed here as well, and leaves the drawing ready for the next call.
        return bestSeconds(50, [&] {
            erase("Handle " + duct_.handle().ascii());
            run("U");
        });
    }

    double secondsToEraseAll() const {
        return bestSeconds(
            3, [&] { erase("ALL"); },
            [&] {
                // Before the first call nothing is erased yet, and an undo would take back a part
                // of the building instead.
                if (duct_.isErased()) {
                    run("U");
                }
            });
    }

private:
    void TestBody() override {}

    void erase(const std::string& selection) const {
        run("ERASE " + selection + " \"\"");
        if (!duct_.isErased()) {
            throw std::runtime_error("the erase was refused");
        }
    }

    AcDbObjectId duct_;
};

/// A connected drawing with so many ducts. Each has a damper in the middle, and a grille that
/// stands off its wall, as an older release has left it.
class OldDucts : public ProductFixture {
public:
    explicit OldDucts(int count) {
        for (int number = 0; number < count; ++number) {
            const double y = 1000.0 * number;
            const network::Line line = network::runWithDamper({0, y, 0}, {2000, y, 0});
            const AcDbObjectId grille = network::grille(line.before, {500, y, 100});
            // The grille was placed at height 100; moving it to 110 leaves it 10 off the wall of
            // the duct.
            openForWrite<ZIRNPart>(grille)->setPosition({500, y, 110});
            last_ = line.component;
            // Each entry starts with a space, so the text can follow ERASE directly and one
            // command erases all the dampers.
            dampers_ += " Handle " + last_.handle().ascii();
        }
    }

    double secondsToEraseDampers() const {
        return bestSeconds(
            3,
            [&] {
                run("ERASE" + dampers_ + " \"\"");
                // The last damper of the selection answers for the others.
                if (!last_.isErased()) {
                    throw std::runtime_error("the erase was refused");
                }
            },
            [&] {
                if (last_.isErased()) {
                    run("U");
                }
            });
    }

private:
    void TestBody() override {}

    std::string dampers_;
    AcDbObjectId last_;
};

}  // namespace

// With 100,000 parts against 100, even a single pass through the drawing for each erase would show
// in the ratio.
BENCH_PROMISE(erase_one_duct_among_many, 2) {
    const double few = NetworkToErase(100).secondsToEraseOneDuctAndUndo();
    return NetworkToErase(kMany).secondsToEraseOneDuctAndUndo() / few;
}

BENCH_PROMISE(erase_ten_times_as_large_a_network, 15) {
    const double few = NetworkToErase(kMany / 10).secondsToEraseAll();
    return NetworkToErase(kMany).secondsToEraseAll() / few;
}

// Compares 1,000 with 10,000 ducts, a tenth of the sizes used for the network above.
BENCH_PROMISE(join_ten_times_the_old_ducts, 15) {
    const double few = OldDucts(kMany / 100).secondsToEraseDampers();
    return OldDucts(kMany / 10).secondsToEraseDampers() / few;
}
