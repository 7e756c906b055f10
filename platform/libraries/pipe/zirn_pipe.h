#pragma once

// ZirnPipe: where pipes join a radiator, and how much water it holds.

#include <array>
#include <string_view>

#include "platform/records/port_records.h"

/// The places at which a pipe can join. A radiator's width lies along X, its height along Z.
namespace RadiatorConnectionCode {
constexpr int16_t kRightTop = 301;  ///< At the +X end, facing +X.
constexpr int16_t kRightBottom = 302;
constexpr int16_t kLeftTop = 303;  ///< At the -X end, facing -X.
constexpr int16_t kLeftBottom = 304;
constexpr int16_t kUnderLeft = 305;  ///< On the bottom edge, facing down.
constexpr int16_t kUnderRight = 306;
}  // namespace RadiatorConnectionCode

using RadiatorConnectionTable = std::array<RadiatorConnection, 72>;

/// The connections of a radiator whose centre is the origin. All radiators have the same six; the
/// other entries are not valid.
RadiatorConnectionTable pipe_radiatorConnections(double width, double height);

/// The place, counted from 1, that lies opposite a connection along the radiator; 0 when there is
/// none.
int pipe_mirroredPlace(int connectionCode);
/// 0 for an unknown place.
int16_t pipe_connectionCodeOfPlace(int place);

/// In litres, for a width and a height in metres; 0 unless the class is "HHR" or "WRD". The first
/// digit of a heating radiator's product code counts its panels.
double pipe_radiatorContentVolume(std::string_view productClass, std::string_view productCode,
                                  double width, double height);
