#pragma once

#include "platform/host/classes/rx_object.h"

class AcDbDatabase;
class AcDbObject;

/// Hears what happens to the objects of a database. During a call the object can be read.
class AcDbDatabaseReactor : public AcRxObject {
public:
    virtual void objectAppended(const AcDbDatabase* /*database*/, const AcDbObject* /*object*/) {}
    /// Once for each open for write, direct or through a transaction, before anything changes.
    virtual void objectOpenedForModify(const AcDbDatabase* /*database*/,
                                       const AcDbObject* /*object*/) {}
    /// After the change; also from undo and redo, but not from an aborted transaction.
    virtual void objectErased(const AcDbDatabase* /*database*/, const AcDbObject* /*object*/,
                              bool /*erased*/) {}
};
