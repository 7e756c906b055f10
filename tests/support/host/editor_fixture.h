#pragma once

#include "platform/host/editor/documents.h"
#include "platform/host/editor/script.h"
#include "tests/support/host/host_fixture.h"

#include <string>
#include <string_view>
#include <vector>

/// A host with one new drawing, and its command line. Lines are those of a script (docs/host.md).
class EditorFixture : public HostFixture {
protected:
    EditorFixture();

    /// Answers what the lines printed, without prompts. Throws when a command fails.
    static std::string run(std::string_view lines);
    /// For lines that must fail: answers what they printed, the failure last. Throws when they
    /// succeed.
    static std::string runFailing(std::string_view lines);

    /// The database of the current document.
    static AcDbDatabase& drawing() { return *curDoc()->database(); }
    /// What is not erased in its model space, in drawing order.
    static AcDbObjectIdArray modelSpaceEntities();
};

/// The lines of a text that are not empty.
std::vector<std::string> linesOf(std::string_view text);
