#pragma once

#include <gmock/gmock.h>

#include <functional>

#include "drawing/appending.h"
#include "drawing/coordinates/floor_frame.h"
#include "platform/host/editor/command_stack.h"
#include "project/database_record.h"
#include "store/data_object.h"
#include "tests/support/host/editor_fixture.h"
#include "tests/support/product/test_part.h"

/// A new drawing in a host that knows test parts and data records.
class PartFixture : public EditorFixture {
protected:
    PartFixture() {
        DataObject2::rxInit();
        TestPart::registerClass();
        acedRegCmds()->addCommand("TESTS", "EDIT", "EDIT", ACRX_CMD_MODAL, [] { edit_(); });
    }

    ~PartFixture() override {
        shutDownProjects();
        forgetFloorOrigins();
    }

    static AcDbObjectId place(char type = PartType::kFlowDamper, const AcGePoint3d& position = {}) {
        AcDbObjectId id;
        requireOk(appendToModelSpace(id, acdbNewObject<TestPart>(type, position).get()));
        return id;
    }

    static AcDbObjectPointer<TestPart> read(AcDbObjectId id) { return openForRead<TestPart>(id); }
    static AcDbObjectPointer<TestPart> write(AcDbObjectId id) { return openForWrite<TestPart>(id); }

    /// As one command of the host, which U takes back.
    static void command(std::function<void()> edit) {
        edit_ = std::move(edit);
        run("EDIT");
    }

    /// Saves, closes and opens the drawing, and answers the new id of an object.
    static AcDbObjectId reopened(AcDbObjectId id) {
        const AcDbHandle handle = id.handle();
        run("SAVEAS C:\\plan.dwg");
        destroyDatabaseRecord();
        run("CLOSE\nOPEN C:\\plan.dwg");
        return drawing().idOfHandle(handle);
    }

private:
    inline static std::function<void()> edit_;
};
