#pragma once

// Builds and asks as a sibling module does: through the programming interface alone. Parts are
// handles, and requests are XML texts that a test may also write itself.
//
//     const Handle main = create(duct(spiro(250), at({0, 0, 0}), at({3000, 0, 0})));
//     create(duct(spiro(160), on(main, {1500, 0, 0}), at({1500, 1000, 0})));

#include <string>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

namespace request {

using Handle = std::string;
using Xml = std::string;

// Pieces of requests.

/// `element("Type/ID", "68")` is `<Type><ID>68</ID></Type>`.
Xml element(std::string_view path, const Xml& content);
Xml wcs(std::string_view path, const AcGePoint3d& point);
Xml inSystem(int id);

// What a run is made of, with its system.
Xml spiro(int diameter, int system = 1);
Xml rectangular(int width, int height, int system = 1);
Xml steelPipe(int nominalSize, int systemType);

// Its ends.
Xml at(const AcGePoint3d& point);
Xml to(const Handle& part);
Xml on(const Handle& part, const AcGePoint3d& point);

// Whole requests. Products are those of the minimal set.

/// The elements beside `<Part>` that name a product.
Xml product(std::string_view productClass, std::string_view userCode, std::string_view family,
            std::string_view key);
/// Each type is an `<ID>`.
Xml part(const std::vector<int>& types, const Xml& content, const Xml& product = {});
Xml duct(const Xml& kind, const Xml& start, const Xml& end);
/// For supply air, or in another system for extract air. It points away from its duct.
Xml terminal(int size, const AcGePoint3d& position, const AcGePoint3d& direction, int system = 1);
Xml damper(int size, const AcGePoint3d& position, const Handle& duct);
/// 1000 by 500 along X, in the heating system. Both ports lie at its right side, the flow 200 above
/// its centre and the return 200 below.
Xml radiator(const AcGePoint3d& centre);
/// Of DN 15.
Xml valve(const AcGePoint3d& position, const Handle& pipe);
Xml translation(const std::string& handles, const AcGePoint3d& offset);
Xml erasure(const std::string& handles);

/// A round connection of a stub, whose normal is Z.
Xml connection(const AcGePoint3d& point, const AcGePoint3d& direction, int diameter);
Xml stub(std::string_view function, int system, const Xml& connections, const Xml& values = {});
/// The values that a terminal device or a radiator must have: in l/s and Pa.
Xml flowAndPressureDrop(const std::string& flow, const std::string& pressureDrop);

// Calls.

struct Answer {
    int code = 0;
    std::string text;
    /// The last error after the call.
    int lastError = 0;
    std::string parameter;
};

Answer tryCreate(const Xml& request);
Answer tryCreateStub(const Xml& request);
Answer tryManageProducts(const Xml& request);
Answer tryRead(const Handle& part, const std::string& path);
Answer tryWrite(const Handle& part, const std::string& path, const std::string& value);
Answer trySelect(const Xml& request);
Answer tryMove(const Xml& request);
Answer tryErase(const Xml& request);

// These throw unless code and last error are 0.
Handle create(const Xml& request);
Handle createStub(const Xml& request);
void write(const Handle& part, const std::string& path, const std::string& value);
/// Puts the bytes into the byte buffer of that number.
void fillBuffer(int number, std::string_view bytes);
std::vector<Handle> select(const Xml& request);
std::string read(const Handle& part, const std::string& path);

/// What the end of a duct is connected to: its open end, from which the next duct goes on.
Handle endOf(const Handle& duct);
AcDbObjectId idOf(const Handle& part);

}  // namespace request
