#pragma once

#include <cstdint>
#include <span>
#include <string_view>

/// The first shape value of a part names its shape. The others follow as listed, in millimetres;
/// "-" is one that the shape does not use. X is the part's X direction, Z its direction.
namespace ShapeCode {

/// In line, twice as long as it is wide.
constexpr int16_t kPlain = 0;
/// In line: growth of the casing on every side, length.
constexpr int16_t kCasing = 130;
/// One port along X, one along Z: -, leg.
constexpr int16_t kRoundAngle = 132;
/// The same: height, width at port 1, width at port 0, leg, leg.
constexpr int16_t kRectangularAngle = 133;

/// A plenum with a plate below and a collar towards -X: plate length and depth; plenum length,
/// width and height; collar diameter and length; grille angle in hundredths of a degree.
constexpr int16_t kAirTerminal = 102;
/// A face whose port lies a collar length towards -X: width, height.
constexpr int16_t kRectangularGrille = 109;
/// The same: diameter.
constexpr int16_t kRoundGrille = 112;

/// Width, depth, height, -, wall distance, -, connection codes of flow and return.
constexpr int16_t kRadiator = 300;
/// One port below: width.
constexpr int16_t kTap = 601;
/// Two ports below, cold and hot: width.
constexpr int16_t kMixerTap = 602;
/// Diameter or side, height, size of the connection.
constexpr int16_t kRoundWell = 621;
constexpr int16_t kSquareWell = 622;
/// Two ports on the underside: width, height, depth.
constexpr int16_t kEquipment[] = {701, 703, 704, 705};
/// See Manifold.
constexpr int16_t kManifold = 710;

/// Round a duct: its diameter.
constexpr int16_t kRoundLabel = 6024;
/// On a side of a duct: width.
constexpr int16_t kRectangularLabel = 6041;
constexpr int16_t kOtherRectangularLabel = 6042;

}  // namespace ShapeCode

/// Where a radiator's shape values stand.
namespace RadiatorShape {
constexpr size_t kWidth = 1;
constexpr size_t kDepth = 2;
constexpr size_t kHeight = 3;
constexpr size_t kWallDistance = 5;
constexpr size_t kFlowConnection = 7;
constexpr size_t kReturnConnection = 8;
}  // namespace RadiatorShape

inline constexpr int kNoShapeField = -1;

/// The index of a named shape value, or kNoShapeField. The names: "D" diameter, "L" length,
/// "B" width, "H" height, "CL" collar length, "CLD" collar diameter, "CA" grille angle.
int util_getShapeFieldIndex(int shapeCode, std::string_view name);

int vylshape_collarlength_index(std::span<const int16_t> shape);
int vylshape_collardiameter_index(std::span<const int16_t> shape);
int vylshape_grilleangle_index(std::span<const int16_t> shape);
