/*
 * Runs the property dialog and the text dialog as a user would and checks what they show, answer
 * and ask of their pages. DoModal blocks, so a case first queues the user's steps with driver.Next
 * and then calls it; the steps run while the dialog is open. The test pages share the global
 * stage: they log their calls there and read from it how they should misbehave. SetUp resets it
 * and makes a new dialog with two pages for each case of the fixture.
 */
#include <gtest/gtest.h>

#include "com/events.h"
#include "com/module.h"
#include "common/pages/property_page.h"
#include "sheetbox/resource_ids.h"
#include "ui/controls/tab_control.h"
#include "ui/drawing/look.h"
#include "ui/windows/driver.h"

namespace sheetbox {
namespace {

using ui::Driver;

// What the pages of a case do and have seen.
struct Stage {
  // Calls in the order in which the pages got them; both pages write here, so the order between
  // pages can be checked too.
  std::vector<std::string> log;
  int stubborn = 0;            // the dialog whose page stays dirty
  HRESULT applyAnswer = S_OK;  // of all pages
  // The dialog number of the page that won't go away; 0 is neither 301 nor 302, so then both pages
  // hide.
  int refusesToHide = 0;
} stage;

// The dialog number is a template argument, so that each page is a class of its own that can be
// offered under its own class id. The title's string id follows from it: 301 has the title 331.
template <int kDialog>
class Page final : public common::EditablePage<Page<kDialog>> {
 public:
  Page() : Page::EditablePage({.dialog = kDialog, .title = kDialog + 30}) {}
  // Staying dirty and the returned code are set apart from each other, because the sheet judges a
  // page by both.
  HRESULT Apply() override {
    stage.log.push_back("apply " + std::to_string(kDialog));
    if (stage.stubborn != kDialog) this->SetDirty(false);
    return stage.applyAnswer;
  }
  HRESULT Show(uint32_t how) override {
    // S_FALSE is a success code, so a sheet that tested for failure alone would miss this refusal.
    if (how == ui::SW_HIDE && stage.refusesToHide == kDialog) return S_FALSE;
    return Page::EditablePage::Show(how);
  }
  HRESULT RefreshPage() override {
    stage.log.push_back("refresh " + std::to_string(kDialog));
    return S_OK;
  }
  HRESULT SetObjects(uint32_t count, IUnknown** objects) override {
    stage.log.push_back("objects " + std::to_string(count));
    return Page::EditablePage::SetObjects(count, objects);
  }

 private:
  void OnCommand(int, int code) override {
    // Typing in a field is what makes a page dirty, and a page that isn't dirty isn't applied.
    if (code == ui::EN_CHANGE) this->SetDirty(true);
  }
};

constexpr GUID kGeneral = "{22222222-0000-0000-0000-000000000001}"_guid;
constexpr GUID kCorrections = "{22222222-0000-0000-0000-000000000002}"_guid;
// A field of page 301 and one of page 302; a control is found only while its page exists in the
// open dialog.
constexpr int kName = 311, kHeight = 322;

const com::Library kPages = {
    .libid = "{22222222-0000-0000-0000-000000000000}"_guid,
    .name = u"Test pages",
    .classes = {com::Class<Page<301>>(kGeneral, u"Test.General.1"),
                com::Class<Page<302>>(kCorrections, u"Test.Corrections.1")},
};

class PropertyDialogTest : public testing::Test {
 protected:
  // The classes have to be offered before the pages are appended, since AppendPage gets nothing
  // but a class id. The log is emptied last, so that whatever the pages log while they are
  // appended stays out of what a case expects.
  void SetUp() override {
    stage = {};
    com::OfferClasses(kPages);
    owner.Create({.text = u"Benchwise",
                  .style = ui::WS_POPUP | ui::WS_CAPTION | ui::WS_SYSMENU | ui::WS_VISIBLE,
                  .rect = {200, 100, 1000, 700},
                  .background = ui::GetSysColorBrush(ui::COLOR_APPWORKSPACE)});
    ASSERT_EQ(com::CreateObject(CLSID_PropertyDlg, &dialog), S_OK);
    ASSERT_EQ(dialog->AppendPage(kGeneral, VARIANT_FALSE), S_OK);
    ASSERT_EQ(dialog->AppendPage(kCorrections, VARIANT_FALSE), S_OK);
    stage.log.clear();
  }
  // Whether it was confirmed.
  bool Run(voskSurveyPropertyDlgStyle style) {
    VARIANT_BOOL ok = VARIANT_FALSE;
    // A cancelled dialog has to return S_OK as well; the difference between OK and Cancel is in
    // the last argument alone.
    EXPECT_EQ(
        dialog->DoModal(style, static_cast<int32_t>(owner.hwnd()), com::String(u"Survey Properties").get(),
                        voskSurveyDlgStartupCenterOwner, 0, 0, &ok),
        S_OK);
    return ok != VARIANT_FALSE;
  }
  void Picture(const char* name) { driver.Picture(name, driver.Active()); }
  ui::HWND Control(int id) { return driver.Control(id); }
  void Listen(std::function<void(int32_t event, const com::Arguments&, VARIANT* answer)> handler) {
    listener.Connect(dialog, std::move(handler));
  }
  // The typed digit goes to the control with the focus, so the focus is set first. The change
  // makes the page dirty.
  void TypeInto(int id) {
    ui::FocusControl(Control(id));
    driver.Type(u"7");
  }
  // Finds the strip by its window class among the children of the active window, and gives 0 if
  // there is none.
  ui::HWND Tabs() {
    for (ui::HWND child : ui::ChildWindows(driver.Active())) {
      if (ui::GetClassName(child) == u"SysTabControl32") return child;
    }
    return 0;
  }
  // Asks the strip where the tab is and clicks its centre, so the case depends on neither fonts
  // nor title widths.
  void Pick(int tab) {
    const ui::HWND strip = Tabs();
    ui::Rect place;
    ui::SendMessage(strip, ui::TCM_GETITEMRECT, static_cast<ui::WPARAM>(tab),
                    reinterpret_cast<ui::LPARAM>(&place));
    driver.Click(strip, place.Center());
  }
  // Gives -2 for a failed call, which sets it apart from the index of a page.
  int Shown() {
    int32_t index = -2;
    return dialog->get_ActivePage(&index) == S_OK ? index : -2;
  }

  Driver driver;
  ui::Window owner;
  com::Ref<IPropertyDlg> dialog;
  com::Listener listener;
};

TEST_F(PropertyDialogTest, TabbedSheetAppliesDirtyPages) {
  // No sheet is open yet, so there is no active page to ask for.
  EXPECT_EQ(Shown(), -2);
  driver.Next([&] {
    Picture("tabbed");
    EXPECT_FALSE(ui::IsWindowEnabled(Control(IDC_APPLY)));
    TypeInto(kName);
    EXPECT_TRUE(ui::IsWindowEnabled(Control(IDC_APPLY)));
    driver.Click(IDC_APPLY);
    EXPECT_FALSE(ui::IsWindowEnabled(Control(IDC_APPLY)));
    EXPECT_NE(ui::GetFocus(), Control(IDC_APPLY)) << "a disabled button hands the focus on";
    Pick(1);
    Picture("tabbed_second");
    EXPECT_EQ(Shown(), 1);
    TypeInto(kHeight);
    driver.Click(IDC_FINISH);
  });
  EXPECT_TRUE(Run(voskSurveyPropertyDlgTabbed));
  // Both pages get their objects at the start and lose them at the end, which makes four entries.
  // Page 301 was applied by the Apply button and is clean afterwards, so OK applies only 302.
  EXPECT_EQ(stage.log, (std::vector<std::string>{"objects 0", "objects 0", "apply 301", "apply 302",
                                                 "objects 0", "objects 0"}));
}

TEST_F(PropertyDialogTest, KeyboardAndHelpReachThePages) {
  driver.Next([&] {
    // The tab order runs from OK over Cancel and the tabs into the page. Apply is left out as long
    // as it is disabled.
    EXPECT_EQ(ui::GetFocus(), Control(IDC_FINISH));
    driver.Key(ui::VK_TAB);
    EXPECT_EQ(ui::GetFocus(), Control(IDC_CANCEL));
    driver.Key(ui::VK_TAB);
    EXPECT_EQ(ui::GetFocus(), Tabs());
    driver.Key(ui::VK_TAB);
    EXPECT_EQ(ui::GetFocus(), Control(kName));
    // Alt+S is an access key of the page, not of the sheet, so the sheet has to pass such keys on.
    driver.Key('S', {ui::VK_MENU});
    EXPECT_EQ(ui::GetFocus(), Control(312));
    ui::SetHelpViewer([](const ui::HelpRequest&) {});
    // The caption's help button turns the next click into a question about the control that is
    // hit. The request carries the control's id, and the focus stays where it was.
    driver.ClickCaptionButton(driver.Active(), ui::HTHELP);
    driver.Click(Control(kName));
    EXPECT_EQ(ui::HelpRequests().back().contextId, uint32_t{kName});
    EXPECT_EQ(ui::GetFocus(), Control(312)) << "the click only asked";
    ui::SetFocus(Tabs());
    driver.Key(ui::VK_RIGHT);
    EXPECT_EQ(Shown(), 1);
    driver.Click(IDC_CANCEL);
  });
  Run(voskSurveyPropertyDlgTabbed);
}

TEST_F(PropertyDialogTest, CancelEscapeAndTheCaptionApplyNothing) {
  // The same dialog object is run three times, which also shows that its pages can be used again
  // after a cancelled run.
  for (int way = 0; way < 3; ++way) {
    driver.Next([&, way] {
      TypeInto(kName);
      if (way == 0) driver.Click(IDC_CANCEL);
      if (way == 1) driver.Key(ui::VK_ESCAPE);
      if (way == 2) driver.ClickCaptionButton(driver.Active(), ui::HTCLOSE);
    });
    // Emptied for each way, so that a single call of Apply would bring the count above the four
    // calls of SetObjects.
    stage.log.clear();
    EXPECT_FALSE(Run(voskSurveyPropertyDlgTabbed)) << way;
    EXPECT_EQ(stage.log.size(), 4u) << "the pages get and lose their objects";
  }
}

TEST_F(PropertyDialogTest, Wizard) {
  driver.Next([&] {
    Picture("wizard");
    EXPECT_FALSE(ui::IsWindowEnabled(Control(IDC_BACK)));
    EXPECT_EQ(ui::GetFocus(), Control(kName));
    // Page 301 now answers S_FALSE when it should hide. Next has to leave the wizard on page 0,
    // and the refusal is lifted afterwards for the second try.
    stage.refusesToHide = 301;
    driver.Click(IDC_NEXT);
    EXPECT_EQ(Shown(), 0);
    EXPECT_EQ(stage.log.back(), "refresh 301") << "the page that stays shows its values anew";
    stage.refusesToHide = 0;
    driver.Click(IDC_NEXT);
    EXPECT_EQ(Shown(), 1);
    EXPECT_EQ(ui::GetFocus(), Control(321));
    Picture("wizard_end");
    driver.Click(IDC_BACK);
    EXPECT_EQ(ui::GetFocus(), Control(kName));
    driver.Click(IDC_NEXT);
    // On the last page Return finishes the wizard, where on the page before it would go on.
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_TRUE(Run(voskSurveyPropertyDlgWizard));
}

TEST_F(PropertyDialogTest, AWizardIsDoneByKeysAlone) {
  driver.Next([&] {
    ui::FocusControl(Control(kName));
    // The line break stands for Return, which presses Next here and Finish on the last page. Both
    // pages are typed into, so both are applied, once each.
    driver.Type(u"North\n");
    EXPECT_EQ(ui::GetFocus(), Control(321)) << "the first field of the next page";
    driver.Type(u"\t7\n");
  });
  EXPECT_TRUE(Run(voskSurveyPropertyDlgWizard));
  EXPECT_EQ(stage.log, (std::vector<std::string>{"objects 0", "objects 0", "apply 301", "apply 302",
                                                 "objects 0", "objects 0"}));
}

TEST_F(PropertyDialogTest, PagesAreReleasedWhenTheOwnerGoes) {
  // The owner disappears while DoModal is still running. The call must come back unconfirmed, take
  // the objects from the pages and leave no active page behind.
  driver.Next([&] { owner.Destroy(); });
  EXPECT_FALSE(Run(voskSurveyPropertyDlgTabbed));
  EXPECT_EQ(stage.log.size(), 4u) << "the pages get and lose their objects";
  EXPECT_EQ(Shown(), -2);
}

TEST_F(PropertyDialogTest, SinglePages) {
  // An initial page of 1 has no effect on the single page style, which shows page 0.
  dialog->put_InitialPage(1);
  driver.Next([&] {
    Picture("single");
    EXPECT_EQ(Shown(), 0) << "only tabs start elsewhere";
    driver.Click(IDC_FINISH);
  });
  EXPECT_TRUE(Run(voskSurveyPropertyDlgSinglePage));
  driver.Next([&] {
    Picture("single_close");
    // The page is made dirty, so a Return that confirmed the dialog after all would show in the
    // result.
    TypeInto(kName);
    driver.Key(ui::VK_RETURN);  // there is no OK that it could press
  });
  EXPECT_FALSE(Run(voskSurveyPropertyDlgSinglePageNoOK));
}

TEST_F(PropertyDialogTest, RefusedTabIsPutBack) {
  driver.Next([&] {
    stage.refusesToHide = 301;
    Pick(1);
    EXPECT_EQ(Shown(), 0);
    // The click was meant for tab 1, but page 0 stayed; the strip's selection must agree with the
    // page that is shown.
    EXPECT_EQ(ui::SendMessage(Tabs(), ui::TCM_GETCURSEL), 0);
    driver.Click(IDC_CANCEL);
  });
  Run(voskSurveyPropertyDlgTabbed);
}

TEST_F(PropertyDialogTest, ListenersDecide) {
  std::vector<std::string> events;
  int refused = 0;
  // Writes an event as its number followed by its arguments: "2 -1 0" is event 2 with
  // VARIANT_TRUE, which is -1, and a 0. Status changes are left out of the list, as they would
  // only blur the order of the others.
  Listen([&](int32_t event, const com::Arguments& arguments, VARIANT* answer) {
    std::string text = std::to_string(event);
    for (uint32_t i = 0; i < arguments.size(); ++i) {
      text += " " + std::to_string(arguments[i].vt == VT_BOOL ? arguments[i].boolVal : arguments[i].lVal);
    }
    if (event != DISPID_IPropertyDlgEvents_StatusChanged) events.push_back(text);
    // The listener answers nothing unless the event is the refused one, and an empty answer counts
    // as consent. With refused at 0 it agrees to everything that comes up here.
    if (event == refused) {
      answer->vt = VT_BOOL;
      answer->boolVal = VARIANT_FALSE;
    }
  });
  // Makes the page dirty before the click, because without a change there would be nothing to
  // apply.
  auto press = [&](int button) {
    events.clear();
    stage.log.clear();
    TypeInto(kName);
    driver.Click(button);
  };
  driver.Next([&] {
    refused = DISPID_IPropertyDlgEvents_BeforeApplyChanges;
    press(IDC_FINISH);
    EXPECT_EQ(events, (std::vector<std::string>{"1"}));
    // The listener's refusal also reaches a program that calls Apply itself.
    EXPECT_EQ(dialog->Apply(), E_FAIL);
    // Refusing Finish comes too late to stop the changes: they are applied, but the dialog stays
    // open for the next steps.
    refused = DISPID_IPropertyDlgEvents_Finish;
    press(IDC_FINISH);
    EXPECT_EQ(events, (std::vector<std::string>{"1", "2 -1 0", "3"})) << "applied, and still open";
    refused = 0;
    stage.stubborn = 301;
    press(IDC_FINISH);
    EXPECT_EQ(events, (std::vector<std::string>{"1", "2 0 0"})) << "a page that stays dirty has failed";
    stage.stubborn = 0;
    // Here the page is clean but reports an unexpected error, which counts as failed too. Only
    // E_FAIL from a clean page, as in the next step, lets the dialog close.
    stage.applyAnswer = E_UNEXPECTED;
    press(IDC_FINISH);
    EXPECT_EQ(events, (std::vector<std::string>{"1", "2 0 0"}));
    stage.applyAnswer = E_FAIL;  // but clean: settled by the page
    press(IDC_FINISH);
  });
  EXPECT_TRUE(Run(voskSurveyPropertyDlgTabbed));
}

TEST_F(PropertyDialogTest, CallsOutOfPlace) {
  VARIANT_BOOL ok;
  com::Ref<IPropertyDlg> empty;
  com::CreateObject(CLSID_PropertyDlg, &empty);
  // A dialog without pages can't be run.
  EXPECT_EQ(
      empty->DoModal(voskSurveyPropertyDlgTabbed, 0, nullptr, voskSurveyDlgStartupCenterOwner, 0, 0, &ok),
      E_FAIL);
  EXPECT_EQ(dialog->DoModal(voskSurveyPropertyDlgTabbed, 0, nullptr, voskSurveyDlgStartupCenterOwner, 0, 0,
                            nullptr),
            E_POINTER);
  EXPECT_EQ(dialog->AppendPageByProgID(com::String(u"No.Such.Page").get(), VARIANT_FALSE),
            REGDB_E_CLASSNOTREG);
  // There are two pages, so 1 is the highest index.
  EXPECT_EQ(dialog->RefreshPage(2), E_INVALIDARG);
  EXPECT_EQ(dialog->EnableControl(voskSurveyDlgCtrlApply, VARIANT_TRUE), E_NOTIMPL);
  dialog->put_PageReadOnly(1, VARIANT_TRUE);
  dialog->get_PageReadOnly(1, &ok);
  EXPECT_EQ(ok, VARIANT_TRUE);
  driver.Next([&] {
    // Pages and objects can't be added while the dialog is open.
    EXPECT_EQ(dialog->AppendPage(kGeneral, VARIANT_FALSE), E_FAIL);
    EXPECT_EQ(dialog->AddObject(dialog), E_FAIL);
    // ErrorMessage blocks until its box is closed, so the steps that close the box must be queued
    // before the call.
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"The height isn't a number.");
      driver.Key(ui::VK_RETURN);
      driver.Click(IDC_CANCEL);
    });
    dialog->ErrorMessage(com::String(u"The height isn't a number.").get());
  });
  Run(voskSurveyPropertyDlgTabbed);
}

TEST(EditDialogTest, EditsSeveralLines) {
  Driver driver;
  com::Ref<IEditDlg> dialog;
  ASSERT_EQ(com::CreateObject(CLSID_EditDlg, &dialog), S_OK);
  // Umlauts and Cyrillic letters together fit no single 8-bit code page of Windows, and 3022
  // characters overrun a small fixed buffer.
  const std::u16string text = u"Höhe über Meer, метры " + std::u16string(3000, u'x');
  auto run = [&](VARIANT_BOOL expected) {
    com::String edited;
    VARIANT_BOOL ok = VARIANT_FALSE;
    EXPECT_EQ(dialog->DoModal(0, com::String(u"Legend").get(), voskSurveyDlgStartupCascaded, 0, 0,
                              com::String(text).get(), edited.Out(), &ok),
              S_OK);
    EXPECT_EQ(ok, expected);
    return edited.str();
  };
  driver.Next([&] {
    driver.Picture("edit", driver.Active());
    driver.Key(ui::VK_RETURN);  // OK, not a new line
  });
  EXPECT_EQ(run(VARIANT_TRUE), text) << "whatever its length and letters";
  driver.Next([&] {
    // Emptied first, so that the result holds nothing but what is typed here.
    ui::SetWindowText(driver.Control(IDC_TEXT), u"");
    driver.Type(u"North");
    // Ctrl+Return breaks the line, which comes back as a carriage return and a line feed; Return
    // alone presses OK.
    driver.Key(ui::VK_RETURN, {ui::VK_CONTROL});
    driver.Type(u"South");
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_EQ(run(VARIANT_TRUE), u"North\r\nSouth");
  driver.Next([&] {
    ui::SetWindowText(driver.Control(IDC_TEXT), u"");
    driver.Key(ui::VK_ESCAPE);
  });
  // After Escape the caller gets an empty text, not the one he passed in.
  EXPECT_EQ(run(VARIANT_FALSE), u"");
}

}  // namespace
}  // namespace sheetbox
