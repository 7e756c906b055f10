#pragma once

#include "platform/host/database/transaction_manager.h"
#include "store/open_guards.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

using namespace request;

/// At the height of the ducts.
inline AcGePoint3d high(double x, double y) {
    return {x, y, 2500};
}

/// Whatever a test has asked for, it must leave sound networks and no transaction.
class RequestFixture : public ProductFixture {
protected:
    void TearDown() override {
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        EXPECT_EQ(currentTransactionManager()->numActiveTransactions(), 0);
    }

    static AcDbObjectId id(const Handle& part) { return request::idOf(part); }

    /// The letters of all connectors, sorted.
    static std::string fittings() {
        std::string letters;
        for (const AcDbObjectId connector : network::connectors()) {
            letters += network::typeOf(connector);
        }
        std::ranges::sort(letters);
        return letters;
    }

    static Handle straightDuct(const AcGePoint3d& from, const AcGePoint3d& to) {
        return create(duct(spiro(250), at(from), at(to)));
    }
};

/// A duct comes down through a damper, turns east, feeds one terminal by a tee, is reduced and
/// turns down to another.
class SupplyAirFixture : public RequestFixture {
protected:
    const Handle inlet = straightDuct(high(500, 7500), high(500, 4000));
    const Handle main = create(duct(spiro(250), to(endOf(inlet)), at(high(5000, 4000))));
    const Handle reduced = create(duct(spiro(160), to(endOf(main)), at(high(7000, 4000))));
    const Handle farTerminal = create(terminal(160, high(7000, 1500), {0, -1, 0}));
    const Handle nearTerminal = create(terminal(125, high(2000, 1500), {0, -1, 0}));
    const Handle lastDuct = create(duct(spiro(160), to(endOf(reduced)), to(farTerminal)));
    const Handle branch = create(duct(spiro(125), on(main, high(2000, 4000)), to(nearTerminal)));
    const Handle inletDamper = create(damper(250, high(500, 6000), inlet));

    Handle openEnd() const { return read(inlet, "/part/connection[0]/connectedto"); }
};
