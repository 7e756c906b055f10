#pragma once

#include <map>
#include <string>

#include "platform/host/database/database_reactor.h"
#include "platform/host/editor/editor_reactor.h"
#include "tests/support/host/host_fixture.h"

/// Stands for a module's entity: two points, and a note in the transcript whenever it is moved.
class Probe : public AcDbEntity {
public:
    ACRX_DECLARE_MEMBERS(Probe)

    Probe() = default;
    Probe(char name, const AcGePoint3d& start, const AcGePoint3d& end)
        : name(name), ends{start, end} {}

    bool worldDraw(AcGiWorldDraw& draw) override;
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    using AcDbEntity::getGripPoints;
    using AcDbEntity::moveGripPointsAt;
    /// Offers the grip-data form only.
    Acad::ErrorStatus getGripPoints(AcDbGripDataArray& grips, double, int, const AcGeVector3d&,
                                    int) const override;
    Acad::ErrorStatus moveGripPointsAt(const AcDbVoidPtrArray& appData, const AcGeVector3d& offset,
                                       int) override;
    Acad::ErrorStatus getStretchPoints(AcGePoint3dArray& points) const override;
    Acad::ErrorStatus moveStretchPointsAt(const AcDbIntArray& indices,
                                          const AcGeVector3d& offset) override;
    /// Into a reference to the block "PIECES", to be exploded again; refused without that block.
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

    char name = '?';
    AcGePoint3d ends[2];
};

/// Writes down what a module hears, as words with spaces between them:
///
///     W:MOVE E cancelled failed     a command starts, and how it ends
///     D0                            a whole deep clone of that context, else "begin0 xlate abort"
///     m:a t:a s:a x:a u:a           entity a is opened for write, transformed, stretched, erased,
///                                   brought back; a copy of it is a'
class Transcript : public AcEditorReactor, public AcDbDatabaseReactor {
public:
    /// What was heard since the last call.
    std::string take();
    void note(const std::string& word);
    void note(const std::string& word, const AcDbObject& object);

    std::map<AcDbObjectId, std::string> names;
    bool refusesClones = false;

private:
    void commandWillStart(std::string_view name) override { note("W:" + std::string(name)); }
    void commandEnded(std::string_view) override { note("E"); }
    void commandCancelled(std::string_view) override { note("cancelled"); }
    void commandFailed(std::string_view) override { note("failed"); }
    void beginDeepClone(AcDbDatabase*, AcDbIdMapping& mapping) override;
    void beginDeepCloneXlation(AcDbIdMapping&, Acad::ErrorStatus& status) override;
    void abortDeepClone(AcDbIdMapping&) override { note("abort"); }
    void endDeepClone(AcDbIdMapping& mapping) override;
    void wblockNotice(AcDbDatabase*) override { note("wblockNotice"); }
    using AcEditorReactor::beginWblock;
    void beginWblock(AcDbDatabase*, AcDbDatabase*, const AcGePoint3d&) override {
        note("beginWblock");
    }
    void abortWblock(AcDbDatabase*) override { note("abortWblock"); }
    void endWblock(AcDbDatabase*) override { note("endWblock"); }
    void beginSave(AcDbDatabase*, std::string_view) override { note("beginSave"); }
    void saveComplete(AcDbDatabase*, std::string_view) override { note("saveComplete"); }
    void objectOpenedForModify(const AcDbDatabase*, const AcDbObject* object) override {
        note("m", *object);
    }
    void objectErased(const AcDbDatabase*, const AcDbObject* object, bool erased) override {
        note(erased ? "x" : "u", *object);
    }

    std::string words_;
};

/// A new drawing that the transcript listens to.
class EditingFixture : public HostFixture {
protected:
    EditingFixture();
    ~EditingFixture() override;

    /// Scripts name it as `$a`.
    AcDbObjectId addProbe(char name, const AcGePoint3d& start, const AcGePoint3d& end);

    /// Gives the words to the command line, with ";" for Enter. False unless all commands ended.
    static bool type(const std::string& words);

    static AcDbObjectIdArray modelSpace();

    Transcript transcript;
};
