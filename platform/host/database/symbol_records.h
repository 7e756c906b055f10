#pragma once

#include "platform/host/database/color.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/geometry/point.h"

// The symbol tables and their records, but for the blocks.

class AcDbLayerTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbLayerTableRecord)

    bool isOff() const;
    void setIsOff(bool off);
    bool isFrozen() const;
    void setIsFrozen(bool frozen);
    bool isLocked() const;
    void setIsLocked(bool locked);
    /// Frozen in new viewports.
    bool VPDFLT() const;

    AcCmColor color() const;
    void setColor(AcCmColor color);
    /// Null draws as continuous.
    AcDbObjectId linetypeObjectId() const;
    void setLinetypeObjectId(AcDbObjectId linetype);
    AcDb::LineWeight lineWeight() const;
    void setLineWeight(AcDb::LineWeight weight);

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    bool off_ = false;
    bool frozen_ = false;
    bool locked_ = false;
    bool frozenInNewViewports_ = false;
    AcCmColor color_{AcDb::kColorWhite};
    AcDbObjectId linetype_;
    AcDb::LineWeight lineWeight_ = AcDb::kLnWtByLwDefault;
};

class AcDbLinetypeTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbLinetypeTableRecord)

    /// The description.
    const std::string& comments() const;
    void setComments(std::string_view text);
    /// Positive lengths are drawn, negative ones are gaps, 0 is a dot. Empty is continuous.
    const std::vector<double>& dashes() const;
    void setDashes(std::vector<double> lengths);

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    std::string comments_;
    std::vector<double> dashes_;
};

class AcDbTextStyleTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbTextStyleTableRecord)

    /// The font; a new record has none.
    const std::string& fileName() const;
    void setFileName(std::string_view font);
    /// 0 leaves the height to each text.
    double textSize() const;
    void setTextSize(double size);
    /// The width factor.
    double xScale() const;
    void setXScale(double factor);
    double obliquingAngle() const;
    void setObliquingAngle(double angle);

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    std::string fileName_;
    double textSize_ = 0;
    double xScale_ = 1;
    double obliquingAngle_ = 0;
};

/// A tile of model space and what it looks at.
struct TiledViewport {
    std::int16_t number = 2;
    AcGePoint2d lowerLeft{0, 0};  ///< The corners are fractions of the screen.
    AcGePoint2d upperRight{1, 1};
    AcGePoint3d target;
    AcGeVector3d direction{0, 0, 1};  ///< From the target towards the viewer.
    AcGePoint2d centre;
    double height = 1000;
    double width = 1250;
    double twist = 0;
    bool frontClipOn = false;
    bool backClipOn = false;
    double frontClip = 0;
    double backClip = 0;
};

/// The tiles in use are all named `kActiveViewportName`.
class AcDbViewportTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbViewportTableRecord)

    const TiledViewport& tile() const;
    void setTile(const TiledViewport& tile);

    int number() const { return tile().number; }
    AcGePoint2d lowerLeftCorner() const { return tile().lowerLeft; }
    AcGePoint2d upperRightCorner() const { return tile().upperRight; }
    AcGeVector3d viewDirection() const { return tile().direction; }

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    TiledViewport tile_;
};

constexpr std::string_view kActiveViewportName = "*Active";

/// An application that may keep extended data.
class AcDbRegAppTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbRegAppTableRecord)
};

class AcDbLayerTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbLayerTable)
    AcDbLayerTable() : AcDbSymbolTable(AcDbLayerTableRecord::desc()) {}
};

class AcDbLinetypeTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbLinetypeTable)
    AcDbLinetypeTable() : AcDbSymbolTable(AcDbLinetypeTableRecord::desc()) {}
};

class AcDbTextStyleTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbTextStyleTable)
    AcDbTextStyleTable() : AcDbSymbolTable(AcDbTextStyleTableRecord::desc()) {}
};

class AcDbViewportTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbViewportTable)
    AcDbViewportTable() : AcDbSymbolTable(AcDbViewportTableRecord::desc()) {}

protected:
    bool allowsEqualNames() const override { return true; }
};

class AcDbRegAppTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbRegAppTable)
    AcDbRegAppTable() : AcDbSymbolTable(AcDbRegAppTableRecord::desc()) {}
};

/// Looks a name up in the table "APPID", "BLOCK", "LAYER", "LTYPE", "STYLE" or "VPORT" of the
/// working database. The chain holds the table (group 0) and the record's name (2); null if absent.
ResultChain acdbTblSearch(std::string_view table, std::string_view name);

/// Registers an application in a database, by default the working one. RTNORM, also when it is
/// registered already, or RTERROR.
int acdbRegApp(std::string_view name, AcDbDatabase* database = nullptr);

/// Lets what was changed in the layers of the working database show in picks and pictures.
Acad::ErrorStatus applyCurDwgLayerTableChanges();
