#pragma once

#include <vector>

#include "platform/libraries/duc/internal/fitting_arms.h"

namespace fitting {

/// What the series of a fitting say about its legs. The catalogue tells, or for a serie that the
/// open project does not know, the ports with which the fitting stands there now.
class SerieValues {
public:
    /// The record as it was asked, with those ports.
    explicit SerieValues(const FittingCalculationRecord& record);

    /// The radius of a bend's axis over its width.
    double bendRd(SizeTriple size) const;
    /// What the branch of that connection has beyond the other runs.
    double fitOnLength(int connection) const;

private:
    double legOf(const Arm& arm) const;

    const FittingCalculationRecord& record_;
    LegRules rules_;
    /// The ports as arms; none for a connection that has no port yet.
    std::vector<Arm> standing_;
};

}  // namespace fitting
