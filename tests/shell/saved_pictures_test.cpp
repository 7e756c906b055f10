// What a host without the product shows of a drawing.

#include "platform/windows/files.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

class SavedPictures : public ProductFixture {
protected:
    // Reads the file that the last QSAVE wrote and not the open drawing, so a picture counts only
    // once it is stored. Graphics are keyed by handle, which stays the same from one save to the
    // next.
    static std::map<AcDbHandle, std::string> inFile() {
        std::map<AcDbHandle, std::string> pictures;
        for (const StoredDrawing::Object& object : StoredDrawing(kDrawing).objects) {
            pictures[object.handle] = object.graphics;
        }
        return pictures;
    }
};

}  // namespace

TEST_F(SavedPictures, OfLabelsFollowAnUndoAndAreNoChangeOfTheDrawing) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {4000, 0, 0}, network::spiro(250));
    const std::string named = " H " + duct.handle().ascii() + " \"\" ";
    run("ZIRNADDDIM" + named + "1000,0 1200,600 \"{DC}\" 150 0 0 1 0 0 0\nQSAVE");
    const AcDbHandle label = modelSpaceEntities().last().handle();
    const auto pictures = inFile();

    run("SELECT" + named + "ZIRNPPX\nbutton Size\nfield size = 400\nbutton OK\nbutton OK\nQSAVE");
    EXPECT_NE(inFile().at(label), pictures.at(label));
    run("U\nQSAVE");
    EXPECT_EQ(inFile(), pictures);

    const std::string bytes = win::readFile(kDrawing).value();
    // Nothing has changed since the last save, so another one must write the very same bytes.
    run("QSAVE");
    EXPECT_EQ(win::readFile(kDrawing).value(), bytes);
    EXPECT_FALSE(drawing().isModified());
    // The step taken back is the label's creation, which shows that none of the saves left a step
    // of its own.
    EXPECT_EQ(run("U"), "Undone: ZIRNADDDIM.\n");
}
