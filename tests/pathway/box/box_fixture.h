#pragma once

#include <numbers>

#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/stream.h"

/// What the tests of boxes and of components share.
class BoxFixture : public ProductFixture {
protected:
    static std::string field(AcDbObjectId id, const char (&code)[3],
                             const PropertyFormat& format = {}) {
        ustr text;
        openForRead<ZIRNPart>(id)->formatPropertyValue(propertyCode(code), text, format);
        return TCHAR2utf8(text);
    }

    /// For a command line, with the Enter that ends it.
    static std::string selectionOf(std::initializer_list<AcDbObjectId> ids) {
        std::string words;
        for (const AcDbObjectId id : ids) {
            words += " Handle " + std::string(id.handle().ascii());
        }
        return words + " \"\" ";
    }

    /// Of the solid, with its insulation.
    static AcDbExtents bodyOf(const ZIRNPart& part, int clearance = 0) {
        za2optionstype options;
        options.presentation = Presentation::kSolid;
        options.insulationMode = 1;
        options.bodyEnlargement = clearance;
        GeometryModel model;
        part.buildBodyModel(model, gm_makeView({1, 1, -1}), options);
        return gm_extents(model).value();
    }

    /// The stream of a blank pathway object at the origin, up to version 20054.
    static Stream oldPathwayFields(int version, char type,
                                   const std::vector<AcDbObjectId>& neighbours = {}) {
        const bool since9911 = version >= 9911;
        const bool since20054 = version >= 20054;
        const int texts = 2 + (version >= 9842) + since9911;

        Stream old = Stream().i16(version).i8(type).u8(0).xyz(0, 0, 0).xyz(0, 0, 1);
        old.zeros(2 * texts).i16(0).zeros(3 * 2).i8(0).i32(0).zeros(since9911 ? 2 : 0);
        if (since20054) {
            old.hardPointer().hardPointer();
        }
        old.zeros(3 + 12 + (since9911 ? 2 : 0)).i16(1).zeros(2);
        old.i16(7).hardPointer().i16(7).hardPointer().zeros(6 * 4 + 2 + 4).i8(0);
        if (since20054) {
            old.i8(0).i8(0).zeros(3 * 2).i32(0).i32(0).u8(0);
        } else if (since9911) {
            old.i16(0).u8(0);
        }
        old.i8(static_cast<int>(neighbours.size()));
        for (const AcDbObjectId id : neighbours) {
            old.softPointer(id);
        }
        return old;
    }

    /// Puts the host's common data before it.
    static Acad::ErrorStatus readStream(const Stream& stream, AcDbEntity& entity) {
        AcDbMemoryFiler common;
        entity.AcDbEntity::dwgOutFields(common);
        return Stream().raw(common.bytes()).then(stream).readInto(entity);
    }

    template <class Part>
    static void expectBothLayoutsReadBack(AcDbObjectId id) {
        const auto part = openForWrite<Part>(id);
        part->setDescription(u"säätö");
        const std::string current = filedFields(*part);
        const std::string previous = (PreviousReleaseScope(), filedFields(*part));
        EXPECT_THAT(previous, testing::HasSubstr("s\xE4\xE4t\xF6"));

        for (const auto& [bytes, version] : {std::pair(current, 20085), {previous, 20054}}) {
            Part copy;
            ASSERT_EQ(Stream().raw(bytes).readInto(copy), Acad::eOk);
            EXPECT_EQ(copy.formatVersion(), version);
            EXPECT_EQ(filedFields(copy), current);
        }
    }
};
