/*
 * Describes a radiator's connections in its own coordinates, converts between connection codes and
 * places, and estimates its water content. The functions keep no state. Places are positions in
 * `kCodesByPlace` counted from 1, so the order of that list decides what both conversions answer.
 */
#include "platform/libraries/pipe/zirn_pipe.h"

#include "platform/libraries/frame/version_protocol.h"

// Both exported functions answer 20080500 when asked for that number and -20080500 for any other.
LIBRARY_VERSION(zirnpipe, kLibraryRelease)

namespace {

using namespace RadiatorConnectionCode;

/// On the corners themselves, a pipe from below would lie on the line of one from the side.
constexpr double kCornerDistance = 50;

// Per square metre of the radiator's front.
constexpr double kLitresPerPanel = 5.5;
constexpr double kLitresOfTowelRail = 12;

constexpr std::array kCodesByPlace{kRightTop,   kRightBottom, kLeftTop,
                                   kLeftBottom, kUnderLeft,   kUnderRight};

// A code outside the list would give 7, one past the last place, so callers pass listed codes.
int placeOf(int16_t code) {
    return static_cast<int>(std::ranges::find(kCodesByPlace, code) - kCodesByPlace.begin()) + 1;
}

/// From the centre to a connection near the edge.
double insetReach(double size) {
    // A quarter of the size takes over below 200, which keeps opposite connections apart: 1000
    // gives 450, and 100 gives 25 instead of 0.
    return size / 2 - std::min(kCornerDistance, size / 4);
}

// "22" gives 2 and "10" gives 1. Zeros are skipped, and a code without another digit counts as one
// panel.
int panelsOf(std::string_view productCode) {
    const size_t digit = productCode.find_first_of("123456789");
    return digit == std::string_view::npos ? 1 : productCode[digit] - '0';
}

}  // namespace

RadiatorConnectionTable pipe_radiatorConnections(double width, double height) {
    constexpr AcGeVector3d kRight = AcGeVector3d::kXAxis;
    constexpr AcGeVector3d kUp = AcGeVector3d::kZAxis;
    const double x = insetReach(width);
    const double z = insetReach(height);
    // For a width of 1000 and a height of 600, the right top connection is at (500, 0, 250) and
    // the one under the left end at (-450, 0, -300). Each first vector points away from the
    // radiator.
    return {{
        {kRightTop, 1, {width / 2, 0, z}, kRight, kUp},
        {kRightBottom, 1, {width / 2, 0, -z}, kRight, kUp},
        {kLeftTop, 1, {-width / 2, 0, z}, -kRight, kUp},
        {kLeftBottom, 1, {-width / 2, 0, -z}, -kRight, kUp},
        {kUnderLeft, 1, {-x, 0, -height / 2}, -kUp, kRight},
        {kUnderRight, 1, {x, 0, -height / 2}, -kUp, kRight},
    }};
}

// Left and right change places at the same height, so `kRightTop` gives 3, the place of
// `kLeftTop`. The two connections underneath have no opposite here.
int pipe_mirroredPlace(int connectionCode) {
    switch (connectionCode) {
        case kRightTop:
            return placeOf(kLeftTop);
        case kRightBottom:
            return placeOf(kLeftBottom);
        case kLeftTop:
            return placeOf(kRightTop);
        case kLeftBottom:
            return placeOf(kRightBottom);
        default:
            return 0;
    }
}

int16_t pipe_connectionCodeOfPlace(int place) {
    return place >= 1 && place <= std::ssize(kCodesByPlace) ? kCodesByPlace[place - 1] : 0;
}

double pipe_radiatorContentVolume(std::string_view productClass, std::string_view productCode,
                                  double width, double height) {
    // A negative size counts as zero and gives no volume. A front of 1 by 0.6 holds 6.6 litres as
    // "HHR" with two panels, and 7.2 as "WRD".
    const double front = std::max(width, 0.0) * std::max(height, 0.0);
    if (productClass == "HHR") {
        return front * panelsOf(productCode) * kLitresPerPanel;
    }
    return productClass == "WRD" ? front * kLitresOfTowelRail : 0;
}
