/*
 * Wraps the host's runtime class test in short functions. The result is the same object under
 * another type, so it brings no ownership with it.
 */
#pragma once

// The object as one of that class; null for null and for an object of another class.

#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/face.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/meshes.h"

inline AcDbEntity* asEntity(AcRxObject* object) {
    // Null for database objects that are not graphical, such as layer records and dictionaries.
    return AcDbEntity::cast(object);
}

inline AcDbBlockReference* asBlockReference(AcRxObject* object) {
    // Also accepts an AcDbMInsertBlock, which derives from this class; where the two differ, ask
    // asMInsertBlock first.
    return AcDbBlockReference::cast(object);
}

inline AcDbMInsertBlock* asMInsertBlock(AcRxObject* object) {
    return AcDbMInsertBlock::cast(object);
}

inline AcDbArc* asArc(AcRxObject* object) {
    return AcDbArc::cast(object);
}

inline AcDbCircle* asCircle(AcRxObject* object) {
    // Null for an arc, as AcDbArc does not derive from AcDbCircle.
    return AcDbCircle::cast(object);
}

inline AcDbLine* asLine(AcRxObject* object) {
    return AcDbLine::cast(object);
}

inline AcDbFace* asFace(AcRxObject* object) {
    return AcDbFace::cast(object);
}

inline AcDbPolyFaceMesh* asPolyFaceMesh(AcRxObject* object) {
    return AcDbPolyFaceMesh::cast(object);
}

inline AcDbPolygonMesh* asPolygonMesh(AcRxObject* object) {
    return AcDbPolygonMesh::cast(object);
}
