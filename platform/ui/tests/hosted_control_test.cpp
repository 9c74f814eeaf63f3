/*
 * Checks controls that are COM objects on a dialog or in a host window of their own, and font
 * objects that are stored and copied. TwoFields notes each value that it is given and handles Tab
 * between its fields. The tests that open the dialog template offer its class first, so that the
 * template's control 41 can be made from it. From then on they talk to the object through
 * FindControl and to its windows through the driver.
 */
#include "ui/dialogs/hosted_control.h"

#include <gtest/gtest.h>

#include "com/persist.h"
#include "ui/dialogs/dialog.h"
#include "ui/dialogs/property_page.h"
#include "ui/drawing/font_object.h"
#include "ui/windows/driver.h"

namespace ui {
namespace {

constexpr int IDD_FORM = 104;

// A control of two fields, as values with units have them: Tab goes from the first to the second.
class TwoFields final : public HostedControl<TwoFields, IDispatch> {
 public:
  // Appends the value as text to what has been set, with " late" if the window is there already;
  // "25;" thus means that 25 came before the window. Member 0 is noted as well, but answered as
  // not found. There must be at least one argument.
  HRESULT Invoke(int32_t member, uint16_t, DISPPARAMS* arguments, VARIANT*) override {
    com::Variant text = *arguments->rgvarg;
    text.ChangeType(VT_BSTR, 0, com::Wording::kInvariant);
    set += com::String(text.Text()).str() + (hwnd() ? u" late;" : u";");
    return member ? S_OK : DISP_E_MEMBERNOTFOUND;
  }
  // S_OK tells the caller that the key is used up, S_FALSE leaves it to the dialog. So the first
  // Tab goes from field 1 to field 2, and the second one, with the focus no longer in field 1,
  // leaves the control.
  HRESULT TranslateAccelerator(const Msg* msg) override {
    const HWND first = GetDlgItem(hwnd(), 1), second = GetDlgItem(hwnd(), 2);
    if (msg->message != WM_KEYDOWN || msg->wParam != VK_TAB || GetFocus() != first) return S_FALSE;
    SetFocus(second);
    return S_OK;
  }
  std::u16string set;

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (message == WM_CREATE) {
      for (int id : {1, 2}) {
        // Field 1 reaches from 0 to 40, field 2 from 40 to 80.
        CreateWindow({.base = u"Edit",
                      .style = WS_CHILD | WS_VISIBLE,
                      .rect = {id * 40 - 40, 0, id * 40, 20},
                      .parent = hwnd(),
                      .id = id});
      }
    }
    if (message == WM_SETFOCUS) SetFocus(GetDlgItem(hwnd(), 1));
    if (message == WM_CLOSE) {  // an event whose listener closes the form
      DestroyWindow(GetTopLevel(hwnd()));
      // Touches a member after the form and this window are gone, so somebody must still hold the
      // object during the message. Next isn't called any more, as there is no window left to
      // handle it.
      set.clear();
      return 0;
    }
    return Next(message, wParam, lParam);
  }
};

const com::Library kControls = {
    .libid = "{11111111-0000-0000-0000-000000000001}"_guid,
    .name = u"Test controls",
    .classes = {com::Class<TwoFields>("{11111111-0000-0000-0000-000000000002}"_guid, u"Test.TwoFields.1")},
};

TEST(HostedControlTest, LivesOnADialog) {
  com::OfferClasses(kControls);
  Driver driver;
  Dialog dialog(IDD_FORM);
  driver.Next([&] {
    IHostedControl* control = FindControl(driver.Active(), 41);
    ASSERT_TRUE(control);
    EXPECT_EQ(static_cast<TwoFields*>(control)->set, u"25;m;-1;") << "set before its window exists";
    EXPECT_EQ(FindControl(driver.Active(), 42), nullptr) << "the form opens without it";

    HWND window = 0;
    control->GetControlWindow(&window);
    // Two steps up: the control's window lies in a host window, and that one on the dialog.
    EXPECT_EQ(GetParent(GetParent(window)), driver.Active());
    EXPECT_EQ(GetFocus(), GetDlgItem(window, 1));
    driver.Key(VK_TAB);
    EXPECT_EQ(GetFocus(), GetDlgItem(window, 2)) << "the control is offered the key first";
    // 2 is an id within the control and means nothing to the dialog, so the search has to go up to
    // 41.
    EXPECT_EQ(HelpControl(driver.Active(), {.id = 2, .hwnd = GetFocus()}), 41)
        << "help is about the whole control";
    driver.Key(VK_TAB);
    EXPECT_EQ(GetFocus(), driver.Control(42));
    driver.Click(IDOK);
  });
  EXPECT_EQ(dialog.DoModal(0), IDOK);
}

TEST(HostedControlTest, OutlivesAFormThatItCloses) {
  com::OfferClasses(kControls);
  Driver driver;
  Dialog dialog(IDD_FORM);
  ASSERT_TRUE(dialog.Open(0));
  HWND window = 0;
  FindControl(dialog.hwnd(), 41)->GetControlWindow(&window);
  // Sent, not posted: when it returns, the form has already been destroyed from within the
  // control.
  SendMessage(window, WM_CLOSE);
  EXPECT_EQ(dialog.hwnd(), 0u);
}

class WatchingHost final : public ControlHost {
 public:
  std::string seen;

 private:
  void OnFocus(bool gained) override { seen += gained ? '+' : '-'; }
};

TEST(HostedControlTest, ItsHostSeesTheFocusComeAndGo) {
  Driver driver;
  Window frame;
  WatchingHost host;
  ASSERT_TRUE(frame.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 200, 100}}));
  ASSERT_TRUE(host.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {0, 0, 90, 20}, .parent = frame.hwnd()}));
  // The host needs its window before it loads the control.
  ASSERT_EQ(host.Load(com::Ref<IHostedControl>(com::Make<TwoFields>())), S_OK);
  HWND control = 0;
  host.control()->GetControlWindow(&control);
  SetFocus(GetDlgItem(control, 1));
  SetFocus(GetDlgItem(control, 2));
  EXPECT_EQ(host.seen, "+") << "within the control nothing happens";
  SetFocus(frame.hwnd());
  EXPECT_EQ(host.seen, "+-");
}

TEST(FontObjectTest, IsStoredAndCopied) {
  com::Ref<IFont> font;
  ASSERT_EQ(CreateFontObject({.face = u"Arial", .height = -12, .weight = 700, .italic = true}, &font), S_OK);
  int64_t size = 0;
  font->get_Size(&size);
  // The size is in points with four decimal places: 12 pixels at 96 to the inch are 9 points, so
  // 90000.
  EXPECT_EQ(size, 90000);
  com::Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(com::WriteObject(stream, font), S_OK);
  // After writing, the stream stands at its end; reading has to begin at the start.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  com::Ref<IFontDisp> loaded;
  ASSERT_EQ(com::ReadObject(stream, &loaded), S_OK);
  HFONT handle = 0;
  loaded.As<IFont>()->get_hFont(&handle);
  EXPECT_EQ(DescribeFont(handle), (FontSpec{.face = u"Arial", .height = -12, .weight = 700, .italic = true}));
  com::Ref<IFont> clone;
  font->Clone(clone.Out());
  clone->put_Bold(VARIANT_FALSE);
  // Begins with the wrong answer, so a call that leaves it alone fails the test. The font has
  // weight 700 and must stay bold though its clone no longer is.
  VARIANT_BOOL bold = VARIANT_FALSE;
  font->get_Bold(&bold);
  EXPECT_EQ(bold, VARIANT_TRUE);
}

}  // namespace
}  // namespace ui
