#include "platform/libraries/pipe/zirn_pipe.h"
#include "tests/support/geometry_matchers.h"

namespace {

/// The other connections on the line of a pipe: how a mirrored radiator finds its new codes.
std::vector<int> codesInLineWith(const RadiatorConnection& own,
                                 const RadiatorConnectionTable& all) {
    std::vector<int> codes;
    for (const RadiatorConnection& other : all) {
        const AcGeVector3d offset = other.point.get() - own.point.get();
        if (other.valid != 0 && other.code != own.code &&
            offset.crossProduct(own.direction).lengthSqrd() < 1e-6) {
            codes.push_back(other.code);
        }
    }
    return codes;
}

TEST(Radiator, OnlySideConnectionsHaveAMirroredPartner) {
    const RadiatorConnectionTable table = pipe_radiatorConnections(600, 500);
    const std::vector<std::vector<int>> partners{{303}, {304}, {301}, {302}, {}, {}};

    for (size_t index = 0; index < partners.size(); ++index) {
        const int mirrored = pipe_connectionCodeOfPlace(pipe_mirroredPlace(table[index].code));
        EXPECT_EQ(codesInLineWith(table[index], table), partners[index]);
        EXPECT_EQ(mirrored, partners[index].empty() ? 0 : partners[index][0]);
    }
}

TEST(Radiator, ContentGrowsWithFrontAndPanels) {
    EXPECT_DOUBLE_EQ(pipe_radiatorContentVolume("HHR", "RAD22", 1.0, 0.5), 5.5);
    EXPECT_DOUBLE_EQ(pipe_radiatorContentVolume("HHR", "", 1.0, 0.5), 2.75);
    EXPECT_DOUBLE_EQ(pipe_radiatorContentVolume("WRD", "TOWEL", 0.5, 0.8), 4.8);
    EXPECT_EQ(pipe_radiatorContentVolume("", "RAD22", 1.0, 0.5), 0);
}

}  // namespace
