#pragma once

#include "platform/host/geometry/point.h"
#include "project/project.h"
#include "tests/support/host/editor_fixture.h"

/// A host with a new drawing and the whole product, loaded through its entry. Beside it stand the
/// COM server, the common module and ZirnConnect. Link `product_test_support`.
///
/// Boxes and dialogs are in `win::transcript()`. A dialog script that went wrong fails the test.
class LoadedProductFixture : public EditorFixture {
protected:
    static constexpr char kMainModule[] = "ZovazArorere17.arx";
    static constexpr char kDrawing[] = "C:\\p\\a.dwg";
    static constexpr char kProjectFile[] = "C:\\p\\office.epj";

    LoadedProductFixture();
    ~LoadedProductFixture() override;

    /// The working drawing's.
    static ZIRNProject& project() { return *ZIRNProject::ofDatabase(); }

    /// Saves the current drawing under that path, has ZIRNCONNECT put it on floor 1 of the project,
    /// and saves it again. A project that is new gets the minimal set.
    static void connect(std::string_view drawingPath = kDrawing,
                        const AcGePoint3d& floorOrigin = AcGePoint3d::kOrigin,
                        const AcGeVector3d& xDirection = AcGeVector3d::kXAxis,
                        std::string_view projectFile = kProjectFile);

    /// Ends the host, drops what the libraries remember, and starts a host without drawing and
    /// without product, as a new process would. Files and settings stay; ids do not, handles do.
    void restartWithoutProduct();
    static void loadProduct();
    /// Both of those, then opens the file. Answers what the open printed.
    std::string restartAndOpen(std::string_view path = kDrawing);
    /// QSAVE before that.
    std::string saveAndRestart();

    /// The object of the current drawing that has this handle; null when there is none.
    static AcDbObjectId idOf(AcDbHandle handle);

    /// The lines of the transcript that tell of message boxes, since the last call.
    static std::vector<std::string> takeBoxes();
};

/// The same, with the drawing saved as `kDrawing` and connected to a fresh `kProjectFile`. Its
/// floor coordinates are the world's.
class ProductFixture : public LoadedProductFixture {
protected:
    ProductFixture() { connect(); }
};
