#pragma once

#include "platform/host/editor/editor_reactor.h"
#include "project/project.h"
#include "tests/support/host/editor_fixture.h"

/// Saves the current drawing under that path and connects it to floor 1 of the project, which is
/// made of the minimal set when it is new. Throws when that fails. Also for fixtures that load the
/// whole product.
void saveAndConnect(std::string_view drawingPath, std::string_view projectFile,
                    const AcGePoint3d& floorOrigin = AcGePoint3d::kOrigin,
                    const AcGeVector3d& xDirection = AcGeVector3d::kXAxis);

/// A host with a new drawing and the rooms up to `project/`, but without the shell: no conversions,
/// no backup, no repair of networks. Projects are loaded when a drawing opens and stored when it is
/// saved. Register further classes in `registerClasses`, and call that in your constructor.
class ProjectFixture : public EditorFixture {
protected:
    static constexpr char kDrawing[] = "C:\\p\\a.dwg";
    static constexpr char kProjectFile[] = "C:\\p\\office.epj";

    ProjectFixture();
    ~ProjectFixture() override;

    static ZIRNProject& project() { return *ZIRNProject::ofDatabase(); }

    /// Drops host, open project and all module state, as a new process would, and opens the file.
    void restartAndOpen(std::string_view path = kDrawing);
    void saveAndRestart();

    virtual void registerClasses() {}

private:
    class Reactor : public AcEditorReactor {
        void dwgFileOpened(AcDbDatabase* database, std::string_view fileName) override;
        void beginSave(AcDbDatabase* database, std::string_view fileName) override;
        void databaseLeaves(AcDbDatabase* database) override;
        void commandWillStart(std::string_view command) override;
        void commandEnded(std::string_view command) override;
    };

    void start();
    void stop();

    Reactor reactor_;
};

/// The same with the drawing saved as `kDrawing` and connected to a fresh `kProjectFile`.
class ConnectedDrawingFixture : public ProjectFixture {
protected:
    ConnectedDrawingFixture() { saveAndConnect(kDrawing, kProjectFile); }
};
