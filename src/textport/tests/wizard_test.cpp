/*
 * Works the template wizard and the template page by simulated mouse and keys, then looks at what
 * the templates hold; further tests cover the rows of the preview, the stored form of definitions
 * and the templates that several converters share. A dialog keeps its caller waiting, so a test
 * first queues its steps with driver.Next, and they run once Edit or DoModal has opened the
 * window. The same goes for menus and message boxes: the answer is queued before the click that
 * brings them up. Afterwards LayoutOf or the definition itself shows what was kept, and a fresh
 * converter shows what was stored for others.
 */
#include <set>

#include "com/stream.h"
#include "com/testing/host.h"
#include "common/identifiers.h"
#include "common/values/units.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "os/files.h"
#include "textport/core/preview.h"
#include "textport/import_definition.h"
#include "textport/pages/template_pages.h"
#include "textport/template_container.h"
#include "textport/testing/text_converter.h"
#include "ui/windows/driver.h"

namespace {

using namespace textport_testing;
using namespace textport;

// Buttons of the sheet.
constexpr int kFinish = 201, kCancel = 202, kBack = 203, kNext = 204;

struct Wizard : Converter {
  // The path of the sample has to be set before CreateTemplate, so that the wizard has lines to
  // show. The new template isn't part of the container until AddTemplate is called.
  Ref<ISurveyFormatTemplate> NewTemplate(std::string_view file, voskSurveyFormatTemplateUsageType usage) {
    const os::Path path = com::testing::CaseFolder() / u"sample.txt";
    Ref<ISurveyFormatTemplate> made;
    EXPECT_TRUE(os::WriteFile(path, file).ok());
    EXPECT_EQ(Templates().As<IFormatTemplateDefInfo>()->put_TemplateFilename(String(path.text()).get()),
              S_OK);
    EXPECT_EQ(Templates()->CreateTemplate(usage, made.Out()), S_OK);
    return made;
  }
  // Returns when the wizard has closed, so the steps must be queued before. The result tells
  // Finish from Cancel: it is true after Finish even if nothing was altered.
  static bool Edit(const Ref<ISurveyFormatTemplate>& edited) {
    VARIANT_BOOL changed = VARIANT_FALSE;
    EXPECT_EQ(edited->EditTemplate(0, &changed), S_OK);
    return changed != VARIANT_FALSE;
  }
  // Reads the definition and not the window, so it shows what remains after the wizard has closed.
  static FileLayout LayoutOf(const Ref<ISurveyFormatTemplate>& edited) {
    Ref<IAsciiImportWizardDefinition> definition;
    FileLayout layout;
    edited.As<IAsciiFormatTemplate>()->get_AsciiImportWizardDefinition(definition.Out());
    EXPECT_EQ(ReadLayout(definition, &layout), S_OK);
    return layout;
  }
  // The preview hands out a window handle, and from that the list behind it is found. Tests call
  // this from within a driver step, while the wizard is open.
  PreviewList& List(const Ref<ISurveyFormatTemplate>& edited) {
    Ref<IWizardListView> preview;
    int32_t window = 0;
    edited.As<IAsciiFormatTemplate>()->get_WizardListView(preview.Out());
    preview->get_hWnd(&window);
    return *ui::FindHandler<PreviewList>(static_cast<ui::HWND>(window));
  }
  void Label(PreviewList& list, int column, const char16_t* label) {
    const ui::Rect cell = list.CellRect(0, column);
    // The menu holds up the right click until something is chosen, so the choice is queued first.
    // The label is captured by value because the step runs later.
    driver.Next([&, label] { driver.ClickMenuItem(label); });
    driver.RightClick(list.hwnd(), {cell.left + 8, cell.top + 4});
  }
  ui::Driver driver;
};

TEST_F(Wizard, LabelsColumnsBetweenSeparators) {
  const auto edited = NewTemplate("Name|E|N\n\nP1|100.5|200\nP2|110|210\n", voskSurveyImportTemplate);
  driver.Next([&] {
    driver.Picture("general");
    driver.Click(kNext);
    driver.Click(IDC_TOP);
    driver.Key(ui::VK_UP);  // one line
    PreviewList& list = List(edited);
    EXPECT_EQ(list.RowCount(), 2);
    EXPECT_EQ(list.Text(0, 0), u"3");  // as in the file
    driver.Picture("format");
    driver.Click(IDC_BOTTOM);
    // The field has a number already; selecting it first makes the 1 replace it rather than join
    // it.
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"1");
    EXPECT_EQ(list.RowCount(), 1);
    driver.Key(ui::VK_BACK);  // an empty field ignores none
    EXPECT_EQ(list.RowCount(), 2);
    driver.Click(kNext);
    driver.Click(IDC_OTHER);
    driver.Click(IDC_OTHER_TEXT);
    driver.Type(u"|");
    EXPECT_EQ(list.ColumnCount(), 3);
    driver.Picture("separators");
    driver.Click(kNext);
    // Queued for the message that Finish brings up below. The wizard stays open after it, and the
    // labels can be set.
    driver.Answer(ui::IDOK);
    driver.Click(kFinish);  // there is no point column yet
    Label(list, 0, u"PointId");
    // The header has the same menu as the cells, so this column is labelled there.
    driver.Next([&] { driver.ClickMenuItem(u"Easting"); });
    driver.RightClick(list.Header().hwnd(), {list.CellRect(0, 1).left + 8, 4});
    Label(list, 2, u"Northing");
    EXPECT_EQ(list.Header().Columns()[1].text, u"Easting");
    EXPECT_EQ(driver.Text(IDC_UNIT), u"Meter");
    driver.Picture("columns");
    driver.Click(kFinish);
  });
  EXPECT_TRUE(Edit(edited));
  // Import takes its template from the container, so the edited one has to be added first.
  EXPECT_EQ(Templates()->AddTemplate(edited), S_OK);
  EXPECT_EQ(LayoutOf(edited).types, (std::vector<int32_t>{1, 2, 3}));
  EXPECT_EQ(Import("Name|E|N\nP1|100.5|200\n"), S_OK) << log;
  EXPECT_EQ(Place(u"P1")[0], 100.5);

  // Passing the pages changes nothing, and Cancel takes changes back.
  driver.Next([&] {
    // Three steps lead from the first page, with the name, to the last one, with the columns.
    for (int i = 0; i < 3; ++i) driver.Click(kNext);
    driver.Click(kFinish);
  });
  EXPECT_TRUE(Edit(edited));
  EXPECT_EQ(LayoutOf(edited).types, (std::vector<int32_t>{1, 2, 3}));
  driver.Next([&] {
    for (int i = 0; i < 3; ++i) driver.Click(kNext);
    // The label is really taken away in the window before Cancel, so the unchanged types below
    // show that the definition wasn't touched.
    Label(List(edited), 1, u"Remove");
    driver.Click(kCancel);
  });
  EXPECT_FALSE(Edit(edited));
  EXPECT_EQ(LayoutOf(edited).types, (std::vector<int32_t>{1, 2, 3}));
  EXPECT_EQ(LayoutOf(edited).lines.separators, u"|");
}

// Who works in feet would get points far away, and no word about it.
TEST_F(Wizard, NewTemplatesCountInTheUnitOfTheUser) {
  const auto formats = New<IUOMFormatEnvironment>(CLSID_UOMFormatEnvironment);
  Ref<IHostIdentifier> coordinates;
  Ref<IEnumUOMFormat> others;
  Ref<IUOMFormat> feet;
  ASSERT_EQ(common::CreateUID(UOMCategory_PCSCoordinate, &coordinates), S_OK);
  ASSERT_EQ(formats->get_Formats(coordinates, VARIANT_TRUE, others.Out()), S_OK);
  ASSERT_EQ(others->Next(feet.Out()), S_OK);
  // Set on one environment object and seen by the wizard, which isn't given that object, so the
  // default is shared. It has to be set before the wizard opens.
  ASSERT_EQ(formats->SetDefaultFormat(feet), S_OK);
  const auto edited = NewTemplate("P1|100.5|200\n", voskSurveyImportTemplate);
  driver.Next([&] {
    for (int i = 0; i < 3; ++i) driver.Click(kNext);
    EXPECT_EQ(driver.Text(IDC_UNIT), u"International Foot");
    // A unit chosen by hand must outlast going back and forth; filling the page anew with the
    // user's default would lose it.
    ui::Choices(driver.Control(IDC_UNIT)).Select(0);
    const std::u16string chosen = driver.Text(IDC_UNIT);
    EXPECT_NE(chosen, u"International Foot");
    driver.Click(kBack);
    driver.Click(kNext);
    EXPECT_EQ(driver.Text(IDC_UNIT), chosen);
    driver.Click(kCancel);
  });
  EXPECT_FALSE(Edit(edited));
}

TEST_F(Wizard, CutsColumnsWhereOneClicks) {
  const auto edited = NewTemplate("   1  1001.00\n   2  1002.00\n", voskSurveyImportTemplate);
  driver.Next([&] {
    driver.Click(kNext);
    driver.Click(IDC_POSITION);
    EXPECT_FALSE(ui::IsChecked(driver.Control(IDC_FREE)));
    driver.Click(kNext);
    PreviewList& list = List(edited);
    // Turns a character's index into a point in the list: 5 pixels of margin, the widths of the
    // characters before it, and 1 to be just past the edge.
    const auto click = [&](int character) {
      driver.Click(list.hwnd(), {5 + character * list.CharacterWidth() + 1, list.RowRect(0).top + 4});
    };
    // The second cut lies before the first, so the columns must be sorted by place. The lines have
    // 13 characters, and a click at 60 cuts nothing.
    click(9);
    click(4);
    click(60);  // beside the text
    EXPECT_EQ(list.ColumnCount(), 3);
    driver.Picture("positions");
    const ui::Rect second = list.CellRect(0, 1);
    // A boundary belongs to the column on its left, so the right edge of the second column is the
    // cut at 9. The cut at 4 stays.
    driver.DoubleClick(list.Header().hwnd(), {second.right - 1, 4});
    EXPECT_EQ(list.ColumnCount(), 2);

    // As the page says: a click makes one, a double click on it takes it away. The header does the same.
    const auto boundary = [&] { return ui::Point{list.CellRect(0, 2).left, list.RowRect(0).top + 4}; };
    click(12);
    ASSERT_EQ(list.ColumnCount(), 3);
    driver.DoubleClick(list.hwnd(), boundary());
    EXPECT_EQ(list.ColumnCount(), 2);
    driver.Click(list.Header().hwnd(), {list.CellRect(0, 1).right - 3 * list.CharacterWidth(), 4});
    ASSERT_EQ(list.ColumnCount(), 3);
    driver.DoubleClick(list.hwnd(), boundary());
    EXPECT_EQ(list.ColumnCount(), 2);
    // A double click begins with a single one, which makes the boundary here. The second half must
    // not take it away again at once.
    driver.DoubleClick(list.hwnd(), {5 + 2 * list.CharacterWidth() + 1, list.RowRect(0).top + 4});
    EXPECT_EQ(list.ColumnCount(), 3);  // where none was, one is made
    driver.Click(kCancel);
  });
  const auto widths = [&] { return LayoutOf(edited).lines.widths; };
  EXPECT_FALSE(Edit(edited));
  // Cancel drops the cuts, though the list had shown them.
  EXPECT_TRUE(widths().empty());
}

TEST_F(Wizard, WritesExportTemplates) {
  const auto edited = NewTemplate("", voskSurveyExportTemplate);
  driver.Next([&] {
    driver.Click(kNext);
    EXPECT_EQ(driver.Text(IDC_SORT), u"Name");
    ui::Choices(driver.Control(IDC_DELIMITER)).Select(1);
    driver.Click(IDC_TITLES);
    driver.Picture("settings");
    driver.Click(kNext);
    // An export without columns is refused. The answer is queued for the message that Next brings
    // up.
    driver.Click(IDC_REMOVE_ALL);
    driver.Answer(ui::IDOK);
    driver.Click(kNext);
    // Nothing left in the queue proves that the message came at this Next and not at the end of
    // the wizard.
    EXPECT_EQ(driver.StepsLeft(), 0u) << "told while the list is in sight";
    // Brings back the five default columns; taking out the fifth leaves the 4 that are counted
    // below.
    driver.Click(IDC_DEFAULT);
    ui::Choices(driver.Control(IDC_SELECTED)).Select(4);
    driver.Click(IDC_REMOVE);
    driver.Picture("attributes");
    driver.Click(kNext);
    driver.Picture("header");
    const std::u16string header = driver.Text(IDC_HEADER);
    // Typed without a click into the field: the text must land before the header, so the field may
    // not begin with everything selected.
    driver.Type(u"# ");
    EXPECT_EQ(driver.Text(IDC_HEADER), u"# " + header) << "the next key replaces all lines";
    driver.Click(kFinish);
  });
  EXPECT_TRUE(Edit(edited));
  Ref<IAsciiExportDefinition> definition;
  Ref<IHostFields> fields;
  voskSurveyAsciiExportDelimiterType separator;
  int32_t count = 0;
  edited.As<IAsciiFormatTemplate>()->get_AsciiExportDefinition(definition.Out());
  definition->get_DelimiterType(&separator);
  definition->get_ExportedFieldColumn(fields.Out());
  fields->get_FieldCount(&count);
  // The second entry of the list, index 1, is stored as this type.
  EXPECT_EQ(separator, voskSurveyAE_DT_Semikolon);
  EXPECT_EQ(count, 4);
}

TEST(Preview, ShowsBothEndsOfAFile) {
  std::u16string text;
  for (int i = 0; i < 200; ++i) text += u"a,b\n";
  Preview preview(text);
  preview.Arrange({.lines = {.separators = u","}, .ignoredAtTop = 2});
  ASSERT_EQ(preview.rows().size(), 101);
  EXPECT_EQ(preview.rows()[49].number, 52);
  EXPECT_EQ(preview.rows()[50].number, 0);
  EXPECT_EQ(preview.rows()[51].number, 151);
}

TEST(Preview, GivesEachCharacterAPlace) {
  Preview preview(u"P1\t100.5\t200\n");
  preview.Arrange({.lines = {.fixed = true, .widths = {3, 20}}});
  // A tab counts as one character and is shown as a blank, so that what one sees agrees with the
  // widths.
  EXPECT_EQ(preview.rows()[0].cells, (std::vector<std::u16string>{u"P1 ", u"100.5 200"}));
}

// A template whose lines were shorter.
TEST(Preview, HasAColumnForWhatTheTemplateDoesNotKnow) {
  Preview preview(u"P1 100.5  200\nP2 1000.5 210\n");
  preview.Arrange({.lines = {.fixed = true, .widths = {3, 5}}});
  // The second column has 5 characters, but "1000.5" in the other line needs 6. The cut moves
  // behind it for both lines, and the rest gets a column of its own, " 200" with the one blank
  // left.
  EXPECT_EQ(preview.rows()[0].cells, (std::vector<std::u16string>{u"P1 ", u"100.5 ", u" 200"}));
}

TEST(Preview, ShowsTheBeginningOfEndlessLines) {
  Preview preview(u"a,b\n" + std::u16string(1'000'000, u','));
  preview.Arrange({.lines = {.separators = u","}});
  // The second line would make a million columns; the preview stops at 200.
  EXPECT_EQ(preview.columns().size(), 200);
  preview.Arrange({});
  // Without separators the line is a single cell, and its width is limited as well.
  EXPECT_EQ(preview.columns()[0].width, 2000);
}

// ---- what is stored

uint64_t Stored(IUnknown* object) {
  const Ref<IStream> stream = com::NewMemoryStream();
  uint64_t size = 0;
  EXPECT_EQ(com::Query<IPersistStream>(object)->Save(stream, true), S_OK);
  EXPECT_EQ(stream->GetSize(&size), S_OK);
  return size;
}

TEST(Definitions, HaveAFixedForm) {
  const auto definition = New<IAsciiImportWizardDefinition>(CLSID_AsciiImportWizardDefinition);
  EXPECT_EQ(Stored(definition), 56);
  Converter::SetColumns(definition, {1, 2, 3, 4}, {4, 9, 9, 5});
  // Four columns add 48 bytes, 12 for each. Other sizes would mean that the stored form has
  // changed.
  EXPECT_EQ(Stored(definition), 104);
  const auto format = New<IAsciiExportDefinition>(CLSID_AsciiExportDefinition);
  String footer;
  format->get_Footer(footer.Out());
  // The footer is a default text whose length isn't fixed here, so it is measured: two bytes for
  // each UTF-16 character on top of 204.
  EXPECT_EQ(Stored(format), 204 + 2 * footer.view().size());
}

// The import's last page names the unit, and people have just seen the corrected one.
TEST(Definitions, ReadInAUnitAsItWasCorrectedSince) {
  const auto units = New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment);
  const os::Path folder = com::testing::CaseFolder() / u"units";
  const auto definition = New<IAsciiImportWizardDefinition>(CLSID_AsciiImportWizardDefinition);
  const auto again = New<IAsciiImportWizardDefinition>(CLSID_AsciiImportWizardDefinition);
  const Ref<IStream> stream = com::NewMemoryStream();
  const String file((folder / u"rod.srs").text());
  Ref<IUnitbase> rod, now;
  double metres = 0;
  ASSERT_TRUE(os::CreateFolder(folder).ok());
  // From this folder the unit is looked up again, so it must be set before the definition is
  // loaded.
  ASSERT_EQ(units->put_UnitbaseDirectoryPath(String(folder.text()).get()), S_OK);
  ASSERT_EQ(common::CreateUnit(u"Rod", false, 5, &rod), S_OK);
  ASSERT_EQ(units->ExportUnitbaseToFile(file.get(), rod), S_OK);
  EXPECT_EQ(definition->put_LinearUnit(rod), S_OK);
  // Saved while the rod still has its first value of 5. After the correction the stream would hold
  // 3 anyway and the test would prove nothing.
  EXPECT_EQ(definition.As<IPersistStream>()->Save(stream, true), S_OK);
  EXPECT_EQ(rod.As<IUnitbaseEdit>()->put_BaseUnitsPerUnit(3), S_OK);
  // Written over the same file, so the folder knows the rod with its new value alone.
  ASSERT_EQ(units->ExportUnitbaseToFile(file.get(), rod), S_OK);
  // After Save the stream stands at its end, and Load reads from where it stands.
  EXPECT_EQ(stream->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
  EXPECT_EQ(again.As<IPersistStream>()->Load(stream), S_OK);
  EXPECT_EQ(again->get_LinearUnit(now.Out()), S_OK);
  now->get_BaseUnitsPerUnit(&metres);
  EXPECT_EQ(metres, 3);
}

TEST_F(Wizard, TemplatesOfOthersStay) {
  // Without a name the template keeps the one it was made with. That depends on what the container
  // holds at the time, so each is added before the next is made.
  const auto named = [&](const Ref<IFormatTemplateContainer>& templates, const char16_t* name) {
    Ref<ISurveyFormatTemplate> made;
    EXPECT_EQ(templates->CreateTemplate(voskSurveyImportTemplate, made.Out()), S_OK);
    if (name) made.As<IAsciiFormatTemplate>()->put_Name(String(name).get());
    return made;
  };
  const auto names = [](const Ref<IFormatTemplateContainer>& templates) {
    std::set<std::u16string> all;
    int32_t count = 0;
    templates->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<ISurveyFormatTemplate> each;
      String name;
      templates->get_Template(i, each.Out());
      each->get_Name(name.Out());
      all.insert(name.str());
    }
    return all;
  };
  // A new converter has a container of its own and sees what the others have stored.
  const auto other = [] {
    Ref<ISurveyFormat> format;
    New<ISurveyConverter>(CLSID_AsciiConverter)->get_SurveyFormat(format.Out());
    return format.As<IFormatTemplateContainer>();
  };
  EXPECT_EQ(Templates()->AddTemplate(named(Templates(), u"Old")), S_OK);
  // Both are there before either changes something, so second doesn't learn of "Field" from first.
  // Storing its own changes must still not remove it.
  const auto first = other(), second = other();
  EXPECT_EQ(first->AddTemplate(named(first, u"Field")), S_OK);
  // This is "Old", the one missing from the names below.
  EXPECT_EQ(second->DeleteTemplate(0, nullptr), S_OK);
  EXPECT_EQ(second->AddTemplate(named(second, nullptr)), S_OK);
  EXPECT_EQ(second->AddTemplate(named(second, nullptr)), S_OK);
  EXPECT_EQ(names(other()),
            (std::set<std::u16string>{u"Default", u"Field", u"New Template", u"New Template 2"}));

  // The current one is found under its new name.
  Ref<ISurveyFormatTemplate> current;
  String name;
  EXPECT_EQ(second->SetCurrentTemplate(2), S_OK);
  EXPECT_EQ(second->get_CurrentTemplate(voskSurveyDataImport, current.Out()), S_OK);
  driver.Next([&] {
    driver.Click(IDC_NAME);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"Field");
    for (int i = 0; i < 3; ++i) driver.Click(kNext);
    // Finish wants a point column. With one labelled, the taken name is the one thing left to
    // complain about.
    Label(List(current), 0, u"PointId");
    driver.Answer(ui::IDOK);
    driver.Click(kFinish);  // another one has that name
    // The refusal leaves the wizard open on its last page; three steps back lead to the name.
    for (int i = 0; i < 3; ++i) driver.Click(203);
    driver.Click(IDC_NAME);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"Office");
    for (int i = 0; i < 3; ++i) driver.Click(kNext);
    driver.Click(kFinish);
  });
  const os::Path path = com::testing::CaseFolder() / u"sample.txt";
  EXPECT_TRUE(os::WriteFile(path, "P1 1 2").ok());
  // The steps above are only queued, so the sample can still be set here. Label needs its line to
  // click on.
  current.As<IAsciiFormatTemplate>()->put_FileName(String(path.text()).get());
  EXPECT_TRUE(Edit(current));
  // Asked of a new converter, so the choice of the current template must have been stored together
  // with its new name.
  other()->get_CurrentTemplate(voskSurveyDataImport, current.Out());
  current->get_Name(name.Out());
  EXPECT_EQ(name, u"Office");

  // Other letters alone are a new name, too.
  driver.Next([&] {
    driver.Click(IDC_NAME);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"OFFICE");
    for (int i = 0; i < 3; ++i) driver.Click(kNext);
    driver.Click(kFinish);
  });
  // The current template is another object since it was fetched anew, and it hasn't been given the
  // sample yet.
  current.As<IAsciiFormatTemplate>()->put_FileName(String(path.text()).get());
  EXPECT_TRUE(Edit(current));
  other()->get_CurrentTemplate(voskSurveyDataImport, current.Out());
  current->get_Name(name.Out());
  EXPECT_EQ(name, u"OFFICE");
}

TEST_F(Wizard, ManagesExportTemplates) {
  // Opens the page on the shared templates and returns once the sheet is closed, so the steps are
  // queued before it is called.
  const auto show = [&] {
    const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
    VARIANT_BOOL ok = VARIANT_FALSE;
    sheet->AppendPage(CLSID_AsciiExportGeneralPP, VARIANT_FALSE);
    sheet->AddObject(Templates());
    EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgTabbed, 0, String(u"Export").get(),
                             voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
              S_OK);
  };
  // Queues the answer to the box that asks for a name. It has to come before the click on the
  // button that opens that box.
  const auto name = [&](const char16_t* text) {
    driver.Next([&, text] {
      driver.Type(text);
      driver.Key(ui::VK_RETURN);
    });
  };
  driver.Next([&] {
    driver.Answer(ui::IDOK);
    driver.Click(IDC_DELETE_TEMPLATE);  // not the last one
    name(u"Office");
    driver.Click(IDC_ADD_TEMPLATE);
    // Differs from "Office" in case and a blank at its end, and still counts as the same name. The
    // list stays at two.
    name(u"office ");  // taken
    driver.Click(IDC_ADD_TEMPLATE);
    EXPECT_EQ(ui::Choices(driver.Control(IDC_TEMPLATES)).Count(), 2);
    ui::Choices(driver.Control(IDC_TEMPLATES)).Select(0);
    name(u"Field");
    driver.Click(IDC_RENAME_TEMPLATE);
    driver.Picture("templates");
    driver.Click(kFinish);
  });
  show();
  // Asks what is stored and not the sheet, so the changes must have been written by the time it
  // closes.
  EXPECT_TRUE(IsTemplateStored(voskSurveyExportTemplate, u"Office"));
  EXPECT_TRUE(IsTemplateStored(voskSurveyExportTemplate, u"Field"));
  EXPECT_FALSE(IsTemplateStored(voskSurveyExportTemplate, u"Default"));
  Ref<ISurveyFormatTemplate> current;
  String chosen;
  Templates()->get_CurrentTemplate(voskSurveyDataExport, current.Out());
  current->get_Name(chosen.Out());
  // The template selected at the end becomes the current one, here under the name it had just been
  // given.
  EXPECT_EQ(chosen, u"Field");

  // One gets the name that another had.
  driver.Next([&] {
    // Office becomes Yard, then Field becomes Office. Stored in a careless order, the second
    // renaming would meet the old Office or delete it, so both names are checked below.
    ui::Choices(driver.Control(IDC_TEMPLATES)).Select(1);
    name(u"Yard");
    driver.Click(IDC_RENAME_TEMPLATE);
    ui::Choices(driver.Control(IDC_TEMPLATES)).Select(0);
    name(u"Office");
    driver.Click(IDC_RENAME_TEMPLATE);
    name(u"Attic");
    driver.Click(IDC_ADD_TEMPLATE);
    driver.Click(IDC_DELETE_TEMPLATE);  // the first one of the list, though it was made last
    // The selection has to move to a template that still exists.
    EXPECT_EQ(ui::Choices(driver.Control(IDC_TEMPLATES)).Selected(), 0);
    driver.Click(kFinish);
  });
  show();
  EXPECT_TRUE(IsTemplateStored(voskSurveyExportTemplate, u"Office"));
  EXPECT_TRUE(IsTemplateStored(voskSurveyExportTemplate, u"Yard"));
  EXPECT_FALSE(IsTemplateStored(voskSurveyExportTemplate, u"Field"));
}

}  // namespace
