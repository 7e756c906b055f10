#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/entity.h"
#include "platform/windows/exports.h"

// HostTest.arx: the smallest module that uses the host as the product does. A test either links to
// it (target `host_test_module`) and loads it, or only loads it and goes through its commands:
//
//     TSTMAKE (TestMake)  centre, radius, text: a node in model space
//     TSTECHO (TestEcho)  from now on the transcript is printed on the command line too

constexpr std::string_view kHostTestModule = "HostTest.arx";
/// The entry of the named objects that holds the `TstData` records.
constexpr std::string_view kTstDictionary = "TST";

/// A named record that nodes share.
class MODULE_SHARED TstData : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(TstData)

    /// Adds a record to the dictionary "TST", which is made if need be. Null on failure.
    static AcDbObjectId add(AcDbDatabase& database, std::string_view name, std::int32_t value);

    std::int32_t value() const;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    std::int32_t value_ = 0;
};

/// A circle with a text, which draws itself in `viewportDraw` only.
class MODULE_SHARED TstNode : public AcDbEntity {
public:
    ACRX_DECLARE_MEMBERS(TstNode)

    /// A newer stream is answered with `eMakeMeProxy`. The previous release's has no text.
    static constexpr std::int16_t kVersion = 3;
    static constexpr std::int16_t kPreviousVersion = 2;

    struct Fields {
        AcGePoint3d centre;
        double radius = 1;
        std::string text;
        std::vector<AcDbObjectId> partners;  ///< Soft pointers.
        AcDbObjectId markLayer;              ///< A hard pointer, like the next.
        AcDbObjectId data;

        bool operator==(const Fields&) const = default;
    };

    TstNode() = default;
    explicit TstNode(Fields fields) : fields_(std::move(fields)) {}

    const Fields& fields() const;
    /// Makes the write check: `node.edit().radius = 20`.
    Fields& edit();

    bool worldDraw(AcGiWorldDraw&) override { return false; }
    void viewportDraw(AcGiViewportDraw& draw) override;
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    using AcDbEntity::getGripPoints;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    void list() const override;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;

private:
    Fields fields_;
};

/// The module's state, made anew at each load.
struct HostTestState {
    /// A line for each message, notification and move, its name first:
    ///
    ///     message 3                     commandWillStart MOVE       beginSave C:\plan.dwg
    ///     beginDeepClone 7              transformBy TstNode 2F      objectErased TstNode 2F
    ///     objectOpenedForModify TstNode 2F                          objectUnerased TstNode 2F
    std::vector<std::string> transcript;
    bool echoes = false;

    int proxyGraphicsDrawn = 0;
    std::int32_t storeVersion = 0;
    bool writerThrows = false;

    void note(std::string line);
};

MODULE_SHARED HostTestState& hostTest();
