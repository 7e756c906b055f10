#pragma once

#include <optional>

#include "platform/libraries/qgeom/model.h"
#include "platform/records/viewport_records.h"

/// How a model is looked at; at first from above.
struct ModelView {
    AcGeVector3d direction{0, 0, -1};  ///< From the eye into the drawing; a unit vector.
    AcGeVector3d up{0, 1, 0};          ///< A unit vector across the direction.
    int16_t setting = 0;               ///< Carried for the caller.
    int16_t cacheKey = 0;              ///< Carried for the caller.
};

/// A zero direction gives the plan. An up vector that is zero or lies along the direction becomes
/// world Z, or world Y when looking straight up or down.
ModelView gm_makeView(const AcGeVector3d& direction, const AcGeVector3d& up = {});

/// 0 to π.
double gm_angleToView(const AcGeVector3d& direction, const ModelView& view);

/// Appends the lines by which `source` is drawn or snapped in a view: its polylines, arcs and
/// circles, and of its surfaces the edges that are drawn and the silhouettes, shared edges once.
/// Whatever is invisible is left out. Nothing is flattened: the lines stay where they are in space.
void gm_project(gm_model& target, const gm_model& source, const ModelView& view);

/// Appends, as lines, where the smooth meshes of `source` turn away from the eye.
void gm_addSilhouettes(gm_model& target, const gm_model& source, const ModelView& view);

/// The object snaps that the library answers itself, under the host's numbers.
enum class ModelSnap { kEnd = 1, kCentre = 3, kQuadrant = 5, kNearest = 10 };

/// The point of that sort which, in the view, lies nearest to `pick`. Hidden and invisible lines
/// have none.
std::optional<AcGePoint3d> gm_snapPoint(const gm_model& model, ModelSnap mode,
                                        const AcGePoint3d& pick, const ModelView& view);

/// Hidden lines, with a gap and a shortest line of one unit.
inline constexpr HiddenLineBlock kAttachedBodyLines{98, 16, 1.0, 1.0};

/// Merges attached bodies into their host's model: stretches of the host's lines that lie inside
/// or behind the surfaces of such a body take the settings' line kind. The host's surfaces, and
/// lines that nothing covers, stay as they are; the attached bodies draw themselves.
class ModelMerge {
public:
    /// Both models are in world coordinates. `host` must outlive the merge.
    ModelMerge(gm_model& host, const ModelView& view,
               const HiddenLineBlock& settings = kAttachedBodyLines)
        : host_(host), view_(view), settings_(settings) {}

    /// Changes the host at once. False when none of its lines is left to be covered, so that the
    /// caller can stop.
    bool add(const gm_model& attached);

private:
    gm_model& host_;
    ModelView view_;
    HiddenLineBlock settings_;
};
