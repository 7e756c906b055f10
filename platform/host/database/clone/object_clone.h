#pragma once

#include <vector>

#include "platform/host/database/memory_filer.h"
#include "platform/host/database/object.h"

// The steps of a deep clone that concern one object.

/// Files into memory and notes the references that pass.
class CloneFiler : public AcDbMemoryFiler {
public:
    struct Reference {
        AcDb::ReferenceType type;
        AcDbObjectId target;
    };

    using AcDbMemoryFiler::AcDbMemoryFiler;

    const std::vector<Reference>& references() const { return references_; }

protected:
    Acad::ErrorStatus putId(AcDb::ReferenceType type, AcDbObjectId id) override;

private:
    std::vector<Reference> references_;
};

/// Has an object clone itself into `owner`, by the virtual that suits the mapping and behind the
/// barrier. The clone is closed afterwards.
Acad::ErrorStatus cloneInto(AcDbObjectId source, AcDbObjectId owner, AcDbIdMapping& mapping,
                            bool isPrimary);

/// Gives a dictionary its place in `owner` without any of its entries.
Acad::ErrorStatus cloneEmptyDictionary(AcDbObjectId source, AcDbObjectId owner,
                                       AcDbIdMapping& mapping);

/// Lets the clone's references name what the mapping has for their targets. The others stay,
/// unless they lead out of a destination that is not the source: those become null.
Acad::ErrorStatus translateReferences(AcDbObject& clone, const AcDbIdMapping& mapping);
