#pragma once

// What the libraries can ask of the main module through `util_partOperation`, and the buffer that
// each question takes. The size is that of the buffer's type; for a text, its room in characters.

#include <cstdint>
#include <vector>

#include "platform/host/geometry/point.h"
#include "platform/libraries/util/strings.h"

namespace PartOperation {

// A `gm_model`, which is taken for uninitialised and is the caller's to free.
constexpr int kProductGeometry = 10000;
constexpr int kFirstStoredModel = 10001;
constexpr int kSecondStoredModel = 10002;

constexpr int kSprinklerPort = 10003;  ///< `SprinklerPort`

// Wide texts.
constexpr int kProductName = 10004;
constexpr int kProductVariable = 10005;
constexpr int kDescriptionText = 10006;
constexpr int kSerieProductText = 10007;
constexpr int kMaterial = 10008;
constexpr int kStatusLayerVariable = 10018;

constexpr int kProductModel = 10009;  ///< `ProductModelRequest`

// A `dwptype`, which gets the ports that the part would have with it. The part stays as it is.
constexpr int kTryRecord = 10010;
constexpr int kTryRecordAgain = 10011;

constexpr int kPropertiesHandler = 10017;  ///< `PropertiesHandler`

// These need no part.
constexpr int kFlowNodesOfFile = 10012;     ///< `FlowNodeRequest`
constexpr int kFlowNodesOfDrawing = 10013;  ///< `FlowNodeRequest`; its file does not count.
constexpr int kTextStyles = 10014;          ///< `std::vector<ustr>`
constexpr int kProjectNameOfFile = 10015;   ///< `ProjectNameRequest`
constexpr int kDrawingFileName = 10016;     ///< A wide text.

}  // namespace PartOperation

namespace PartOperationResult {
constexpr int kOk = 0;
constexpr int kNoProjectName = 1;
constexpr int kBadBuffer = -1;
constexpr int kNoSuchPart = -2;  ///< Also one of another kind, or one that cannot be written to.
constexpr int kUnknownOperation = -4;
constexpr int kCannotOpen = -5;
constexpr int kBadModelBuffer = -10;
}  // namespace PartOperationResult

/// In world coordinates.
struct SprinklerPort {
    AcGePoint3d point;
    AcGeVector3d direction;
    AcGeVector3d normal;
    AcGePoint3d position;
    AcGeVector3d xDirection;
};
static_assert(sizeof(SprinklerPort) == 120);

/// Who shows the properties of a custom part.
struct PropertiesHandler {
    char16_t module[260];
    char16_t function[260];
};
static_assert(sizeof(PropertiesHandler) == 1040);

struct FlowNodeRequest {
    struct Node {
        astr handle;
        std::int32_t nodeId = 0;
        int nodeType = 0;
        int systemId = 0;
        AcGePoint3d position;  ///< In the floor coordinates of its drawing.
        ustr destination;      ///< As stored.
    };

    ustr drawingFile;
    std::vector<Node> nodes;
};

struct ProjectNameRequest {
    ustr drawingFile;
    ustr projectName;
};
