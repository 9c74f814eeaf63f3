// From an empty folder to a computed survey, in both programs, as a person goes: with mouse and keys.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

#include "host/tests/end_to_end.h"
#include "idl/reporter.h"
#include "idl/survey_editor.h"
#include "os/files.h"
#include "ui/dialogs/property_page.h"

namespace host {
namespace {

using testing::EndToEnd;
using testing::FindIn;
using testing::Press;

TEST_F(EndToEnd, FromAnEmptyFolderToASurvey) {
  ::setenv("HOME", file.Folder().Native().c_str(), 1);
  MakeProject();
  EnterPoints();
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  EXPECT_EQ(Shown(editor), "****");
  // Merely opening a document must not count as a change.
  EXPECT_FALSE(editor.application().document().IsDirty());
  editor.Stop();
}

TEST_F(EndToEnd, WhatDependsOnAMovedPointMoves) {
  ASSERT_EQ(std::system((BENCHWISE " --list '" + file.Native() + "' > /dev/null").c_str()), 0);
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  EXPECT_FALSE(editor.application().document().IsDirty());
  Use(editor, [&] {
    EXPECT_EQ(ui::GetFocus(), editor.hwnd()) << "keys work before the first click";
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    const double station = Easting(editor, u"S1"), corner = Easting(editor, u"101"),
                 field = Easting(editor, u"N1");
    MoveEast(editor, u"CP1", 0.02);
    // Moving the control point alone leaves the station exactly where it was; only the computation
    // below passes the move on.
    EXPECT_EQ(Easting(editor, u"S1") - station, 0);
    Press(driver, editor, u"Compute Survey Network");
    // Of the 0.02 that CP1 moved, S1 takes over between 0.010 and 0.022.
    EXPECT_NEAR(Easting(editor, u"S1"), station + 0.016, 0.006);
    EXPECT_NEAR(Easting(editor, u"101"), corner + 0.016, 0.01);
    // Compared exactly, because the log reports this part as up to date and not computed.
    EXPECT_EQ(Easting(editor, u"N1"), field);
    const std::string log = LogOfARun();
    EXPECT_TRUE(log.starts_with("-------- START Compute All 'Village - Main Street' --------\n")) << log;
    for (const char* line :
         {"Main street: Computed Successfully", "Field marks: Up-to-date (not computed)",
          "South gardens: Computation Incorrect\nMeasurements to these points don't fit the others: CP1.",
          "Details from S1: Computed Successfully"})
      EXPECT_NE(log.find('\n' + std::string(line) + '\n'), log.npos) << line << "\n" << log;
    EXPECT_TRUE(driver.WaitFor([&] { return driver.Active() == editor.hwnd(); })) << "the map has the keys";
    // A single undo takes back the whole run: the station and the detail point return exactly.
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Easting(editor, u"S1") - station, 0);
    EXPECT_EQ(Easting(editor, u"101") - corner, 0);
    Press(driver, editor, u"Redo");
    EXPECT_NEAR(Easting(editor, u"S1"), station + 0.016, 0.006);

    // The house's corner hasn't followed point 117. That takes the separate update below, after
    // which they agree to 0.001.
    EXPECT_GT(Easting(editor, u"117") - Corners(editor, 1)[0].first, 0.01);
    // Without a filter this selects every house. The map isn't told by the call, hence
    // SelectionChanged after it.
    EXPECT_EQ(Houses(editor)->SelectFeatures(nullptr, hostSelectNew), S_OK);
    editor.application().document().map()->SelectionChanged();
    Choose(editor, 4, {u"Survey Feature Tools", u"Update Feature Vertices..."}, [&] {
      Access(u'S');
      Access(u'A');
      driver.Key(ui::VK_RETURN);
    });
    EXPECT_NEAR(Corners(editor, 1)[0].first, Easting(editor, u"117"), 0.001);
    Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDYES); });
    driver.Advance(1000);
  });
  editor.Stop();
}

TEST_F(EndToEnd, TheAdjustmentIsReportedAndPrinted) {
  ASSERT_EQ(std::system((BENCHWISE " --list '" + file.Native() + "' > /dev/null").c_str()), 0);
  // Set before the editor starts, so that the report's page goes to the test's folder, where
  // TemporaryFolder finds it below.
  for (const char* variable : {"XDG_DATA_HOME", "TMPDIR"})
    ::setenv(variable, file.Folder().Native().c_str(), 1);
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  com::Ref<ISurveyEditor> surveys;
  com::Ref<IReportInfo> report;
  com::Ref<IPropertyPage> page;
  ui::Window window;
  ASSERT_EQ(com::CreateObject(CLSID_SurveyEditor, &surveys), S_OK);
  ASSERT_EQ(com::CreateObject(CLSID_StationsheetsAdjustment, &report), S_OK);
  ASSERT_EQ(report->put_Parameter(com::Variant(surveys.get())), S_OK);
  ASSERT_EQ(report->put_ReportSource(First(editor, u"Tacmo_Adjustment", u"")), S_OK);
  ASSERT_EQ(com::CreateObject(CLSID_ReportPage, &page), S_OK);
  window.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {100, 100, 720, 520}});
  IUnknown* objects[] = {report.get()};
  const ui::Rect place = {0, 0, 620, 420};
  // A property page gets its objects first, is then activated in its parent window and shown last.
  ASSERT_EQ(page->SetObjects(1, objects), S_OK);
  ASSERT_EQ(page->Activate(window.hwnd(), &place, false), S_OK);
  ASSERT_EQ(page->Show(ui::SW_SHOW), S_OK);
  driver.Idle();

  constexpr int kPreview = 203, kPreviewBar = 231;
  const os::Path pdf = file.Folder() / u"adjustment.pdf";
  // The steps are nested as the dialogs are: the outer one runs in the preview, the inner one in
  // the print dialog that the click on the bar opens. The file name is queued before OK, because
  // OK asks for it. Escape then closes the preview and lets the click on kPreview return.
  driver.Next([&] {
    driver.Next([&] {
      driver.AnswerFile(pdf.text());
      driver.Click(ui::IDOK);
    });
    driver.Click(driver.Control(kPreviewBar), {10, 10});
    if (const char* folder = std::getenv("BENCHWISE_PICTURES"))
      driver.SavePicture(folder + std::string("/adjustment.png"));
    driver.Key(ui::VK_ESCAPE);
  });
  driver.Click(kPreview);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  std::string html, printed;
  EXPECT_TRUE(os::ReadFile(os::TemporaryFolder() / u"BenchwiseReport.htm", &html).ok());
  for (const char* text : {"Field marks", "N1", "N2"}) EXPECT_NE(html.find(text), html.npos) << text;
  EXPECT_TRUE(os::ReadFile(pdf, &printed).ok());
  EXPECT_TRUE(printed.starts_with("%PDF-"));
  // The end mark shows that the PDF was written to its end.
  EXPECT_NE(printed.find("%%EOF"), printed.npos);
  // The page and the report go before the editor stops, since they hold objects that came from it.
  page->Deactivate();
  page.Reset();
  report.Reset();
  editor.Stop();
}

// The program saves again and again, and is killed at different moments of it.
TEST_F(EndToEnd, WhatWasSavedOutlivesAKilledProgram) {
  ASSERT_EQ(std::system((BENCHWISE " --list '" + file.Native() + "' > /dev/null").c_str()), 0);
  constexpr double kStep = 0.25;
  double before = 0;
  for (const int delay : {1, 4, 9}) {  // milliseconds
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    const pid_t program = ::fork();
    // The child never leaves this block: it saves until it is killed, or ends by _exit with a code
    // for the step that failed. That keeps it from running the rest of the tests as a second copy.
    if (program == 0) {
      ::close(pipe[0]);
      MapEditor editor;
      if (editor.Start() != S_OK || editor.application().document().Open(document) != S_OK) ::_exit(1);
      Choose(editor, 3, {u"Start Editing"}, [] {});
      for (;;) {
        MoveEast(editor, u"CP1", kStep);
        if (editor.application().editor().SaveEdits() != S_OK) ::_exit(2);
        if (editor.application().document().Save(document) != S_OK) ::_exit(3);
        // Reported only after both the edits and the document are saved, so each number the parent
        // reads stands for a finished save.
        const double saved = Easting(editor, u"CP1");
        if (::write(pipe[1], &saved, sizeof saved) != sizeof saved) ::_exit(4);
      }
    }
    ::close(pipe[1]);
    double saved = 0, more = 0;
    // Waiting for three saves makes sure that the kill falls into steady saving and not into the
    // start. What was still in the pipe is read after the kill, so that saved ends as the last
    // value reported.
    for (int save = 0; save < 3; ++save)
      ASSERT_EQ(::read(pipe[0], &saved, sizeof saved), ssize_t{sizeof saved});
    std::this_thread::sleep_for(std::chrono::milliseconds(delay));
    ::kill(program, SIGKILL);
    int status = 0;
    ::waitpid(program, &status, 0);
    // Tells a killed program from one that ended by itself with an error code.
    EXPECT_TRUE(WIFSIGNALED(status));
    while (::read(pipe[0], &more, sizeof more) == sizeof more) saved = more;
    ::close(pipe[0]);
    EXPECT_GT(saved, before);

    const pid_t reader = ::fork();  // a program started afresh
    if (reader == 0) {
      MapEditor editor;
      if (editor.Start() != S_OK || editor.application().document().Open(document) != S_OK) ::_exit(1);
      // The kill can fall between a save and its report, so one step more is right too: after a
      // reported 10.25, both 10.25 and 10.5 pass. Anything else means that a save was lost or half
      // done.
      const double found = Easting(editor, u"CP1");
      ::_exit(found == saved || found == saved + kStep ? 0 : 2);
    }
    ::waitpid(reader, &status, 0);
    EXPECT_EQ(status, 0);
    // The next round opens the same document, so its values must go on from here.
    before = saved;
  }
}

}  // namespace
}  // namespace host
