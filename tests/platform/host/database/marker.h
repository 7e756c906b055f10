#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/host/database/database_reactor.h"
#include "tests/support/host/host_fixture.h"

/// The smallest entity that a module could define, with switches that make its filing fail.
class Marker : public AcDbEntity {
public:
    ACRX_DECLARE_MEMBERS(Marker)

    explicit Marker(double radius = 10) : radius_(radius) {}

    double radius() const;
    void setRadius(double radius);

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

    bool writerThrows = false;
    /// A radius that the reader takes and then refuses.
    double refusedRadius = -1;
    mutable int timesWritten = 0;

private:
    double radius_;
};

inline double radiusOf(AcDbObjectId id) {
    return openForRead<Marker>(id)->radius();
}

inline void setRadius(AcDbObjectId id, double radius) {
    openForWrite<Marker>(id)->setRadius(radius);
}

/// Notes what happens to markers, a letter each: appended, modified, erased (x), un-erased.
class MarkerWatcher : public AcDbDatabaseReactor {
public:
    explicit MarkerWatcher(AcDbDatabase& database) : database_(database) {
        database.addReactor(this);
    }
    ~MarkerWatcher() override { database_.removeReactor(this); }

    void objectAppended(const AcDbDatabase*, const AcDbObject* object) override {
        note('a', object);
    }
    void objectOpenedForModify(const AcDbDatabase*, const AcDbObject* object) override {
        note('m', object);
    }
    void objectErased(const AcDbDatabase*, const AcDbObject* object, bool erased) override {
        note(erased ? 'x' : 'u', object);
    }

    std::string heard;
    std::function<void(const Marker&)> onEach;

private:
    void note(char letter, const AcDbObject* object);

    AcDbDatabase& database_;
};
