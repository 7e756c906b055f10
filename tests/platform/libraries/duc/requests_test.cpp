#include <gmock/gmock.h>

#include <vector>

#include "platform/libraries/duc/dialogs.h"
#include "platform/records/exchange_record.h"
#include "platform/windows/ui/user.h"

namespace {

class Requests : public testing::Test {
protected:
    void TearDown() override {
        EXPECT_THAT(win::scriptFailures(), testing::IsEmpty());
        win::clearTranscript();
    }
};

TEST_F(Requests, ValueIsBroughtBetweenBoundsThatComeInEitherOrder) {
    double value = 125;
    win::queueScript({"expect lowest = -1000", "field value = 9000", "button OK",  //
                      "field value = 7", "button Cancel",                          //
                      "field value = 500", "expect top = 600", "button 3"});

    EXPECT_EQ(duc_requestDistance(nullptr, value, 1250, -1000), ValueRequest::kAccepted);
    EXPECT_EQ(duc_requestDistance(nullptr, value, 1250, -1000), ValueRequest::kCancelled);
    EXPECT_EQ(value, 1250);
    EXPECT_EQ(duc_requestElevation(nullptr, value, 0, 3000, 200), ValueRequest::kAlignTop);
    EXPECT_EQ(value, 500);
}

TEST_F(Requests, ChooserShowsItsRows) {
    std::vector<ExchangeRecord> rows(2);
    rows[1].size = {SizeShape::kRectangular, 400, 200};
    rows[1].point2 = AcGePoint3d(1000, 0, 0);
    win::queueScript({"field row = 1", "button OK"});

    EXPECT_EQ(duc_chooseFromList(nullptr, rows), 1);
    EXPECT_THAT(win::transcript(),
                testing::Contains(testing::HasSubstr("1: 400x200 | 0,0,0 to 1000,0,0")));

    EXPECT_EQ(duc_chooseFromList(nullptr, rows), -1);
    EXPECT_THAT(win::transcript(),
                testing::Contains("dialog \"Select object\" -> Cancel (nobody answered)"));
}

TEST_F(Requests, ExplodeOptionsChangeOnlyWithOk) {
    bool layers = false;
    bool flatten = false;
    win::queueScript({"field lineSpecificLayers = 1", "button Cancel",  //
                      "field setZToZero = 1", "button OK"});

    EXPECT_FALSE(duc_explodeOptions(nullptr, layers, flatten));
    EXPECT_TRUE(duc_explodeOptions(nullptr, layers, flatten));
    EXPECT_FALSE(layers);
    EXPECT_TRUE(flatten);
}

}  // namespace
