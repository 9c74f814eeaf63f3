/*
 * Checks that edits are opened, closed, saved and given up in the right order. Workspace logs each
 * step as a word, so a whole sequence compares as one string, and its flags and queued save
 * results let a test choose what goes wrong. BeginWorkspaceEdit notes in an EditBracket what it
 * opened, and EndWorkspaceEdit closes just that, depending on the result of the work. QuickClock
 * replaces the system's clock, so that waits between saves are counted and take no time.
 */
#include "common/editing/edit_bracket.h"

#include <gtest/gtest.h>

#include <deque>

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "common/errors.h"
#include "os/clock.h"
#include "ui/messages.h"
#include "ui/windows/driver.h"

namespace common {
namespace {

// A workspace that writes down what happens to it.
class Workspace final
    : public com::Object<Workspace, IHostWorkspaceEdit, IHostWorkspaceEdit2, IHostVersion, IHostVersionEdit> {
 public:
  bool edited = false, inOperation = false, conflicts = false, locked = false;
  std::deque<HRESULT> saves;  // results to come; then S_OK
  std::string log;

  HRESULT IsBeingEdited(VARIANT_BOOL* Edited) override { return com::Answer(edited, Edited); }
  HRESULT IsInEditOperation(VARIANT_BOOL* In) override { return com::Answer(inOperation, In); }
  HRESULT get_UndoCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT StartEditing(VARIANT_BOOL) override {
    // The text reported here is what the message box in the last test has to show.
    if (locked) return ReportError(E_ACCESSDENIED, u"", IHostWorkspaceEdit::iid, u"The file is locked.");
    edited = true;
    return Log("start ");
  }
  HRESULT StartEditOperation() override {
    inOperation = true;
    return Log("do ");
  }
  HRESULT StopEditOperation() override {
    inOperation = false;
    return Log("done ");
  }
  HRESULT AbortEditOperation() override {
    inOperation = false;
    return Log("abort ");
  }
  HRESULT StopEditing(VARIANT_BOOL Save) override {
    Log(Save ? "save " : "discard ");
    HRESULT result = S_OK;
    // Only a save uses up a queued result; discarding always succeeds.
    if (Save && !saves.empty()) {
      result = saves.front();
      saves.pop_front();
    }
    // After a failed save the workspace is still being edited, so that the caller can reconcile
    // and save again, or discard.
    if (SUCCEEDED(result)) edited = false;
    return result;
  }
  HRESULT Reconcile(BSTR, VARIANT_BOOL* Conflicts) override {
    *Conflicts = conflicts ? VARIANT_TRUE : VARIANT_FALSE;
    return Log("reconcile ");
  }
  HRESULT get_VersionName(BSTR* Name) override { return com::CopyText(u"main", Name); }

  HRESULT UndoEditOperation() override { return E_NOTIMPL; }
  HRESULT RedoEditOperation() override { return E_NOTIMPL; }
  HRESULT HasEdits(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT HasUndos(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT HasRedos(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_IsDefault(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_ParentName(BSTR*) override { return E_NOTIMPL; }
  HRESULT put_VersionName(BSTR) override { return E_NOTIMPL; }
  HRESULT get_Description(BSTR*) override { return E_NOTIMPL; }

 private:
  HRESULT Log(std::string_view step) {
    log += step;
    return S_OK;
  }
};

class QuickClock final : public os::Clock {
 public:
  std::chrono::system_clock::time_point Now() const override { return {}; }
  // Returns at once and notes the wait; the longest one is checked against a limit.
  void Sleep(std::chrono::milliseconds time) override {
    ++waits;
    longest = std::max(longest, time);
  }
  int waits = 0;
  std::chrono::milliseconds longest{};
};

TEST(EditBracket, ClosesOnlyWhatItOpened) {
  struct {
    bool edited, inOperation;
    HRESULT work;
    std::string_view log;
  } const cases[] = {
      {false, false, S_OK, "start do done save "},
      {false, false, E_FAIL, "start do abort discard "},
      {true, false, S_OK, "do done "},
      {true, false, E_FAIL, "do abort "},
      {true, true, S_OK, ""},
      {true, true, E_FAIL, ""},
  };
  for (const auto& test : cases) {
    const com::Ref<Workspace> workspace = com::Make<Workspace>();
    workspace->edited = test.edited;
    workspace->inOperation = test.inOperation;
    EditBracket bracket;
    ASSERT_EQ(BeginWorkspaceEdit(workspace, &bracket), S_OK);
    // The result of the work comes back unchanged; closing the bracket doesn't hide a failure.
    EXPECT_EQ(EndWorkspaceEdit(workspace, bracket, test.work), test.work);
    EXPECT_EQ(workspace->log, test.log);
    EXPECT_EQ(workspace->edited, test.edited);
  }
}

TEST(EditBracket, SavesAgainWhenOthersWereQuicker) {
  QuickClock clock;
  // The clock is a local object, so it has to be taken out again before the test ends, or later
  // code would use a dead one.
  os::SetClock(&clock);
  const com::Ref<Workspace> workspace = com::Make<Workspace>();
  workspace->saves = {HOST_E_VERSION_MOVED, HOST_E_VERSION_BUSY};
  EXPECT_EQ(StopEditingWithRetry(workspace), S_OK);
  // Two failed saves, each followed by a reconcile before the next attempt, but only one wait.
  EXPECT_EQ(workspace->log, "save reconcile save reconcile save ");
  EXPECT_EQ(clock.waits, 1);

  workspace->saves = {HOST_E_VERSION_MOVED};
  workspace->conflicts = true;
  // Reconciling found conflicts: the edits are discarded instead of being saved over the work of
  // others.
  EXPECT_EQ(StopEditingWithRetry(workspace), kEditConflict);
  EXPECT_TRUE(workspace->log.ends_with("reconcile discard "));

  workspace->conflicts = false;
  for (const HRESULT answer : {HOST_E_VERSION_MOVED, HOST_E_VERSION_BUSY}) {
    workspace->saves.assign(1000, answer);
    EXPECT_EQ(StopEditingWithRetry(workspace, 3), kEditGivenUp);
    // Of 1000 refusals 994 are left: six saves were tried, the first and five more.
    EXPECT_EQ(workspace->saves.size(), 1000u - 1 - 5);
    EXPECT_EQ(StopEditingWithRetry(workspace), kEditGivenUp);
    // Answers are left over, so it was the limit that ended the attempts. With an empty queue the
    // save would have succeeded.
    EXPECT_FALSE(workspace->saves.empty());
  }
  EXPECT_LE(clock.longest.count(), 10000);
  os::SetClock(nullptr);
}

TEST(EditBracket, TellsWhyAWorkspaceCantBeEdited) {
  const com::Ref<Workspace> workspace = com::Make<Workspace>();
  bool editable = false;
  EXPECT_EQ(StartEditingWorkspace(workspace->Unknown(), &editable, os::ModuleResources(), 0, true), S_OK);
  EXPECT_TRUE(editable);
  // Editing was started only to see whether it can be; the workspace is left as it was found.
  EXPECT_FALSE(workspace->edited);

  workspace->locked = true;
  ui::Driver driver;
  // Queued before the call, which waits for the box to be closed. The box gives the reason that
  // the workspace itself reported.
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"Unable to edit Workspace.\n\nThe file is locked.");
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(StartEditingWorkspace(workspace->Unknown(), &editable, os::ModuleResources(), 0, true),
            E_ACCESSDENIED);
  // Still true from the first call, so the failing one has to write false itself.
  EXPECT_FALSE(editable);
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

}  // namespace
}  // namespace common
