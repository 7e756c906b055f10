/*
 * Runs tests against the loaded product modules and takes them through host restarts. The
 * constructor loads the modules and the destructor ends with a host without them. Every restart
 * first reports failed dialog scripts, then ends the host, and then clears the libraries' state,
 * which would otherwise carry over within the one test process.
 */
#include "tests/support/product/product_fixture.h"

#include <stdexcept>

#include "platform/host/editor/command_line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"
#include "platform/windows/ui/user.h"

namespace {

constexpr char kComServer[] = "ZirnComSrv.dll";

void expectSoundScripts() {
    for (const std::string& failure : win::scriptFailures()) {
        // A non-fatal failure, so all the scripts are reported and the destructor can call this
        // without a throw.
        ADD_FAILURE() << failure;
    }
}

void resetLibraries() {
    // Windows counts the loads of a module, so it is freed until no module of that name is left.
    while (win::freeLibrary(win::moduleByName(kComServer))) {}
    Catalogue::close();
    warn_reset();
    LibraryDialogScript::clear();
}

std::string quoted(std::string_view path) {
    return '"' + std::string(path) + '"';
}

}  // namespace

LoadedProductFixture::LoadedProductFixture() {
    loadProduct();
}

LoadedProductFixture::~LoadedProductFixture() {
    restartWithoutProduct();
}

void LoadedProductFixture::loadProduct() {
    win::loadLibrary(kComServer);
    for (const char* module : {"QMCommon17.arx", kMainModule, "ZirnConnect.arx"}) {
        if (!acrxDynamicLinker()->loadModule(module)) {
            throw std::runtime_error(takePrintedText());
        }
    }
}

void LoadedProductFixture::connect(std::string_view drawingPath, const AcGePoint3d& floorOrigin,
                                   const AcGeVector3d& xDirection, std::string_view projectFile) {
    win::createFolder(win::folderOf(drawingPath));
    requireOk(acDocManager()->saveDocument(curDoc(), drawingPath));
    // Seventeen significant digits bring each double back unchanged from the command text. The
    // line break ends ZIRNCONNECT's input, so that QSAVE runs as the next command.
    run(formatText("ZIRNCONNECT %s 1 %.17g,%.17g,%.17g %.17g,%.17g,%.17g\nQSAVE",
                   quoted(projectFile), floorOrigin.x, floorOrigin.y, floorOrigin.z, xDirection.x,
                   xDirection.y, xDirection.z));
}

void LoadedProductFixture::restartWithoutProduct() {
    expectSoundScripts();
    restartHost();
    resetLibraries();
}

std::string LoadedProductFixture::restartAndOpen(std::string_view path) {
    restartWithoutProduct();
    loadProduct();
    return run("OPEN " + quoted(path));
}

std::string LoadedProductFixture::saveAndRestart() {
    // A copy of the name, because the document is gone once the host restarts.
    const std::string path = curDoc()->fileName();
    run("QSAVE");
    return restartAndOpen(path);
}

AcDbObjectId LoadedProductFixture::idOf(AcDbHandle handle) {
    AcDbObjectId id;
    // The returned status is not needed: an unknown handle leaves the id null.
    drawing().getAcDbObjectId(id, handle);
    return id;
}

std::vector<std::string> LoadedProductFixture::takeBoxes() {
    expectSoundScripts();
    std::vector<std::string> boxes = win::transcript();
    std::erase_if(boxes, [](const std::string& line) { return !line.starts_with("box "); });
    // Clears the whole transcript, so lines other than boxes are dropped as well.
    win::clearTranscript();
    return boxes;
}
