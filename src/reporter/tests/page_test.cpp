// The report page and the preview, used as a person does.
#include <gtest/gtest.h>

#include "com/events.h"
#include "com/module.h"
#include "com/object.h"
#include "com/testing/host.h"
#include "com/variant.h"
#include "idl/gridworks.h"
#include "idl/reporter.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/registry.h"
#include "os/resources.h"
#include "os/text.h"
#include "reporter/print_preview.h"
#include "reporter/report_pages.h"
#include "reporter/resource_ids.h"
#include "reporter/sheet_folder.h"
#include "reporter/styles.h"
#include "ui/controls/controls.h"
#include "ui/controls/tree_view.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/dialogs/property_page.h"
#include "ui/resource_ids.h"
#include "ui/windows/driver.h"
#include "xml/core/reading.h"
#include "xml/core/transformation.h"

namespace reporter {
namespace {

using com::Ref;
using com::String;
using com::Variant;

// Joins the name to the test folder and creates nothing, so a name that was not written before
// stands for a missing file.
os::Path File(std::u16string_view name) { return com::testing::CaseFolder() / name; }

// A file that can't be read fails the test but doesn't stop it. The text is then empty, and a
// search that expects to find nothing would succeed on it, so the failure reported here is the one
// to look at.
std::string Read(const os::Path& file) {
  std::string text;
  EXPECT_TRUE(os::ReadFile(file, &text).ok()) << os::ToUtf8(file.text());
  return text;
}

// The ASSERT leaves just this helper. A test goes on after a failed write, with whatever the file
// held before.
void Write(const os::Path& file, std::string_view text) { ASSERT_TRUE(os::ReplaceFile(file, text).ok()); }

// For style sheets and the last report, instead of the user's folders.
void UseCaseFolder() {
  // The variables are set for the whole process and the 1 replaces values that are there. This has
  // to run before a test asks for the sheet folder or the temporary folder.
  for (const char* variable : {"XDG_DATA_HOME", "TMPDIR"})
    ::setenv(variable, com::testing::CaseFolder().Native().c_str(), 1);
}

// A report of one station.
class Report final : public com::Object<Report, IReportInfo, com::EventSource<IReportInfoEvents>> {
 public:
  // Also the last part of the registry key, so two reports of one type share their stored sheets
  // and styles.
  std::u16string type;
  // Once set, CreateXmlReport fails, while the type, the key and the source are still answered.
  bool isGone = false;  // its computation
  // Static, so that a test can fill the key before a report or a page exists. Type "A" gives
  // Software\Test\A.
  static std::u16string KeyOf(std::u16string_view type) { return u"Software\\Test\\" + std::u16string(type); }

  HRESULT get_PersistRegisteryKeyPath(BSTR* path) override { return com::CopyText(KeyOf(type), path); }
  HRESULT get_ReportType(BSTR* text) override { return com::CopyText(type, text); }
  HRESULT get_ReportSource(IUnknown** source) override { return Ref<IUnknown>(Unknown()).CopyTo(source); }
  HRESULT put_ReportSource(IUnknown*) override { return E_NOTIMPL; }
  HRESULT get_Parameter(VARIANT*) override { return E_NOTIMPL; }
  HRESULT put_Parameter(VARIANT) override { return E_NOTIMPL; }
  // VARIANT_TRUE asks the listeners to disable preview and saving. StandsInOtherWindows relies on
  // that.
  HRESULT ReportSourceChanged() override {
    Fire(&IReportInfoEvents::SourceObjectChanged, VARIANT_TRUE);
    return S_OK;
  }
  // Builds a chain: the element just made becomes the parent of the next one, which gives Root, in
  // it Setup, in it Name. Just the innermost has a text, the "Station 7" that the tests look for
  // in previews and saved files. The last parameter is left untouched.
  HRESULT CreateXmlReport(VARIANT_BOOL, IUnknown** document, VARIANT_BOOL*) override {
    Ref<IXmlBuilder> builder;
    Ref<IUnknown> made, parent;
    if (isGone) return E_FAIL;
    RETURN_IF_FAILED(com::CreateObject(CLSID_XmlBuilder, &builder));
    RETURN_IF_FAILED(builder->get_Document(made.Out()));
    parent = made;
    for (const char16_t* name : {u"Root", u"Setup", u"Name"}) {
      // The view makes this a comparison of characters. Two plain pointers would be compared by
      // address. The Variant is made anew in each round, because AddElement may change the one it
      // gets.
      Variant value(name == std::u16string_view(u"Name") ? u"Station 7" : u"");
      Ref<IUnknown> element;
      RETURN_IF_FAILED(
          builder->AddElement(parent, String(name).get(), &value, nullptr, nullptr, -1, element.Out()));
      parent = element;
    }
    return made.CopyTo(document);
  }
};

Ref<Report> NewReport(const char16_t* type) {
  const Ref<Report> report = com::Make<Report>();
  report->type = type;
  return report;
}

// ---- files of styles

std::string StylesOf(const std::string& type, const std::string& visibility, bool ticked) {
  // Gives a file with two styles: Default at index 0 with one header block, and the empty Short at
  // index 1. The visibility goes in as it is, so a test can also write one that the schema
  // refuses.
  return "<ReportStyles xmlns='x-schema:ReportStyles.xdr'><FileType>" + type +
         "</FileType><Styles><Style Name='Default'><HtmlBlock Name='Header' Select='" + (ticked ? "1" : "0") +
         "'><File Value='h.htm'/><Visibility Value='" + visibility +
         "'/></HtmlBlock></Style><Style Name='Short'/></Styles></ReportStyles>";
}

// CopySheets is tested with three states. Traverse equals the copy kept in ".copied", so the user
// hasn't touched it and it is replaced. Resection differs from its kept copy and stays. Adjustment
// has no kept copy but is the current sheet, so its copy is written again.
TEST(Sheets, OfAnEarlierVersionStayWhenTheyWereChanged) {
  UseCaseFolder();
  CopySheets();
  // Has to be read before the loop overwrites the sheet, since it is what the second CopySheets
  // must bring back.
  const std::string latest = Read(SheetFolder() / u"Traverse.xsl");
  for (const char16_t* name : {u"Traverse.xsl", u"Resection.xsl"}) {
    Write(SheetFolder() / name, "<earlier/>");
    Write(SheetFolder() / u".copied" / name, "<earlier/>");
  }
  // Changes the sheet but not its kept copy, which is how an edit by the user looks.
  Write(SheetFolder() / u"Resection.xsl", "<mine/>");
  const os::Path kept = SheetFolder() / u".copied" / u"Adjustment.xsl";  // programs before this one kept none
  ASSERT_TRUE(os::DeleteFile(kept).ok());
  CopySheets();
  EXPECT_EQ(Read(kept), Read(SheetFolder() / u"Adjustment.xsl")) << "the next version's can follow";
  EXPECT_EQ(Read(SheetFolder() / u"Traverse.xsl"), latest);
  EXPECT_EQ(Read(SheetFolder() / u"Resection.xsl"), "<mine/>");
}

TEST(Styles, AreReadWithTheirSchema) {
  struct Case {
    std::string text;
    StylesFault fault;
    os::Path header;
    bool everywhere;
  };
  // The first three differ in what they ask of the pages: a ticked block gives the header, "Every"
  // puts it on all pages and "First" doesn't, and an unticked block gives neither path nor flag.
  // The others fail at the schema ("Never"), at the type (B where A is expected) and at reading (a
  // root that isn't closed).
  const Case cases[] = {{StylesOf("A", "Every", true), StylesFault::kNone, u"h.htm", true},
                        {StylesOf("A", "First", true), StylesFault::kNone, u"h.htm", false},
                        {StylesOf("A", "Every", false), StylesFault::kNone, {}, false},
                        {StylesOf("A", "Never", true), StylesFault::kInvalid, {}, false},
                        {StylesOf("B", "Every", true), StylesFault::kWrongType, {}, false},
                        {"<ReportStyles", StylesFault::kNotLoaded, {}, false}};
  UseCaseFolder();
  // Brings the schema into the folder where a.xml will stand. Without it the styles can't be
  // checked.
  CopySheets();
  for (const auto& [text, fault, header, everywhere] : cases) {
    StylesFile file;
    std::u16string found;
    // The rounds share one file name. The sheet a.xsl itself isn't written, as Load needs just its
    // name to find the XML file beside it.
    Write(SheetFolder() / u"a.xml", text);
    EXPECT_EQ(StylesFile::Load(SheetFolder() / u"a.xsl", u"A", &file, &found), fault) << text;
    if (fault != StylesFault::kNone) continue;
    ASSERT_EQ(file.styles().Children().size(), 2u);
    const PageFiles pages = PageFilesOf(file, file.styles().Children().front());
    EXPECT_EQ(pages.header, header) << text;
    EXPECT_EQ(pages.headerEverywhere, everywhere) << text;
  }
}

TEST(Styles, WriteColorsAsWebPagesDo) {
  // Red is the lowest byte of the number but comes first in the text. So 255, which is 0x0000FF,
  // gives "#FF0000", and "#FF8000" is read as 0x0080FF.
  EXPECT_EQ(FormatColor(255), u"#FF0000");
  EXPECT_EQ(ParseColor(u"#FF8000"), 0x0080FFu);
  EXPECT_FALSE(ParseColor(u"red"));
}

// ---- the page

class ReportPageTest : public testing::Test {
 protected:
  // The folders are redirected before a page exists, so that it finds its sheets and puts its last
  // report there.
  void SetUp() override {
    UseCaseFolder();
    window.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {100, 100, 720, 520}});
  }
  // The page has to let go of the window while that still exists. It may be null when a test
  // failed before making one or has closed it itself.
  void TearDown() override {
    if (page) page->Deactivate();
    page.Reset();
  }
  // The page gets its report first, then its place in the window, and is shown last. Tests may
  // call this again for a new page, after they have deactivated the old one. A failed ASSERT
  // leaves just this method.
  void Open(const Ref<Report>& report) {
    ASSERT_EQ(com::CreateObject(CLSID_ReportPage, &page), S_OK);
    const ui::Rect place = {0, 0, 620, 420};
    IUnknown* objects[] = {report->Unknown()};
    ASSERT_EQ(page->SetObjects(1, objects), S_OK);
    ASSERT_EQ(page->Activate(window.hwnd(), &place, false), S_OK);
    ASSERT_EQ(page->Show(ui::SW_SHOW), S_OK);
    driver.Idle();
  }
  // Gives another report to the page that is already there, where Open makes a new page.
  void Bind(Report* report) { ASSERT_EQ(page.As<IReportPage>()->put_ReportInfo(report), S_OK); }
  void Picture(const char* name) { driver.Picture(name, driver.Active()); }
  ui::Choices List(int id) { return ui::Choices(driver.Control(id)); }
  ui::TreeView* Tree() { return ui::FindHandler<ui::TreeView>(driver.Control(IDC_SECTIONS)); }
  // Looks among the direct children of the first top item, so a section inside another section
  // isn't found. A missing one fails the test and gives 0.
  ui::TreeItem Section(std::u16string_view text) {
    for (const ui::TreeItem item : Tree()->Children(Tree()->FirstChild(0)))
      if (Tree()->Get(item).text == text) return item;
    ADD_FAILURE() << "no section " << os::ToUtf8(text);
    return 0;
  }
  // The place of the box in its row isn't known, so the middle of the row is probed from the left
  // until the hit test reports the state icon. That is the box's left edge, and the click goes 8
  // pixels further in: a box that begins at x = 36 is clicked at 44.
  void ClickBox(ui::TreeItem item) {
    const ui::Rect row = Tree()->ItemRect(item);
    for (int x = 0; x < 200; ++x) {
      const ui::Point place = {x, (row.top + row.bottom) / 2};
      if (Tree()->HitTest(place).part == ui::TreeView::Part::kStateIcon)
        return driver.Click(driver.Control(IDC_SECTIONS), {x + 8, place.y});
    }
    ADD_FAILURE() << "no box";
  }
  // Worked out at each call, because the temporary folder is right only after SetUp has redirected
  // it.
  os::Path LastReport() { return os::TemporaryFolder() / u"BenchwiseReport.htm"; }

  // Members are destroyed from the last to the first: the page goes before the window, and the
  // driver goes last.
  ui::Driver driver;
  ui::Window window;
  Ref<IPropertyPage> page;
};

TEST_F(ReportPageTest, PreviewWhatIsTicked) {
  Open(NewReport(u"Resection"));
  Picture("report_page");
  EXPECT_EQ(List(IDC_STYLES).Text(List(IDC_STYLES).Selected()), u"Default");
  // The steps must be handed over before the click. The click returns when the preview is closed,
  // and these steps are what closes it.
  driver.Next([&] {
    Picture("preview");
    driver.Key(ui::VK_ESCAPE);
  });
  driver.Click(IDC_PREVIEW);
  EXPECT_NE(Read(LastReport()).find("Station 7"), std::string::npos);

  // Takes the tick away, so the station's name has to vanish from the report.
  ClickBox(Section(u"Station"));
  // Twice, because the first preview stores its ticks as the style "Last Used" and the second must
  // replace that style, not add another.
  for (int i = 0; i < 2; ++i) {
    driver.Next([&] { driver.Key(ui::VK_ESCAPE); });
    driver.Click(IDC_PREVIEW);
  }
  EXPECT_EQ(Read(LastReport()).find("Station 7"), std::string::npos);
  EXPECT_EQ(List(IDC_STYLES).Count(), 2) << "Default and Last Used, once";
}

TEST_F(ReportPageTest, KeepTicksWhileTheReportStays) {
  const auto report = NewReport(u"Resection"), other = NewReport(u"Traverse");
  Open(report);
  ClickBox(Section(u"Station"));
  // Finds the section anew at each call, so it doesn't depend on an item from before a Bind, which
  // may fill the tree again.
  const auto picture = [&] { return Tree()->Get(Section(u"Station")).stateImage; };
  // Sections start ticked, so after the click this is the image of an empty box. The checks below
  // compare with it and need no image numbers.
  const int empty = picture();
  // Binding the same report again must keep the user's ticks. Going to another report and back, as
  // below, brings the stored ones.
  Bind(report.get());
  EXPECT_EQ(picture(), empty);
  Bind(other.get());
  Bind(report.get());
  EXPECT_NE(picture(), empty);
  driver.Click(IDC_CLEAR_ALL);
  EXPECT_EQ(picture(), empty);
  // The space bar toggles the selected section when the tree has the focus, so the box that was
  // just cleared is ticked again.
  Tree()->Select(Section(u"Station"));
  ui::SetFocus(Tree()->hwnd());
  driver.Type(u" ");
  EXPECT_NE(picture(), empty);
}

// Other pages place its window into theirs.
TEST_F(ReportPageTest, StandsInOtherWindows) {
  Ref<IReportPage> part;
  ASSERT_EQ(com::CreateObject(CLSID_ReportPage, &part), S_OK);
  // Lets TearDown close this page too, and Bind work on it, although Open wasn't called.
  page = part.As<IPropertyPage>();
  int32_t handle = 0;
  ASSERT_EQ(part->get_hWnd(&handle), S_OK);
  const auto hwnd = static_cast<ui::HWND>(handle);
  ui::SetParent(hwnd, window.hwnd());
  ui::ShowWindow(hwnd, ui::SW_SHOW);
  // Idle comes first, so that the button has caught up with the last change before it is looked
  // at.
  const auto canPreview = [&] {
    driver.Idle();
    return ui::IsWindowEnabled(ui::GetDlgItem(hwnd, IDC_PREVIEW));
  };
  // Without a report there is nothing to preview. Each of the next steps changes one condition: a
  // report, read-only on and off, and last a changed source, which disables the button though the
  // report is still bound.
  EXPECT_FALSE(canPreview());
  const auto report = NewReport(u"Resection");
  Bind(report.get());
  EXPECT_TRUE(canPreview());
  EXPECT_EQ(part->put_ReadOnly(VARIANT_TRUE), S_OK);
  EXPECT_FALSE(canPreview());
  EXPECT_EQ(part->put_ReadOnly(VARIANT_FALSE), S_OK);
  EXPECT_TRUE(canPreview());
  EXPECT_EQ(report->ReportSourceChanged(), S_OK);
  EXPECT_FALSE(canPreview());
}

TEST_F(ReportPageTest, SaveInTheFormatOfTheName) {
  Open(NewReport(u"Resection"));
  // The answer to the file dialog is prepared before the click that opens it.
  const auto save = [&](const char16_t* name) {
    driver.AnswerFile(File(name).text());
    driver.Click(IDC_SAVE_REPORT);
  };
  save(u"a.xml");
  // Compares just the end, which leaves open how the XML declaration before it is written.
  EXPECT_TRUE(Read(File(u"a.xml")).ends_with("<Root><Setup><Name>Station 7</Name></Setup></Root>\n"));
  // The ending counts without regard to case. The XML file gets the report as it was made, the
  // HTML file the transformed one.
  save(u"a.HTML");
  EXPECT_NE(Read(File(u"a.HTML")).find("<html"), std::string::npos);
  // An unknown ending must lead to a message that names the possible ones, and no file may be left
  // behind.
  driver.AnswerFile(File(u"a.txt").text());
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"*.htm or *.xml"), std::u16string::npos);
    driver.Click(ui::IDOK);
  });
  driver.Click(IDC_SAVE_REPORT);
  EXPECT_FALSE(os::FileExists(File(u"a.txt")));
}

TEST_F(ReportPageTest, NeverShowAnOldReport) {
  Open(NewReport(u"Resection"));
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });
  driver.Click(IDC_PREVIEW);
  EXPECT_TRUE(os::FileExists(LastReport()));
  page->Deactivate();
  // Cuts the sheet off inside its first tag, so it can't be read. The report of the first preview
  // is still in the temporary folder then.
  Write(SheetFolder() / u"Resection.xsl", "<xsl:stylesheet");
  Open(NewReport(u"Resection"));
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"Resection.xsl"), std::u16string::npos);
    driver.Click(ui::IDOK);
  });
  driver.Click(IDC_PREVIEW);
  // The failed preview has to remove the earlier report, or someone could take it for the new one.
  EXPECT_FALSE(os::FileExists(LastReport()));
}

TEST_F(ReportPageTest, TellWhenThereIsNoReport) {
  const auto report = NewReport(u"Resection");
  Open(report);
  // Set after opening, so the page has come up normally and the failure shows at the click.
  report->isGone = true;
  // Messages are counted because the checks stand in steps that run when a dialog appears. Without
  // a dialog they would not run and nothing would fail. One message from each button makes 2.
  int told = 0;
  for (const int button : {IDC_PREVIEW, IDC_SAVE_REPORT}) {
    // Saving asks for a file name, previewing doesn't.
    if (button == IDC_SAVE_REPORT) driver.AnswerFile(File(u"a.htm").text());
    driver.Next([&] {
      told += driver.Text().find(u"could not be made") != std::u16string::npos;
      driver.Click(ui::IDOK);
    });
    driver.Click(button);
  }
  EXPECT_EQ(told, 2);
}

TEST_F(ReportPageTest, FindTheChosenSheetAgain) {
  CopySheets();
  const os::RegistryKey key(HKEY_CURRENT_USER, Report::KeyOf(u"A"));
  const char16_t* names[] = {u"gone", u"first", u"chosen", u"other"};
  // Stored names count from 1 and the selection from 0, so SelXslFile 2 is XslFile3, "chosen".
  // "gone" has styles but no sheet and drops out of the list, which leaves three and moves
  // "chosen" from position 2 to 1. "other" has styles of type B, which isn't noticed until it is
  // selected. SelStyle 1 is "Short".
  for (int i = 0; i < 4; ++i) {
    const std::u16string sheet = (SheetFolder() / (std::u16string(names[i]) + u".xsl")).text();
    if (i > 0) Write(sheet, "<a/>");
    Write(os::Path(sheet).WithExtension(u".xml"), StylesOf(i == 3 ? "B" : "A", "First", true));
    EXPECT_TRUE(key.SetText(u"XslFile" + os::Digits(i + 1), sheet).ok());
  }
  for (const auto& [name, value] : {std::pair{u"XslFileCount", 4}, {u"SelXslFile", 2}, {u"SelStyle", 1}})
    EXPECT_TRUE(key.SetNumber(name, static_cast<uint32_t>(value)).ok());
  Open(NewReport(u"A"));
  EXPECT_EQ(List(IDC_SHEETS).Count(), 3);
  const auto chosen = [&] { return List(IDC_SHEETS).Text(List(IDC_SHEETS).Selected()); };
  EXPECT_TRUE(chosen().ends_with(u"chosen.xsl"));
  EXPECT_EQ(List(IDC_STYLES).Text(List(IDC_STYLES).Selected()), u"Short");

  // Styles for other reports say so, and the sheet leaves the list.
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().ends_with(u"Wrong file type [B] expected [A].")) << os::ToUtf8(driver.Text());
    driver.Click(ui::IDOK);
  });
  // End selects the last sheet, "other". Its wrong type brings the message, and two sheets remain.
  ui::FocusControl(driver.Control(IDC_SHEETS));
  driver.Key(ui::VK_END);
  EXPECT_EQ(List(IDC_SHEETS).Count(), 2);
}

TEST_F(ReportPageTest, ShowTheFirstStyleWhenTheChosenSheetCannotBeUsed) {
  CopySheets();
  const os::RegistryKey key(HKEY_CURRENT_USER, Report::KeyOf(u"Resection"));
  Write(File(u"broken.xsl"), "<a/>");  // its styles are missing
  EXPECT_TRUE(key.SetText(u"XslFile1", File(u"broken.xsl").text()).ok());
  EXPECT_TRUE(key.SetText(u"XslFile2", (SheetFolder() / u"Resection.xsl").text()).ok());
  // Selection 0 is the broken sheet, and style 1 was chosen for it. When the page falls back to
  // Resection, that number must not pick a style there.
  for (const auto& [name, value] : {std::pair{u"XslFileCount", 2u}, {u"SelXslFile", 0u}, {u"SelStyle", 1u}})
    EXPECT_TRUE(key.SetNumber(name, value).ok());
  // Prepared before Open, because the message about the broken sheet already comes while the page
  // opens.
  driver.Next([&] { driver.Click(ui::IDOK); });
  Open(NewReport(u"Resection"));
  EXPECT_EQ(List(IDC_STYLES).Text(List(IDC_STYLES).Selected()), u"Default");
}

// It may have come from a colleague, in a folder that was moved since.
TEST_F(ReportPageTest, TakeAnotherSheetWhenTheChosenOneIsGone) {
  CopySheets();
  const os::Path own = SheetFolder() / u"Resection.xsl";
  const os::RegistryKey key(HKEY_CURRENT_USER, Report::KeyOf(u"Resection"));
  // With 1, the list is Resection and the missing sheet, and the second is selected. With 0, the
  // missing sheet overwrites XslFile1 and stands alone, yet Resection has to be taken. Style 7
  // doesn't exist, so "Default" must be shown.
  for (const uint32_t others : {1, 0}) {  // the last time the sheet that comes with the program isn't listed
    EXPECT_TRUE(key.SetText(u"XslFile1", own.text()).ok());
    EXPECT_TRUE(key.SetText(u"XslFile" + os::Digits(others + 1), File(u"gone.xsl").text()).ok());
    for (const auto& [name, value] :
         {std::pair{u"XslFileCount", others + 1}, {u"SelXslFile", others}, {u"SelStyle", 7u}})
      EXPECT_TRUE(key.SetNumber(name, value).ok());
    Open(NewReport(u"Resection"));
    EXPECT_TRUE(List(IDC_SHEETS).Text(List(IDC_SHEETS).Selected()).ends_with(u"Resection.xsl")) << others;
    EXPECT_EQ(List(IDC_STYLES).Text(List(IDC_STYLES).Selected()), u"Default") << others;
    // Closed here, because the next round opens a new page that has to read the changed registry,
    // and TearDown sees just the last one.
    page->Deactivate();
    page.Reset();
  }
}

// A colleague sends the sheet and its styles, but not what lies beside them.
TEST_F(ReportPageTest, TellWhichFileASheetLacks) {
  Open(NewReport(u"A"));
  // The sheet stands in the test folder itself, not in the sheet folder, so the schema isn't
  // beside it.
  Write(File(u"a.xsl"), "<a/>");
  Write(File(u"a.xml"), StylesOf("A", "First", true));
  driver.AnswerFile(File(u"a.xsl").text());
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"The file ReportStyles.xdr"), std::u16string::npos)
        << os::ToUtf8(driver.Text());
    driver.Click(ui::IDOK);
  });
  driver.Click(IDC_BROWSE);
}

TEST_F(ReportPageTest, SaveAndDeleteStyles) {
  Open(NewReport(u"Resection"));
  driver.Next([&] {
    // Selects the name that stands in the field, so that typing replaces it.
    ui::SelectAllText(driver.Control(IDC_STYLE_NAME));
    driver.Type(u"My style");  // no blanks
    Picture("save_style");
    driver.Click(ui::IDOK);
  });
  driver.Click(IDC_SAVE_STYLE);
  const auto chosen = [&] { return List(IDC_STYLES).Text(List(IDC_STYLES).Selected()); };
  EXPECT_EQ(chosen(), u"Mystyle");
  EXPECT_NE(Read(SheetFolder() / u"Resection.xml").find("Name=\"Mystyle\""), std::string::npos);

  ui::FocusControl(driver.Control(IDC_STYLES));
  // Deleting asks first. The answer has to be ready before the key is pressed.
  driver.Answer(ui::IDYES);
  driver.Key(ui::VK_DELETE);
  EXPECT_EQ(chosen(), u"Default");
  EXPECT_EQ(Read(SheetFolder() / u"Resection.xml").find("Mystyle"), std::string::npos);
  // "Default" is selected now, and the same key brings a message instead of a question and leaves
  // the style.
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), os::Text(IDS_DEFAULT_STAYS));
    driver.Click(ui::IDOK);
  });
  driver.Key(ui::VK_DELETE);
  EXPECT_EQ(chosen(), u"Default");
}

TEST_F(ReportPageTest, GoBackToTheStyleBefore) {
  Open(NewReport(u"Resection"));
  const auto picture = [&] { return Tree()->Get(Section(u"Station")).stateImage; };
  const int ticked = picture();
  ClickBox(Section(u"Station"));
  // Selecting a section puts its parameters into the grid, three for "Page".
  Tree()->Select(Section(u"Page"));
  driver.Next([&] {
    ui::SelectAllText(driver.Control(IDC_STYLE_NAME));
    driver.Type(u"Mine");
    driver.Click(ui::IDOK);
  });
  driver.Click(IDC_SAVE_STYLE);
  EXPECT_NE(picture(), ticked);
  const auto parameters = [&] {
    int32_t count = 0;
    // The grid is a hosted control, so it is reached by its interface, from the window that also
    // holds the list of styles.
    ui::GetDlgControl<IUltraGrid>(ui::GetParent(driver.Control(IDC_STYLES)), IDC_PARAMETERS)
        ->get_RowCount(&count);
    return count;
  };
  EXPECT_EQ(parameters(), 3);
  ui::FocusControl(driver.Control(IDC_STYLES));
  // Home selects "Default" in the list. The ticks must come back from that style, and no section
  // is selected any more, so the grid is empty.
  driver.Key(ui::VK_HOME);
  EXPECT_EQ(List(IDC_STYLES).Text(List(IDC_STYLES).Selected()), u"Default");
  EXPECT_EQ(picture(), ticked);
  EXPECT_EQ(parameters(), 0) << "what is typed there would get lost";
}

// Colleagues may share the file.
TEST_F(ReportPageTest, LeaveTheStylesOfOthersAlone) {
  Open(NewReport(u"Resection"));
  const os::Path file = SheetFolder() / u"Resection.xml";
  std::string styles = Read(file);
  // The page has already read the file, so its own copy doesn't know "Company". The preview stores
  // "Last Used" and may change just that style in the file. The insertion needs "</Styles>" in the
  // text, since insert throws for a position that wasn't found.
  styles.insert(styles.find("</Styles>"), "<Style Name=\"Company\"/>");
  Write(file, styles);
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });
  driver.Click(IDC_PREVIEW);
  styles = Read(file);
  EXPECT_NE(styles.find("Name=\"Company\""), std::string::npos);
  EXPECT_NE(styles.find("Name=\"Last Used\""), std::string::npos);
}

TEST_F(ReportPageTest, EditParametersInTheGrid) {
  Open(NewReport(u"Resection"));
  Tree()->Select(Section(u"Page"));
  driver.Idle();
  const ui::HWND grid = driver.Control(IDC_PARAMETERS);
  constexpr int kRow = 17;
  // The rows are 17 pixels high, so y is 3 * 17 + 8 = 59, the middle of the row with index 3.
  driver.Click(grid, {150, 3 * kRow + kRow / 2});
  Picture("parameters");
  driver.Key(ui::VK_F2);
  driver.Key('A', {ui::VK_CONTROL});
  // The cell is still being edited when Preview is clicked, so the click has to take over the
  // text. The value is a colour: 255 is stored as "#FF0000".
  driver.Type(u"255");  // without Enter
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });
  driver.Click(IDC_PREVIEW);
  EXPECT_NE(Read(SheetFolder() / u"Resection.xml").find("Value=\"#FF0000\""), std::string::npos);
}

// ---- the preview

struct PreviewWindows : testing::Test {
  ui::Driver driver;
  const os::Path source = File(u"five.htm"), pdf = File(u"a.pdf");

  // Writes five paragraphs that each begin a new page. ShowPrintPreview returns when the preview
  // is closed, so the steps have to end with Escape.
  void Show(std::function<void()> steps) {
    std::string text;
    for (int page = 1; page <= 5; ++page) {
      text += "<p style='page-break-before:always'>Page " + std::to_string(page) + "</p>";
    }
    Write(source, text);
    driver.Next(std::move(steps));
    ShowPrintPreview(0, {.source = source, .files = {}, .automaticBreaks = true});
  }
  // `told`: the message that comes before anything is printed.
  void Print(const char16_t* from, const char16_t* to, int told, int answer) {
    // Two dialogs follow each other. The outer steps fill in the print dialog and, before they
    // press OK, prepare the file name and the inner steps for the message that this OK brings up.
    driver.Next([=, this] {
      ui::SetDlgItemText(driver.Active(), ui::kPrintFrom, from);
      ui::SetDlgItemText(driver.Active(), ui::kPrintTo, to);
      driver.Click(ui::kPrintRange);
      driver.AnswerFile(pdf.text());
      driver.Next([=, this] {
        EXPECT_EQ(driver.Text(), os::Text(told));
        driver.Click(answer);
      });
      driver.Click(ui::IDOK);
    });
    // Sets off what was prepared above. It relies on the print button being the first one at the
    // left of the toolbar.
    driver.Click(driver.Control(IDC_TOOLBAR), {10, 10});
  }
  // Takes the number behind the first "/Count " in the PDF's text, where the page tree holds its
  // number of pages. The 7 is the length of that mark: "/Count 3" gives 3. Without the mark it is
  // 0.
  int PrintedPages() {
    const std::string text = Read(pdf);
    const std::size_t count = text.find("/Count ");
    return count == text.npos ? 0 : std::atoi(text.c_str() + count + 7);
  }
};

TEST_F(PreviewWindows, ZoomWithinLimits) {
  Show([&] {
    // The order matters: 5 is raised to 10 and 2000 lowered to 1000, then "x" is no number and
    // leaves the 1000 from before. 50 lies within the limits and stays.
    for (const auto& [typed, shown] :
         {std::pair{u"5", u"10"}, {u"2000", u"1000"}, {u"x", u"1000"}, {u"50", u"50"}}) {
      ui::FocusControl(driver.Control(IDC_ZOOM));
      ui::SelectAllText(driver.Control(IDC_ZOOM));
      driver.Type(typed);
      driver.Key(ui::VK_RETURN);
      EXPECT_EQ(driver.Text(IDC_ZOOM), shown);
    }
    driver.Key(ui::VK_ESCAPE);
  });
}

// A table that is wider than the paper.
TEST(ReportPages, CutNothingOffAtTheSide) {
  std::string table = "<table><tr>";
  for (int i = 0; i < 40; ++i) table += "<td>123456</td>";
  Write(File(u"wide.htm"), table + "</tr></table>");
  reporter::ReportPages pages;
  ui::PageSetup setup;
  // A message isn't expected here, so one that comes fails the test.
  const auto warn = [](const std::u16string& text) { ADD_FAILURE() << os::ToUtf8(text); };
  ASSERT_TRUE(pages.Read({.source = File(u"wide.htm"), .files = {}}, warn));
  pages.LayOut(&setup, warn);
  const html::Paper& paper = pages.paper();
  ASSERT_EQ(pages.pages().size(), 1u);
  const html::Piece& piece = pages.pages()[0][0];
  // All 40 cells are still there, so the table fits because it was made smaller and not because
  // something was dropped.
  EXPECT_EQ(piece.layout->words.size(), 40u);
  for (const html::Word& word : piece.layout->words)
    EXPECT_LE(piece.at.x + word.place.right, paper.size.cx - paper.margins.right);
  // With the shrinking undone, the width must come to 96% of the width of the chosen paper, give
  // or take 2.
  EXPECT_NEAR(paper.size.cx / paper.shrink, setup.PaperSize().cx * 0.96, 2);
}

// On one line they would make the whole report too small to read.
TEST(ReportPages, WrapLongComments) {
  UseCaseFolder();
  CopySheets();
  std::string comment;
  for (int i = 0; i < 50; ++i) comment += "word ";
  Write(File(u"report.xml"),
        "<Root><Setup><Name>S1</Name><Remarks>" + comment + "\nline</Remarks></Setup></Root>");
  const auto report = xml::Read(File(u"report.xml"), xml::Blanks::kDrop);
  const auto sheet = xml::StyleSheet::Read(SheetFolder() / u"Tacheometry.xsl");
  ASSERT_TRUE(report && sheet);
  // Laid out 700 wide. The 50 words don't fit on one line, and the layout would become wider than
  // that if the comment weren't wrapped.
  const html::Layout layout = html::LayOut(sheet->Transform(*report).value(), {}, 700);
  ASSERT_GT(layout.words.size(), 50u);
  EXPECT_EQ(layout.width, 700);
  // The last word is "line", which follows the line break in the comment. It stands lower than the
  // word before it, and that one ends before 640 of 700, so the break and not a lack of room moved
  // it down.
  const html::Word *last = &layout.words.back(), *before = last - 1;
  EXPECT_GT(last->place.top, before->place.top);
  EXPECT_LT(before->place.right, 640) << "there was room for it above";
}

TEST_F(PreviewWindows, PrintOnlyPagesThatThereAre) {
  Show([&] {
    // The report has five pages. After Yes to the message, 3 to 9 becomes 3 to 5, which is three
    // pages.
    Print(u"3", u"9", IDS_END_BEHIND_LAST, ui::IDYES);
    EXPECT_EQ(PrintedPages(), 3);
    (void)os::DeleteFile(pdf);
    // Page 6 is behind the last one, so there is nothing to print. The PDF of the first try was
    // deleted, so a file found now would come from this one.
    Print(u"6", u"9", IDS_START_BEHIND_LAST, ui::IDOK);
    EXPECT_FALSE(os::FileExists(pdf));
    driver.Key(ui::VK_ESCAPE);
  });
}

}  // namespace
}  // namespace reporter
