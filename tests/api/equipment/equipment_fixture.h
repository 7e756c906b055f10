/*
 * Gives the equipment tests short calls to place parts in model space, read and write their
 * attributes by path, and run exports through the ITAV command. Parts made by request return their
 * handle directly; those made by a typed command are fetched with last(), which takes the last
 * entity of model space and so must follow the command at once. Failures come back as values (a
 * code, an "error" text or "nothing"), so that a test can compare them like results.
 */
#pragma once

#include "tests/api/requests/request_fixture.h"

/// In place of a handle, for the attributes of project and drawing.
inline const Handle kNoPart = "0";

class EquipmentFixture : public RequestFixture {
protected:
    /// The value; after a failure, "error" and the code.
    static std::string get(const Handle& part, const std::string& path) {
        const Answer answer = tryRead(part, path);
        return answer.code == 0 ? answer.text : "error " + std::to_string(answer.code);
    }

    static int set(const Handle& part, const std::string& path, const std::string& value) {
        return tryWrite(part, path, value).code;
    }

    using Readings = std::vector<std::pair<std::string, std::string>>;
    static void expectReadings(const Handle& part, const Readings& readings,
                               const std::string& prefix = {}) {
        // Prefix and path are joined without a separator: "/part/runningindex/" and "index" give
        // "/part/runningindex/index".
        for (const auto& [path, value] : readings) {
            EXPECT_EQ(get(part, prefix + path), value) << prefix << path;
        }
    }

    /// What ITAV prints behind the export's name.
    static std::string itav(const std::string& name, const std::string& inputs = {}) {
        for (const std::string& line : linesOf(run("ITAV " + name + ' ' + inputs))) {
            if (line.starts_with(name)) {
                // Cuts the name and the blank behind it, so "ri_objSetRI 0" gives "0". The
                // std::min keeps substr in range when the line holds the name alone, which gives
                // an empty text.
                return line.substr(std::min(name.size() + 1, line.size()));
            }
        }
        return "nothing";
    }

    static Handle last() { return modelSpaceEntities().last().handle().ascii(); }

    // By default the fan looks along +x from x 1000 and terminalStub() along -x from x 6500, both
    // at y 1500 with size 200, so the two face each other.
    static Handle fan(const AcGePoint3d& at = high(1000, 1500), const Xml& values = {}) {
        return createStub(stub("FAN", 1, connection(at, {1, 0, 0}, 200), values));
    }
    static Handle terminalStub(const AcGePoint3d& at = high(6500, 1500), int system = 1) {
        return createStub(stub("TERMINALDEVICE", system, connection(at, {-1, 0, 0}, 200),
                               flowAndPressureDrop("40", "25")));
    }
    static Xml flowAndReturn() {
        return connection({2000, 100, 700}, {1, 0, 0}, 15) +
               connection({2000, 100, 300}, {1, 0, 0}, 15);
    }
    static Handle radiatorStub() {
        return createStub(
            stub("RADIATOR", 11, flowAndReturn(),
                 flowAndPressureDrop("0.01", "2000") + element("P_heating/W", "1000")));
    }
    // Runs 3000 along x. The default y puts it under the first point of label() and under picks at
    // 1000,4000.
    static Handle loneDuct(double y = 4000) {
        return create(duct(spiro(200), at(high(0, y)), at(high(3000, y))));
    }
    static Handle customPart() {
        return create(part({PartType::kCustom},
                           wcs("Position", {2000, 5000, 1000}) + wcs("Direction", {0, 1, 0})));
    }
    static Handle label(const Handle& part, const std::string& text) {
        // The raw string ends with the opening quote that the next literal closes, so that a text
        // with blanks stays one input.
        run("ZIRNADDDIM H " + part + R"( "" 1000,4000,2500 1500,4500,2500 ")" + text +
            "\" 175 0 0 1 0 0 0");
        return last();
    }
    static Handle line() {
        run(R"(LINE 0,0 100,0 "")");
        return last();
    }
    // Locks the whole layer, so other entities on it are locked too.
    static void lockLayerOf(const Handle& entity) {
        run("LAYER Lock " + openForRead<AcDbEntity>(id(entity))->layer() + " \"\"");
    }

    /// The model of a box whose length is a parameter, with connection point 7 on its front.
    static constexpr std::string_view kUnitModel =
        "korvex-model 1\nparameter L 800\nbox 0 0 0 L 400 300\n"
        "connection 7 2 0.5*L 0 50 1 0 0 0 0 1 200 200 0\n";

    /// The two records of a line, as a buffer takes them.
    static std::string lineRecords(double length) {
        std::string bytes;
        for (const GeometryRecord record :
             {GeometryRecord{ElementCode::kPolylineStart, 1, {0, 0, 0}},
              GeometryRecord{ElementCode::kPolylineEnd, 1, {length, 0, 0}}}) {
            bytes.append(bytesOfRecord(record).begin(), bytesOfRecord(record).end());
        }
        return bytes;
    }
};
