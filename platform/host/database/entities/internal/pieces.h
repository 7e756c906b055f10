#pragma once

#include "platform/host/database/entity.h"

struct Conic;

/// A new entity with the common properties of `model`.
template <class Entity, class... Arguments>
std::unique_ptr<Entity> pieceOf(const AcDbEntity& model, Arguments&&... arguments) {
    auto piece = std::make_unique<Entity>(std::forward<Arguments>(arguments)...);
    piece->setPropertiesFrom(model);
    return piece;
}

/// A transformed copy of a circle, arc or ellipse that has the shape `conic`: of its own class if
/// that will do, else an ellipse or a line.
Acad::ErrorStatus copyRoundCurve(const AcDbEntity& curve, const Conic& conic,
                                 const AcGeMatrix3d& matrix, std::unique_ptr<AcDbEntity>& copy);

/// Appends a transformed copy of the entity, or where there can be none, copies of its pieces.
Acad::ErrorStatus appendTransformed(const AcDbEntity& entity, const AcGeMatrix3d& matrix,
                                    AcDbEntitySet& pieces);
