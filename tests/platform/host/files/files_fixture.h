#pragma once

#include <gmock/gmock.h>

#include "platform/host/database/entities/line.h"
#include "platform/host/editor/documents.h"
#include "tests/modules/host_test/host_test.h"
#include "tests/support/host/host_fixture.h"
#include "tests/support/host/stored_drawing.h"

constexpr std::string_view kPlan = "C:\\plan.dwg";
constexpr std::string_view kOther = "C:\\other.dwg";

/// A host with the test module and a new drawing.
class FilesFixture : public HostFixture {
protected:
    FilesFixture();

    void loadModule();
    /// Ends the host, starts a new one and opens the file.
    void reopen(std::string_view path, bool withModule = true);

    AcDbDatabase& drawing() { return *curDoc()->database(); }
    AcDbObjectId byHandle(AcDbHandle handle) { return drawing().idOfHandle(handle); }
    void save(std::string_view path);

    /// Throws when a command fails.
    void run(const std::string& script);
    bool fails(const std::string& script);
    /// What has appeared on the command line since the last call.
    std::string printed();
    /// The transcript's lines since the last call, without those about tables and appends.
    std::vector<std::string> events();
};

AcDbObjectId addNode(TstNode::Fields fields, AcDbObjectId block = {});
TstNode::Fields fieldsOf(AcDbObjectId node);
AcDbObjectIdArray modelOf(const AcDbDatabase& database);
/// The answer to a selection prompt, with the closing Enter.
std::string selecting(std::initializer_list<AcDbObjectId> ids);
std::string bytesOfFile(std::string_view path);
