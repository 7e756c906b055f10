/*
 * Builds requests as XML text and puts them to the exported `ITAV...` functions. Fragments are
 * joined by plain concatenation, and `element` wraps them until `part`, `stub`, `translation` or
 * `erasure` yields a whole request. Each `try...` function makes its call in UTF-16 and lets
 * `answerOf` fetch the last error straight afterwards. `create`, `createStub`, `write`, `read` and
 * `select` pass that answer through `textOf`, which throws on an error.
 */
#include "tests/support/product/requests.h"

#include <stdexcept>

#include "api/exports.h"
#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "platform/records/part_types.h"
#include "platform/windows/automation_string.h"
#include "platform/windows/text.h"

namespace request {
namespace {

Xml number(std::string_view path, int value) {
    return element(path, std::to_string(value));
}

std::string taken(char16_t* text) {
    // `owned` lives until the returned copy has been built, since locals are destroyed only after
    // that.
    const win::AutomationString owned(text);
    return wideToAstr(ustr(text));
}

/// Empty when there is no such element.
std::string contentOf(const Xml& xml, const std::string& name) {
    const std::size_t tag = xml.find('<' + name + '>');
    if (tag == xml.npos) {
        return {};
    }
    // The 2 stands for the brackets of the tag. In `<ErrorCode>12</ErrorCode>` the name has 9
    // characters, so the content starts at 11 and ends before the `<` at 13. Content that itself
    // starts with an element therefore comes out empty.
    const std::size_t start = tag + name.size() + 2;
    return xml.substr(start, xml.find('<', start) - start);
}

// The export runs while the argument `code` is evaluated, so the last error read here is the one
// it left. `std::stoi` throws on an empty text: the error text must hold an `ErrorCode` even after
// a success, as 0.
Answer answerOf(int code, char16_t* text = nullptr) {
    char16_t* described = nullptr;
    ITAVGetLastError(&described);
    const Xml error = taken(described);
    return {code, taken(text), std::stoi(contentOf(error, "ErrorCode")), contentOf(error, "Param")};
}

// Fits the exports that share the signature of `ITAVCreatePart`: one request in, one text out.
Answer ask(decltype(ITAVCreatePart) call, const Xml& request) {
    char16_t* text = nullptr;
    const int code = call(narrowToUstr(request).c_str(), &text, nullptr);
    return answerOf(code, text);
}

std::string textOf(const Answer& answer, const std::string& question) {
    // Either sign of failure is enough, so a call that returns 0 but leaves a last error throws
    // too.
    if (answer.code != 0 || answer.lastError != 0) {
        throw std::runtime_error(
            formatText("error %d (%s) for %s", answer.lastError, answer.parameter, question));
    }
    return answer.text;
}

}  // namespace

// Splits off the first name and recurses for the rest, so the last name in the path directly
// encloses the content. Content goes in unescaped: it may be XML itself, and a `<` or `&` meant as
// text must already be written as an entity.
Xml element(std::string_view path, const Xml& content) {
    const std::size_t slash = path.find('/');
    const std::string name(path.substr(0, slash));
    const Xml inside = slash == path.npos ? content : element(path.substr(slash + 1), content);
    return '<' + name + '>' + inside + "</" + name + '>';
}

Xml wcs(std::string_view path, const AcGePoint3d& point) {
    return element(path, element("WCS", wideToAstr(api::pointText(point))));
}

Xml inSystem(int id) {
    return number("System/ID", id);
}

Xml spiro(int diameter, int system) {
    return inSystem(system) + element("Serie/ID", "SPIRO") + number("Shape/ID", 0) +
           number("Diameter", diameter);
}

Xml rectangular(int width, int height, int system) {
    return inSystem(system) + element("Serie/ID", "RECT") + number("Shape/ID", 1) +
           number("Width", width) + number("Height", height);
}

Xml steelPipe(int nominalSize, int systemType) {
    constexpr int kHeating = 11;
    // `ID` and `Type` have to share one `System` element; adding the type to `inSystem` would
    // produce a second one.
    return element("System", number("ID", kHeating) + number("Type/ID", systemType)) +
           element("Serie/ID", "STEEL") + number("Shape/ID", 0) + number("Diameter", nominalSize);
}

Xml at(const AcGePoint3d& point) {
    return element("Connection", wcs("Position", point));
}

Xml to(const Handle& part) {
    return element("Connection/ConnectedTo", part);
}

// Part and point stand in the same `Connection`. Joining `to` and `at` instead would describe two
// connections.
Xml on(const Handle& part, const AcGePoint3d& point) {
    return element("Connection", element("ConnectedTo", part) + wcs("Position", point));
}

Xml product(std::string_view productClass, std::string_view userCode, std::string_view family,
            std::string_view key) {
    return element("ZPKClass/ID", Xml(productClass)) + element("Usercode", Xml(userCode)) +
           element("ProductFamilyKey", Xml(family)) + element("ProductKey", Xml(key));
}

// Several types become `ID` elements side by side in a single `Type`. The product follows after
// `</Part>` but still inside `CreatePart`, and an empty one adds nothing.
Xml part(const std::vector<int>& types, const Xml& content, const Xml& product) {
    Xml ids;
    for (const int type : types) {
        ids += number("ID", type);
    }
    return element("CreatePart", element("Part", element("Type", ids) + content) + product);
}

// The order of the ends matters, because `endOf` finds the end by its index.
Xml duct(const Xml& kind, const Xml& start, const Xml& end) {
    return part({PartType::kSegment}, kind + start + end);
}

// System 1 gives a supply air device, every other number an extract air device. The size appears
// only in the product key: 160 asks for `ATD-R-160`.
Xml terminal(int size, const AcGePoint3d& position, const AcGePoint3d& direction, int system) {
    return part({system == 1 ? PartType::kSupplyAirDevice : PartType::kExtractAirDevice},
                inSystem(system) + wcs("Position", position) + wcs("Direction", direction),
                product("ATD", "AT1", "ATD-R", formatText("ATD-R-%d", size)));
}

Xml damper(int size, const AcGePoint3d& position, const Handle& duct) {
    return part({PartType::kStopValve}, wcs("Position", position) + to(duct),
                product("DMP", "DA1", "DMP-R", formatText("DMP-R-%d", size)));
}

Xml radiator(const AcGePoint3d& centre) {
    // The first type is the one a supply air `terminal` has too; the second tells the radiator
    // apart. `valve` and `damper` share `kStopValve` in the same way.
    return part({PartType::kSupplyAirDevice, PartType::kRadiator},
                inSystem(11) + wcs("Position", centre),
                product("HHR", "RA1", "RAD22", "RAD22-1000-500"));
}

Xml valve(const AcGePoint3d& position, const Handle& pipe) {
    return part({PartType::kStopValve, PartType::kRadiatorValve},
                wcs("Position", position) + to(pipe), product("HVR", "RV1", "RVK", "RVK-15"));
}

Xml translation(const std::string& handles, const AcGePoint3d& offset) {
    // The move starts at the origin, so the offset can serve unchanged as the target position.
    return element("MovePart", element("PartList", handles) + wcs("FromPosition/Position", {}) +
                                   wcs("ToPosition/Position", offset));
}

Xml erasure(const std::string& handles) {
    return element("ErasePart/Partlist", handles);
}

Xml connection(const AcGePoint3d& point, const AcGePoint3d& direction, int diameter) {
    return element("Connection", wcs("Position", point) + wcs("Direction", direction) +
                                     wcs("Normal", {0, 0, 1}) + number("Shape/ID", 0) +
                                     number("Diameter", diameter));
}

// `connections` may be several results of `connection` in a row, which all go into one
// `Connections`. `values` become direct children of the request, beside the function and the
// system.
Xml stub(std::string_view function, int system, const Xml& connections, const Xml& values) {
    return element("CreateConnectionStub", element("Function/Name", Xml(function)) +
                                               inSystem(system) + values +
                                               element("Connections", connections));
}

Xml flowAndPressureDrop(const std::string& flow, const std::string& pressureDrop) {
    return element("Qv_set/ls", flow) + element("dp_set/Pa", pressureDrop);
}

Answer tryCreateStub(const Xml& request) {
    return ask(ITAVCreateConnectionStub, request);
}

Answer tryManageProducts(const Xml& request) {
    return answerOf(ITAVManageProductData(narrowToUstr(request).c_str(), nullptr));
}

Answer tryRead(const Handle& part, const std::string& path) {
    char16_t* text = nullptr;
    // The converted texts are temporaries that last until the end of this whole statement, so
    // their `c_str()` pointers hold during the call.
    const int code =
        ITAVGetPartAtt(narrowToUstr(part).c_str(), narrowToUstr(path).c_str(), &text, nullptr);
    return answerOf(code, text);
}

Answer tryWrite(const Handle& part, const std::string& path, const std::string& value) {
    return answerOf(ITAVSetPartAtt(narrowToUstr(part).c_str(), narrowToUstr(path).c_str(),
                                   narrowToUstr(value).c_str(), nullptr));
}

Answer tryCreate(const Xml& request) {
    return ask(ITAVCreatePart, request);
}

Answer trySelect(const Xml& request) {
    return ask(ITAVSelectPart, request);
}

Answer tryMove(const Xml& request) {
    return answerOf(ITAVMovePart(narrowToUstr(request).c_str(), nullptr));
}

Answer tryErase(const Xml& request) {
    return answerOf(ITAVErasePart(narrowToUstr(request).c_str(), nullptr));
}

Handle create(const Xml& request) {
    return textOf(tryCreate(request), request);
}

Handle createStub(const Xml& request) {
    return textOf(tryCreateStub(request), request);
}

void write(const Handle& part, const std::string& path, const std::string& value) {
    // The returned text is of no interest; `textOf` is called for its exception.
    textOf(tryWrite(part, path, value), path);
}

void fillBuffer(int number, std::string_view bytes) {
    ustr hexadecimal;
    // As `unsigned char`, a byte such as E4 gives the two digits `E4`; a negative `char` would be
    // widened with its sign to `FFFFFFE4`.
    for (const unsigned char byte : bytes) {
        hexadecimal += formatText(u"%02X", byte);
    }
    // The size counts bytes, not digits: the bytes 41 E4 are sent as `41E4` with size 2.
    ITAVSetBinVariableSize(number, static_cast<std::int32_t>(bytes.size()), nullptr);
    textOf(answerOf(ITAVSetBinVariableData(number, 0, hexadecimal.c_str(), nullptr)), "a buffer");
}

std::vector<Handle> select(const Xml& request) {
    std::vector<Handle> handles;
    // Kept in a variable because the words in the loop are views into it.
    const ustr answer = narrowToUstr(textOf(trySelect(request), request));
    for (const std::u16string_view handle : win::splitWords(answer)) {
        handles.push_back(wideToAstr(handle));
    }
    return handles;
}

std::string read(const Handle& part, const std::string& path) {
    return textOf(tryRead(part, path), path);
}

Handle endOf(const Handle& duct) {
    // `duct` writes the end as the second connection, which has index 1 here.
    return read(duct, "/part/connection[1]/connectedto");
}

// Does not go through `answerOf`, so no last error is looked at.
AcDbObjectId idOf(const Handle& part) {
    return api::idOfHandleText(narrowToUstr(part));
}

}  // namespace request
