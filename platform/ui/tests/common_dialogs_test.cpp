#include "ui/dialogs/common_dialogs.h"

#include <gtest/gtest.h>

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

void Show(const Driver& driver, const char* name) {
  if (const char* folder = std::getenv("BENCHWISE_PICTURES")) {
    driver.SavePicture(std::string(folder) + "/" + name + ".png", driver.Active());
  }
}

TEST(FileDialogTest, OpensAndSaves) {
  Driver driver;
  const os::Path folder = com::testing::CaseFolder() / os::Path(u"files");
  ASSERT_TRUE(os::CreateFolder(folder).ok());
  ASSERT_TRUE(os::CreateFolder(folder / os::Path(u"Surveys")).ok());
  for (const char16_t* name : {u"north.txt", u"south.csv", u"notes.doc"})
    ASSERT_TRUE(os::WriteFile(folder / os::Path(name), "x").ok());
  FileDialogOptions options{.filter = u"Survey data|*.txt;*.csv|All files|*.*|",
                            .defaultExtension = u"txt",
                            .initialFolder = folder.text()};
  auto rows = [&] { return SendMessage(driver.Control(kFileList), LB_GETCOUNT); };
  driver.Next([&] {
    Show(driver, "open");
    EXPECT_EQ(rows(), 3) << "folders, and what fits the type";
    driver.Type(u"Surveys\n");
    EXPECT_EQ(rows(), 0);
    driver.Click(kFileUp);
    FocusControl(driver.Control(kFileName));
    driver.Type(u"nowhere");
    driver.Next([&] { driver.Key(VK_RETURN); });  // there is no such file
    driver.Key(VK_RETURN);
    FocusControl(driver.Control(kFileName));
    driver.Type(u"north\n");
  });
  EXPECT_EQ(ChooseFile(0, options), (folder / os::Path(u"north.txt")).Absolute().text());

  options.save = true;
  driver.AnswerFile((folder / os::Path(u"new")).text());
  EXPECT_EQ(ChooseFile(0, options), (folder / os::Path(u"new.txt")).Absolute().text());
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

TEST(FileDialogTest, Patterns) {
  struct Case {
    const char16_t *name, *patterns;
    bool fits;
  };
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
  HRESULT GetData(UINT, std::vector<uint8_t>* data) override { return data->assign({'P', 0}), S_OK; }
};

struct Target : DropTarget {
  std::string log;
  void DragEnter(IDataObject*, uint32_t, Point, uint32_t* effect) override {
    log += "enter ", *effect = DROPEFFECT_COPY;
  }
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

  driver.Press(from.hwnd(), {50, 50});
  driver.Next([&] { driver.MoveTo(to.hwnd(), {50, 50}); });
  driver.Next([&] { driver.MoveTo(from.hwnd(), {50, 50}); });
  driver.Next([&] { driver.MoveTo(to.hwnd(), {50, 50}); });
  driver.Next([&] { driver.KeyDown(VK_CONTROL); });
  driver.Next([&] { driver.Release(); });
  EXPECT_EQ(DoDragDrop(text, &source, DROPEFFECT_COPY | DROPEFFECT_MOVE, &effect), DRAGDROP_S_DROP);
  EXPECT_EQ(target.log, "enter leave enter drop P");
  EXPECT_EQ(effect, uint32_t{DROPEFFECT_MOVE});
  driver.KeyUp(VK_CONTROL);

  driver.Press(from.hwnd(), {50, 50});
  driver.Next([&] { driver.Key(VK_ESCAPE); });
  EXPECT_EQ(DoDragDrop(text, &source, DROPEFFECT_COPY, &effect), DRAGDROP_S_CANCEL);
  EXPECT_EQ(effect, uint32_t{DROPEFFECT_NONE});
  RevokeDragDrop(to.hwnd());
}

}  // namespace
}  // namespace ui
