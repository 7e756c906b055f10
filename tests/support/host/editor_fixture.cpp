/*
 * Runs script lines in a host with one open document and hands back what they printed, turning an
 * unexpected outcome into an exception that carries the lines and the output.
 */
#include "tests/support/host/editor_fixture.h"

#include "platform/host/database/block_record.h"
#include "platform/host/editor/command_line.h"

#include <sstream>
#include <stdexcept>

namespace {

std::string runExpecting(bool success, std::string_view lines) {
    // Takes away what earlier commands printed, so that the answer holds the output of these lines
    // only.
    takePrintedText();
    const bool succeeded = runScriptText(lines).succeeded;
    std::string printed = takePrintedText();
    if (succeeded != success) {
        throw std::runtime_error(std::string(lines) +
                                 (succeeded ? "\nsucceeded:\n" : "\nfailed:\n") + printed);
    }
    return printed;
}

}  // namespace

EditorFixture::EditorFixture() {
    acDocManager()->newDocument();
}

std::string EditorFixture::run(std::string_view lines) {
    return runExpecting(true, lines);
}

std::string EditorFixture::runFailing(std::string_view lines) {
    return runExpecting(false, lines);
}

AcDbObjectIdArray EditorFixture::modelSpaceEntities() {
    return openForRead<AcDbBlockTableRecord>(drawing().modelSpaceId())->memberIds();
}

std::vector<std::string> linesOf(std::string_view text) {
    std::vector<std::string> lines;
    // The stream needs a string of its own, as a string_view can't be handed to it directly.
    std::istringstream stream{std::string(text)};
    for (std::string line; std::getline(stream, line);) {
        if (!line.empty()) {
            lines.push_back(line);
        }
    }
    return lines;
}
