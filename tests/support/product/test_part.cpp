/*
 * Files a part as the base's fields followed by a variable store, and builds a cube as its body.
 * The part's own values are copied into the store's variables on writing and taken back from them
 * on reading.
 */
#include "tests/support/product/test_part.h"

#include "drawing/styles/draw_traits_table.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/libraries/qgeom/building.h"

ACRX_DXF_DEFINE_MEMBERS(TestPart, ZIRNPart, "TESTPART", "Tests");

void TestPart::registerClass() {
    // The base class is registered before the derived one, and the hierarchy is built once both
    // are known.
    ZIRNPart::rxInit();
    rxInit();
    acrxBuildClassHierarchy();
}

TestPart::TestPart(char type, const AcGePoint3d& position) {
    setPartType(type);
    setPosition(position);
}

Acad::ErrorStatus TestPart::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    if (const Acad::ErrorStatus status = ZIRNPart::writeFields(filer, layout);
        status != Acad::eOk) {
        return status;
    }
    // Works on a copy, so writing leaves the part's `store` as it was.
    QVar2 filed = store;
    savePartVariables(filed);
    return filed.dwgOutFields(filer, encodingOf(layout));
}

Acad::ErrorStatus TestPart::dwgInFields(AcDbDwgFiler& filer) {
    if (const Acad::ErrorStatus status = ZIRNPart::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    // The base has to be read first: it stands first in the stream, and its format version decides
    // the encoding here.
    store.dwgInFields(filer, encodingOfVersion(formatVersion()));
    loadPartVariables(store);
    loadGuidFromVariable();
    // A failure while reading the store is reported only here, after the values were loaded.
    return filer.filerStatus();
}

void TestPart::buildBodyModel(gm_model& model, const ModelView& /*view*/,
                              const za2optionstype& options) const {
    // Recorded even when `hasBody` is false and no cube follows.
    bodiesBuilt.push_back(options);
    if (hasBody) {
        gm_addBox(model, LineKind::kOutline, position(), AcGeVector3d::kXAxis, AcGeVector3d::kZAxis,
                  kSide, kSide, kSide);
    }
}

void TestPart::fillDrawTraits(DrawTraitsTable& table) {
    for (const int kind : {LineKind::kOutline, LineKind::kAxis}) {
        table.setEntry(kind, layerId(), linetypeId(), AcDb::kColorByLayer, AcDb::kLnWtByLayer);
    }
}
