// The property dialog in a window of a real desktop, used through that desktop.
#include <gtest/gtest.h>

#include "com/module.h"
#include "common/pages/property_page.h"
#include "sheetbox/resource_ids.h"
#include "ui/windows/presenter.h"

// Last.
#include "ui/testing/x_server.h"

namespace sheetbox {
namespace {

constexpr int kPage = 301, kName = 311;
constexpr GUID kPageClass = "{22222222-0000-0000-0000-000000000011}"_guid;

// Filled by NamePage::Apply, because the page's field can't be read any more once DoModal has
// returned.
std::u16string applied;

class NamePage final : public common::EditablePage<NamePage> {
 public:
  NamePage() : EditablePage({.dialog = kPage, .title = kPage + 30}) {}
  HRESULT Apply() override {
    applied = ui::GetDlgItemText(hwnd(), kName);
    // A page that stays dirty counts as failed, and the sheet wouldn't close.
    SetDirty(false);
    return S_OK;
  }

 private:
  void OnCommand(int, int code) override {
    // Without this the dialog would skip the page when applying, and `applied` would stay empty.
    if (code == ui::EN_CHANGE) SetDirty(true);
  }
};

const com::Library kPages = {
    .libid = "{22222222-0000-0000-0000-000000000010}"_guid,
    .name = u"Pages on a desktop",
    .classes = {com::Class<NamePage>(kPageClass, u"Test.Name.1")},
};

// Looks among the direct children first and then inside each of them, since the name field lies in
// the page's window and not in the sheet itself. Gives 0 when there is no such control.
ui::HWND Control(ui::HWND window, int id) {
  ui::HWND found = ui::GetDlgItem(window, id);
  for (ui::HWND child : ui::ChildWindows(window)) found = found ? found : Control(child, id);
  return found;
}

TEST(DesktopTest, SheetIsFilledInAndClosed) {
  ui::XServer server;
  ui::Hand hand;
  ASSERT_TRUE(hand.ready()) << "Xvfb is needed (tools/install-packages)";
  std::string reason;
  const std::unique_ptr<ui::Frontend> presenter = ui::OpenPresenter(u"Benchwise", &reason);
  ASSERT_TRUE(presenter) << reason;
  // Has to come before AppendPage, which creates the page by its class ID.
  com::OfferClasses(kPages);
  com::Ref<IPropertyDlg> dialog;
  ASSERT_EQ(com::CreateObject(CLSID_PropertyDlg, &dialog), S_OK);
  ASSERT_EQ(dialog->AppendPage(kPageClass, VARIANT_FALSE), S_OK);

  int step = 0;
  ui::Timer timer;
  // DoModal blocks until the sheet closes, so the user's part is played from a timer that runs in
  // its message loop. Each step waits for the effect of the one before: a return without raising
  // `step` tries again 60 ms later.
  timer.Start(60, [&] {
    const ui::HWND sheet = ui::GetActiveWindow(), name = Control(sheet, kName);
    auto click = [&](ui::HWND control) { hand.Click(ui::GetWindowRect(control).Center()); };
    if (step == 0) {
      const ui::Rect frame = ui::GetWindowRect(sheet);
      if (hand.Pixel({frame.left + 5, frame.bottom - 5}) != 0xF0F0F0) return;  // until the picture is there
      click(name);
    } else if (step == 1) {
      if (ui::GetFocus() != name) return;
      hand.Type("pier7");
    } else if (step == 2) {
      if (ui::GetWindowText(name) != u"pier7") return;
      click(Control(sheet, IDC_FINISH));
    }
    ++step;
  });
  ui::Timer patience;
  // Ends the message loop after a minute, so that a stuck sheet fails the test with its step
  // instead of hanging.
  patience.Start(60'000, [] { ui::PostQuitMessage(0); });
  VARIANT_BOOL ok = VARIANT_FALSE;
  dialog->DoModal(voskSurveyPropertyDlgTabbed, 0, com::String(u"Survey").get(),
                  voskSurveyDlgStartupCenterScreen, 0, 0, &ok);
  EXPECT_EQ(ok, VARIANT_TRUE) << "stopped at step " << step;
  EXPECT_EQ(applied, u"pier7");
}

}  // namespace
}  // namespace sheetbox
