#pragma once

#include <vector>

#include "platform/host/database/entity.h"

/// Replaces objects of the product by references to blocks of plain entities that look the same, as
/// the current viewport shows them. One that does not explode stays, and so does one on a locked
/// layer, beside its replacement.
class ZirnExplode {
public:
    virtual ~ZirnExplode() = default;

    /// What the user selects.
    void run();
    /// All pathway objects of model space and their dimension lines, after two questions.
    void runScript();

private:
    struct Exploded {
        AcDbObjectId original;
        AcDbEntitySet createdEntities;
    };

    bool selectObjects();
    bool askOptions();
    void replaceObjects() const;
    std::vector<Exploded> explodeObjects() const;
    /// Answers the originals whose replacements are now in model space.
    static AcDbObjectIdArray postCreated(std::vector<Exploded> exploded);
    static void eraseOriginals(const AcDbObjectIdArray& ids);

    AcDbObjectIdArray sourceIds_;
    bool lineSpecificLayers_ = false;
    bool setZToZero_ = false;
};

/// ZIRNEXP and ZIRNEXPS.
void explodeCommand();
void explodeScriptCommand();
