/*
 * Plays a user at the file, page setup, print and color dialogs, and also tests printing through
 * lp, file patterns and drag and drop. The calls under test block until the dialog or drag ends,
 * so each test first queues its input with Driver::Next and then makes the call, whose result it
 * checks. Where a step opens a further message, the answer is queued inside that step, before the
 * key or click that opens it. Files live in the folder of the test case, while page setup and the
 * last used folder carry over from one call to the next.
 */
#include "ui/dialogs/common_dialogs.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cstdlib>

#include "com/object.h"
#include "com/testing/host.h"
#include "os/files.h"
#include "os/text.h"
#include "ui/dialogs/dialog.h"
#include "ui/resource_ids.h"
#include "ui/windows/clipboard.h"
#include "ui/windows/drag_drop.h"
#include "ui/windows/driver.h"

namespace ui {
namespace {

void Show(const Driver& driver, const char* name) { driver.Picture(name, driver.Active()); }

// Goes through the ways a typed name can fail before one succeeds. The dialog stays open after
// each message, so one call of ChooseFile covers them all.
TEST(FileDialogTest, OpensAndSaves) {
  Driver driver;
  const os::Path folder = com::testing::CaseFolder() / os::Path(u"files");
  ASSERT_TRUE(os::CreateFolder(folder).ok());
  ASSERT_TRUE(os::CreateFolder(folder / os::Path(u"Surveys")).ok());
  for (const char16_t* name : {u"north.txt", u"south.csv", u"notes.doc"})
    ASSERT_TRUE(os::WriteFile(folder / os::Path(name), "x").ok());
  // Labels and patterns alternate between the bars, and a semicolon separates patterns of one
  // type. The first type shows north.txt and south.csv but not notes.doc; with the folder Surveys
  // that makes three rows.
  FileDialogOptions options{.filter = u"Survey data|*.txt;*.csv|All files|*.*|",
                            .defaultExtension = u"txt",
                            .initialFolder = folder.text()};
  auto rows = [&] { return SendMessage(driver.Control(kFileList), LB_GETCOUNT); };
  driver.Next([&] {
    Show(driver, "open");
    EXPECT_EQ(rows(), 3) << "folders, and what fits the type";
    // The name of a folder opens it instead of ending the dialog. Surveys is empty, hence no rows,
    // and kFileUp leads back to where north.txt is.
    driver.Type(u"Surveys\n");
    EXPECT_EQ(rows(), 0);
    driver.Click(kFileUp);
    FocusControl(driver.Control(kFileName));
    driver.Type(u"nowhere");
    driver.Next([&] { driver.Key(VK_RETURN); });  // there is no such file
    driver.Key(VK_RETURN);
    FocusControl(driver.Control(kFileName));
    driver.Type(u"no\"where");
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"A file name can't contain any of these characters: \\ / : * ? \" < > |");
      driver.Key(VK_RETURN);
    });
    driver.Key(VK_RETURN);
    FocusControl(driver.Control(kFileName));
    // Typed without extension, the name is completed with the default one to north.txt, which
    // exists.
    driver.Type(u"north\n");
  });
  EXPECT_EQ(ChooseFile(0, options), (folder / os::Path(u"north.txt")).Absolute().text());

  options.save = true;
  // When saving, the file needn't exist, and "new" still gets the default extension.
  driver.AnswerFile((folder / os::Path(u"new")).text());
  EXPECT_EQ(ChooseFile(0, options), (folder / os::Path(u"new.txt")).Absolute().text());
  // The question about replacing north.txt is answered with No, which chooses nothing. Escape then
  // gives up the file dialog too, so the result is empty.
  driver.Next([&] {
    driver.Next([&] {
      Show(driver, "replace");
      driver.Click(IDNO);
      driver.Key(VK_ESCAPE);
    });
    driver.Type(u"north.txt\n");
  });
  EXPECT_EQ(ChooseFile(0, options), std::nullopt);
}

// "Save As" doesn't mean the data: the map document would take their place.
TEST(FileDialogTest, NeverReplacesAWorkspace) {
  Driver driver;
  const os::Path file = com::testing::CaseFolder() / u"village.gdb";
  // The length is given because the text contains a zero byte, at which a plain C string would
  // end: 16 bytes are the header of an SQLite file and 20 follow. The name alone can't be what is
  // recognized, as the test needs this content.
  ASSERT_TRUE(os::WriteFile(file, std::string("SQLite format 3\0 and all the surveys", 36)).ok());
  driver.Next([&] {
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"This file is a workspace with data. Please choose another name.");
      driver.Key(VK_RETURN);
    });
    driver.Type(file.text() + u"\n");
    driver.Key(VK_ESCAPE);
  });
  EXPECT_EQ(ChooseFile(0, {.save = true, .filter = u"Map documents|*.bwmap"}), std::nullopt);
}

TEST(FileDialogTest, BeginsWhereTheLastFileWas) {
  Driver driver;
  const os::Path folder = com::testing::CaseFolder();
  ASSERT_TRUE(os::WriteFile(folder / u"north.txt", "x").ok());
  // No initial folder is passed, so a bare name can only be found in a folder the dialog picks by
  // itself.
  const auto choose = [&](const std::u16string& typed) {
    driver.Next([&driver, typed] { driver.Type(typed + u"\n"); });
    return ChooseFile(0, {});
  };
  const std::u16string file = (folder / u"north.txt").Absolute().text();
  // The full path makes its folder the remembered one; the bare name in the next line is then
  // looked up there.
  EXPECT_EQ(choose(file), file);
  EXPECT_EQ(choose(u"north.txt"), file);

  // The remembered folder disappears, as with a stick that is pulled out. HOME then points to the
  // folder with north.txt, so the bare name is found only if the dialog falls back to it.
  const os::Path stick = folder / u"stick";
  ASSERT_TRUE(os::CreateFolder(stick).ok());
  ASSERT_TRUE(os::WriteFile(stick / u"south.txt", "x").ok());
  ASSERT_TRUE(choose((stick / u"south.txt").text()));
  ASSERT_TRUE(os::DeleteFolderTree(stick).ok());
  ::setenv("HOME", folder.Native().c_str(), 1);
  EXPECT_EQ(choose(u"north.txt"), file) << "the user's own folder, without a question";
}

// As when a report is saved: the extension says in which form.
TEST(FileDialogTest, TypedNamesGetTheExtensionOfTheirType) {
  Driver driver;
  const os::Path folder = com::testing::CaseFolder();
  FileDialogOptions options{
      .save = true, .filter = u"Pages|*.htm|Documents|*.xml|All files|*.*|", .initialFolder = folder.text()};
  // Types are counted from zero: 0 is Pages, 1 Documents, 2 All files. The type is chosen before
  // Return, since the extension depends on it. A cancelled dialog would give an empty name.
  const auto typed = [&](int type, const char16_t* name = u"report") {
    driver.Next([&, type, name] {
      SendMessage(driver.Control(kFileTypes), CB_SETCURSEL, static_cast<WPARAM>(type));
      driver.Type(name);
      driver.Key(VK_RETURN);
    });
    return std::u16string(os::Path(ChooseFile(0, options).value_or(u"")).Name());
  };
  // Without a default extension nothing is appended, even though the chosen type has one. With a
  // default, the extension of the type wins (xml), and the default itself (htm) serves for All
  // files, which names none.
  EXPECT_EQ(typed(1), u"report");
  options.defaultExtension = u"htm";
  EXPECT_EQ(typed(1), u"report.xml");
  EXPECT_EQ(typed(2), u"report.htm");
  // Not every dot begins an extension: neither ".15" nor ". Mary" counts as one, so htm is added.
  // ".Brown" does count, and under All files it stays.
  EXPECT_EQ(typed(2, u"Lot 2.15"), u"Lot 2.15.htm");
  EXPECT_EQ(typed(2, u"St. Mary"), u"St. Mary.htm");
  EXPECT_EQ(typed(2, u"Mr.Brown"), u"Mr.Brown");
  options.filter = u"Pages|*.htm";
  // Where the type has a pattern of its own, the name must fit it: "Mr.Brown" doesn't and gets
  // .htm, while "report.HTM" does, as case is ignored.
  EXPECT_EQ(typed(0, u"Mr.Brown"), u"Mr.Brown.htm");
  EXPECT_EQ(typed(0, u"report.HTM"), u"report.HTM");
}

TEST(PageSetupDialog, KeepsWhatWasSetUp) {
  Driver driver;
  PageSetup setup = GetPageSetup();
  driver.Next([&] {
    SendMessage(driver.Control(kPageFormats), CB_SETCURSEL, PageSetup::kA3);
    driver.Click(kPageAcross);
    SetDlgItemText(driver.Active(), kPageLeft, u"11");
    // Answers the message that the next click brings up. The dialog stays open afterwards, so the
    // margin can be corrected.
    driver.Answer(IDOK);
    driver.Click(IDOK);  // nothing has a margin of 11 inches
    SetDlgItemText(driver.Active(), kPageLeft, u"2");
    SetDlgItemText(driver.Active(), kPageFooter, u"Page &p");
    driver.Idle();
    Show(driver, "page_setup");
    driver.Click(IDOK);
  });
  ASSERT_TRUE(EditPageSetup(0, &setup));
  // Sizes are in hundredths of an inch: A3 is 297 x 420 mm, which gives 1169 x 1654, and lying
  // across swaps the two. The margin typed as 2 inches is therefore 200.
  EXPECT_EQ(setup.PaperSize(), (Size{1654, 1169}));
  EXPECT_EQ(setup.left, 200);
  EXPECT_EQ(GetPageSetup(), setup);
  EXPECT_EQ(GetPageSetup().footer, u"Page &p");
}

TEST(PrintDialog, TakesAllPagesOrSome) {
  Driver driver;
  const std::u16string file = (com::testing::CaseFolder() / u"a.pdf").text();
  driver.Next([&] {
    // Clicking into the field is enough to print a range. Ctrl+A selects the old number so that 3
    // replaces it; the end stays at the last page, 5.
    driver.Click(kPrintFrom);
    driver.Key('A', {VK_CONTROL});
    driver.Type(u"3");
    Show(driver, "print");
    // Queued before the click, because OK asks for the name of the PDF file before the print
    // dialog returns.
    driver.AnswerFile(file);
    driver.Click(IDOK);
  });
  const std::optional<PrintJob> some = ChoosePrintJob(0, 5);
  ASSERT_TRUE(some);
  EXPECT_EQ(some->from, 3);
  EXPECT_EQ(some->to, 5);
  EXPECT_EQ(some->file, file);
  driver.Next([&] {
    driver.Next([&] { driver.Key(VK_RETURN); });
    driver.Click(IDOK);
  });
  const std::optional<PrintJob> named = ChoosePrintJob(0, 5, u" Street 2.1: points/lines\n");
  ASSERT_TRUE(named);
  // The title becomes the suggested name, which Return accepts. Colon and slash turn into spaces,
  // the blank and the line break at the ends go, and .pdf is added although the title already has
  // a dot.
  EXPECT_EQ(os::Path(named->file).Name(), u"Street 2.1  points lines.pdf");
  driver.Next([&] { driver.Key(VK_ESCAPE); });
  EXPECT_FALSE(ChoosePrintJob(0, 5));
}

// Scripts that stand in for programs of the system.
struct PrintFileTest : testing::Test {
  const os::Path folder = com::testing::CaseFolder().Absolute();

  // The folder comes first in PATH, so a script in it hides the system's program of that name. The
  // rest stays for what the scripts themselves need.
  PrintFileTest() { ::setenv("PATH", (folder.Native() + ":/usr/bin:/bin").c_str(), 1); }
  // A script must be executable to be found through PATH, hence the chmod after writing.
  void Install(const char16_t* name, const std::string& script) {
    const os::Path program = folder / name;
    EXPECT_TRUE(os::WriteFile(program, "#!/bin/sh\n" + script + "\n").ok());
    EXPECT_EQ(::chmod(program.Native().c_str(), 0700), 0);
  }
};

TEST_F(PrintFileTest, TellsThePrinterPaperAndTitle) {
  const os::Path asked = folder / u"asked";
  // Writes its arguments to a file, joined by spaces and ended by a line break, so the test sees
  // the command line as lp got it.
  Install(u"lp", "echo \"$*\" > '" + asked.Native() + "'");
  const auto print = [&] {
    std::string text;
    EXPECT_TRUE(PrintFile(u"/a.pdf", u"office", u"Traverse\nT1").ok());
    EXPECT_TRUE(os::ReadFile(asked, &text).ok());
    return text;
  };
  // Without a saved setup no media option is passed. The line break in the title has become a
  // space, and "--" keeps a file name from being read as an option.
  EXPECT_EQ(print(), "-d office -t Traverse T1 -- /a.pdf\n") << "nobody has chosen a paper";
  SavePageSetup({.paper = PageSetup::kA3, .across = true});
  EXPECT_EQ(print(), "-d office -o media=iso_a3_297x420mm -t Traverse T1 -- /a.pdf\n");
}

TEST_F(PrintFileTest, DoesNotWaitForever) {
  Install(u"lp", "exit 0");
  // 124 is what timeout returns when the time is up. As lp itself would succeed, the message can
  // only come from this code.
  Install(u"timeout", "exit 124");  // as after a minute
  EXPECT_EQ(PrintFile(u"/a.pdf", u"office").message(), u"The printing system doesn't answer.");
}

TEST(FileDialogTest, Patterns) {
  struct Case {
    const char16_t *name, *patterns;
    bool fits;
  };
  // A pattern has to cover the whole name, so "a.txt2" fails "*.txt", and one fitting pattern of
  // several is enough. "*.*" also takes names without a dot. Each question mark needs a character:
  // in "p1.dat" they use up "1" and ".", and then "d" meets the dot of the pattern.
  for (const Case& c : {Case{u"a.txt", u"*.txt", true}, Case{u"A.TXT", u"*.csv;*.txt", true},
                        Case{u"a.txt2", u"*.txt", false}, Case{u"readme", u"*.*", true},
                        Case{u"p12.dat", u"p??.d*", true}, Case{u"p1.dat", u"p??.d*", false}}) {
    EXPECT_EQ(MatchesPattern(c.name, c.patterns), c.fits)
        << os::ToUtf8(c.name) << " " << os::ToUtf8(c.patterns);
  }
}

TEST(ColorDialogTest, PicksTypesAndKeeps) {
  Driver driver;
  driver.Next([&] {
    // Only red changes, so 10, 20, 30 becomes 200, 20, 30, and that is what gets kept. Black then
    // replaces the current color, so the expected result proves that the click on the kept one
    // brought it back.
    SetDlgItemText(driver.Active(), kColorRed, u"200");
    driver.Click(kColorKeep);
    Show(driver, "color");
    driver.Click(driver.Control(kColorBasic), {2, 2});  // black
    driver.Click(driver.Control(kColorOwn), {5, 5});    // the one kept
    driver.Click(IDOK);
  });
  EXPECT_EQ(ChooseColor(0, Rgb(10, 20, 30)), Rgb(200, 20, 30));
  driver.Next([&] { driver.Key(VK_ESCAPE); });
  EXPECT_EQ(ChooseColor(0), std::nullopt);
}

class Text final : public com::Object<Text, IDataObject> {
 public:
  HRESULT QueryGetData(UINT format) override { return format == CF_UNICODETEXT ? S_OK : E_FAIL; }
  HRESULT GetData(UINT, std::vector<uint8_t>* data) override {
    // The letter P as one UTF-16 unit, low byte first, without a final zero.
    data->assign({'P', 0});
    return S_OK;
  }
};

struct Target : DropTarget {
  std::string log;
  void DragEnter(IDataObject*, uint32_t, Point, uint32_t* effect) override {
    log += "enter ";
    *effect = DROPEFFECT_COPY;
  }
  // Leaves nothing in the log, so the expected text doesn't depend on how often the drag loop
  // calls this.
  void DragOver(uint32_t keys, Point, uint32_t* effect) override {
    *effect = keys & MK_CONTROL ? DROPEFFECT_MOVE : DROPEFFECT_COPY;
  }
  void DragLeave() override { log += "leave "; }
  void Drop(IDataObject* data, uint32_t keys, Point, uint32_t* effect) override {
    std::vector<uint8_t> bytes;
    if (data->QueryGetData(CF_UNICODETEXT) == S_OK) data->GetData(CF_UNICODETEXT, &bytes);
    log += "drop " + std::string(1, static_cast<char>(bytes[0]));
    *effect = keys & MK_CONTROL ? DROPEFFECT_MOVE : DROPEFFECT_COPY;
  }
};

TEST(DragDropTest, FromWindowToWindow) {
  Driver driver;
  Window from, to;
  from.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 100, 100}});
  to.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 0, 300, 100}});
  Target target;
  ASSERT_TRUE(RegisterDragDrop(to.hwnd(), &target));
  struct Source : DropSource {
  } source;
  com::Ref<Text> text = com::Make<Text>();
  uint32_t effect = 0;

  // The button must be down before DoDragDrop starts. Its loop then takes one queued step after
  // the other: enter, leave, enter again, Ctrl, release.
  driver.Press(from.hwnd(), {50, 50});
  driver.Next([&] { driver.MoveTo(to.hwnd(), {50, 50}); });
  driver.Next([&] { driver.MoveTo(from.hwnd(), {50, 50}); });
  driver.Next([&] { driver.MoveTo(to.hwnd(), {50, 50}); });
  driver.Next([&] { driver.KeyDown(VK_CONTROL); });
  driver.Next([&] { driver.Release(); });
  EXPECT_EQ(DoDragDrop(text, &source, DROPEFFECT_COPY | DROPEFFECT_MOVE, &effect), DRAGDROP_S_DROP);
  EXPECT_EQ(target.log, "enter leave enter drop P");
  // Ctrl was down at the drop, so the target chose to move. That needs DROPEFFECT_MOVE among the
  // effects the source allows.
  EXPECT_EQ(effect, uint32_t{DROPEFFECT_MOVE});
  // Lets go of Ctrl so that it doesn't reach into the second drag.
  driver.KeyUp(VK_CONTROL);

  driver.Press(from.hwnd(), {50, 50});
  driver.Next([&] { driver.Key(VK_ESCAPE); });
  EXPECT_EQ(DoDragDrop(text, &source, DROPEFFECT_COPY, &effect), DRAGDROP_S_CANCEL);
  EXPECT_EQ(effect, uint32_t{DROPEFFECT_NONE});
  // The target is destroyed before the windows, being declared after them, so its registration
  // must end here.
  RevokeDragDrop(to.hwnd());
}

TEST(DragDropTest, WhatClosesMeanwhileIsForgotten) {
  Driver driver;
  Window from, to;
  from.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 100, 100}});
  to.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {200, 0, 300, 100}});
  Target target;
  struct Source : DropSource {
  } source;
  // Starts as a copy so that the final DROPEFFECT_NONE shows that the call has written it.
  uint32_t effect = DROPEFFECT_COPY;
  ASSERT_TRUE(RegisterDragDrop(to.hwnd(), &target));
  driver.Press(from.hwnd(), {50, 50});
  driver.Next([&] { driver.MoveTo(to.hwnd(), {50, 50}); });
  // The target window goes away between enter and release. The drag still ends as a drop, but the
  // log shows neither a leave nor a drop after the "enter".
  driver.Next([&] {
    RevokeDragDrop(to.hwnd());
    to.Destroy();
    driver.Release();
  });
  EXPECT_EQ(DoDragDrop(com::Make<Text>(), &source, DROPEFFECT_COPY, &effect), DRAGDROP_S_DROP);
  EXPECT_EQ(target.log, "enter ");
  EXPECT_EQ(effect, uint32_t{DROPEFFECT_NONE});
}

}  // namespace
}  // namespace ui
