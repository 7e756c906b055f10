#pragma once

#include "drawing/product_entity.h"
#include "platform/host/database/entity.h"
#include "store/store_version.h"

/// The frame in which all annotation and section entities are filed and exploded. The host does not
/// know this class: to it, and in drawings, their parent is `AcDbEntity`.
class AnnotationBase : public AcDbEntity, public ProductEntity {
public:
    /// Only within the product's own explode commands.
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;

    // Readers and writers answer the first failure.
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const final;
    Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;
    /// `eMakeMeProxy` for a newer stream, and for an entity of another drawing that is to stay a
    /// proxy.
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) final;

    /// Unless a class says otherwise it has no DXF form.
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;

protected:
    /// What follows the host's fields. A failure is left in the filer.
    virtual void writeFields(AcDbDwgFiler& filer, StreamLayout layout) const = 0;
    /// Undo reads into the existing entity, so this replaces all that the entity holds.
    virtual Acad::ErrorStatus readFields(AcDbDwgFiler& filer) = 0;

    /// The host's groups and a subclass marker, without any data of the class.
    Acad::ErrorStatus writeDxfMarker(AcDbDxfFiler& filer, const AcRxClass& ofClass) const;
    /// Reads the host's groups. False when that fails, or no such marker follows them.
    bool readDxfMarker(AcDbDxfFiler& filer, const AcRxClass& ofClass);

private:
    Acad::ErrorStatus write(AcDbDwgFiler& filer, StreamLayout layout) const;
};
