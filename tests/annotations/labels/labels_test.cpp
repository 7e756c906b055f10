/*
 * Checks the label data kept in the extended data of entities, and the revision marks drawn as
 * block references. The fixture holds one valid mark that tests alter before place() draws it or
 * replace() puts a successor in its stead. labelOf() reads a label back as a given type, while
 * fieldsOf() looks at the raw values under their keys. Together they cover storing, drawing,
 * replacing and the cases where nothing may change.
 */
#include <gmock/gmock.h>

#include "annotations/labels/label_data.h"
#include "annotations/labels/revision_mark.h"
#include "drawing/extended_data.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/database_record.h"
#include "tests/support/catalogue.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/editor_fixture.h"

namespace {

using namespace testing;

class Labels : public EditorFixture {
protected:
    Labels() {
        // Extended data can be attached only under a registered application name, so this has to
        // come before a label is written.
        acdbRegApp(kXDataApplication);
        createDatabaseRecord();
        mark.systemTypeId = 1;
        mark.systemId = 1;
        mark.textHeight = 350;
        mark.revisionVariable = u"A";
    }
    ~Labels() override { shutDownProjects(); }

    AcDbObjectId place(const AcGePoint3d& at = {}, const AcGeVector3d& along = {1, 0, 0}) {
        AcDbObjectId id;
        RevisionMarkMaker().createMark(id, at, along, mark);
        return id;
    }

    /// The successor; the same id when the mark stays.
    AcDbObjectId replace(AcDbObjectId id) {
        // release() hands over the open entity without closing it. The call may change the pointer
        // to the successor, so the id is read from the pointer afterwards, and the smart pointer
        // there closes whichever entity it now holds.
        AcDbEntity* entity = openForWrite(id).release();
        replaceRevisionMark(entity, mark);
        return AcDbObjectPointer<AcDbEntity>(entity)->objectId();
    }

    template <class Label>
    static std::optional<Label> labelOf(AcDbObjectId id) {
        const auto label = readLabelData(openForRead(id).get());
        // Gives null for a missing label as well as for one of another type, so both end as
        // nullopt. The label is copied out before its owner goes.
        const auto* wanted = dynamic_cast<const Label*>(label.get());
        return wanted ? std::optional(*wanted) : std::nullopt;
    }

    static std::vector<std::string> fieldsOf(AcDbObjectId id, std::vector<const char*> keys) {
        std::vector<std::string> values;
        for (const char* key : keys) {
            astr value;
            getXDataTextNarrow(openForRead(id).get(), key, value);
            values.push_back(value);
        }
        return values;
    }

    MinimalProject project;
    CQmRevisionMark mark;
    // Added before the constructor body runs and before any mark, so it comes first in model
    // space.
    const AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(), AcGePoint3d(1, 0, 0));
};

TEST_F(Labels, ALabelledObjectKeepsEachPropertyUnderItsKey) {
    CQmLabeledObject label;
    label.subsystemTypeId = 2;
    label.userCode = u"user";
    label.productCode = u"product";
    label.nationalCode = u"national";
    label.description = u"Säiliö";
    label.userVariable1 = u"one";
    label.userVariable2 = u"two";
    label.ifcGuid = u"guid";
    label.floorId = 4;
    label.statusId = 5;
    // Without a system type and a system the label is refused, and nothing readable may be left on
    // the line.
    EXPECT_FALSE(writeLabelDataById(line, label));
    EXPECT_FALSE(labelOf<CQmLabeledObject>(line));

    label.systemTypeId = 1;
    label.systemId = 3;
    ASSERT_TRUE(writeLabelDataById(line, label));
    const AcDbObjectId copy = appendNew<AcDbLine>(AcGePoint3d(), AcGePoint3d(0, 1, 0));
    // Writes to the copy what was read from the line, so a property lost in either direction shows
    // up below. The values all differ, which also reveals two swapped keys.
    ASSERT_TRUE(writeLabelDataById(copy, labelOf<CQmLabeledObject>(line).value()));

    EXPECT_THAT(fieldsOf(copy, {"1003", "1002", "1013", "1004", "1006", "1008", "1015", "1010",
                                "1012", "1014", "1016", "1038", "1040"}),
                ElementsAre("0", "1", "2", "3", "user", "product", "national", "Säiliö", "one",
                            "two", "4", "guid", "5"));
}

TEST_F(Labels, TheKindDecidesWhatIsRead) {
    CQmRevisionCloud cloud;
    cloud.revisionVariable = u"B";
    ASSERT_TRUE(writeLabelData(openForWrite(line).get(), cloud));
    EXPECT_EQ(labelOf<CQmRevisionCloud>(line).value().revisionVariable, u"B");

    for (const int kind : {1, 3}) {  // A line cannot be a mark.
        // Changes the kind alone and leaves the other stored values of the cloud in place.
        setXDataInt(openForWrite(line).get(), "1003", kind);
        EXPECT_EQ(readLabelData(openForRead(line).get()), nullptr);
    }
}

TEST_F(Labels, AMarkGrowsWithItsTextAndReadsBack) {
    // The text is cut after 20 characters, which drops "cut", and a style that does not exist
    // reads back as Standard.
    mark.revisionVariable = u"12345678901234567890cut";
    mark.textStyle = u"Missing";
    const AcDbObjectId id = place();

    EXPECT_THAT(recordEntity(id),
                AllOf(Contains(DrawsCircle(1050, 0, 0, 300)),
                      Contains(DrawsLine(AcGePoint3d(1400, 550, 0), AcGePoint3d(1400, -550, 0)))));
    const CQmRevisionMark read = labelOf<CQmRevisionMark>(id).value();
    EXPECT_EQ(read.revisionVariable, u"12345678901234567890");
    EXPECT_EQ(read.textHeight, 350);
    EXPECT_EQ(read.textStyle, u"Standard");
    EXPECT_EQ(read.systemName, ser_systemName(1));
}

TEST_F(Labels, EachMarkTypeHasItsOwnSymbol) {
    // Type 4 draws nothing. Its type still reads back, but the height of 350 does not: the result
    // is 175.
    const std::pair<int, std::size_t> entityCounts[] = {{0, 6}, {1, 8}, {2, 5}, {3, 2}, {4, 0}};
    for (const auto& [type, count] : entityCounts) {
        mark.markType = type;
        const AcDbObjectId id = place();
        EXPECT_THAT(openForRead<AcDbBlockReference>(id)->contentIds(), SizeIs(count));
        EXPECT_EQ(labelOf<CQmRevisionMark>(id).value().markType, type);
        EXPECT_EQ(labelOf<CQmRevisionMark>(id).value().textHeight, count ? 350 : 175);
    }
}

TEST_F(Labels, ATurnedMarkKeepsItsTextUprightAndItsPlaceWhenReplaced) {
    // The circle lies 1050 along the direction of the mark: from y = 200 downwards that is 200 -
    // 1050 = -850. The text still runs along X, starting half its height of 350 below the centre,
    // at -850 - 175. Replacing the mark must keep all this.
    const DrawList drawn = recordEntity(replace(place({100, 200, 0}, {0, -1, 0})));

    EXPECT_THAT(drawn, Contains(DrawsCircle(100, -850, 0, 300)));
    const DrawnPrimitive text = only(PrimitiveKind::kText, drawn).at(0);
    EXPECT_TRUE((text.modelToWorld * text.direction).normal().isEqualTo(AcGeVector3d::kXAxis));
    EXPECT_NEAR(text.points.front().y, -850 - 175, 1e-6);
}

TEST_F(Labels, ABlockGoesOnlyWithItsLastMark) {
    const AcDbObjectId original = place();
    const AcDbObjectId block = openForRead<AcDbBlockReference>(original)->blockTableRecord();
    // A second reference to the same block. Replacing the original must not erase the block under
    // it, so it still draws A; once it is replaced too, the block goes.
    const AcDbObjectId copy = appendNew<AcDbBlockReference>(AcGePoint3d(0, 5000, 0), block);
    mark.revisionVariable = u"B";

    EXPECT_THAT(textsOf(recordEntity(replace(original))), ElementsAre("B"));
    EXPECT_TRUE(original.isErased());
    EXPECT_THAT(textsOf(recordEntity(copy)), ElementsAre("A"));

    replace(copy);
    EXPECT_TRUE(block.isErased());
}

TEST_F(Labels, AMarkStaysWhenItsSuccessorCannotBeMade) {
    const AcDbObjectId original = place();
    // Makes the creation of the successor fail, so the original has to survive.
    mark.systemId = -1;

    EXPECT_EQ(replace(original), original);
    // Shows that the failed attempt leaves no half-made mark behind.
    EXPECT_THAT(modelSpaceEntities(), ElementsAre(line, original));
}

}  // namespace
