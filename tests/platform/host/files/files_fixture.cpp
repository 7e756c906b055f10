/*
 * Starts a host with the test module and an empty document, and gives the file tests their means
 * to run scripts, save, restart and look at the results. Command line text and transcript lines
 * are handed out once and then gone, so a test can call printed() or events() just to drop what
 * came before the step it checks.
 */
#include "tests/platform/host/files/files_fixture.h"

#include "platform/host/database/clone/write_block.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/script.h"
#include "platform/windows/files.h"

FilesFixture::FilesFixture() {
    loadModule();
    acDocManager()->newDocument();
}

void FilesFixture::loadModule() {
    if (!acrxDynamicLinker()->loadModule(kHostTestModule)) {
        throw std::runtime_error(printed());
    }
}

// Ids from before the restart are of no use afterwards; tests keep handles and look them up with
// byHandle(). The module has to be loaded before the file is opened if its objects are to be read
// as their own classes and not as proxies.
void FilesFixture::reopen(std::string_view path, bool withModule) {
    restartHost();
    if (withModule) {
        loadModule();
    }
    requireOk(acDocManager()->openDocument(path));
}

void FilesFixture::save(std::string_view path) {
    requireOk(acDocManager()->saveDocument(curDoc(), path));
}

void FilesFixture::run(const std::string& script) {
    if (fails(script)) {
        throw std::runtime_error(printed());
    }
}

bool FilesFixture::fails(const std::string& script) {
    return !runScriptText(script);
}

std::string FilesFixture::printed() {
    return editorState().console.takePrinted();
}

std::vector<std::string> FilesFixture::events() {
    std::vector<std::string> lines = std::exchange(hostTest().transcript, {});
    std::erase_if(lines, [](const std::string& line) {
        return line.starts_with("objectAppended") || line.find(" AcDb") != std::string::npos;
    });
    return lines;
}

AcDbObjectId addNode(TstNode::Fields fields, AcDbObjectId block) {
    return appendEntity(std::make_unique<TstNode>(std::move(fields)), block);
}

TstNode::Fields fieldsOf(AcDbObjectId node) {
    return openForRead<TstNode>(node)->fields();
}

AcDbObjectIdArray modelOf(const AcDbDatabase& database) {
    return entitiesOfBlock(database.modelSpaceId());
}

std::string selecting(std::initializer_list<AcDbObjectId> ids) {
    std::string answer;
    for (const AcDbObjectId id : ids) {
        // Two ids with the handles 2A and 2B give ' H 2A H 2B "" '. The blanks at both ends let
        // callers join it directly to a command name and further input.
        answer += " H " + id.handle().ascii();
    }
    return answer + " \"\" ";
}

std::string bytesOfFile(std::string_view path) {
    return win::readFile(path).value();
}
