// Another application's equipment: stubs, a product of its own, and running indexes.

#include "platform/records/part_types.h"
#include "platform/records/system_types.h"
#include "platform/windows/files.h"
#include "tests/situations/site.h"
#include "tests/support/folders.h"

using namespace request;

namespace {

void standAirStubs(Site& site) {
    // The fan's connection and the start of the duct share this point. The fan faces along X and
    // the terminal back towards it, so the duct runs straight from X 1000 to 6500.
    const AcGePoint3d outlet = site.point(1000, 1500, 2500);
    site["fan"] = createStub(stub("FAN", 1, connection(outlet, site.direction(1, 0, 0), 200)));
    site["terminal"] =
        createStub(stub("TERMINALDEVICE", 1,
                        connection(site.point(6500, 1500, 2500), site.direction(-1, 0, 0), 200),
                        flowAndPressureDrop("40", "25")));
    site["duct"] = create(duct(spiro(200), on(site["fan"], outlet), to(site["terminal"])));
}

void standRadiator(Site& site) {
    constexpr int kHeating = 11;
    const AcGePoint3d east = site.direction(1, 0, 0);
    site["radiator"] =
        createStub(stub("RADIATOR", kHeating,
                        connection(site.point(2000, 100, 700), east, 15) +
                            connection(site.point(2000, 100, 300), east, 15),
                        flowAndPressureDrop("0.01", "2000") + element("P_heating/W", "1000")));
    // Starts level with the upper connection, at 700. No pipe is drawn to the lower one, at 300.
    create(duct(steelPipe(15, SystemType::kHeatingFlow), at(site.point(6000, 100, 700)),
                to(site["radiator"])));
}

void placeAddedProduct(Site& site) {
    win::writeFile("C:\\extra.zpk", readWholeFile(sourceFolder() / "examples/extra.zpk"));
    // The same product element goes into the request that adds it and into the part that uses it,
    // so the two cannot drift apart. The adding has to come first, as the part refers to the
    // product.
    const Xml square = product("ATD", "AT2", "ATD-S", "ATD-S-200");
    tryManageProducts(element("ManageProductData", element("Function/Name", "add") + square +
                                                       element("ZPK/Filename", "C:\\extra.zpk")));
    create(part(
        {PartType::kSupplyAirDevice},
        wcs("Position", site.point(2000, 5000, 2500)) + wcs("Direction", site.direction(1, 0, 0)),
        square));
}

void labelDuct(Site& site) {
    // A label lies along the UCS in which it is made.
    site.type("UCS 3point [0,0,0] [1000,0,0] [0,1000,0]");
    // The step that numbers the duct has to be played before this one, for the label is to show
    // that index.
    site.type(R"(ZIRNADDDIM H $duct "" [3000,1500,2500] [3500,2000,2500] "{TC}" 175 0 0 1 0 0 0)");
}

}  // namespace

// The steps share the handles kept in the site: a name stored by an early step, such as "duct", is
// what a later script means by $duct. Erasing the duct therefore comes last, after it has been
// numbered and labelled.
Steps standEquipment() {
    // The closure copies the pointer and not the text, so only string literals, which outlive the
    // steps, may be passed.
    const auto type = [](const char* lines) { return [=](Site& site) { site.type(lines); }; };
    return {
        {"stand a fan and a terminal", standAirStubs, kNeedsCatalogue},
        {"stand a radiator", standRadiator, kNeedsCatalogue},
        {"move the radiator",
         [](Site& site) { site.edit(R"(MOVE H $radiator "" [0,0,0] [500,0,0])"); }},
        {"place a product that was added", placeAddedProduct, kNeedsCatalogue},
        {"number the duct", type(R"(ITAV ri_objSetRI G1||1|TK|fan|1|7|3|0|0|0|0 $duct "")"),
         kNeedsCatalogue},
        {"label it with its index", labelDuct, kNeedsCatalogue},
        {"erase the duct", [](Site& site) { site.edit(R"(ERASE H $duct "")"); }, kNeedsCatalogue},
    };
}
