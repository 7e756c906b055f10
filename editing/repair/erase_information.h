#pragma once

#include "editing/repair/id_list.h"
#include "project/edit_collectors.h"

/// Hears of the objects that a command erases, and makes the networks whole again when it ends.
class ZIRNEraseInformation : public IEraseCollector {
public:
    /// Ignored once `apply` has begun. An object that is not erased by then needs no repair.
    void recordObject(const AcDbObject& object) override;
    void markErased() override { hasErased_ = true; }
    bool hasErased() const override { return hasErased_; }
    AcDbObjectIdArray erased() const override;

    /// Repairs in one transaction. After false the recorded objects are still erased, nothing else
    /// has changed, and the caller is to `undoErase`. An erased floor origin comes back, unless
    /// `skipFloorOrigo`.
    bool apply(bool skipFloorOrigo) override;
    void undoErase() override;

private:
    bool recording_ = true;
    bool hasErased_ = false;
    IdList recorded_;
};

/// Erases again what OOPS brings back, since the networks have closed behind it.
class ZIRNOopsInformation : public IOopsCollector {
public:
    /// Takes only what is erased at this moment: a fitting that the repair has put back must stay.
    void recordObject(const AcDbObject& object) override;
    void apply() override;

private:
    bool recording_ = true;
    IdList revived_;
};
