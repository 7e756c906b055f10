/*
 * Copies entities under matrices that their own class may be unable to follow. A round curve is
 * first tried as its own class, then rebuilt from the image of its conic. Other code can pass any
 * entity to the second function, which splits a curve that yields no copy and calls itself on each
 * part.
 */
#include "platform/host/database/entities/internal/pieces.h"

#include "platform/host/barrier.h"
#include "platform/host/database/entities/ellipse.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/database/entities/line.h"

Acad::ErrorStatus copyRoundCurve(const AcDbEntity& curve, const Conic& conic,
                                 const AcGeMatrix3d& matrix, std::unique_ptr<AcDbEntity>& copy) {
    // The qualified name bypasses overrides, so an override can call this function without
    // recursing.
    if (curve.AcDbEntity::getTransformedCopy(matrix, copy) == Acad::eOk) {
        return Acad::eOk;
    }
    const Conic image = conic.transformed(matrix);
    if (const std::optional<AcGeLineSeg3d> flat = image.flatImage()) {
        copy = pieceOf<AcDbLine>(curve, flat->startPoint(), flat->endPoint());
    } else {
        copy = pieceOf<AcDbEllipse>(curve, image);
    }
    return Acad::eOk;
}

Acad::ErrorStatus appendTransformed(const AcDbEntity& entity, const AcGeMatrix3d& matrix,
                                    AcDbEntitySet& pieces) {
    std::unique_ptr<AcDbEntity> copy;
    const Acad::ErrorStatus status =
        statusBehindBarrier(Callee::of(entity), "getTransformedCopy",
                            [&] { return entity.getTransformedCopy(matrix, copy); });
    if (status == Acad::eOk && copy) {
        pieces.push_back(std::move(copy));
        return Acad::eOk;
    }

    // A module's `explode` may have effects of its own, and a block may contain itself.
    AcDbEntitySet parts;
    if (!AcDbCurve::cast(&entity) || entity.explode(parts) != Acad::eOk) {
        // Success without a copy must not pass for success, so it becomes `eNotApplicable`.
        return status == Acad::eOk ? Acad::eNotApplicable : status;
    }
    for (const auto& part : parts) {
        if (const auto partStatus = appendTransformed(*part, matrix, pieces);
            partStatus != Acad::eOk) {
            // Copies of earlier parts stay in `pieces` when a later part fails.
            return partStatus;
        }
    }
    return Acad::eOk;
}
