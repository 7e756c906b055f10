#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

// What the editor's functions answer.
constexpr int RTNORM = 5100;
constexpr int RTERROR = -5001;
constexpr int RTCAN = -5002;
constexpr int RTKWORD = -5005;

// The types of a result buffer. DXF group codes serve as types too.
constexpr int RTNONE = 5000;
constexpr int RTREAL = 5001;
constexpr int RTPOINT = 5002;  ///< Two coordinates.
constexpr int RTSHORT = 5003;
constexpr int RTSTR = 5005;
constexpr int RTENAME = 5006;
constexpr int RT3DPOINT = 5009;
constexpr int RTLONG = 5010;

namespace AcDb {
constexpr int kDxfXdAsciiString = 1000;
constexpr int kDxfRegAppName = 1001;
}  // namespace AcDb

using ads_point = double[3];
/// The name of an entity or of a selection set.
using ads_name = std::int64_t[2];

/// One typed value of a chain. The buffers of a chain and their texts lie on the C heap.
struct resbuf {
    resbuf* rbnext;
    std::int16_t restype;
    union {
        ads_point rpoint;
        double rreal;
        std::int16_t rint;
        std::int32_t rlong;
        char* rstring;
        ads_name rlname;  ///< Of an entity: the value of its id, and 0.
    } resval;
};

/// Which member of `resval` a type uses.
enum class ResultKind { None, Text, Real, Point, Short, Long, Name };
ResultKind resultKindOf(int type);

/// A buffer of that type, otherwise zero.
resbuf* acutNewRb(int type);
/// Releases a whole chain with its texts. Null is allowed.
int acutRelRb(resbuf* chain);
/// A copy on the C heap, as `rstring` needs it.
char* acutNewString(std::string_view text);

struct ResultChainReleaser {
    void operator()(resbuf* chain) const { acutRelRb(chain); }
};
/// Owns a chain.
using ResultChain = std::unique_ptr<resbuf, ResultChainReleaser>;

struct ResultValue {
    int type;
    std::variant<int, double, std::string, AcGePoint2d, AcGePoint3d, AcDbObjectId> value;
};

/// `acutBuildList({{AcDb::kDxfRegAppName, "APP"}, {AcDb::kDxfXdAsciiString, text}})`
/// Null when a value does not suit its type.
ResultChain acutBuildList(std::initializer_list<ResultValue> values);

/// Builds a chain whose length is not known beforehand.
class ResultChainBuilder {
public:
    /// False, and nothing is added, when the value does not suit its type.
    bool add(const ResultValue& value);
    /// A zeroed buffer for the caller to fill.
    resbuf& addEmpty(int type);
    ResultChain take();

private:
    ResultChain first_;
    resbuf* last_ = nullptr;
};
