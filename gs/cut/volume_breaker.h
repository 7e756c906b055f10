#pragma once

#include "gs/chain/primitive.h"
#include "gs/cut/face_breaker.h"
#include "gs/cut/line_breaker.h"
#include "gs/cut/vertical_volume.h"

class GmModel;
class GmModelHolder;

/// The end of a draw chain that keeps what lies inside its prism, and writes it into a model.
/// Arcs and circles stay what they are unless they cross the skin.
class VolumeBreaker : public VerticalVolume, public GS::IPrimitive {
public:
    /// Throws "Invalid bounds" for a boundary of fewer than three points.
    VolumeBreaker(const AcGePoint3dArray& boundary, double bottom, double top);

    /// Must be set before anything is drawn. Each piece goes into the model held at that moment.
    void setModelHolder(GmModelHolder* holder) { modelHolder_ = holder; }

    void polyline(const AcGePoint3dArray& points) override;
    void arc(const AcGeCircArc3d& arc) override;
    void circle(const AcGeCircArc3d& circle) override;
    /// Never throws: a face that cannot be cut is left out.
    void face(const AcGePoint3dArray& points, const EdgeFlagMap* flags) override;

private:
    /// Drops a curve that lies outside and cuts one that crosses. False: it lies wholly inside.
    bool handleCurve(const AcGeCurve3d& curve);
    GmModel& model() const;

    LineBreaker lineBreaker_;
    FaceBreaker faceBreaker_;
    GmModelHolder* modelHolder_ = nullptr;
};

/// Keeps the parts of faces that lie inside a boundary, at any height, and nothing else.
class FacesOnlyBreaker : public VolumeBreaker {
public:
    explicit FacesOnlyBreaker(const AcGePoint3dArray& boundary)
        : VolumeBreaker(boundary, -kNoLevel, kNoLevel) {}

    void polyline(const AcGePoint3dArray&) override {}
    void arc(const AcGeCircArc3d&) override {}
    void circle(const AcGeCircArc3d&) override {}

private:
    static constexpr double kNoLevel = 1e99;
};
