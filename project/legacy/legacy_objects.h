#pragma once

// Until 2005 a drawing kept its project in these objects. The product never makes one: the host
// does when it reads such a drawing, and the conversion takes their content and removes them.
// One that is saved again gets a fixed stamp, not the one it came with.

#include <array>
#include <cstdint>
#include <vector>

#include "platform/host/database/object.h"
#include "platform/records/project_records.h"
#include "project/system_record.h"
#include "store/legacy_variable_list.h"

/// A system as `ZIRNDWG` lists it. The name is ANSI text, and empty in the oldest drawings.
struct [[gnu::packed]] OneColorSystem {
    std::int16_t code = 0;
    std::int16_t color = 0;
    NarrowText<10> name;
};
static_assert(sizeof(OneColorSystem) == 14);

/// A system as `ZIRNDWSYS` lists it. The name is ANSI text.
struct [[gnu::packed]] ThreeColorSystem {
    std::int16_t code = 0;
    PackedArray<std::int16_t, 3> colors;
    NarrowText<10> name;
};
static_assert(sizeof(ThreeColorSystem) == 18);

/// What `ZIRNDWG` holds, named after the project's fields that it fills.
struct LegacyProjectData {
    static constexpr std::int16_t kDefaultDisplayFlags = 0x111;

    std::int32_t stamp = ReleaseStamp::kKeyedValues;
    ustr projectName;
    std::int16_t drawingNumber = 0;
    float legacyHeight1 = 0;
    float legacyHeight2 = 0;
    float centreLineMinDiameter = 0;
    float realDiameterAbove = 0;
    double searchCircleSize = 0;
    std::array<std::uint8_t, 4> modeFlags = {};
    AcDbObjectId layerId;
    AcDbObjectId defaultLinetypeId;
    std::int16_t displayFlags = kDefaultDisplayFlags;
    bool openEndArrows = true;
    float displayScale = 1;
    std::int16_t settingWord = 0;
    std::int16_t defaultColor = 0;
    /// Only before `ReleaseStamp::kSystemTableObject`, and never written again.
    std::vector<OneColorSystem> systems;
    AcDbObjectId textStyleId;
    double textHeight = 0;
    vyldesignoptionstype currentSelection;
};

/// "ZIRN_DATA": the project data of the releases from 1998 to 2001.
class ZIRNDWG : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNDWG)

    const LegacyProjectData& data() const;

    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;

private:
    LegacyProjectData data_;
};

/// "ZIRN_HPO", "ZIRN_WPO", "ZIRN_SEO" and "ZIRN_SPR": the design options of one discipline.
class ZIRNDW2 : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNDW2)

    /// The two derived bytes at the end of the block are not filed, and come out as 0.
    void getData(OptionBlock& options) const;

    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;

private:
    OptionBlock options_;
};

/// "ZIRN_SYS": the system table from 1999 to 2001.
class ZIRNDWSYS : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRNDWSYS)

    const std::vector<ThreeColorSystem>& records() const;

    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;

private:
    std::vector<ThreeColorSystem> records_;
};

/// "ZIRN_2001": the system table and the keyed values from 2001 on.
class ZIRN2001 : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(ZIRN2001)

    struct Stamps {
        std::int32_t format = ReleaseStamp::kCurrentRecord;
        std::int32_t highestSaving = ReleaseStamp::kCurrentRelease;
        std::int32_t lastSaving = ReleaseStamp::kCurrentRelease;
    };

    Stamps stamps() const;
    const std::vector<SystemRecord>& systems() const;
    const CQvar& variables() const;

    /// Those of the list.
    bool getShort(std::int16_t key, std::int16_t& value) const;
    bool getFloat(std::int16_t key, float& value) const;
    bool getBinary(std::int16_t key, void* buffer, std::size_t size) const;

    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    virtual Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;

private:
    Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, const Stamps& stamps) const;

    Stamps stamps_;
    std::vector<SystemRecord> systems_;
    CQvar variables_;
};
