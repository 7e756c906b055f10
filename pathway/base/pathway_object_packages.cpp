// Packages: parts that are bought, moved and hidden together with a main part.

#include "pathway/base/pathway_object.h"

#include "platform/host/database/open_object.h"
#include "platform/libraries/qgeom/hiding.h"
#include "store/transaction.h"

namespace {

// Results of setPackageParts, negative to differ from its 0 for success.
constexpr int kOldMemberDoesNotOpen = -1;
constexpr int kNewMemberDoesNotOpen = -2;

}  // namespace

// The main part is known by its list of parts, the others by the id that leads to their main part.
// Either one is enough.
bool ZIRNPathwayObject::isInPackage() const {
    return variables().exists(Var::kPackageParts) || variables_.exists(Var::kPackageMainPart);
}

std::int32_t ZIRNPathwayObject::packageBehaviour() const {
    return variables().get(Var::kPackageBehaviour);
}

void ZIRNPathwayObject::setPackageBehaviour(std::int32_t behaviour) {
    writableVariables().set(Var::kPackageBehaviour, behaviour);
}

AcDbObjectId ZIRNPathwayObject::packageMainPart() const {
    return variables().get(Var::kPackageMainPart);
}

void ZIRNPathwayObject::setPackageMainPart(AcDbObjectId id) {
    writableVariables().setUnlessBlank(Var::kPackageMainPart, id);
}

// Replaces the contents of ids and returns their number. The list comes as stored, so it can hold
// erased parts, which livePackageParts leaves out.
int ZIRNPathwayObject::getPackageParts(AcDbObjectIdArray& ids) const {
    ids.clear();
    for (const AcDbObjectId id : variables().get(Var::kPackageParts)) {
        ids.append(id);
    }
    return ids.length();
}

// An id outlives the erasure of its object, so an erased main part is turned into the null id
// here.
AcDbObjectId ZIRNPathwayObject::livePackageMainPart() const {
    const AcDbObjectId mainPart = packageMainPart();
    return mainPart.isErased() ? AcDbObjectId() : mainPart;
}

// The object's own id is taken out and put at the end, so it occurs once and last whether or not
// the stored list has it. The filter runs after that and also drops the object itself when it has
// no id yet or is erased.
AcDbObjectIdArray ZIRNPathwayObject::livePackageParts() const {
    AcDbObjectIdArray ids;
    getPackageParts(ids);
    std::erase(ids, objectId());
    ids.append(objectId());
    std::erase_if(ids, [](AcDbObjectId id) { return id.isNull() || id.isErased(); });
    return ids;
}

// Makes this object the main part of the given ones. Example: if the list was A, B and becomes B,
// C, then A loses its main part, B loses it and gets it back, and C gets it. Returns 0, or a
// negative code if a part does not open, in which case no part has been changed.
int ZIRNPathwayObject::setPackageParts(const AcDbObjectIdArray& ids) {
    assertWriteEnabled();
    Transaction transaction;

    // All are opened before the first is changed.
    const auto open = [this](AcDbObjectId id, std::vector<ZIRNPathwayObject*>& members) {
        // The object itself is already open for write, so it is used directly and not opened a
        // second time.
        members.push_back(id == objectId() ? this : writeLive<ZIRNPathwayObject>(id));
        return members.back() != nullptr;
    };
    std::vector<ZIRNPathwayObject*> oldMembers;
    for (const AcDbObjectId id : variables_.get(Var::kPackageParts)) {
        // Old parts that are gone need no update and must not block the change. The new ones get
        // no such leave.
        if (!id.isNull() && !id.isErased() && !open(id, oldMembers)) {
            return kOldMemberDoesNotOpen;
        }
    }
    std::vector<ZIRNPathwayObject*> newMembers;
    for (const AcDbObjectId id : ids) {
        if (!open(id, newMembers)) {
            return kNewMemberDoesNotOpen;
        }
    }

    // The old parts are cleared before the new ones are set. The other way round, a part in both
    // lists would end up without a main part.
    for (ZIRNPathwayObject* member : oldMembers) {
        member->setPackageMainPart({});
    }
    for (ZIRNPathwayObject* member : newMembers) {
        member->setPackageMainPart(objectId());
    }
    variables_.set(Var::kPackageParts, {ids.begin(), ids.end()});
    // The main part points to itself even if the list lacks it, which lets packageCovers start
    // from packageMainPart() for it too.
    setPackageMainPart(objectId());
    transaction.commit();
    return 0;
}

// The other parts of the package, if the main part opens and its behaviour has the hiding bit;
// otherwise nothing. The behaviour is read from the main part, so a value set on another part has
// no effect here.
AcDbObjectIdArray ZIRNPathwayObject::packageCovers() const {
    const AcDbObjectPointer<ZIRNPathwayObject> mainPart{packageMainPart()};
    AcDbObjectIdArray covers;
    if (mainPart && (mainPart->packageBehaviour() & PackageBehaviour::kHideWithMainPart)) {
        for (const AcDbObjectId id : mainPart->variables().get(Var::kPackageParts)) {
            if (id != objectId()) {
                covers.append(id);
            }
        }
    }
    return covers;
}

void ZIRNPathwayObject::addPackageHideModels(gm_model& model, const ModelView& view,
                                             const za2optionstype& options) const {
    gm_empty(model);
    for (const AcDbObjectId id : packageCovers()) {
        if (const AcDbObjectPointer<ZIRNPart> member{id}; member) {
            member->buildViewModel(model, view, options);
        }
    }
}

// Hides the given lines behind the other parts of the package. Their surfaces are fed one part at
// a time, and finish() must follow the last.
void ZIRNPathwayObject::coverLines(gm_model& lines, const ModelView& view,
                                   const za2optionstype& options) const {
    const AcDbObjectIdArray covers = packageCovers();
    // Without covers the lines stay untouched and no test is set up.
    if (covers.isEmpty()) {
        return;
    }
    HideTest test(lines, view, kAttachedBodyLines);
    for (const AcDbObjectId id : covers) {
        if (const AcDbObjectPointer<ZIRNPart> member{id}; member) {
            GeometryModel surfaces;
            member->buildViewModel(surfaces, view, options);
            test.feed({surfaces, view}, CoverBond::kJoined);
        }
    }
    test.finish();
}
