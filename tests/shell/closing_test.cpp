#include <gmock/gmock.h>

#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/editor_reactor.h"
#include "project/database_record.h"
#include "project/xrefs.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

using namespace request;
using testing::AllOf;
using testing::Each;
using testing::HasSubstr;
using testing::SizeIs;

namespace {

/// Stands for another maker's module, which asks about a drawing while that closes: when it may,
/// and when it should not.
class ClosingDrawing : public ProductFixture, private AcEditorReactor {
protected:
    ~ClosingDrawing() override { acedEditor()->removeReactor(this); }

    void listen() { acedEditor()->addReactor(this); }

    void databaseToBeDestroyed(AcDbDatabase* /*database*/) override { ask(); }
    void databaseLeaves(AcDbDatabase* /*database*/) override {
        ask();
        if (unloads) {
            acedArxUnload(kMainModule);
        }
    }

    std::vector<std::string> answers;
    bool unloads = false;

private:
    void ask() { answers.push_back(tryRead("0", "/dwg/guid").text); }
};

TEST_F(ClosingDrawing, AnswersToTheLastAndLeavesNothingToTheNext) {
    const Handle supply = create(duct(spiro(200), at({0, 0, 0}), at({3000, 0, 0})));
    const Handle end = endOf(supply);
    const std::string guid = read("0", "/dwg/guid");
    run("QSAVE NEW SAVEAS C:/p/wall CLOSE XREF Attach C:/p/wall 0,0 1 1 0 QSAVE");

    for (const bool isLoadedFirst : {true, false}) {
        restartWithoutProduct();
        if (isLoadedFirst) {
            listen();
        }
        loadProduct();
        listen();
        run("OPEN C:/p/a");
        const AcDbDatabase* closed = &drawing();
        answers.clear();

        run("CLOSE");

        EXPECT_THAT(answers, AllOf(SizeIs(4), Each(guid))) << isLoadedFirst;
        EXPECT_EQ(findDatabaseRecord(closed), nullptr) << isLoadedFirst;
        EXPECT_EQ(XRefProjectCache::size(), 0u) << isLoadedFirst;
        run("OPEN C:/p/a MOVE H " + end + " \"\" 0,0 500,0");
        EXPECT_EQ(read(supply, "/part/length"), "3500.000000") << isLoadedFirst;
    }
}

TEST_F(ClosingDrawing, IsNotLeftByItsModule) {
    listen();
    unloads = true;

    EXPECT_THAT(run("NEW CLOSE"), HasSubstr("holds its objects"));
}

}  // namespace
