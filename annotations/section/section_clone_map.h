#pragma once

#include <map>
#include <memory>

#include "platform/host/database/object_id.h"

class AcDbIdMapping;

/// Remembers one deep clone until the copy is finished, so that section parts that were copied
/// with their section come to belong to its copy.
class SectionCloneMap {
public:
    explicit SectionCloneMap(const AcDbIdMapping& mapping);

    /// A part that was copied without its section keeps that. None of the clones may be open.
    void fixSectionParts() const;

private:
    std::map<AcDbObjectId, AcDbObjectId> cloneBySource_;
};

/// For the end of a deep clone. The module holds the record too, until the next one is made.
std::shared_ptr<SectionCloneMap> beginSectionCloneMap(const AcDbIdMapping& mapping);
