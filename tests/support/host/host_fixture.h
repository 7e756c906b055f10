#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/host/host_context.h"
#include "tests/support/folders.h"

/// Gives each test a host of its own, without a drawing. Drive C:, the registry and temporary
/// files lie in a folder that goes with the test. Link `host_test_support`.
class HostFixture : public testing::Test {
protected:
    HostFixture();
    ~HostFixture() override;

    HostContext& context() { return *context_; }
    /// Ends the host and starts a new one, as a new process would. Files and registry stay.
    void restartHost();

    /// The native folder behind "C:\".
    std::filesystem::path driveC() const { return scratch_ / "c"; }

    /// What the host has passed to `hostReport`, oldest first.
    std::vector<std::string>& reports() { return listener_.reports; }

private:
    struct Listener : HostObserver {
        void hostReported(std::string_view message) override { reports.emplace_back(message); }

        std::vector<std::string> reports;
    };

    TemporaryFolder scratch_;
    Listener listener_;
    std::unique_ptr<HostContext> context_;
};

/// A host whose working database is a new drawing without a document.
class DatabaseFixture : public HostFixture {
protected:
    DatabaseFixture() { acdbSetWorkingDatabase(&database); }

    AcDbDatabase database;
};

// These throw when the host refuses, which fails the test.

/// Appends a new entity to a block, by default to the working model space, and closes it.
AcDbObjectId appendEntity(std::unique_ptr<AcDbEntity> entity, AcDbObjectId block = {});

template <class Entity, class... Arguments>
AcDbObjectId appendNew(Arguments&&... arguments) {
    return appendEntity(std::make_unique<Entity>(std::forward<Arguments>(arguments)...));
}

/// A new layer, and a new block definition; by default in the working database.
AcDbObjectId makeLayer(std::string_view name, AcDbDatabase* database = acdbWorkingDatabase());
AcDbObjectId makeBlock(std::string_view name, AcDbDatabase* database = acdbWorkingDatabase());

void requireOk(Acad::ErrorStatus status);

/// `openForRead<AcDbLine>(id)->endPoint()`
template <class T = AcDbEntity>
AcDbObjectPointer<T> openForRead(AcDbObjectId id) {
    AcDbObjectPointer<T> object(id, AcDb::kForRead);
    requireOk(object.openStatus());
    return object;
}

template <class T = AcDbEntity>
AcDbObjectPointer<T> openForWrite(AcDbObjectId id) {
    AcDbObjectPointer<T> object(id, AcDb::kForWrite);
    requireOk(object.openStatus());
    return object;
}
