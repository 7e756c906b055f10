#include "platform/windows/com.h"

#include "platform/windows/clock.h"
#include "platform/windows/threads.h"
#include "platform/windows/ui/menus.h"
#include "tests/support/windows_fixture.h"

namespace {

using namespace testing;
using Com = WindowsTest;

TEST_F(Com, AGuidIsStoredWithItsFirstGroupsReversed) {
    GUID guid;
    ASSERT_EQ(CLSIDFromString("{e637e7c6-E8D4-4F7C-BBF8-6963DC6BECB5}", guid), S_OK);
    EXPECT_THAT(guid.bytes, ElementsAre(0xC6, 0xE7, 0x37, 0xE6, 0xD4, 0xE8, 0x7C, 0x4F, 0xBB, 0xF8,
                                        0x69, 0x63, 0xDC, 0x6B, 0xEC, 0xB5));
    EXPECT_EQ(CLSIDFromString("{E637E7C6-E8D4-4F7C-BBF8-6963DC6BECBX}", guid), CO_E_CLASSSTRING);
    EXPECT_NE(CoCreateGuid(), CoCreateGuid());
}

TEST_F(Com, TheRunningObjectTableHoldsAnObjectUntilItIsRevoked) {
    const ComPtr<IUnknown> object = new IUnknown;
    const win::Moniker name = *CreateItemMoniker("!", "Drawing-proc-1234");
    std::uint32_t first = 0;
    std::uint32_t second = 0;

    EXPECT_EQ(win::registerRunningObject(object.get(), name, first), S_OK);
    EXPECT_EQ(win::registerRunningObject(object.get(), name, second),
              MK_S_MONIKERALREADYREGISTERED);
    EXPECT_EQ(win::revokeRunningObject(first), S_OK);
    EXPECT_EQ(win::revokeRunningObject(first), E_INVALIDARG);

    EXPECT_THAT(win::runningObjectNames(), ElementsAre("!Drawing-proc-1234"));
    EXPECT_EQ(object->AddRef(), 3u);
    object->Release();
}

TEST_F(Com, AWorkerBlinksAButtonOfTheMenuFile) {
    writeWholeFile(folder / "a.menu", "group G\ntoolbar Spare hidden\ntoolbar T\nitem warnings\n");
    writeWholeFile(folder / "b.menu", "group G\nitem stray\n");
    ASSERT_EQ(win::loadMenuFile("C:\\a.menu"), std::nullopt);
    EXPECT_THAT(win::loadMenuFile("C:\\b.menu"), Optional(HasSubstr("b.menu, line 2")));
    CLSID classId;
    ComPtr<IUnknown> running;
    ASSERT_EQ(CLSIDFromProgID(win::kHostApplicationProgId, classId), S_OK);
    ASSERT_EQ(GetActiveObject(classId, running), S_OK);
    const auto toolbars = running.query<win::HostApplication>()->menuGroups.at(0).toolbars;
    EXPECT_FALSE(toolbars.at(0).visible);
    const auto button = toolbars.at(1).items.at(0);

    win::stopClock();
    win::startThread(nullptr, [button] {
        button->SetBitmaps(u"on", u"ON");
        win::sleep(150);
        button->SetBitmaps(u"off", u"OFF");
    });
    win::waitForThreads();

    const auto changes = button->bitmapChanges();
    ASSERT_EQ(changes.size(), 2u);
    EXPECT_EQ(changes[1].time - changes[0].time, 150u);
    EXPECT_EQ(changes[1].largeBitmap, "OFF");
}

}  // namespace
