/*
 * Keeps a private copy of the project's current selection for a new part, so that edits stay in
 * the object. A fixed system type of 10 or more overrides the library's type for every system and
 * switches the serie look-up off. One instance serves the whole module: it is built at first use
 * and dropped by the unload step.
 */
#include "project/vyl_glob.h"

#include <optional>

#include "platform/host/editor/command_line.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/project.h"
#include "store/unload_step.h"

namespace {

/// The types below it are those of ductwork, which each system names for itself.
constexpr int kFirstFixedSystemType = 10;
constexpr int kNotFound = -1;

std::optional<VylGlob> shared;

}  // namespace

VylGlob::VylGlob(HWND parent) : parent_(parent) {
    takeCurrentSelection();
}

// Clears first, so that without a project nothing of the previous drawing's selection stays
// behind.
void VylGlob::takeCurrentSelection() {
    selection_ = {};
    statusId_ = 0;
    if (const ZIRNProject* project = ZIRNProject::ofDatabase()) {
        project->currentSelectionRecord(selection_, statusId_);
    }
}

bool VylGlob::isValid() const {
    const std::string name = selection_.serieCode.str();
    return selection_.serieSet != 0 && !name.empty() && ser_indexOfSystemName(name) != kNotFound;
}

bool VylGlob::hasFixedSystemType() const {
    return fixedSystemType_ >= kFirstFixedSystemType;
}

int VylGlob::systemTypeOf(int systemId) const {
    return hasFixedSystemType() ? fixedSystemType_ : ser_systemType(systemId);
}

int VylGlob::lookupSeries(int systemId) const {
    return hasFixedSystemType() ? kNotFound : ser_serieIndexOfSystem(systemId);
}

VyhGlob::VyhGlob() : VylGlob(adsw_acadMainWnd()) {
    if (ZIRNProject* project = ZIRNProject::ofDatabase()) {
        project->getKindOptions(kindOptions_, Discipline::kWater);
    }
}

bool VyhGlob::isValid() const {
    const SerieKind kind = ser_kindOfSystemType(systemTypeOf(systemId()));
    return ser_indexOfSerie(kind, currentSelection().serieCode.str()) < 0;
}

VylGlob& sharedVylGlob() {
    if (!shared) {
        shared.emplace(adsw_acadMainWnd());
    } else {
        // Only selection and status start anew. Text, toggle and fixed system type keep what an
        // earlier operation set.
        shared->takeCurrentSelection();
    }
    return *shared;
}

const UnloadStep dropAtUnload([] { shared.reset(); });
