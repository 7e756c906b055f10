#pragma once

/// How near two things must be to count as the same.
class AcGeTol {
public:
    static constexpr double kDefault = 1e-10;

    constexpr AcGeTol() = default;
    constexpr explicit AcGeTol(double both) : point_(both), vector_(both) {}
    constexpr AcGeTol(double point, double vector) : point_(point), vector_(vector) {}

    /// The greatest distance between equal points.
    constexpr double equalPoint() const { return point_; }
    /// The greatest length of the difference between equal vectors or directions.
    constexpr double equalVector() const { return vector_; }

    constexpr void setEqualVector(double value) { vector_ = value; }

private:
    double point_ = kDefault;
    double vector_ = kDefault;
};

struct AcGeContext {
    /// Used by every test that is not given a tolerance of its own.
    static AcGeTol gTol;
};

/// Replaces the global tolerance until the end of the scope.
class ScopedGlobalTolerance {
public:
    explicit ScopedGlobalTolerance(const AcGeTol& tolerance) : previous_(AcGeContext::gTol) {
        AcGeContext::gTol = tolerance;
    }
    ~ScopedGlobalTolerance() { AcGeContext::gTol = previous_; }

    ScopedGlobalTolerance(const ScopedGlobalTolerance&) = delete;
    ScopedGlobalTolerance& operator=(const ScopedGlobalTolerance&) = delete;

private:
    AcGeTol previous_;
};
