/*
 * Holds the exact notifications that editing commands send, and their order, as a table of typed
 * lines and expected transcripts. The parameterised test draws two probes, types a row's
 * preparation, empties the transcript, types the line itself and compares the whole text. An
 * extra, absent or reordered notification therefore fails the row, and so does one sent in drawing
 * order where the selection order is expected.
 */
#include "tests/platform/host/edit_commands/editing_fixture.h"

namespace {

struct Row {
    std::string typed;
    std::string heard;
    std::string before = {};  ///< Typed first, unheard.
    // Takes effect only after `before` has run, so a preparation that clones, such as making a
    // block, still works.
    bool refusesClones = false;
};

// GoogleTest finds this through the namespace of Row and shows the typed line when a row fails,
// not the raw bytes of the struct.
void PrintTo(const Row& row, std::ostream* out) {
    *out << row.typed;
}

std::vector<Row> rows() {
    // Entity b is selected before a, against the drawing order.
    const std::string both = " H $b H $a ; ";
    const std::string transformed = " m:b t:b m:a t:a";
    const std::string copied = " m:b' t:b' m:a' t:a'";
    const std::string erased = " m:b x:b m:a x:a";
    const std::string block = "BLOCK K 0,0" + both + "Erase";
    const std::string file = "WBLOCK C:\\k.dwg ; 0,0" + both;
    const std::string layout = "SETVAR TILEMODE 0";
    const std::string viewport = layout + " MVIEW 0,0 9,9";

    std::vector<Row> table;
    // Joins the parts without a separator, so `answers` and `heard` must be empty or begin with a
    // space. For MOVE the first row becomes "MOVE H $b H $a ; 0,0 3,4" and "W:MOVE m:b t:b m:a t:a
    // E".
    const auto add = [&](const std::string& name, const std::string& answers,
                         const std::string& heard, const std::string& before = {}) {
        table.push_back({name + answers, "W:" + name + heard + " E", before});
    };
    for (const char* name :
         {"MOVE", "GRIP_MOVE", "DROPGEOM", "GRIP_ROTATE", "GRIP_SCALE", "GRIP_MIRROR"}) {
        add(name, both + "0,0 3,4", transformed);
        add(name, both + "0,0 _Copy 3,4", " D0" + copied);
    }
    for (const char* name : {"ROTATE", "ROTATE3D", "SCALE", "MOCORO"}) {
        add(name, both + "0,0 2", transformed);
        add(name, both + "0,0 _C 2", " D0" + copied);
    }
    add("MIRROR", both + "0,0 0,1 _Yes", transformed);
    add("MIRROR", both + "0,0 0,1 _No", " D0" + copied);
    // The window from x 90 to 210 holds all of b (100 to 200) but only the end of a at 100, so b
    // is transformed and a stretched. The next window holds only the start of a, and b stays
    // silent.
    add("STRETCH", both + "90,-10 210,10 0,0 0,5", " m:b t:b m:a s:a");
    add("STRETCH", both + "-10,-10 10,10 0,0 0,5", " m:a s:a");
    // Both probes have a point at 100,0, so both stretch; the point 0,0 of the next row belongs to
    // a alone.
    add("GRIP_STRETCH", both + "100,0 100,50", " m:b s:b m:a s:a");
    add("GRIP_STRETCH", both + "0,0 Copy 0,50", " D0 m:a' s:a'");
    add("COPY", both + "0,0 0,50 0,90 ;", " D0" + copied + " D0" + copied);
    add("ARRAY", both + "R 1 3 0 500", " D0" + copied + " D0" + copied);
    add("ARRAY", both + "P 0,0 2 ;", " D0" + copied);
    add("ERASE", both, erased);
    add("OOPS", "", " m:b u:b m:a u:a", "ERASE" + both);
    add("OOPS", "", " m:b u:b m:a u:a", block);
    // What CUTCLIP erased is not for OOPS to bring back, unlike the erasures of ERASE and BLOCK
    // above.
    add("OOPS", "", "", "CUTCLIP" + both);
    add("U", "", " u:a", "ERASE H $a ;");
    add("UNDO", " 1", "", "MOVE" + both + "0,0 1,1");
    add("REDO", "", " x:a", "ERASE H $a ; U");
    add("COPYCLIP", both, " D7");
    add("COPYLINK", both, " D7");
    add("CUTCLIP", both, " D7" + erased);
    add("PASTECLIP", " 5,5", " D6" + copied, "COPYCLIP" + both);
    add("PASTEORIG", "", " D6" + copied, "COPYCLIP" + both);
    add("BLOCK", " K 0,0" + both + "Erase", " D2" + erased);
    add("BLOCK", " K 0,0" + both + "Keep", " D2");
    // `file` already starts with the command's name, so these rows go past `add`.
    table.push_back({file + "No", "W:WBLOCK wblockNotice beginWblock D7 endWblock E"});
    table.push_back(
        {file + "Yes", "W:WBLOCK wblockNotice beginWblock D7 endWblock" + erased + " E"});
    for (const char* name : {"INSERT", "ACDCINSERTBLOCK"}) {
        // A block already in the drawing is inserted without cloning; one read from a file is
        // cloned first, and the star brings in copies of its entities.
        add(name, " K 5,5 ; ; ;", "", block);
        add(name, " C:\\k.dwg 5,5 ; ; ;", " D6", file + "No");
        add(name, " *K 5,5 ; ; ;", " D6" + copied, block);
    }
    add("EXPLODE", " L ;", " D1 t:b' t:a' m:reference x:reference", block + " INSERT K 5,5 ; ; ;");
    add("EXPLODE", " H $a ;", " m:a x:a", "LINE 0,0 1,1 ; BLOCK PIECES 0,0 L ; Erase");
    add("EXPLODE", both, "");
    add("LIST", both, "");
    for (const char* name : {"VPORTS", "-VPORTS", "+VPORTS", "VIEWPORTS"}) {
        add(name, " 4", "");
    }
    for (const char* name : {"MVIEW", "SOLVIEW", "MVSETUP"}) {
        add(name, " Remove 2", " m:viewport x:viewport", viewport);
    }
    add("LAYOUT", " Delete Sheet", " m:viewport x:viewport m:layout x:layout",
        "LAYOUT New Sheet LAYOUT Set Sheet MVIEW 0,0 9,9");
    add("ZOOM", " _W 0,0 9,9", "");
    add("PAN", " 0,0 9,9", "");
    add("VIEW", " Front", "");
    add("UCS", " 3 1,1 2,2 0,5", "");
    add("MSPACE", "", "", viewport);
    add("PSPACE", "", "", viewport + " MSPACE");
    add("REDRAW", "", "");
    add("REGEN", "", "");
    add("SAVEAS", " C:\\plan.dwg", " beginSave saveComplete");
    add("SAVE", " C:\\plan.dwg", " beginSave saveComplete");
    add("QSAVE", "", " beginSave saveComplete", "SAVEAS C:\\plan.dwg");
    // No start or end mark: reactors hear the save but no command.
    table.push_back({"AUTOSAVE", "beginSave saveComplete", "SAVEAS C:\\plan.dwg"});

    table.push_back({"MOVE" + both + "0,0", "W:MOVE cancelled"});
    // The input ends after one copy was placed, so that copy is heard before the cancellation.
    table.push_back({"COPY" + both + "0,0 0,50", "W:COPY D0" + copied + " cancelled"});
    // Two equal points give no mirror line.
    table.push_back({"MIRROR" + both + "1,1 1,1", "W:MIRROR failed"});
    table.push_back({"SCALE" + both + "0,0 C 2", "W:SCALE begin0 xlate abort failed", "", true});
    table.push_back(
        {"MIRROR" + both + "0,0 0,1 N", "W:MIRROR begin0 xlate abort failed", "", true});
    table.push_back({"EXPLODE L ;", "W:EXPLODE begin1 xlate abort failed",
                     block + " INSERT K 5,5 ; ; ;", true});
    return table;
}

class NotificationOrder : public EditingFixture, public testing::WithParamInterface<Row> {};

TEST_P(NotificationOrder, IsExactly) {
    addProbe('a', {0, 0, 0}, {100, 0, 0});
    addProbe('b', {100, 0, 0}, {200, 0, 0});
    // The preparation must succeed, whereas the result of the tested line is left unchecked,
    // because some rows expect it to be cancelled or to fail.
    ASSERT_TRUE(type(GetParam().before));
    transcript.take();
    transcript.refusesClones = GetParam().refusesClones;

    type(GetParam().typed);

    EXPECT_EQ(transcript.take(), GetParam().heard);
}

INSTANTIATE_TEST_SUITE_P(Commands, NotificationOrder, testing::ValuesIn(rows()));

}  // namespace
