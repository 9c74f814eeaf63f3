/*
 * Takes a property page through its life in a sheet: it gets a site, a window and its contents, is
 * edited and applied, tells about itself, asks for help and is taken down. NamePage has one field,
 * item 51. Typing there arrives in OnCommand, which calls SetDirty, and Site collects the states
 * that the page reports.
 */
#include "common/pages/property_page.h"

#include <gtest/gtest.h>

#include "ui/dialogs/dialog.h"
#include "ui/windows/driver.h"

namespace common {
namespace {

using namespace ui;

constexpr int IDD_PAGE = 105;

class NamePage final : public EditablePage<NamePage> {
 public:
  NamePage() : EditablePage({.dialog = IDD_PAGE, .title = 60, .helpFile = 61}) {}
  HRESULT Apply() override {
    SetDirty(false);
    return S_OK;
  }

 private:
  // Setting the text raises EN_CHANGE as typing does, yet the page has to count as unchanged
  // afterwards.
  void Load() override { SetDlgItemText(hwnd(), 51, u"North"); }
  void ApplyReadOnly() override { SendMessage(Item(51), EM_SETREADONLY, readOnly()); }
  void OnCommand(int id, int code) override {
    if (id == 51 && code == EN_CHANGE) SetDirty(true);
  }
};

class Site final : public com::Object<Site, IPropertyPageSite> {
 public:
  HRESULT OnStatusChange(uint32_t flags) override {
    changes.push_back(flags);
    return S_OK;
  }
  HRESULT GetLocaleID(uint32_t*) override { return E_NOTIMPL; }
  HRESULT GetPageContainer(IUnknown**) override { return E_NOTIMPL; }
  HRESULT TranslateAccelerator(const Msg*) override { return E_NOTIMPL; }
  std::vector<uint32_t> changes;
};

TEST(PropertyPageTest, LivesInASheet) {
  Driver driver;
  Window sheet;
  ASSERT_TRUE(sheet.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 400, 300}}));
  com::Ref<Site> site = com::Make<Site>();
  com::Ref<NamePage> page = com::Make<NamePage>();
  const Rect place{10, 10, 300, 120};
  // There is no window to show before Activate.
  EXPECT_EQ(page->Show(SW_SHOW), E_UNEXPECTED);
  EXPECT_EQ(page->Activate(sheet.hwnd(), nullptr, false), E_POINTER);
  EXPECT_EQ(page->SetPageSite(site), S_OK);
  // A page keeps its site until it is given null, as at the end.
  EXPECT_EQ(page->SetPageSite(site), E_UNEXPECTED);
  // Comes before the window exists, so Activate has to see to it that the field gets it.
  page->put_ReadOnly(VARIANT_TRUE);
  ASSERT_EQ(page->Activate(sheet.hwnd(), &place, false), S_OK);
  page->Show(SW_SHOW);
  EXPECT_EQ(GetRectInParent(page->hwnd()), place);
  EXPECT_EQ(page->IsPageDirty(), S_FALSE) << "filling it is no edit";
  EXPECT_TRUE(GetStyle(page->Item(51)) & ES_READONLY);
  page->put_ReadOnly(VARIANT_FALSE);
  SetFocus(page->Item(51));
  driver.Type(u"er");
  EXPECT_EQ(page->IsPageDirty(), S_OK);
  // Forgets the first edit. Apply then reports 0 and the next edit 3, which is dirty (1) and
  // validate (2) in OLE's flags.
  site->changes.clear();
  page->Apply();
  driver.Type(u"n");
  EXPECT_EQ(site->changes, (std::vector<uint32_t>{0, 3}));

  PROPPAGEINFO info;
  ASSERT_EQ(page->GetPageInfo(&info), S_OK);
  // The strings belong to the caller. Adopt takes them over so that they are freed, the only
  // reason for adopting the third.
  EXPECT_EQ(com::String::Adopt(info.pszTitle), u"General");
  EXPECT_EQ(com::String::Adopt(info.pszHelpFile), u"survey.hlp");
  com::String::Adopt(info.pszDocString);
  EXPECT_EQ(info.size, DialogPixelSize(page->description()));

  // Has to be set up before the key is pressed, since the message box holds up F1 until it is
  // closed.
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"The help for this program isn't installed.");
    driver.Click(IDOK);
  });
  driver.Key(VK_F1);
  EXPECT_EQ(HelpRequests().back().contextId, 51u);
  page->Deactivate();
  page->SetPageSite(nullptr);
  EXPECT_EQ(page->hwnd(), 0u);
}

}  // namespace
}  // namespace common
